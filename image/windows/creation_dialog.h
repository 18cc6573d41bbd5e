#pragma once

#include <QDialog>
#include <functional>
#include <memory>
#include <string>

namespace Ui {
class CreationDialog;
}

namespace qz {

struct DATAITEM;
class ImageContext;
struct OutputOptions;

// Image file creation: the input items in a list, the output file with its settings, and the recipe
// that they make. OK writes the output.
class CFFMdlg : public QDialog {
  Q_OBJECT

 public:
  // Starts from the recipe, empty for a new image. The information text tells what the target
  // device asks for; an empty one leaves its box out.
  CFFMdlg(ImageContext& context, const std::string& recipe, const std::string& information,
          QWidget* parent = nullptr);
  ~CFFMdlg() override;

  const std::string& Recipe() const { return recipe_; }  // of the written image, after OK

  // Asked about each source that is added and about the output before it is written.
  std::function<bool(const std::string& path, bool isOutput)> mayUse = [](const std::string&,
                                                                          bool) { return true; };

  void accept() override;

 private:
  void Add();
  void Edit();
  void Remove();
  void Browse();
  void AddFile();
  void RefreshItemList();
  void RefreshOutputSettings();
  bool ReadFillByte(std::uint8_t& fillByte);
  bool AskToReplace(const std::string& file);
  bool MayReplace(const OutputOptions& options);
  DATAITEM* SelectedItem() const;

  ImageContext& context_;
  std::string recipe_;
  std::unique_ptr<Ui::CreationDialog> ui_;
};

}  // namespace qz
