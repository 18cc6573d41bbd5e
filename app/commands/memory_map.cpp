#include <QApplication>

#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/tools/hex_viewer_dialog.h"
#include "app/windows/main_window.h"
#include "app/windows/memory_map_dialog.h"

namespace qz {

void AnalyseMemoryMaps(CommandContext& context) {
  const auto viewData = [&context](std::uint32_t start, std::uint32_t length) {
    CQZ_FileHexViewer(context.state, ImageSource(context.state.project.imagePath, start, length),
                      QApplication::activeWindow())
        .exec();
  };
  CQZ_MemoryMap(context.state, context.drivers, viewData, &context.window).exec();
}

}  // namespace qz
