#pragma once

#include <QDialog>
#include <memory>
#include <vector>

class QLineEdit;
namespace Ui {
class NetworkSettingsDialog;
}

namespace qz {

class Comm;
struct Wording;

// The programmer's network parameters. Those that were changed are sent on OK; they hold after the
// programmer's next start. Needs an open link.
class CQZ_ProgrammerSettings : public QDialog {
  Q_OBJECT

 public:
  CQZ_ProgrammerSettings(const Wording& wording, Comm& comm, QWidget* parent);
  ~CQZ_ProgrammerSettings() override;

  void accept() override;

 private:
  struct Field {
    const char* parameter;
    QLineEdit* edit;
    QString value = {};  // as the programmer has it

    bool IsChanged() const;
  };

  void ReadNetworkSettings();
  void WriteNetworkSettings();
  bool Validate();

  Comm& comm_;
  std::unique_ptr<::Ui::NetworkSettingsDialog> ui_;
  std::vector<Field> fields_;
};

}  // namespace qz
