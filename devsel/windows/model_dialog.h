#pragma once

#include <QDialog>
#include <memory>
#include <string>

#include "devsel/core/model_tables.h"

namespace Ui {
class ModelDialog;
}

namespace qz {

struct ChosenModel {
  std::string model, module;
  std::string channel, settings;
  std::string comDefault, lanDefault, usbDefault;
};

// The programmer's model, the module plugged onto it and the link to it.
class CModelSelDlg : public QDialog {
  Q_OBJECT

 public:
  // `choice` changes only with OK.
  CModelSelDlg(const ProductLine& line, ChosenModel& choice, QWidget* parent = nullptr);
  ~CModelSelDlg() override;

  void accept() override;

 private:
  const ProgrammerModel& Model() const;
  void FillModules(const std::string& selected);
  void FillLink();
  void UpdateModelControls();

  const ProductLine& line_;
  ChosenModel& choice_;
  std::unique_ptr<::Ui::ModelDialog> ui_;
};

}  // namespace qz
