#include "app/core/programmer/instrument.h"

#include "app/core/state/ui.h"

namespace qz {

InstrumentSession::InstrumentSession(Instrument& instrument, const Settings& settings,
                                     LinkNeed need, Ui& ui)
    : instrument_(instrument) {
  if (need == LinkNeed::None) {
    ready_ = true;
    return;
  }
  open_ = instrument_.Open(settings);
  if (!open_) {
    ui.Error(kNotConnected);
  } else if (!instrument_.Execute("#status -o ping")) {
    ui.Error(kNoAnswer);
  } else if (need == LinkNeed::PingAndClock && !instrument_.SetClock()) {
    ui.Error("Could not set the date/time of the instrument.");
  } else {
    ready_ = true;
  }
}

InstrumentSession::~InstrumentSession() {
  if (open_) instrument_.Close();
}

}  // namespace qz
