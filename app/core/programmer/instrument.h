#pragma once

namespace qz {

class Comm;
class Ui;
struct Settings;

inline constexpr char kNotConnected[] =
    "Could not connect with the instrument. Check communication settings and retry.";
inline constexpr char kNoAnswer[] = "Could not communicate with the instrument.";

enum class LinkNeed { None, Ping, PingAndClock };

// An open link for the time of one command. When the programmer can't be reached, the user is told
// and the object is false.
class InstrumentSession {
 public:
  InstrumentSession(Comm& instrument, const Settings& settings, LinkNeed need, Ui& ui);
  ~InstrumentSession();
  InstrumentSession(const InstrumentSession&) = delete;
  InstrumentSession& operator=(const InstrumentSession&) = delete;

  explicit operator bool() const { return ready_; }

 private:
  Comm& instrument_;
  bool open_ = false;
  bool ready_ = false;
};

}  // namespace qz
