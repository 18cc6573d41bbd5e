#include "common/files.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>
#include <fstream>
#include <random>

#include "common/text.h"

namespace qz {
namespace fs = std::filesystem;

fs::path PathFromUtf8(std::string_view path) {
  return fs::path(std::u8string(path.begin(), path.end()));
}

std::string PathToUtf8(const fs::path& path) {
  const std::u8string text = path.u8string();
  return std::string(text.begin(), text.end());
}

std::optional<std::string> ReadFile(const fs::path& path) {
  std::error_code error;
  if (fs::is_directory(path, error)) return std::nullopt;
  std::ifstream file(path, std::ios::binary);
  if (!file) return std::nullopt;
  std::string contents;
  const auto size = fs::file_size(path, error);
  if (!error) contents.reserve(size);
  char block[65536];
  while (file.read(block, sizeof block) || file.gcount() > 0)
    contents.append(block, static_cast<std::size_t>(file.gcount()));
  if (file.bad()) return std::nullopt;
  return contents;
}

namespace {

FilePointer Open(const fs::path& path, const char* mode) {
  return FilePointer(std::fopen(path.c_str(), mode));
}

// Until the data are on the disk.
bool Store(std::FILE& file) {
  return std::fflush(&file) == 0 && ::fsync(::fileno(&file)) == 0;
}

bool Copy(std::FILE& from, const fs::path& path) {
  const FilePointer to = Open(path, "wb");
  if (!to || std::fseek(&from, 0, SEEK_SET) != 0) return false;
  char block[65536];
  while (const std::size_t size = std::fread(block, 1, sizeof block, &from)) {
    if (std::fwrite(block, 1, size, to.get()) != size) return false;
  }
  return std::ferror(&from) == 0 && Store(*to);
}

}  // namespace

SafeFile::SafeFile(const fs::path& path) {
  std::error_code error;
  const bool exists = fs::exists(path, error);
  target_ = exists ? fs::canonical(path, error) : path;
  // A folder or a device such as /dev/null must not be replaced by a file.
  if (error || (exists && !fs::is_regular_file(target_, error))) return;
  // A new file can take the place of one that is protected.
  if (exists && !Open(target_, "r+b")) return;
  do {  // a short name of its own: the target's may be as long as names can be
    aside_ = target_.parent_path() / (".qz" + std::to_string(std::random_device()()) + ".tmp");
    file_ = Open(aside_, "w+bx");
  } while (!file_ && errno == EEXIST);
  if (file_ || !exists) return;
  aside_.clear();  // the folder takes no new files
  file_.reset(std::tmpfile());
}

SafeFile::~SafeFile() {
  if (!file_) return;
  file_.reset();
  RemoveAside();
}

void SafeFile::RemoveAside() {
  std::error_code ignored;
  if (!aside_.empty()) fs::remove(aside_, ignored);
}

bool SafeFile::Write(Bytes data) {
  if (!file_ || std::fwrite(data.data(), 1, data.size(), file_.get()) != data.size())
    failed_ = true;
  return !failed_;
}

bool SafeFile::Write(std::string_view text) {
  return Write(AsBytes(text));
}

bool SafeFile::Seek(std::uint64_t offset) {
  if (!file_ || std::fseek(file_.get(), static_cast<long>(offset), SEEK_SET) != 0) failed_ = true;
  return !failed_;
}

bool SafeFile::Commit() {
  if (!file_) return false;
  const FilePointer file = std::move(file_);
  if (!failed_ && aside_.empty()) return Copy(*file, target_);
  // After a power cut there must be one of the two files, not the new name with nothing in it.
  if (!failed_ && Store(*file)) {
    std::error_code error;
    const fs::file_status old = fs::status(target_, error);
    if (fs::exists(old)) fs::permissions(aside_, old.permissions(), error);
    error.clear();
    fs::rename(aside_, target_, error);
    if (!error) return true;
  }
  RemoveAside();
  return false;
}

bool WriteFile(const fs::path& path, std::string_view contents) {
  SafeFile file(path);
  file.Write(contents);
  return file.Commit();
}

void UseLargePages(void* buffer, std::size_t size) {
  // Whole pages only, as the system wants them; it may refuse, and nothing is lost then.
  const auto page = static_cast<std::size_t>(::sysconf(_SC_PAGESIZE));
  if (std::align(page, page, buffer, size)) ::madvise(buffer, size / page * page, MADV_HUGEPAGE);
}

std::optional<fs::path> FindIgnoringCase(const fs::path& folder, std::string_view name) {
  fs::path found = folder;
  std::error_code error;
  for (const std::string_view part : Tokens(name, "/\\")) {
    const fs::path exact = found / PathFromUtf8(part);
    if (fs::exists(exact, error)) {
      found = exact;
      continue;
    }
    fs::path match;
    for (fs::directory_iterator entry(found, error), end; !error && entry != end;
         entry.increment(error)) {
      if (EqualsIgnoreCase(PathToUtf8(entry->path().filename()), part)) match = entry->path();
    }
    if (match.empty()) return std::nullopt;
    found = match;
  }
  return found;
}

std::string_view LastPathComponent(std::string_view path) {
  return path.substr(path.find_last_of("/\\") + 1);
}

}  // namespace qz
