#include <QApplication>

#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/tools/hex_viewer_dialog.h"
#include "app/windows/main_window.h"
#include "app/windows/memory_map_dialog.h"

namespace qz {

void ShowMemoryMap(const Project& project, const Wording& wording, const DriverHost& drivers,
                   QWidget& parent) {
  const auto viewData = [&](std::uint32_t start, std::uint32_t length) {
    CQZ_FileHexViewer(wording, ImageSource(project.imagePath, start, length),
                      QApplication::activeWindow())
        .exec();
  };
  CQZ_MemoryMap(project, wording, drivers, viewData, &parent).exec();
}

void AnalyseMemoryMaps(CommandContext& context) {
  ShowMemoryMap(context.state.project, context.state, context.drivers, context.window);
}

}  // namespace qz
