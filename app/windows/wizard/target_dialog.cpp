/*
 * Lets the user choose the target device and the image file, and writes both into the project
 * draft. The handlers that change the draft then call Refresh, which sets the widgets from the
 * draft and the radio buttons. A file picked with the browse button must pass CheckPath before it
 * reaches the draft, and the image dialog gets the same check as a callback. The choice to work
 * without an image touches the draft only in Next, so until then the user can switch back and find
 * the file still there.
 */
#include "app/windows/wizard/target_dialog.h"

#include <QApplication>
#include <QClipboard>
#include <algorithm>

#include "app/commands/commands.h"
#include "app/core/programmer/driver_module.h"
#include "app/core/project/image_users.h"
#include "app/core/project/project_image.h"
#include "app/core/project/stored_paths.h"
#include "app/core/text/branding.h"
#include "app/windows/file_choice.h"
#include "app/windows/messages.h"
#include "comm/core/programmer_link.h"
#include "common/files.h"
#include "common/format.h"
#include "common/narrow_text.h"
#include "common/text.h"
#include "common/windows/busy.h"
#include "common/windows/icons.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "devsel/core/model_tables.h"
#include "devsel/qzutil.h"
#include "image/library/qzimage.h"
#include "ui_target_dialog.h"

namespace qz {
namespace {

constexpr std::size_t kRecipeRoom = 100'000;  // for the items that are added to a recipe

// The getter fills a buffer of kSelectionTextSize characters. It starts zeroed, so a getter that
// writes nothing gives an empty text.
std::string Answer(int (*getText)(char16_t*)) {
  char16_t text[kSelectionTextSize] = {};
  getText(text);
  return ToUtf8(text);
}

std::filesystem::path Workspace(const ProjectState& state) {
  return PathFromUtf8(state.settings.workspace);
}

}  // namespace

CQZ_SelectTargetDlg::CQZ_SelectTargetDlg(Project& draft, const ProjectState& state,
                                         DriverHost& drivers, Ui& ui, QWidget* parent)
    : WizardPage(parent),
      draft_(draft),
      state_(state),
      drivers_(drivers),
      messages_(ui),
      ui_(std::make_unique<::Ui::TargetDialog>()) {
  ui_->setupUi(this);
  Prepare(state, *ui_->banner, 1);
  ui_->next->setDefault(true);

  for (QLabel* const value : {ui_->manufacturer, ui_->device}) MakeBold(*value);
  const QPixmap note = LoadIcon(":/app/about.svg").pixmap(20);
  for (QLabel* const icon : {ui_->integrityIcon, ui_->requirementIcon}) icon->setPixmap(note);
  ui_->integrity->setStyleSheet(NoteSheet());

  // A new draft, still without a manufacturer, starts with an image. One that has a device but no
  // programmerImagePath was made without an image and starts that way again.
  const bool withImage = draft.target.manufacturer.empty() || !draft.programmerImagePath.empty();
  (withImage ? ui_->withImage : ui_->withoutImage)->setChecked(true);
  // Without its image a project programs nothing, and passes.
  ui_->withoutImage->setEnabled(state.rights[UI_IMAGE_CREATION] ||
                                draft.programmerImagePath.empty());
  ui_->editDevice->setEnabled(state.rights[UI_DEVICE_SELECTION]);
  // Must follow the choice of the radio button, which it reads. The signals are connected further
  // down, so setting the button didn't call it yet.
  Refresh();

  connect(ui_->editDevice, &QPushButton::clicked, this, &CQZ_SelectTargetDlg::ChooseDevice);
  connect(ui_->browse, &QPushButton::clicked, this, &CQZ_SelectTargetDlg::ChooseImageFile);
  connect(ui_->editImage, &QPushButton::clicked, this, &CQZ_SelectTargetDlg::EditImage);
  connect(ui_->viewImage, &QPushButton::clicked, this, &CQZ_SelectTargetDlg::ViewImage);
  connect(ui_->copy, &QPushButton::clicked, this,
          [this] { QGuiApplication::clipboard()->setText(ui_->integrity->toPlainText()); });
  // toggled fires when the button is checked and when it is unchecked, so this one connection
  // covers both ways.
  connect(ui_->withImage, &QRadioButton::toggled, this, &CQZ_SelectTargetDlg::Refresh);
  connect(ui_->next, &QPushButton::clicked, this, &CQZ_SelectTargetDlg::Next);
  connect(ui_->cancel, &QPushButton::clicked, this, &QDialog::reject);
}

CQZ_SelectTargetDlg::~CQZ_SelectTargetDlg() = default;

void CQZ_SelectTargetDlg::ChooseDevice() {
  // The same choice of name as in Refresh: the device list opens at the name that the window
  // shows.
  const std::string& shown = state_.edition == 2 ? draft_.displayDevice : draft_.target.device;
  QZ_DevListSetDevice(ToUtf16(draft_.target.manufacturer).c_str(), ToUtf16(shown).c_str());
  // With any other answer the draft stays as it is.
  if (QZ_DevListOpenDlg() != 1) return;

  char16_t manufacturer[kSelectionTextSize] = {}, device[kSelectionTextSize] = {};
  QZ_DevListGetDevice(manufacturer, device);
  const DeviceChoice choice{{ToUtf8(manufacturer), ToUtf8(device), Answer(QZ_DevListGetDriver)},
                            Answer(QZ_DevListGetDeviceSecondary),
                            Answer(QZ_DevListGetDeviceSocketAdapter)};
  // Refresh follows whatever the outcome, because it shows what the draft holds now and not the
  // choice.
  ChangeTarget(draft_, choice, state_, drivers_, messages_);
  Refresh();
}

void CQZ_SelectTargetDlg::ChooseImageFile() {
  const auto text = [this](const char* english) {
    return ToQString(StripProductWord(english, state_)).trimmed();
  };
  const QString file =
      ChooseFile(this, text("Select a Quazel! Image file"),
                 ToQString(PathToUtf8(WorkspaceFolder(Workspace(state_), kImagesFolder))),
                 text("Quazel! Image Files (*.qzi)"), "qzi");
  // An empty name ends this without a word; a name that CheckPath refuses was already reported
  // there.
  if (file.isEmpty() || !CheckPath(file.toStdString(), true)) return;
  SetImageFile(draft_, file.toStdString());
  Refresh();
}

void CQZ_SelectTargetDlg::EditImage() {
  const auto folder = WorkspaceFolder(Workspace(state_), kImagesFolder);
  QZIMAGE_SetDefaultImagePath(ToUtf16(PathToUtf8(folder)).c_str());
  // The dialog changes the recipe in place, so the buffer must be larger than the text. A recipe
  // of 300 characters gets a buffer of 100300, and the added null characters end the old text.
  std::u16string recipe = ToUtf16(UsableRecipe(draft_));
  recipe.resize(recipe.size() + kRecipeRoom);
  const std::u16string requirements = ToUtf16(ImageRequirements(draft_, drivers_));
  // Without a capture the lambda can be passed as a plain function pointer; the page comes back
  // through self. Files that aren't images are checked for their path only, and the question about
  // other projects comes after the path has passed.
  const auto check = [](void* self, const char16_t* path, int isImage) -> int {
    auto& page = *static_cast<CQZ_SelectTargetDlg*>(self);
    return page.CheckPath(ToUtf8(path), isImage) && (!isImage || page.MayReplace(ToUtf8(path)));
  };
  if (!QZIMAGE_OpenDlg_V3(recipe.data(), static_cast<int>(recipe.size()), requirements.c_str(),
                          check, this))
    return;
  // c_str() makes the text end at the first null character, so the unused room doesn't get into
  // the draft.
  SetImageRecipe(draft_, ToUtf8(recipe.c_str()));
  Refresh();
}

// Answers whether the path can be used, and tells the user the first rule it breaks. An image must
// satisfy IsValidImagePath and have a sendable name; another file needs a path without control
// characters and a name that fits Latin-1. The test against the workspace applies to both.
bool CQZ_SelectTargetDlg::CheckPath(const std::string& path, bool isImage) {
  const std::string name = PathToUtf8(PathFromUtf8(path).filename());
  std::string fault;
  if (isImage ? !IsValidImagePath(path) : HasControlCharacter(path) || !ToLatin1(name)) {
    fault = "The filename contains invalid characters.";
  } else if (isImage && !IsSendableName(name)) {
    fault = "The filename is too long for the programmer.";
  } else if (!IsStorablePath(path, Workspace(state_))) {
    fault = "A project can't hold all characters of this path:\n" + path +
            "\n\nMove the file into the workspace, for example into its folder \"images\".";
  } else {
    return true;
  }
  // This can run from the callback while the image dialog is open, so the message belongs to the
  // window on top and not to this page.
  ShowMessage(QApplication::activeModalWidget(), fault, "Warning", MessageIcon::Error);
  return false;
}

// Their next run would program the new contents.
bool CQZ_SelectTargetDlg::MayReplace(const std::string& image) {
  // The user already agreed to replace this image, so saving it again asks nothing and skips the
  // search.
  if (image == sharedImage_) return true;
  constexpr std::size_t kShown = 10;
  std::vector<std::string> projects;
  {
    // The block ends with the search, so that the busy state is over before the question appears.
    const BusyScope busy;  // thousands of them may lie on a server
    projects = OtherImageUsers(image, draft_.path, Workspace(state_));
  }
  if (projects.empty()) return true;
  std::string names;
  for (std::size_t i = 0; i < std::min(kShown, projects.size()); ++i) names += projects[i] + "\n";
  // With 13 projects the text has ten names and then "and 3 more".
  if (projects.size() > kShown) names += Format("and %d more\n", projects.size() - kShown);
  if (!AskBeforeLoss(QApplication::activeModalWidget(),
                     Format("%s also belongs to:\n%s\nIts new contents will be programmed there "
                            "too. Do you want to replace it?",
                            LastPathComponent(image), names),
                     "Warning"))
    return false;
  // Only the last agreed path is kept: after agreeing to a second image, the first one asks again.
  sharedImage_ = image;
  return true;
}

void CQZ_SelectTargetDlg::ViewImage() {
  ShowMemoryMap(draft_, state_, drivers_, *this);
}

void CQZ_SelectTargetDlg::Next() {
  if (ui_->withoutImage->isChecked()) RemoveImage(draft_);
  End(WizardResult::Next);
}

// Changes widgets only, never the draft, so it can run after any change.
void CQZ_SelectTargetDlg::Refresh() {
  const auto valueOrDashes = [](const std::string& text) {
    return text.empty() ? QString("---") : ToQString(text);
  };
  const Target& target = draft_.target;
  ui_->manufacturer->setText(valueOrDashes(target.manufacturer));
  ui_->device->setText(valueOrDashes(state_.edition == 2 ? draft_.displayDevice : target.device));

  const bool withImage = ui_->withImage->isChecked();
  const bool hasFile = !draft_.imagePath.empty();
  const bool canCreate = withImage && state_.rights[UI_IMAGE_CREATION];
  ui_->fileName->setText(ToQString(draft_.imagePath));
  ui_->fileName->setToolTip(ui_->fileName->text());
  ui_->browse->setEnabled(canCreate);
  ui_->editImage->setEnabled(canCreate);
  ui_->viewImage->setEnabled(withImage && hasFile);
  // A device is needed in both modes, a file only in the mode with an image.
  ui_->next->setEnabled(!target.manufacturer.empty() && (!withImage || hasFile));

  // Asked for again at each refresh, also while no file is chosen. Without a result the note, its
  // icon and the copy button are hidden.
  const auto sums = ReadImageFileChecksums(PathFromUtf8(draft_.imagePath));
  ui_->integrity->setPlainText(
      sums ? ToQString(Format("File integrity information:\nCRC32\t= h%s\nMD5\t= h%s", sums->crc32,
                              sums->md5))
           : QString());
  for (QWidget* const widget :
       std::initializer_list<QWidget*>{ui_->integrityIcon, ui_->integrity, ui_->copy}) {
    widget->setVisible(sums.has_value());
    widget->setEnabled(withImage);
  }
  ui_->labelFile->setEnabled(withImage);
  ui_->fileName->setEnabled(withImage);

  std::string requirement;
  if (!target.driver.empty()) {
    requirement = "Driver file required: " + target.driver + std::string(kDriverModuleSuffix);
  }
  // On a model without sockets the adapter isn't mentioned, even if the draft names one.
  if (!draft_.socketAdapter.empty() && FindModel(state_.settings.model).sockets) {
    requirement += "\nSocket adapter required: " + draft_.socketAdapter;
  }
  ui_->requirement->setText(ToQString(requirement));
  ui_->requirement->setVisible(!requirement.empty());
  ui_->requirementIcon->setVisible(!target.driver.empty());
}

}  // namespace qz
