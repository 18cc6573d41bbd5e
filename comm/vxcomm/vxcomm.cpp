#include "comm/vxcomm/vxcomm.h"

#include <algorithm>
#include <limits>
#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "comm/core/link.h"
#include "comm/vxcomm/error_texts.h"
#include "common/files.h"
#include "common/narrow_text.h"
#include "common/text.h"

namespace qz {
namespace {

constexpr int kInvalidHandle = 1;
constexpr int kTextCut = 80;
constexpr Milliseconds kLineTimeout{10000};

// The open links, and the text of the last failure. A handle is a number that is never used again:
// a closed one, or any other pointer, is found out without looking at what it points to.
struct Library {
  std::mutex mutex;
  std::map<VX_HANDLE, std::shared_ptr<Link>> links;
  std::uintptr_t lastHandle = 0;
  const char* lastError = "";
};

Library& State() {
  static Library library;
  return library;
}

int Report(LinkError error) {
  if (error != LinkError::None) {
    const std::lock_guard lock(State().mutex);
    State().lastError = ErrorText(error);
  }
  return static_cast<int>(error);
}

// Runs the body of an export: nothing that is thrown may cross the library's border.
template <typename Body>
int Guarded(const Body& body) {
  try {
    return body();
  } catch (...) {
    return Report(LinkError::Transmission);
  }
}

bool IsOpen(VX_HANDLE handle) {
  const std::lock_guard lock(State().mutex);
  return State().links.contains(handle);
}

std::shared_ptr<Link> Find(VX_HANDLE handle) {
  const std::lock_guard lock(State().mutex);
  const auto found = State().links.find(handle);
  if (found != State().links.end()) return found->second;
  State().lastError = "Invalid Handle";
  return nullptr;
}

// Runs `work` on the link of a handle.
template <typename Work>
int With(VX_HANDLE handle, const Work& work) {
  return Guarded([&] {
    const auto link = Find(handle);
    return link ? Report(work(*link)) : kInvalidHandle;
  });
}

// The exports differ only in these conversions.
std::string Narrow(const char* text) {
  return text ? text : "";
}
std::string Narrow(const char16_t* text) {
  return ToNarrow(ToUtf8(text));
}

std::filesystem::path LocalPath(const char* text) {
  return text ? text : "";
}
std::filesystem::path LocalPath(const char16_t* text) {
  return PathFromUtf8(ToUtf8(text));
}

// Answers false when the text was cut.
bool CopyOut(const std::string& text, char16_t* buffer, int size) {
  return CopyToBuffer(FromNarrow(text), buffer, static_cast<std::size_t>(std::max(size, 0)));
}
bool CopyOut(const std::string& text, char* buffer, int size) {
  if (!buffer || size < 1) return false;
  const std::size_t length = std::min(text.size(), static_cast<std::size_t>(size) - 1);
  std::copy_n(text.begin(), length, buffer);
  buffer[length] = '\0';
  return length == text.size();
}

Milliseconds Timeout(int milliseconds) {
  return milliseconds < 0 ? kNoTimeout : Milliseconds(milliseconds);
}

// Only without a buffer no answer is wanted: one without room is too short for any.
template <typename Character>
std::size_t Capacity(const Character* buffer, int size) {
  return buffer ? static_cast<std::size_t>(std::max(size, 0)) : ProgrammerLink::kReplyCapacity;
}

TransferOptions Options(VX_HANDLE handle, std::string protocol, int force,
                        VX_ProgressCallback progress) {
  TransferOptions options;
  options.protocol = std::move(protocol);
  options.force = (force & 0xFF) != 0;
  if (progress) {
    options.progress = [handle, progress](std::uint64_t total, std::uint64_t done) {
      while (std::max(total, done) > std::numeric_limits<int>::max()) {
        total /= 2;
        done /= 2;
      }
      progress(static_cast<int>(total), static_cast<int>(done));
      return IsOpen(handle);  // closing it is how a program cancels a transfer
    };
  }
  return options;
}

template <typename Character>
int GetLastErrorMessage(Character* text, int size) {
  return Guarded([&] {
    const std::lock_guard lock(State().mutex);
    return CopyOut(State().lastError, text, size) ? 0 : kTextCut;
  });
}

template <typename Character>
VX_HANDLE Open(const Character* channelText, const Character* settingsText) {
  VX_HANDLE handle = nullptr;
  Guarded([&] {
    const std::string channel = Narrow(channelText);
    const std::string settings = Narrow(settingsText);
    auto link = std::make_shared<Link>();
    // The link also knows virtual serial ports, which are opened as "COM" here.
    const LinkError error = EqualsIgnoreCase(channel, "USB") ? LinkError::InvalidChannel
                                                             : link->Open(channel, settings);
    if (const int result = Report(error)) return result;
    const std::lock_guard lock(State().mutex);
    const auto made = reinterpret_cast<VX_HANDLE>(++State().lastHandle);
    State().links.emplace(made, std::move(link));
    handle = made;
    return 0;
  });
  return handle;
}

// The link itself ends with the last call that uses it, which may have called back to close it.
int Close(VX_HANDLE handle) {
  return With(handle, [handle](Link&) {
    const std::lock_guard lock(State().mutex);
    State().links.erase(handle);
    return LinkError::None;
  });
}

template <typename Character>
int GetFrame(VX_HANDLE handle, Character* answer, int size, int timeout) {
  return With(handle, [&](Link& link) {
    CopyOut("", answer, size);
    Reply reply;
    const LinkError error = link.ReadReply(reply, Timeout(timeout), {}, Capacity(answer, size));
    if (error == LinkError::None) CopyOut(reply.text + reply.status, answer, size);
    return error;
  });
}

template <typename Character>
int Execute(VX_HANDLE handle, const Character* command, Character* answer, int size, int timeout,
            int* status, VX_WaitCallback wait) {
  return Guarded([&] {
    const std::string line = Narrow(command);  // the answer may go to the same buffer
    CopyOut("", answer, size);
    if (status) *status = 0;
    return With(handle, [&](Link& link) {
      Link::Exchange exchange{kLineTimeout, Timeout(timeout), {}, {}, Capacity(answer, size)};
      if (wait) exchange.beforeLine = [wait] { wait(0); };
      Reply reply;
      const LinkError error = link.Execute(line, reply, exchange);
      if (error == LinkError::None) {
        CopyOut(reply.text, answer, size);
        if (status && reply.status != '*') *status = reply.status;
      }
      return error;
    });
  });
}

template <typename Character>
int SendFile(VX_HANDLE handle, const Character* protocol, const Character* file,
             const Character* folder, int force, VX_ProgressCallback progress) {
  return With(handle, [&](Link& link) {
    return link.SendFile(LocalPath(file), Narrow(folder),
                         Options(handle, Narrow(protocol), force, progress));
  });
}

template <typename Character>
int SendBuffer(VX_HANDLE handle, const Character* protocol, const void* buffer, uint32_t size,
               const Character* file, VX_ProgressCallback progress) {
  return With(handle, [&](Link& link) {
    if (!buffer && size != 0) return LinkError::FileTransmission;
    const Bytes data(static_cast<const std::uint8_t*>(buffer), size);
    return link.SendBuffer(data, Narrow(file), Options(handle, Narrow(protocol), 1, progress));
  });
}

template <typename Character>
int ReceiveFile(VX_HANDLE handle, const Character* protocol, const Character* file,
                const Character* folder, int force, VX_ProgressCallback progress) {
  return With(handle, [&](Link& link) {
    return link.ReceiveFile(Narrow(file), LocalPath(folder),
                            Options(handle, Narrow(protocol), force, progress));
  });
}

}  // namespace
}  // namespace qz

