#include "comm/vxcomm/error_texts.h"

#include <algorithm>
#include <iterator>

namespace qz {
namespace {

struct Row {
  int code;
  const char* text;
};

// Callers may know these texts, also those of codes that are not in use any more.
constexpr Row kTexts[] = {
    {1, "Error. Invalid Handle."},
    {2, "Error. Invalid communication channel. Valid channel are LAN, COM and USB."},
    {3, "Error. Invalid communication port. Valid port are COM1...COM10."},
    {4, "Error. Invalid IP address or port. Valid port value is 2101."},
    {5, "Error. Cannot reach the communication port. Please check the Quazel!'s address."},
    {6,
     "Error. Cannot open communication port. Please verify that there are no other programs that "
     "may be currently using your PC COM port."},
    {7, "Error. Invalid baudrate."},
    {8, "Error. Close communication."},
    {9, "Error. The port is not open."},
    {10, "Error. Transmission Error."},
    {11, "Error. Reception Error."},
    {12, "Error. An error occurred during the command transmission."},
    {13, "Error. An error occurred during the command reception."},
    {14, "Error. An error occurred during the command execution."},
    {15, "Error. Unable to open file. Please check the file name and path."},
    {16, "Error. Invalid destination path."},
    {17, "Error. Invalid protocol type. Valid protocol is ymodem."},
    {18, "Error. An error occurred during the file transmission."},
    {19, "Error. An error occurred during the file creation."},
    {20, "Error. Invalid file name. It must be in the 8+3 format."},
    {21, "Error. Invalid source path."},
    {22, "Error. An error occurred during the file reception."},
    {23, "Error. An error occurred during the file reading."},
    {24, "Error. Unable to enter in upgrade mode."},
    {25, "Error. Unable to open file. Please check the file name and path."},
    {26, "Error. An error occurred during the firmware upgrade."},
    {27, "Error. Timeout on MD5 command."},
};

}  // namespace

const char* ErrorText(LinkError error) {
  const auto* row = std::ranges::find(kTexts, static_cast<int>(error), &Row::code);
  return row == std::end(kTexts) ? "" : row->text;
}

}  // namespace qz
