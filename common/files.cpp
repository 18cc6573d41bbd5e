#include "common/files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <fstream>
#include <random>

#include "common/format.h"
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

// Writes over the contents of a file, once there is room for the new ones: a full disk must not
// take the old ones with it.
bool Overwrite(const fs::path& path, std::FILE& from) {
  const FilePointer to = Open(path, "r+b");
  if (!to || std::fseek(&from, 0, SEEK_END) != 0) return false;
  const int file = ::fileno(to.get());
  ::flock(file, LOCK_EX);  // two programs that save at once must not mix their texts
  const long size = std::ftell(&from);
  struct stat old {};
  if (size < 0 || ::fstat(file, &old) != 0) return false;
  if (size > 0 && ::posix_fallocate(file, 0, size) != 0) {
    (void)!::ftruncate(file, old.st_size);
    return false;
  }
  std::rewind(&from);
  char block[65536];
  while (const std::size_t count = std::fread(block, 1, sizeof block, &from)) {
    if (std::fwrite(block, 1, count, to.get()) != count) return false;
  }
  return std::ferror(&from) == 0 && std::fflush(to.get()) == 0 && ::ftruncate(file, size) == 0 &&
         Store(*to);
}

constexpr std::string_view kAsideStart = ".qz", kAsideEnd = ".tmp";

// Short: the target's name may be as long as names can be.
fs::path AsideIn(const fs::path& folder) {
  return folder / Format("%s%u%s", kAsideStart, std::random_device()(), kAsideEnd);
}

// What killed programs left. A running one has its file locked.
void RemoveLeftovers(const fs::path& folder) {
  std::error_code error;
  for (fs::directory_iterator entry(folder.empty() ? "." : folder, error), end;
       !error && entry != end; entry.increment(error)) {
    const std::string name = entry->path().filename().string();
    const std::size_t numberEnd = name.find_first_not_of("0123456789", kAsideStart.size());
    if (!name.starts_with(kAsideStart) || numberEnd == name.npos ||
        name.substr(numberEnd) != kAsideEnd) {
      continue;
    }
    std::error_code ignored;
    if (!fs::is_regular_file(entry->symlink_status(ignored))) continue;
    const FilePointer file = Open(entry->path(), "r+b");
    if (file && ::flock(::fileno(file.get()), LOCK_EX | LOCK_NB) == 0)
      fs::remove(entry->path(), ignored);
  }
}

// A shared folder may have rules of its own for them; an empty file shows what they give.
mode_t RightsOfNewFiles(const fs::path& folder) {
  const fs::path path = AsideIn(folder);
  const FilePointer file = Open(path, "wx");
  struct stat status {};
  const bool known = file && ::fstat(::fileno(file.get()), &status) == 0;
  std::error_code ignored;
  if (file) fs::remove(path, ignored);
  return known ? status.st_mode & 0777 : 0644;
}

// False when the old file has an access list that the new one can't get.
bool CopyAccessList(const fs::path& from, int to) {
  constexpr char kName[] = "system.posix_acl_access";
  char list[4096];
  const ssize_t size = ::getxattr(from.c_str(), kName, list, sizeof list);
  return size <= 0 || ::fsetxattr(to, kName, list, static_cast<std::size_t>(size), 0) == 0;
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
  RemoveLeftovers(target_.parent_path());
  for (int tries = 0; tries < 5 && !OpenAside(); ++tries) {
  }
  if (file_ || !exists) return;
  aside_.clear();  // the folder takes no new files
  file_.reset(std::tmpfile());
}

// Until the end only its writer may read it: a file that is being enciphered stands there plain.
bool SafeFile::OpenAside() {
  aside_ = AsideIn(target_.parent_path());
  const int file = ::open(aside_.c_str(), O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, 0600);
  if (file < 0) return false;
  file_.reset(::fdopen(file, "w+b"));
  ::flock(file, LOCK_EX);
  // Another program may just have taken it for a leftover.
  std::error_code ignored;
  if (!fs::exists(aside_, ignored)) file_.reset();
  return file_ != nullptr;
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
  bool stored = false;
  // After a power cut there must be one of the two files, not the new name with nothing in it.
  if (!failed_ && Store(*file)) {
    if (!aside_.empty() && Replace(*file)) return true;
    stored = Overwrite(target_, *file);
  }
  RemoveAside();
  return stored;
}

// False when it can't have the old file's owner, access list or place.
bool SafeFile::Replace(std::FILE& file) const {
  const int descriptor = ::fileno(&file);
  struct stat old {
  }, aside{};
  if (::stat(target_.c_str(), &old) == 0) {
    if (::fstat(descriptor, &aside) != 0) return false;
    const bool sameOwner = old.st_uid == aside.st_uid && old.st_gid == aside.st_gid;
    if (!sameOwner && ::fchown(descriptor, old.st_uid, old.st_gid) != 0) return false;
    if (!CopyAccessList(target_, descriptor)) return false;
  } else {
    old.st_mode = RightsOfNewFiles(target_.parent_path());
  }
  (void)::fchmod(descriptor, old.st_mode & 07777);  // some file systems have no rights
  return std::rename(aside_.c_str(), target_.c_str()) == 0;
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

bool LiesIn(const fs::path& file, const fs::path& folder) {
  std::error_code error;
  const fs::path realFolder = fs::canonical(folder, error);
  if (error) return false;
  const fs::path place = fs::canonical(file, error).lexically_relative(realFolder);
  return !place.empty() && *place.begin() != "..";
}

std::int64_t ChangeTime(const fs::path& file) {
  struct stat status {};
  if (::stat(file.c_str(), &status) != 0) return 0;
  return std::int64_t{status.st_ctim.tv_sec} * 1'000'000'000 + status.st_ctim.tv_nsec;
}

std::string_view LastPathComponent(std::string_view path) {
  return path.substr(path.find_last_of("/\\") + 1);
}

}  // namespace qz
