/*
 * Ties a link to the life of an object: the constructor opens, pings and, if asked, sets the
 * clock, and the first step that fails decides the message.
 */
#include "app/core/programmer/instrument.h"

#include "app/core/programmer/comm.h"
#include "app/core/state/ui.h"

namespace qz {

InstrumentSession::InstrumentSession(Comm& instrument, const Settings& settings, LinkNeed need,
                                     Ui& ui)
    : instrument_(instrument) {
  if (need == LinkNeed::None) {
    ready_ = true;
    return;
  }
  const char* error = nullptr;
  ui.Waiting("Connecting to instrument...");
  open_ = instrument_.Open(settings);
  if (!open_) {
    error = kNotConnected;
  } else if (!instrument_.Execute("#status -o ping")) {
    error = kNoAnswer;
  } else if (need == LinkNeed::PingAndClock && !instrument_.SetClock()) {
    error = "Could not set the date/time of the instrument.";
  }
  ui.Waiting({});
  ready_ = !error;
  if (error) ui.Error(error);
}

InstrumentSession::~InstrumentSession() {
  // A link that opened but failed its ping is not ready, yet must be closed.
  if (open_) instrument_.Close();
}

}  // namespace qz
