#pragma once

#include <QDialog>
#include <cstdint>
#include <memory>
#include <vector>

namespace Ui {
class VolatileMemoryDialog;
}

namespace qz {

class Comm;
struct ProjectState;

// The volatile memory of each site. Needs an open link.
class CQZ_VolatileMem : public QDialog {
  Q_OBJECT

 public:
  CQZ_VolatileMem(const ProjectState& state, Comm& comm, QWidget* parent);
  ~CQZ_VolatileMem() override;

 private:
  int Site() const;  // from 1
  bool ShowSiteMemory();
  void ShowSite();  // and reports a failure
  void EditVolatileRange();
  std::string Write(std::uint32_t start, const std::vector<std::uint8_t>& bytes, bool allSites);

  const ProjectState& state_;
  Comm& comm_;
  std::unique_ptr<::Ui::VolatileMemoryDialog> ui_;
};

}  // namespace qz
