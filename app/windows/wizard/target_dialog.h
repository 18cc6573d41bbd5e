#pragma once

#include <memory>

#include "app/windows/wizard/wizard_page.h"

namespace Ui {
class TargetDialog;
}

namespace qz {

// Step 1: the target device and the image file.
class CQZ_SelectTargetDlg : public WizardPage {
  Q_OBJECT

 public:
  // `ui` tells about a device that can't be taken.
  CQZ_SelectTargetDlg(Project& draft, const ProjectState& state, DriverHost& drivers, Ui& ui,
                      QWidget* parent);
  ~CQZ_SelectTargetDlg() override;

 private:
  void ChooseDevice();
  void ChooseImageFile();
  void EditImage();
  void ViewImage();
  bool CheckPath(const std::string& path, bool isImage);
  bool MayReplace(const std::string& image);
  void Next();
  void Refresh();

  Project& draft_;
  const ProjectState& state_;
  DriverHost& drivers_;
  Ui& messages_;
  std::string sharedImage_;  // of other projects too, which the user knows
  std::unique_ptr<::Ui::TargetDialog> ui_;
};

}  // namespace qz
