// The dialogs that add and edit the items of a recipe. Each checks what was entered before it
// closes; Apply then puts it into the item.
#pragma once

#include <QDialog>
#include <cstdint>
#include <string>

class QFormLayout;
class QHBoxLayout;
class QLineEdit;

namespace qz {

struct DATAITEM;
class ImageContext;

struct AddressRange {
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
  RangeFields AddRange(const char* label, AddressRange range);
  QLineEdit* AddField(const char* label);
  // Reports an end below the start, unless an end of 0 is allowed for an open range.
  bool ReadRange(const RangeFields& fields, AddressRange& range, AddressRange bounds,
                 bool openEnd = false);

  ImageContext& context_;

 private:
  QFormLayout* fields_;
};

class CAddExcludeDlg : public ItemDialog {
 public:
  CAddExcludeDlg(ImageContext& context, AddressRange range, QWidget* parent);
  void accept() override;
  bool Apply(DATAITEM& item) const;

 private:
  RangeFields rangeFields_;
  AddressRange range_;
};

class CAddConstDlg : public ItemDialog {
 public:
  CAddConstDlg(ImageContext& context, AddressRange range, const std::string& pattern,
               QWidget* parent);
  void accept() override;
  bool Apply(DATAITEM& item) const;

 private:
  RangeFields rangeFields_;
  QLineEdit* patternField_;
  AddressRange range_;
  std::string pattern_;
};

class CAddVarDlg : public ItemDialog {
 public:
  CAddVarDlg(ImageContext& context, AddressRange range, std::uint32_t offset, QWidget* parent);
  void accept() override;
  bool Apply(DATAITEM& item) const;

 private:
  RangeFields rangeFields_;
  QLineEdit* offsetField_;
  AddressRange range_;
  std::uint32_t offset_ = 0;
};

class CEditFileDlg : public ItemDialog {
 public:
  CEditFileDlg(ImageContext& context, const DATAITEM& item, QWidget* parent);
  void accept() override;
  bool Apply(DATAITEM& item) const;

 private:
  RangeFields fileFields_, bufferFields_;
  AddressRange natural_, file_, buffer_;
};

}  // namespace qz
