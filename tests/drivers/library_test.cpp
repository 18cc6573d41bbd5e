// What only a real driver library shows.
#include <gtest/gtest.h>

#include <array>

#include "common/dynamic_library.h"
#include "common/text.h"
#include "drivers/framework/driver_exports.h"

namespace qz {
namespace {

// The one name serves twice: decltype takes the signature from the header, and # makes the text to
// look up, so a call can't disagree with its declaration. The macro needs a variable called
// library.
#define CALL(function) (*library.Find<decltype(function)>(#function))

DynamicLibrary Open() {
  const std::filesystem::path folder(QZ_DRIVER_FOLDER);
  return DynamicLibrary(folder / (std::string("tgt_cortexr4") + DynamicLibrary::Suffix()));
}

std::string Value(const DynamicLibrary& library, const char16_t* control) {
  std::array<char16_t, kDriverTextSize> value{};
  CALL(QZ_DRV_CONF_GetValue)(control, value.data());
  return ToUtf8(value.data());
}

// A host frees a driver and loads it again for every device: nothing may survive that.
TEST(DriverLibrary, StartsAnewAfterItWasFreed) {
  // library lives for one round, so the second round would still see the value 7 if the first one
  // left any state behind.
  for (int round = 0; round < 2; ++round) {
    const DynamicLibrary library = Open();
    ASSERT_TRUE(library);
    EXPECT_EQ(Value(library, u"rstup_time"), "") << "a device is still loaded";
    ASSERT_TRUE(CALL(QZ_DRV_LoadDevice)(u"TI", u"TMS5704355", u""));
    EXPECT_EQ(Value(library, u"rstup_time"), "100");
    EXPECT_TRUE(CALL(QZ_DRV_CONF_SetValue)(u"rstup_time", u"7"));
    EXPECT_TRUE(CALL(QZ_DRV_CloseDevice)());
    // The value outlasts the closing of the device, so the empty answer at the start of the next
    // round must come from loading the library anew.
    EXPECT_EQ(Value(library, u"rstup_time"), "7");
  }
}

TEST(DriverLibrary, AnswersBeforeADeviceIsLoaded) {
  const DynamicLibrary library = Open();
  std::array<char16_t, kDriverAnswerSize> out{};
  int number = 0;
  EXPECT_TRUE(CALL(QZ_DRV_CONF_GetGroupName)(0, out.data()));
  EXPECT_TRUE(CALL(QZ_DRV_PROG_CMD_GetCmdListFromOpGroup)(u"", 0, out.data()));
  EXPECT_EQ(out[0], 0);
  EXPECT_EQ(CALL(QZ_DRV_GetLastErrorMessage)(out.data(), 10), 0);
  EXPECT_FALSE(CALL(QZ_DRV_PROG_CMD_GetCheck)(u"50%s", &number));
  // The name holds %s to show that it comes back as text and isn't taken as a format. The whole
  // message has 22 characters.
  EXPECT_EQ(CALL(QZ_DRV_GetLastErrorMessage)(out.data(), 100), 22);
  EXPECT_EQ(ToUtf8(out.data()), "50%s: Invalid CMD name");
  // Ten places hold nine characters and the ending zero; -1 tells that the message was cut.
  EXPECT_EQ(CALL(QZ_DRV_GetLastErrorMessage)(out.data(), 10), -1);
  EXPECT_EQ(ToUtf8(out.data()), "50%s: Inv");
  EXPECT_EQ(CALL(QZ_DRV_GetLastErrorMessage)(out.data(), 0), -1);
  EXPECT_TRUE(CALL(QZ_DRV_DEV_GetMemoryInfo)(out.data(), 100));
  EXPECT_EQ(out[0], 0);
  // Static, because a lambda must have no captures to become a plain function pointer.
  static int lines;
  EXPECT_TRUE(CALL(QZ_DRV_PROG_CMD_GetPrjCommandStrings)([](const char16_t*) { return ++lines; }));
  EXPECT_EQ(lines, 13) << "only the disconnection";
}

TEST(DriverLibrary, EndsItsDeviceList) {
  const DynamicLibrary library = Open();
  DeviceListRecord device{};
  EXPECT_TRUE(CALL(QZ_DRV_GetDeviceList)(1, device.manufacturer, device.deviceCode, device.reserved,
                                         device.library, device.deviceType));
  EXPECT_EQ(ToUtf8(device.library), "tgt_cortexr4");
  // device.library still holds the text from index 1, so the check below shows that a refused call
  // empties it.
  for (const int index : {-1, 1000}) {
    EXPECT_FALSE(CALL(QZ_DRV_GetDeviceList)(index, device.manufacturer, device.deviceCode,
                                            device.reserved, device.library, device.deviceType));
    EXPECT_EQ(device.library[0], 0);
  }
}

}  // namespace
}  // namespace qz
