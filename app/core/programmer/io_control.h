// The outputs and lines of the programmer's sites, set by hand.
#pragma once

#include "app/core/programmer/site_signals.h"
#include "app/core/programmer/test_registers.h"
#include "app/core/state/io_words.h"

namespace qz {

// Each call answers whether the programmer did it; TestRegisters has the command that failed.
// Sites count from 0.
class IoControl {
 public:
  IoControl(TestRegisters& registers, IoWords& words) : registers_(registers), words_(words) {}

  // In millivolts, as the user wrote it.
  bool SetPpsVoltage(const std::string& voltage);
  bool SetPpsioVoltage(const std::string& voltage);

  bool SetPpsChannel(int site, bool on);
  bool SetSiteRelay(int site, bool close);
  bool SetSiteResult(int site, bool error);  // the OK and ERR outputs

  bool SetDacSelect(int site, bool on);  // of L01, the only analog line
  bool SetLineDirection(int site, IspLine line, bool output);
  bool SetLineLevel(int site, IspLine line, bool high);
  bool SetLinePullUp(int site, IspLine line, bool on);  // L01, L02 and L05 have one

  std::optional<bool> ReadLineDirection(int site, IspLine line);
  std::optional<bool> ReadLineInput(int site, IspLine line);

  // What was written last.
  bool ReadLinePullUp(int site, IspLine line) const;
  bool ReadRelayClosed(int site) const { return (words_.openRelays >> site & 1) == 0; }
  bool ReadDacSelected(int site) const { return (words_.dacSelect >> site & 1) != 0; }

 private:
  bool ChangeBit(std::uint32_t from, std::uint32_t to, unsigned bit, bool on);
  bool ChangeWord(std::uint32_t& word, const char* target, unsigned bit, bool on);

  TestRegisters& registers_;
  IoWords& words_;
};

}  // namespace qz
