// Devices that the TMS570 driver supports but whose data it doesn't have yet.
#include <gtest/gtest.h>

#include <regex>

#include "common/files.h"
#include "drivers/framework/driver.h"

namespace qz::driver {
namespace {

class Tms570 : public testing::Test {
 protected:
  // Loads a device after changing a line in each section of the database.
  bool Load(const char* line, const char* changed) {
    std::string text = ReadFile(QZ_DATABASE).value();
    text = std::regex_replace(text, std::regex("\r?\n"), "\r\n");
    database_ = std::regex_replace(text, std::regex(line), changed);
    driver_.emplace(*FindProfile("tgt_cortexr4"), DefineDriver, database_);
    return driver_->LoadDevice("TI", "TMS570LS0432");
  }

  std::string Value(const char* control) {
    return driver_->Session()->ControlValue(
        *driver_->Session()->FindControl(control, driver_->lastError));
  }

  std::string database_;
  std::optional<Driver> driver_;
};

TEST_F(Tms570, FixedOscillator) {
  ASSERT_TRUE(Load("C_OSC_ID=1", "C_OSC_ID=2"));
  EXPECT_EQ(Value("ext_osc"), "8000000");
  EXPECT_EQ(Value("pll_pars"), "[150000000 h20039500 h3FC0723D]");
  EXPECT_EQ(Value("sysclk"), "150000000");
}

TEST_F(Tms570, UnknownOperation) {
  EXPECT_FALSE(Load("DrvOP_ID=h100", "DrvOP_ID=h600"));
  EXPECT_EQ(driver_->lastError, "TMS570LS0432: Device not initialized");
}

TEST_F(Tms570, OtpIsCapitalOnly) {
  ASSERT_TRUE(Load("Name=OTP", "Name=otp"));
  EXPECT_EQ(driver_->Session()->Commands().size(), 14U);
  EXPECT_EQ(driver_->Session()->Groups().size(), 5U);
  ASSERT_TRUE(Load("DrvOP_ID=h100", "DrvOP_ID=h300"));
  EXPECT_EQ(driver_->Session()->Commands().size(), 12U);
  EXPECT_EQ(driver_->Session()->Groups().size(), 6U);
}

}  // namespace
}  // namespace qz::driver
