// The way to one programmer. Programs use this interface; tests put their own behind it.
#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

#include "comm/core/byte_channel.h"
#include "comm/core/ymodem.h"

namespace qz {

// The numbers are results of the C interface: they never change.
enum class LinkError {
  None = 0,
  InvalidChannel = 2,
  InvalidPort = 3,
  InvalidAddress = 4,
  NotReachable = 5,
  PortNotOpened = 6,
  InvalidBaudRate = 7,
  NotOpen = 9,
  Transmission = 10,
  Reception = 11,
  CommandTransmission = 12,
  CommandReception = 13,
  CommandExecution = 14,
  FileNotOpened = 15,
  InvalidDestination = 16,
  InvalidProtocol = 17,
  FileTransmission = 18,
  InvalidFileName = 20,
  FileReception = 22,
  FileReading = 23,
  Md5Timeout = 27,
};

// An answer of the programmer. Status '>': done, '!': error, '*': more lines follow.
struct Reply {
  std::string text;  // without the status
  char status = 0;
};

constexpr Milliseconds kNoTimeout = Milliseconds::max();

// Called again and again while a call waits; false ends the wait, and the call fails.
using WaitCallback = std::function<bool()>;

// Whether the programmer has exactly the PC's file.
enum class FileMatch {
  Same,
  Different,
  Unknown,  // no answer, or one that doesn't tell; also for files without a head
};

struct TransferOptions {
  TransferProgress progress;
  WaitCallback wait;
  bool force = false;               // also when the other side has the file already
  std::string protocol = "ymodem";  // there is no other one
};

// Whether a text can stand as a value in a command, in quotes or not. A blank ends it: the rest
// would be taken for options, or another file would be meant. A line end starts another command.
bool IsCommandValue(std::string_view text);

// Whether a file or folder may be made on the card with this path or name. One that ends like an
// answer would end every listing that holds it.
bool IsCreatable(std::string_view path);

// Whether the programmer takes a file of that name, in UTF-8: there are 44 bytes for it.
bool IsSendableName(std::string_view name);

// The MD5 in an answer, its first run of 32 hexadecimal digits; else empty.
std::string FindMd5(const std::string& text);

// `name` in a folder of the programmer.
std::string ProgrammerPath(std::string_view folder, std::string_view name);

// Commands and replies are 8-bit texts, as they travel (common/narrow_text.h). Every call blocks
// until its work is done or has failed.
class ProgrammerLink {
 public:
  static constexpr std::size_t kReplyCapacity = 60000;

  virtual ~ProgrammerLink() = default;

  // Channel "COM" or "USB" with settings such as "COM3,115200", or "LAN" with "192.168.1.20:2101".
  virtual LinkError Open(std::string_view channel, std::string_view settings,
                         const WaitCallback& wait = {}) = 0;
  virtual LinkError Close() = 0;
  virtual bool IsOpen() const = 0;

  // Line ends behind a command are dropped; one within it is an error, and nothing is sent.
  // An answer that is longer than `capacity` is an error; its beginning is in the reply then.
  virtual LinkError SendCommand(std::string_view command,
                                const WaitCallback& wait = {}) = 0;  // reads no reply
  virtual LinkError ReadReply(Reply& reply, Milliseconds timeout, const WaitCallback& wait = {},
                              std::size_t capacity = kReplyCapacity) = 0;
  // Sends a command and reads its reply; an answer with status '!' is no LinkError.
  virtual LinkError Execute(std::string_view command, Reply& reply, Milliseconds timeout,
                            const WaitCallback& wait = {},
                            std::size_t capacity = kReplyCapacity) = 0;

  // Folders and paths on the programmer are written with "\".

  // The MD5 in the file's head tells, and the checksum of all of it: the programmer may hold a
  // part, and may take long to calculate.
  virtual FileMatch CompareFile(const std::filesystem::path& file, std::string_view folder,
                                const WaitCallback& wait = {}) = 0;
  // A file that the other side has already isn't transferred again. Receiving, the MD5 in its head
  // tells that, unless the PC's file is damaged.
  virtual LinkError SendFile(const std::filesystem::path& file, std::string_view folder,
                             const TransferOptions& options = {}) = 0;
  // Stores the bytes as the file `path` of the programmer.
  virtual LinkError SendBuffer(Bytes data, std::string_view path,
                               const TransferOptions& options = {}) = 0;
  // Into the file that the folder holds under that name, whatever its letter case, or a new one.
  virtual LinkError ReceiveFile(std::string_view file, const std::filesystem::path& folder,
                                const TransferOptions& options = {}) = 0;
};

}  // namespace qz
