#pragma once

#include <QPoint>
#include <QSize>

#include "app/core/project/wizard_flow.h"

namespace qz {

struct CommandContext;
class WizardPage;

// The windows of the project wizard, one at a time in the same place.
class WizardWindows : public WizardSteps {
 public:
  explicit WizardWindows(CommandContext& context) : context_(context) {}

  WizardResult ChooseTarget(Project& draft) override;
  WizardResult SetValues(Project& draft) override;
  WizardResult ChooseCommands(Project& draft) override;

 private:
  WizardResult Show(WizardPage&& page);

  CommandContext& context_;
  QSize size_{780, 560};
  QPoint place_;
  bool shown_ = false;
};

}  // namespace qz
