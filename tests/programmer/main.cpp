/*
 * Runs the simulated programmer as a program of its own. It turns pairs of option and value into
 * SimulatorOptions, blocks the signals that end it, starts the simulator and prints its LAN and
 * serial settings. From then on the main thread just waits for a signal, and commands are printed
 * through the onCommand callback.
 */
#include <csignal>
#include <cstdio>
#include <exception>
#include <string>
#include <vector>

#include "common/files.h"
#include "common/number_text.h"
#include "tests/programmer/simulator.h"

namespace {

constexpr char kUsage[] =
    "A simulated programmer on the local network and on a pseudo-terminal. It prints where it can\n"
    "be reached, then each command that it gets, until Ctrl+C.\n"
    "\n"
    "programmer_simulator [OPTION VALUE]...\n"
    "  --card FOLDER       what is on its card (programmer_card)\n"
    "  --port NUMBER       TCP and UDP port (2101); 0 chooses a free one\n"
    "  --model CODE        h10001 (QZ-PRG01A in \"Model Selection\"), h10002 (QZ-PRG02A),\n"
    "                      h10004 (QZ-PRG04A), h10008 (QZ-PRG08A, TF-808B) or h20001 (Nimbo1);\n"
    "                      without it, h10008\n"
    "  --module yes        a relay or demultiplexer module is connected\n"
    "  --serial TEXT       its serial number (00012345)\n"
    "  --password TEXT     for enciphered files (lemon)\n"
    "  --fault FAULT       KIND[=VALUE][@N] [TEXT]: on each command that contains TEXT, or only "
    "on\n"
    "                      the N-th of them. Can be given again. Kinds:\n"
    "\n";

}  // namespace

int main(int count, char** arguments) {
  qz::SimulatorOptions options;
  options.card = "programmer_card";
  options.port = 2101;
  // Kept as text, since the simulator that takes them doesn't exist before the options are read.
  std::vector<std::string> faults;
  // Steps over a name and its value at once. A last name without a value gets an empty one, which
  // no option accepts, so the usage appears.
  for (int i = 1; i < count; i += 2) {
    const std::string name = arguments[i];
    const std::string value = i + 1 < count ? arguments[i + 1] : "";
    if (name == "--card" && !value.empty()) {
      options.card = qz::PathFromUtf8(value);
    } else if (name == "--port" && !value.empty()) {
      // Text that isn't a number gives 0, which chooses a free port.
      options.port = static_cast<std::uint16_t>(qz::ParseNumberText(value).value_or(0));
    } else if (name == "--model" && !value.empty()) {
      options.model = qz::ParseNumberText(value).value_or(0);
    } else if (name == "--module" && !value.empty()) {
      options.module = value == "yes";
    } else if (name == "--serial" && !value.empty()) {
      options.serialNumber = value;
    } else if (name == "--password" && !value.empty()) {
      options.cipherPassword = value;
    } else if (name == "--fault" && !value.empty()) {
      faults.push_back(value);
    } else {
      std::fputs((kUsage + qz::FaultHelp()).c_str(), stdout);
      // Asking for help is a success; anything else that leads here is a wrong call.
      return name == "--help" ? 0 : 2;
    }
  }
  options.onCommand = [](std::string_view command) {
    // A string_view needn't end with a zero, so its length goes along.
    std::printf("%.*s\n", static_cast<int>(command.size()), command.data());
    // Output to a pipe or a file would otherwise wait in the buffer until much later.
    std::fflush(stdout);
  };

  // Blocked before the simulator's thread starts: the signals are for sigwait alone.
  sigset_t signals;
  sigemptyset(&signals);
  sigaddset(&signals, SIGINT);
  sigaddset(&signals, SIGTERM);
  // A new thread inherits this mask. With an unblocked signal in some thread, the default action
  // would end the process without the simulator's destructor.
  sigprocmask(SIG_BLOCK, &signals, nullptr);
  try {
    qz::ProgrammerSimulator simulator(options);
    for (const std::string& fault : faults) simulator.AddFault(fault);
    std::printf("LAN %s\nCOM %s\n", simulator.LanSettings().c_str(),
                simulator.SerialSettings().c_str());
    std::fflush(stdout);
    int signal = 0;
    // Returns on Ctrl+C or SIGTERM; leaving the block then destroys the simulator.
    sigwait(&signals, &signal);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
  return 0;
}
