#pragma once

#include <unistd.h>

#include <cerrno>
#include <system_error>
#include <utility>

namespace qz {

// Owns a file descriptor.
class FileHandle {
 public:
  // Throws std::system_error, naming `what`, when there is none.
  FileHandle(int number, const char* what) : number_(number) {
    if (number < 0) throw std::system_error(errno, std::generic_category(), what);
  }
  FileHandle(FileHandle&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
  FileHandle& operator=(FileHandle&&) = delete;
  ~FileHandle() {
    if (number_ >= 0) close(number_);
  }
  operator int() const { return number_; }

 private:
  int number_;
};

}  // namespace qz
