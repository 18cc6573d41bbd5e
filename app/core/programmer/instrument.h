#pragma once

#include <string>

namespace qz {

class Ui;
struct Settings;

// The link to the programmer, as the commands of the main window need it.
class Instrument {
 public:
  virtual ~Instrument() = default;
  virtual bool Open(const Settings& settings) = 0;
  virtual bool Execute(const std::string& command, std::string* reply = nullptr) = 0;
  virtual bool SetClock() = 0;
  virtual bool Close() = 0;
};

inline constexpr char kNotConnected[] =
    "Could not connect with the instrument. Check communication settings and retry.";
inline constexpr char kNoAnswer[] = "Could not communicate with the instrument.";

enum class LinkNeed { None, Ping, PingAndClock };

// An open link for the time of one command. When the programmer can't be reached, the user is told
// and the object is false.
class InstrumentSession {
 public:
  InstrumentSession(Instrument& instrument, const Settings& settings, LinkNeed need, Ui& ui);
  ~InstrumentSession();
  InstrumentSession(const InstrumentSession&) = delete;
  InstrumentSession& operator=(const InstrumentSession&) = delete;

  explicit operator bool() const { return ready_; }

 private:
  Instrument& instrument_;
  bool open_ = false;
  bool ready_ = false;
};

}  // namespace qz
