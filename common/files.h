#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "common/bytes.h"

namespace qz {

std::filesystem::path PathFromUtf8(std::string_view path);
std::string PathToUtf8(const std::filesystem::path& path);

struct FileCloser {
  void operator()(std::FILE* file) const { std::fclose(file); }
};
using FilePointer = std::unique_ptr<std::FILE, FileCloser>;

// The whole file; nothing when it can't be opened or read to its end.
std::optional<std::string> ReadFile(const std::filesystem::path& path);

// Writes a file aside and puts it in its place with Commit: until then, and after any failure, the
// file of that name is as it was. Owner, group and rights stay the old file's. Where the folder
// takes no new files, or a new one couldn't have the old owner, Commit writes over the old
// contents.
class SafeFile {
 public:
  explicit SafeFile(const std::filesystem::path& path);
  ~SafeFile();
  SafeFile(const SafeFile&) = delete;
  SafeFile& operator=(const SafeFile&) = delete;

  bool IsOpen() const { return file_ != nullptr; }
  // After the first failure everything fails, Commit too; checking Commit alone is enough.
  bool Write(Bytes data);
  bool Write(std::string_view text);
  bool Seek(std::uint64_t offset);
  bool Commit();

 private:
  bool OpenAside();
  bool Replace(std::FILE& file) const;
  void RemoveAside();

  std::filesystem::path target_;
  std::filesystem::path aside_;  // empty: it has no name, and goes into the target itself
  FilePointer file_;
  bool failed_ = false;
};

bool WriteFile(const std::filesystem::path& path, std::string_view contents);

// Lets the system back a large buffer that isn't written yet with large pages: most of the time of
// filling it goes into getting small ones.
void UseLargePages(void* buffer, std::size_t size);

// `folder`/`name`, found ignoring letter case when no file has exactly that name. The name may hold
// folders of its own, separated by "/" or "\". Nothing when there is no such file or folder.
std::optional<std::filesystem::path> FindIgnoringCase(const std::filesystem::path& folder,
                                                      std::string_view name);

// Whether an existing file lies in the folder or deeper in it, behind links and "..".
bool LiesIn(const std::filesystem::path& file, const std::filesystem::path& folder);

// When the file was last changed, replaced included, in nanoseconds; 0 without a file. Unlike the
// time that folders show it can't be set: unpacked files often have the same one.
std::int64_t ChangeTime(const std::filesystem::path& file);

// The text after the last "/" or "\".
std::string_view LastPathComponent(std::string_view path);

}  // namespace qz
