#pragma once

#include <filesystem>
#include <memory>
#include <string>

namespace qz {

// A shared library that is loaded at run time and freed with its object.
class DynamicLibrary {
 public:
  DynamicLibrary() = default;
  // When it can't be loaded, the object is empty and `error` (if given) tells why.
  explicit DynamicLibrary(const std::filesystem::path& path, std::string* error = nullptr);

  explicit operator bool() const { return handle_ != nullptr; }

  // A null pointer when the library has no such export.
  template <typename Function>
  Function* Find(const char* name) const {
    return reinterpret_cast<Function*>(FindAddress(name));
  }

  // The file of the library or program that holds the function.
  static std::filesystem::path FileOf(void (*function)());

  // What the system appends to a shared library's name: ".so".
  static const char* Suffix();

 private:
  void* FindAddress(const char* name) const;
  std::shared_ptr<void> handle_;
};

}  // namespace qz
