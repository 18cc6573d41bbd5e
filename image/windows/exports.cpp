// The exports that open the dialog.
#include <QApplication>
#include <QMessageBox>

#include "common/text.h"
#include "common/windows/busy.h"
#include "common/windows/qt_text.h"
#include "image/library/library_context.h"
#include "image/library/qzimage.h"
#include "image/windows/creation_dialog.h"

namespace {

bool CanShowWindows() {
  return qobject_cast<QApplication*>(QCoreApplication::instance()) != nullptr;
}

void ShowError(const std::string& text, const std::string& place) {
  if (!CanShowWindows()) return;
  const qz::DialogScope scope;
  QMessageBox box(QMessageBox::Critical, "File Merge Creation Error", qz::ToQString(text),
                  QMessageBox::Ok, QApplication::activeWindow());
  box.setInformativeText(qz::ToQString(place));
  box.exec();
}

// Every export reports errors in a box, whichever is called first.
const bool kErrorsShown = [] {
  qz::LibraryContext().errorSink = ShowError;
  return true;
}();

}  // namespace

int QZIMAGE_OpenDlg(char16_t* recipe, int size) {
  return QZIMAGE_OpenDlg_V2(recipe, size, nullptr);
}

int QZIMAGE_OpenDlg_V2(char16_t* recipe, int size, const char16_t* information) {
  return QZIMAGE_OpenDlg_V3(recipe, size, information, nullptr, nullptr);
}

int QZIMAGE_OpenDlg_V3(char16_t* recipe, int size, const char16_t* information,
                       QZIMAGE_FILECHECK check, void* checkContext) {
  if (!CanShowWindows()) return 0;
  return qz::Guarded([&](qz::ImageContext& context) {
    std::string newRecipe;
    {
      qz::CFFMdlg dialog(context, qz::ToUtf8(recipe), qz::ToUtf8(information),
                         QApplication::activeWindow());
      if (check) {
        dialog.mayUse = [=](const std::string& path, bool isOutput) {
          return check(checkContext, qz::ToUtf16(path).c_str(), isOutput) != 0;
        };
      }
      if (dialog.exec() != QDialog::Accepted) return 0;
      newRecipe = dialog.Recipe();
    }
    const std::size_t length = qz::ToUtf16(newRecipe).size();
    if (!recipe || size <= 0 || length >= static_cast<std::size_t>(size)) {
      QMessageBox::information(
          QApplication::activeWindow(), "qzimage",
          "ERROR: The source buffer size is too small for this command line buffer! ");
      return 0;
    }
    qz::CopyToBuffer(newRecipe, recipe, static_cast<std::size_t>(size));
    return 1;
  });
}
