#pragma once

#include <QDialog>
#include <cstdint>
#include <functional>
#include <memory>

#include "app/core/memory_map/memory_map.h"

namespace Ui {
class MemoryMapDialog;
}

namespace qz {

struct Project;
struct Wording;

// The project's image file against the memories of its device.
class CQZ_MemoryMap : public QDialog {
  Q_OBJECT

 public:
  // `viewData` shows a range of the image file's bytes.
  using ViewData = std::function<void(std::uint32_t start, std::uint32_t length)>;
  CQZ_MemoryMap(const Project& project, const Wording& wording, const DriverHost& drivers,
                ViewData viewData, QWidget* parent);
  ~CQZ_MemoryMap() override;

 private:
  void ViewSelectedBlock();

  MemoryMap map_;
  ViewData viewData_;
  std::unique_ptr<::Ui::MemoryMapDialog> ui_;
};

}  // namespace qz
