#include "app/windows/connectors_dialog.h"

#include <QDialogButtonBox>
#include <QGridLayout>
#include <QLabel>
#include <QPlainTextEdit>
#include <QScreen>

#include "app/core/drivers/connections.h"
#include "app/core/state/project_state.h"
#include "app/core/text/branding.h"
#include "app/windows/dialog_texts.h"
#include "common/format.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "devsel/windows/programmer_picture.h"

namespace qz {
namespace {

// The lines' wires, in the order of a ribbon cable's colours.
constexpr const char* kWireColors[] = {"#7a4a21", "#c62828", "#ef7d00", "#f2cf1d", "#2e8b3d",
                                       "#1c5fb8", "#7b3fa0", "#8b9299", "#ffffff", "#1a1a1a"};

QLabel* Label(const std::string& text) {
  auto* const label = new QLabel(ToQString(text));
  label->setTextInteractionFlags(Qt::TextSelectableByMouse);
  return label;
}

QLabel* ColumnHeader(const char* text) {
  auto* const label = new QLabel(text);
  label->setStyleSheet("color: " + MutedColor().name());
  return label;
}

QLabel* Swatch(const char* color) {
  auto* const label = new QLabel;
  label->setFixedSize(34, 12);
  label->setStyleSheet(QString("background: %1; border: 1px solid %2; border-radius: 3px;")
                           .arg(color, MutedColor().name()));
  return label;
}

QLabel* ModelPicture(const ProjectState& state, const QWidget& dialog) {
  auto* const label = new QLabel;
  const ProgrammerModel& model = FindModel(state.settings.model);
  if (model.sites > 0)
    label->setPixmap(ProgrammerPicture(model, {190, 120}, dialog.devicePixelRatioF()));
  return label;
}

void SetTitle(QDialog& dialog, const ProjectState& state) {
  const Target& target = state.project.target;
  dialog.setWindowTitle(ToQString(Format("%s ISP Connections for %s %s [%s]", state.settings.model,
                                         target.manufacturer, target.device, target.driver)));
}

QDialogButtonBox* CloseButton(QDialog& dialog) {
  auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok);
  QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
  return buttons;
}

}  // namespace

CQZ_ConnectorsDlg::CQZ_ConnectorsDlg(const ProjectState& state, const DriverHost& drivers,
                                     QWidget* parent)
    : QDialog(parent) {
  const ProgrammerModel& model = FindModel(state.settings.model);
  auto* const layout = new QGridLayout(this);
  layout->setHorizontalSpacing(24);
  layout->setVerticalSpacing(14);
  layout->setColumnStretch(1, 1);
  auto* const side = new QVBoxLayout;
  auto* const wiring = new QGridLayout;
  layout->addLayout(side, 0, 0);
  layout->addLayout(wiring, 0, 1);
  layout->addWidget(CloseButton(*this), 1, 0, 1, 2);
  wiring->setHorizontalSpacing(18);
  wiring->setVerticalSpacing(9);
  wiring->setColumnStretch(3, 1);
  int column = 0;
  for (const char* const text :
       {"Color", "Signal Name", "Target Signal Name", "Target Signal Description"})
    wiring->addWidget(ColumnHeader(text), 0, column++);
  DialogTexts(*this).Apply(state);

  const auto addRow = [&](const IspConnection& connection) {
    const int row = wiring->rowCount();
    wiring->addWidget(Label(connection.line), row, 1);
    auto* const name = Label(connection.name);
    name->setStyleSheet("font-weight: 600");
    wiring->addWidget(name, row, 2);
    auto* const description = Label(BrandText(connection.description, state));
    description->setWordWrap(true);
    description->setMinimumWidth(260);
    wiring->addWidget(description, row, 3);
  };
  std::size_t wire = 0;
  for (const IspConnection& connection : SiteConnections(drivers, model.site)) {
    addRow(connection);
    wiring->addWidget(Swatch(kWireColors[wire++]), wiring->rowCount() - 1, 0);
  }
  IspConnection note = ConnectionNote(drivers);
  note.line.clear();
  addRow(note);

  side->addWidget(ModelPicture(state, *this));
  if (model.hardware == Hardware::Small) {
    auto* const supply = new QLabel("5V5 OUT");
    supply->setAlignment(Qt::AlignCenter);
    supply->setStyleSheet(QString("color: %1; border: 1px solid %1; border-radius: 4px;"
                                  "font-weight: 600; padding: 4px;")
                              .arg(WarningColor().name()));
    side->addWidget(supply);
  }
  side->addStretch();
  SetTitle(*this, state);
}

CQZ_ConnectorV2Dlg::CQZ_ConnectorV2Dlg(const ProjectState& state, const DriverHost& drivers,
                                       QWidget* parent)
    : QDialog(parent) {
  auto* const table = new QPlainTextEdit;
  table->setReadOnly(true);
  table->setLineWrapMode(QPlainTextEdit::NoWrap);
  table->setFont(FixedFont());
  table->setPlainText(ToQString(ConnectorTable(drivers)));
  auto* const layout = new QVBoxLayout(this);
  layout->addWidget(ModelPicture(state, *this));
  layout->addWidget(table, 1);
  layout->addWidget(CloseButton(*this));
  // The whole table is seen, where the screen has room for it.
  const QSize text = table->fontMetrics().size(0, table->toPlainText());
  resize((text + QSize(60, 220)).boundedTo(screen()->availableSize() * 0.9));
  SetTitle(*this, state);
}

}  // namespace qz
