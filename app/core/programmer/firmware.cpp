#include "app/core/programmer/firmware.h"

#include <array>
#include <fstream>

#include "app/core/programmer/comm.h"
#include "common/container_head.h"
#include "common/files.h"
#include "common/text.h"
#include "devsel/core/model_tables.h"

namespace qz {

std::string FirmwareFileName(std::string_view model) {
  return FindModel(model).hardware == Hardware::Small ? "nbcore01.qzd" : "qzcore01.qzd";
}

bool IsFirmwareFile(const std::filesystem::path& file, std::string_view model) {
  if (PathToUtf8(file.filename()) != FirmwareFileName(model)) return false;
  std::array<char, ContainerHead::kSize> bytes{};
  std::ifstream stream(file, std::ios::binary);
  return stream.read(bytes.data(), bytes.size()) &&
         StartsWithIgnoreCase({bytes.data(), bytes.size()}, ".QZ");
}

bool ResetProgrammer(Comm& comm) {
  return comm.Execute("#sys -o rst");
}

}  // namespace qz
