#include "app/windows/wizard/target_dialog.h"

#include <QClipboard>
#include <QGuiApplication>

#include "app/commands/commands.h"
#include "app/core/programmer/driver_module.h"
#include "app/core/project/project_image.h"
#include "app/core/project/stored_paths.h"
#include "app/core/text/branding.h"
#include "app/windows/file_choice.h"
#include "app/windows/messages.h"
#include "comm/core/programmer_link.h"
#include "common/files.h"
#include "common/format.h"
#include "common/text.h"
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

  const bool withImage = draft.target.manufacturer.empty() || !draft.programmerImagePath.empty();
  (withImage ? ui_->withImage : ui_->withoutImage)->setChecked(true);
  // Without its image a project programs nothing, and passes.
  ui_->withoutImage->setEnabled(state.rights[UI_IMAGE_CREATION] ||
                                draft.programmerImagePath.empty());
  ui_->editDevice->setEnabled(state.rights[UI_DEVICE_SELECTION]);
  Refresh();

  connect(ui_->editDevice, &QPushButton::clicked, this, &CQZ_SelectTargetDlg::ChooseDevice);
  connect(ui_->browse, &QPushButton::clicked, this, &CQZ_SelectTargetDlg::ChooseImageFile);
  connect(ui_->editImage, &QPushButton::clicked, this, &CQZ_SelectTargetDlg::EditImage);
  connect(ui_->viewImage, &QPushButton::clicked, this, &CQZ_SelectTargetDlg::ViewImage);
  connect(ui_->copy, &QPushButton::clicked, this,
          [this] { QGuiApplication::clipboard()->setText(ui_->integrity->toPlainText()); });
  connect(ui_->withImage, &QRadioButton::toggled, this, &CQZ_SelectTargetDlg::Refresh);
  connect(ui_->next, &QPushButton::clicked, this, &CQZ_SelectTargetDlg::Next);
  connect(ui_->cancel, &QPushButton::clicked, this, &QDialog::reject);
}

CQZ_SelectTargetDlg::~CQZ_SelectTargetDlg() = default;

void CQZ_SelectTargetDlg::ChooseDevice() {
  const std::string& shown = state_.edition == 2 ? draft_.displayDevice : draft_.target.device;
  QZ_DevListSetDevice(ToUtf16(draft_.target.manufacturer).c_str(), ToUtf16(shown).c_str());
  if (QZ_DevListOpenDlg() != 1) return;

  char16_t manufacturer[kSelectionTextSize] = {}, device[kSelectionTextSize] = {};
  QZ_DevListGetDevice(manufacturer, device);
  const DeviceChoice choice{{ToUtf8(manufacturer), ToUtf8(device), Answer(QZ_DevListGetDriver)},
                            Answer(QZ_DevListGetDeviceSecondary),
                            Answer(QZ_DevListGetDeviceSocketAdapter)};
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
  if (file.isEmpty() || !CheckImagePath(file.toStdString())) return;
  SetImageFile(draft_, file.toStdString(), Workspace(state_));
  Refresh();
}

void CQZ_SelectTargetDlg::EditImage() {
  const auto folder = WorkspaceFolder(Workspace(state_), kImagesFolder);
  QZIMAGE_SetDefaultImagePath(ToUtf16(PathToUtf8(folder)).c_str());
  std::u16string recipe = ToUtf16(UsableRecipe(draft_, Workspace(state_)));
  recipe.resize(recipe.size() + kRecipeRoom);
  const std::u16string requirements = ToUtf16(ImageRequirements(draft_, drivers_));
  // After a name that can't be used the creator opens again with what was entered.
  while (QZIMAGE_OpenDlg_V2(recipe.data(), static_cast<int>(recipe.size()), requirements.c_str())) {
    const std::string made = ToUtf8(recipe.c_str());
    if (!CheckImagePath(ImageFileFromRecipe(made))) continue;
    SetImageRecipe(draft_, made, Workspace(state_));
    Refresh();
    return;
  }
}

bool CQZ_SelectTargetDlg::CheckImagePath(const std::string& path) {
  const bool valid = IsValidImagePath(path);
  if (valid && IsSendableName(LastPathComponent(path))) return true;
  ShowMessage(this,
              valid ? "The filename is too long for the programmer."
                    : "The filename contains invalid characters.",
              "Warning", MessageIcon::Error);
  return false;
}

void CQZ_SelectTargetDlg::ViewImage() {
  ShowMemoryMap(draft_, state_, drivers_, *this);
}

void CQZ_SelectTargetDlg::Next() {
  if (ui_->withoutImage->isChecked()) RemoveImage(draft_);
  End(WizardResult::Next);
}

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
  ui_->next->setEnabled(!target.manufacturer.empty() && (!withImage || hasFile));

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
  if (!draft_.socketAdapter.empty() && FindModel(state_.settings.model).sockets) {
    requirement += "\nSocket adapter required: " + draft_.socketAdapter;
  }
  ui_->requirement->setText(ToQString(requirement));
  ui_->requirement->setVisible(!requirement.empty());
  ui_->requirementIcon->setVisible(!target.driver.empty());
}

}  // namespace qz
