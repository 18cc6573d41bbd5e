#pragma once

#include <functional>

#include "app/core/state/instrument.h"
#include "comm/core/programmer_link.h"

namespace qz {

// The commands' programmer over a real link. `wait` is called again and again during each call.
class LinkInstrument : public Instrument {
 public:
  LinkInstrument(ProgrammerLink& link, WaitCallback wait) : link_(link), wait_(std::move(wait)) {}

  bool Open(const Settings& settings) override;
  bool Execute(const std::string& command, std::string* reply = nullptr) override;
  bool SetClock() override;
  bool Close() override;

 private:
  ProgrammerLink& link_;
  WaitCallback wait_;
};

}  // namespace qz