int VX_GetLastErrorMessageW(char16_t* text, int size) {
  return qz::GetLastErrorMessage(text, size);
}
int VX_GetLastErrorMessageA(char* text, int size) {
  return qz::GetLastErrorMessage(text, size);
}

VX_HANDLE VX_OpenCommPortW(const char16_t* channel, const char16_t* settings) {
  return qz::Open(channel, settings);
}
VX_HANDLE VX_OpenCommPortA(const char* channel, const char* settings) {
  return qz::Open(channel, settings);
}
int VX_CloseCommPortW(VX_HANDLE handle) {
  return qz::Close(handle);
}
int VX_CloseCommPortA(VX_HANDLE handle) {
  return qz::Close(handle);
}

int VX_SendFrameW(VX_HANDLE handle, const char16_t* line) {
  return qz::With(handle, [&](qz::Link& link) { return link.SendCommand(qz::Narrow(line)); });
}
int VX_SendFrameA(VX_HANDLE handle, const char* line) {
  return qz::With(handle, [&](qz::Link& link) { return link.SendCommand(qz::Narrow(line)); });
}

int VX_GetFrameW(VX_HANDLE handle, char16_t* answer, int size, int timeout) {
  return qz::GetFrame(handle, answer, size, timeout);
}
int VX_GetFrameA(VX_HANDLE handle, char* answer, int size, int timeout) {
  return qz::GetFrame(handle, answer, size, timeout);
}

