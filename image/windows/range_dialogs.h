// The dialogs that add and edit the items of a recipe. Each checks what was entered before it
// closes; Apply then puts it into the item.
#pragma once

#include <QDialog>
#include <cstdint>
#include <string>

#include "image/core/item.h"

class QFormLayout;
class QHBoxLayout;
class QLineEdit;

namespace qz {

class ImageContext;

struct ItemRange {
  std::uint32_t start = 0, end = 0;
};

// Reads a field that shows a hexadecimal number; errors are reported and bring the focus back.
bool GetHexField(ImageContext& context, QLineEdit& edit, std::uint32_t& value,
                 std::uint32_t minimum, std::uint32_t maximum);

class ItemDialog : public QDialog {
 protected:
  ItemDialog(ImageContext& context, const char* title, const char* explanation, QWidget* parent);

  struct RangeFields {
    QLineEdit *start, *end;
  };
  RangeFields AddRange(const char* label, ItemRange range);
  QLineEdit* AddField(const char* label);
  struct RangeRules {
    ItemRange bounds = {0, 0xFFFFFFFF};
    bool openEnd = false;  // an end of 0 is fine after any start
    bool warnToo = false;  // an end below the start is told once more, as a warning
  };
  bool ReadRange(const RangeFields& fields, ItemRange& range, const RangeRules& rules);

  ImageContext& context_;

 private:
  QFormLayout* fields_;
};

class CAddExcludeDlg : public ItemDialog {
 public:
  CAddExcludeDlg(ImageContext& context, ItemRange range, QWidget* parent);
  void accept() override;
  bool Apply(DATAITEM& item) const;

 private:
  RangeFields rangeFields_;
  ItemRange range_;
};

class CAddConstDlg : public ItemDialog {
 public:
  CAddConstDlg(ImageContext& context, ItemRange range, const std::string& pattern, QWidget* parent);
  void accept() override;
  bool Apply(DATAITEM& item) const;

 private:
  RangeFields rangeFields_;
  QLineEdit* patternField_;
  ItemRange range_;
  std::string pattern_;
};

class CAddVarDlg : public ItemDialog {
 public:
  CAddVarDlg(ImageContext& context, ItemRange range, std::uint32_t offset, QWidget* parent);
  void accept() override;
  bool Apply(DATAITEM& item) const;

 private:
  RangeFields rangeFields_;
  QLineEdit* offsetField_;
  ItemRange range_;
  std::uint32_t offset_ = 0;
};

class CEditFileDlg : public ItemDialog {
 public:
  CEditFileDlg(ImageContext& context, const DATAITEM& item, QWidget* parent);
  void accept() override;
  void Apply(DATAITEM& item) const { item = item_; }

 private:
  RangeFields fileFields_, bufferFields_;
  DATAITEM item_;  // as it will be
};

}  // namespace qz
