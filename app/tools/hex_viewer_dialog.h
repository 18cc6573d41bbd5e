#pragma once

#include <QDialog>
#include <memory>

#include "app/core/files/hex_source.h"

namespace Ui {
class HexViewerDialog;
}

namespace qz {

struct Wording;

// A file as a hex dump; reads only the page that it shows.
class CQZ_FileHexViewer : public QDialog {
  Q_OBJECT

 public:
  CQZ_FileHexViewer(const Wording& wording, HexSource source, QWidget* parent);
  ~CQZ_FileHexViewer() override;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  void ShowPage(int selectedRow);
  void ShowAddress();
  void GoToAddress();
  void ScrollRows(int rows);
  bool HandleKey(int key);

  HexSource source_;
  std::unique_ptr<::Ui::HexViewerDialog> ui_;
};

}  // namespace qz
