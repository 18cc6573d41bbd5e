/*
 * Computes a file's MD5 sums in one pass and remembers them by path while the program runs. SumsOf
 * stamps the open file, answers from memory if the stamp is unchanged, and otherwise reads
 * everything. The mutex guards only the memory, so two threads may read the same file at once.
 */
#include "common/file_sums.h"

#include <sys/stat.h>

#include <algorithm>
#include <chrono>
#include <map>
#include <mutex>
#include <vector>

#include "common/files.h"

namespace qz {
namespace {

constexpr std::size_t kHeadSector = 512;
// Card file systems count in steps of two seconds: a file that was changed within one step can
// change again without a new time.
constexpr std::int64_t kCoarsestTime = 3'000'000'000;

// What a change of the file changes.
struct Stamp {
  dev_t device;
  ino_t number;
  off_t size;
  // The status change time: unlike the modification time, programs can't simply set it back.
  std::int64_t time;  // in nanoseconds

  bool operator==(const Stamp&) const = default;
};

// Of the open file: opening one on a server also brings its attributes up to date.
std::optional<Stamp> StampOf(std::FILE& file) {
  struct stat status {};
  if (::fstat(::fileno(&file), &status) != 0 || !S_ISREG(status.st_mode)) return std::nullopt;
  return Stamp{status.st_dev, status.st_ino, status.st_size,
               std::int64_t{status.st_ctim.tv_sec} * 1'000'000'000 + status.st_ctim.tv_nsec};
}

std::int64_t Now() {
  using namespace std::chrono;
  return duration_cast<nanoseconds>(system_clock::now().time_since_epoch()).count();
}

struct Memory {
  std::mutex mutex;
  std::map<std::filesystem::path, std::pair<Stamp, FileSums>> files;
};

Memory& Known() {
  static Memory memory;
  return memory;
}

std::optional<FileSums> Read(std::FILE& file, const std::function<bool()>& wait) {
  FileSums sums;
  Md5 whole, data;
  std::vector<std::uint8_t> block(1 << 20);
  while (const std::size_t size = std::fread(block.data(), 1, block.size(), &file)) {
    const Bytes bytes = Bytes(block).first(size);
    whole.Update(bytes);
    const bool first = sums.size == 0;
    if (first) sums.head = ContainerHead::Find(bytes);
    // fread fills the block unless the file ends, so the head sector lies wholly in the first one.
    // A file of 700 bytes adds 188 here, one of 300 none.
    data.Update(bytes.subspan(first ? std::min(kHeadSector, size) : 0));
    sums.size += size;
    if (wait && !wait()) return std::nullopt;
  }
  // fread also gives 0 after an error, which must not pass for the end.
  if (std::ferror(&file) != 0) return std::nullopt;
  sums.whole = whole.Finish();
  sums.data = data.Finish();
  return sums;
}

}  // namespace

bool FileSums::FitsHead() const {
  // Added in 64 bits, so that a length near 4 GiB can't wrap. A length of 1000 needs a file of
  // 1512 bytes.
  return !head || (size == std::uint64_t{kHeadSector} + head->length && data == head->md5);
}

std::optional<FileSums> SumsOf(const std::filesystem::path& path,
                               const std::function<bool()>& wait) {
  const FilePointer file(std::fopen(path.c_str(), "rbe"));
  const auto stamp = file ? StampOf(*file) : std::nullopt;
  if (!stamp) return std::nullopt;
  const std::int64_t start = Now();
  {
    const std::lock_guard lock(Known().mutex);
    const auto known = Known().files.find(path);
    if (known != Known().files.end() && known->second.first == *stamp) return known->second.second;
  }
  const auto sums = Read(*file, wait);
  // A file changed 2 seconds before the start isn't remembered, since another change might leave
  // the same stamp. The second stamp finds changes made during the reading. The sums are returned
  // in either case.
  if (sums && start - stamp->time > kCoarsestTime && StampOf(*file) == stamp) {
    const std::lock_guard lock(Known().mutex);
    Known().files.insert_or_assign(path, std::pair(*stamp, *sums));
  }
  return sums;
}

}  // namespace qz
