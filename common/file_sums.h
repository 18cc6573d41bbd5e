#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>

#include "common/checksum.h"
#include "common/container_head.h"

namespace qz {

struct FileSums {
  std::uint64_t size = 0;
  Md5Digest whole{};
  Md5Digest data{};  // of what follows the first 512 bytes

  // What the file itself tells of its data, when it begins as images, modules and firmware do.
  std::optional<ContainerHead> head;
  // Whether length and MD5 of the data are those in the head: else the file is damaged, or still
  // being written. True without a head.
  bool FitsHead() const;
};

// Reads the file once; later calls know the answer until it changes. Nothing when it can't be read,
// or `wait`, which is called again and again meanwhile, answers false.
std::optional<FileSums> SumsOf(const std::filesystem::path& file,
                               const std::function<bool()>& wait = {});

}  // namespace qz
