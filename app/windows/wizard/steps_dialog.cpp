#include "app/windows/wizard/steps_dialog.h"

#include <QCheckBox>
#include <QScrollBar>
#include <algorithm>

#include "app/core/project/programming_steps.h"
#include "app/windows/wizard/advanced_settings_dialog.h"
#include "common/windows/qt_text.h"
#include "ui_steps_dialog.h"

namespace qz {
namespace {

constexpr int kColumnLength = 12;
constexpr int kMostColumns = 3;

}  // namespace

CQZ_StepsDlg::CQZ_StepsDlg(Project& draft, const ProjectState& state, const DriverHost& drivers,
                           QWidget* parent)
    : WizardPage(parent),
      draft_(draft),
      state_(state),
      drivers_(drivers),
      ui_(std::make_unique<::Ui::StepsDialog>()) {
  ui_->setupUi(this);
  Prepare(state, *ui_->banner, 3);

  const bool allowed = state.rights[UI_PROGRAMMING_STEPS];
  const auto choices = CommandChoices(draft, drivers);
  const int count = static_cast<int>(choices.size());
  const int lines = std::max(kColumnLength, (count + kMostColumns - 1) / kMostColumns);
  for (int i = 0; i < count; ++i) {
    const CommandChoice& choice = choices[static_cast<std::size_t>(i)];
    auto* const box = new QCheckBox(ToQString(choice.caption).replace("&", "&&"));
    box->setObjectName(ToQString(choice.name));
    box->setChecked(choice.checked);
    box->setEnabled(choice.available && allowed);
    connect(box, &QCheckBox::clicked, this,
            [this, name = choice.name](bool checked) { drivers_.ProgCmdSetCheck(name, checked); });
    ui_->layoutSteps->addWidget(box, i % lines, i / lines);
    if (i == 0) box->setFocus();
    hasRun_ = hasRun_ || choice.IsRun();
  }

  GiveRoom(*ui_->scroll,
           ui_->page->sizeHint().width() + ui_->scroll->verticalScrollBar()->sizeHint().width());

  ui_->advanced->setVisible(!draft.areas.empty());
  ui_->advanced->setEnabled(allowed);
  connect(ui_->advanced, &QPushButton::clicked, this, &CQZ_StepsDlg::EditAdvancedSettings);
  connect(ui_->previous, &QPushButton::clicked, this, [this] { End(WizardResult::Previous); });
  connect(ui_->finish, &QPushButton::clicked, this, [this] { End(WizardResult::Finish); });
  connect(ui_->cancel, &QPushButton::clicked, this, &QDialog::reject);
}

CQZ_StepsDlg::~CQZ_StepsDlg() = default;

void CQZ_StepsDlg::EditAdvancedSettings() {
  QZ_AdvPrjSettingsDlg dialog(draft_, hasRun_, state_, drivers_, this);
  if (dialog.exec() != QDialog::Accepted) return;
  draft_.areas = dialog.Areas();
  draft_.runTime = dialog.RunTime();
}

}  // namespace qz
