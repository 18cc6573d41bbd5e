/*
 * Ties each programmer model to one firmware file name by its hardware, and restarts the
 * programmer by command.
 */
#include "app/core/programmer/firmware.h"

#include "app/core/programmer/comm.h"
#include "app/core/project/project_image.h"
#include "common/files.h"
#include "devsel/core/model_tables.h"

namespace qz {

std::string FirmwareFileName(std::string_view model) {
  return FindModel(model).hardware == Hardware::Small ? "nbcore01.qzd" : "qzcore01.qzd";
}

bool IsFirmwareFile(const std::filesystem::path& file, std::string_view model) {
  // The name must match in case, too; only then is the head read.
  return PathToUtf8(file.filename()) == FirmwareFileName(model) && ReadImageFileChecksums(file);
}

bool ResetProgrammer(Comm& comm) {
  return comm.Execute("#sys -o rst");
}

}  // namespace qz