int VX_ExeCommandW(VX_HANDLE handle, const char16_t* command, char16_t* answer, int size,
                   int timeout, int* status) {
  return qz::Execute(handle, command, answer, size, timeout, status, nullptr);
}
int VX_ExeCommandA(VX_HANDLE handle, const char* command, char* answer, int size, int timeout,
                   int* status) {
  return qz::Execute(handle, command, answer, size, timeout, status, nullptr);
}
int VX_ExeCommand_CBW(VX_HANDLE handle, const char16_t* command, char16_t* answer, int size,
                      int timeout, int* status, VX_WaitCallback wait) {
  return qz::Execute(handle, command, answer, size, timeout, status, wait);
}
int VX_ExeCommand_CBA(VX_HANDLE handle, const char* command, char* answer, int size, int timeout,
                      int* status, VX_WaitCallback wait) {
  return qz::Execute(handle, command, answer, size, timeout, status, wait);
}

int VX_SendFileW(VX_HANDLE handle, const char16_t* protocol, const char16_t* localFile,
                 const char16_t* programmerFolder, int force, VX_ProgressCallback progress) {
  return qz::SendFile(handle, protocol, localFile, programmerFolder, force, progress);
}
int VX_SendFileA(VX_HANDLE handle, const char* protocol, const char* localFile,
                 const char* programmerFolder, int force, VX_ProgressCallback progress) {
  return qz::SendFile(handle, protocol, localFile, programmerFolder, force, progress);
}
int VX_SendBufferW(VX_HANDLE handle, const char16_t* protocol, const void* buffer, uint32_t size,
                   const char16_t* programmerFile, VX_ProgressCallback progress) {
  return qz::SendBuffer(handle, protocol, buffer, size, programmerFile, progress);
}
int VX_SendBufferA(VX_HANDLE handle, const char* protocol, const void* buffer, uint32_t size,
                   const char* programmerFile, VX_ProgressCallback progress) {
  return qz::SendBuffer(handle, protocol, buffer, size, programmerFile, progress);
}
int VX_ReceiveFileW(VX_HANDLE handle, const char16_t* protocol, const char16_t* programmerFile,
                    const char16_t* localFolder, int force, VX_ProgressCallback progress) {
  return qz::ReceiveFile(handle, protocol, programmerFile, localFolder, force, progress);
}
int VX_ReceiveFileA(VX_HANDLE handle, const char* protocol, const char* programmerFile,
                    const char* localFolder, int force, VX_ProgressCallback progress) {
  return qz::ReceiveFile(handle, protocol, programmerFile, localFolder, force, progress);
}
