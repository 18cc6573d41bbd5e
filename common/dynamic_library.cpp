/*
 * Wraps the system's loader; copies of an object share one handle, and the last to go closes it,
 * after which addresses found through it are invalid.
 */
#include "common/dynamic_library.h"

#include <dlfcn.h>

namespace qz {

DynamicLibrary::DynamicLibrary(const std::filesystem::path& path, std::string* error) {
  // With an absolute path dlopen doesn't search the library folders; RTLD_NOW reports unresolved
  // symbols here.
  void* const handle = dlopen(std::filesystem::absolute(path).c_str(), RTLD_NOW | RTLD_LOCAL);
  if (handle) {
    handle_ = std::shared_ptr<void>(handle, dlclose);
  } else if (error) {
    *error = dlerror();
  }
}

void* DynamicLibrary::FindAddress(const char* name) const {
  return handle_ ? dlsym(handle_.get(), name) : nullptr;
}

std::filesystem::path DynamicLibrary::FileOf(void (*function)()) {
  Dl_info info{};
  dladdr(reinterpret_cast<void*>(function), &info);
  return std::filesystem::absolute(info.dli_fname ? info.dli_fname : "");
}

const char* DynamicLibrary::Suffix() {
  return ".so";
}

}  // namespace qz
