#pragma once

#include <QDialog>
#include <QTimer>
#include <array>
#include <memory>

#include "app/core/programmer/io_control.h"

namespace Ui {
class IoPanelDialog;
}
class QCheckBox;
class QComboBox;
class QLabel;
class QLineEdit;

namespace qz {

class Comm;
struct ProjectState;

// Power supplies and ISP lines of each site, set and watched by hand. Needs an open link.
class CQZ_ISP_Test : public QDialog {
  Q_OBJECT

 public:
  // The measured values are read again with every `refresh`.
  CQZ_ISP_Test(ProjectState& state, Comm& comm, QWidget* parent = nullptr,
               std::chrono::milliseconds refresh = std::chrono::seconds(2));
  ~CQZ_ISP_Test() override;

 protected:
  void keyPressEvent(QKeyEvent* event) override;

 private:
  struct LineControls {
    QLabel* label;
    QComboBox* mode;
    QCheckBox* level;
    QCheckBox* pullUp;  // null for a line without one
  };

  void AddLines();
  void ConnectControls();

  void Start();
  bool ResetSites(int sites);
  void RefreshSiteView();
  bool RefreshLine(int site, IspLine line);
  void OnRefreshTimer();
  bool RefreshMeasurements();

  void OnLineModeChange(IspLine line);
  void SetPpsOutput();
  void SetIspIoVoltage();
  void SetAnalogOutput();

  LineControls& Controls(IspLine line) { return lines_[static_cast<std::size_t>(line)]; }
  int SelectedSite() const;  // from 0; -1 when the start-up didn't get that far

  // These tell the user which command failed.
  bool Check(bool done);
  bool SendPanelCommand(const std::string& command);
  std::optional<std::uint32_t> ReadPanelValue(const std::string& command);
  bool ShowPanelValue(const std::string& command, QLineEdit& edit);
  void ShowReadBack(const std::string& command, const char* message);

  TestRegisters registers_;
  IoControl control_;
  bool smallModel_ = false;
  std::array<LineControls, kIspLines> lines_{};
  QTimer timer_;
  std::unique_ptr<::Ui::IoPanelDialog> ui_;
};

}  // namespace qz
