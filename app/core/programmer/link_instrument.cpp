/*
 * Carries out the Instrument calls on a ProgrammerLink, turning link errors and reply statuses
 * into plain true or false.
 */
#include "app/core/programmer/link_instrument.h"

#include <ctime>

#include "app/core/state/settings.h"
#include "common/format.h"
#include "common/narrow_text.h"

namespace qz {

bool LinkInstrument::Open(const Settings& settings) {
  return link_.Open(settings.commPort, settings.commSettings, wait_) == LinkError::None;
}

bool LinkInstrument::Execute(const std::string& command, std::string* reply) {
  constexpr Milliseconds kTimeout{30000};
  Reply answer;
  const LinkError error = link_.Execute(ToNarrow(command), answer, kTimeout, wait_);
  // An answer alone is not success: its status must be '>'. Otherwise the caller's reply stays
  // untouched.
  if (error != LinkError::None || answer.status != '>') return false;
  if (reply) *reply = FromNarrow(answer.text);
  return true;
}

bool LinkInstrument::SetClock() {
  // Time and date come from one reading of the clock, so midnight can't fall between them. The
  // date is sent only once the time was accepted.
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  return Execute(Format("#time -o set -p time -d %02d:%02d:%02d", local.tm_hour, local.tm_min,
                        local.tm_sec)) &&
         Execute(Format("#time -o set -p date -d %02d/%02d/%02d", local.tm_year + 1900,
                        local.tm_mon + 1, local.tm_mday));
}

bool LinkInstrument::Close() {
  return link_.Close() == LinkError::None;
}

}  // namespace qz
