/*
 * A dialog with a single label, rewritten and shown again each time another driver is named.
 */
#include "devsel/windows/loading_window.h"

#include <QLabel>
#include <QVBoxLayout>

#include "common/format.h"
#include "common/windows/busy.h"
#include "common/windows/qt_text.h"

namespace qz {

CWaitLoading::CWaitLoading(QWidget* parent) : QDialog(parent), text_(new QLabel("--", this)) {
  setWindowTitle("Loading...");
  // Without this attribute show() would take the keyboard focus away from the window the user is
  // working in.
  setAttribute(Qt::WA_ShowWithoutActivating);
  auto* const layout = new QVBoxLayout(this);
  layout->setContentsMargins(16, 14, 16, 14);
  layout->addWidget(text_);
  setMinimumWidth(400);
}

void CWaitLoading::ShowDriver(const std::string& fileName) {
  text_->setText(ToQString(Format("Loading device list from %-13s", fileName)));
  show();
  BusyScope::Pump();
}

}  // namespace qz
