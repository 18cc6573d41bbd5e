#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class InputStandAloneDialog;
}

namespace qz {

// Asks for one or two texts.
class CDlgInputStandAlone : public QDialog {
  Q_OBJECT

 public:
  struct Request {
    QString title, firstLabel, secondLabel;
    int firstMaximumLength;
    int secondMaximumLength = 0;  // 0: there is no second text
  };
  explicit CDlgInputStandAlone(const Request& request, QWidget* parent = nullptr);
  ~CDlgInputStandAlone() override;

  QString FirstValue() const;  // without blanks around it
  QString SecondValue() const;

 private:
  std::unique_ptr<::Ui::InputStandAloneDialog> ui_;
};

}  // namespace qz
