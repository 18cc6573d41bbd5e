#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class InputDialog;
}

namespace qz {

// Asks for one text.
class CDlgInput : public QDialog {
  Q_OBJECT

 public:
  struct Request {
    QString title, label;
    QString value;  // shown first
  };
  explicit CDlgInput(const Request& request, QWidget* parent = nullptr);
  ~CDlgInput() override;

  QString Value() const;  // without blanks around it

 private:
  std::unique_ptr<::Ui::InputDialog> ui_;
};

}  // namespace qz
