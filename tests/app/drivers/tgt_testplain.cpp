// Writes all its commands itself: no device information, no optional export at all.
#include "test_driver.h"

const std::string driverName = "tgt_testplain";

std::vector<TestCommand> commands = {
    {"CONNECT", "-", true, "Connect", {"// Target Connection", "#prog -o cmd -c connect"}},
    {"PROGRAM_FLASH", "-", true, "Program", {"#prog -o cmd -c program -m flash"}, "PROGRAM"},
};

std::vector<TestValue> values = {{"Target I/O", "vddio", "I/O voltage", "3300", {}}};
