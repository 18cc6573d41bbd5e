/*
 * Lets the user pick a programmer model, a module that fits it and a COM, LAN or USB link,
 * starting from the caller's earlier choice or its defaults. The constructor fills the fields
 * before it connects the signals, so filling them sets off no updates. Later a change of model
 * refills the modules, and a change of model, module or link refreshes the descriptions, the
 * picture and the enabled fields. accept() checks the input before it writes to the caller's
 * ChosenModel, so a refused OK leaves that untouched.
 */
#include "devsel/windows/model_dialog.h"

#include <QMessageBox>
#include <QSerialPortInfo>

#include "common/text.h"
#include "common/windows/number_fields.h"
#include "common/windows/qt_text.h"
#include "devsel/core/link_settings.h"
#include "devsel/qzutil.h"
#include "devsel/windows/programmer_picture.h"
#include "ui_model_dialog.h"

namespace qz {
namespace {

constexpr const char* kBaudRates[] = {"230400", "115200", "57600", "38400", "19200", "9600"};
constexpr char kDefaultLanPort[] = "2101";

// The first item that begins with the text, ignoring case; an empty text finds none.
bool SelectByPrefix(QComboBox& box, const std::string& text) {
  // Any item begins with an empty text, so without this test an empty choice would select the
  // first item and the callers would not go on to their fallback.
  const int found = text.empty() ? -1 : box.findText(ToQString(text), Qt::MatchStartsWith);
  if (found >= 0) box.setCurrentIndex(found);
  return found >= 0;
}

void FillPorts(QComboBox& box, const std::string& current, const std::string& fallback) {
  for (const QSerialPortInfo& port : QSerialPortInfo::availablePorts())
    box.addItem(port.portName());
  if (box.count() == 0)  // the usual names, for a link that is used elsewhere
    for (int port = 1; port <= 9; ++port) box.addItem(QString("COM%1").arg(port));
  box.setCurrentIndex(0);
  // The earlier choice wins over the fallback; when both are empty, the first item stays selected.
  const std::string& text = current.empty() ? fallback : current;
  if (!text.empty()) box.setCurrentText(ToQString(text));
}

}  // namespace

CModelSelDlg::CModelSelDlg(const ProductLine& line, ChosenModel& choice, QWidget* parent)
    : QDialog(parent), line_(line), choice_(choice), ui_(std::make_unique<::Ui::ModelDialog>()) {
  ui_->setupUi(this);
  for (const ProgrammerModel& model : line_.models)
    if (model.offered) ui_->model->addItem(model.code);
  // A saved model that is not offered, and so is not in the list, falls back to the default model
  // of the line.
  if (!SelectByPrefix(*ui_->model, choice_.model)) SelectByPrefix(*ui_->model, line_.defaultModel);
  FillModules(choice_.module);
  FillLink();
  UpdateModelControls();

  connect(ui_->model, &QComboBox::currentIndexChanged, this, [this] {
    // toStdString() makes a copy of the module's name before FillModules clears the list, so the
    // same module can be selected again if it also fits the new model.
    FillModules(ui_->module->currentText().toStdString());
    // FillModules blocks the signals of the module list, so the refresh has to be called here.
    UpdateModelControls();
  });
  connect(ui_->module, &QComboBox::currentIndexChanged, this, &CModelSelDlg::UpdateModelControls);
  for (QRadioButton* const button : {ui_->com, ui_->lan, ui_->usb})
    connect(button, &QRadioButton::toggled, this, &CModelSelDlg::UpdateModelControls);
}

CModelSelDlg::~CModelSelDlg() = default;

const ProgrammerModel& CModelSelDlg::Model() const {
  return FindModel(ui_->model->currentText().toStdString());
}

void CModelSelDlg::FillModules(const std::string& selected) {
  // Clearing and refilling would otherwise emit currentIndexChanged and run UpdateModelControls on
  // a half-filled list.
  const QSignalBlocker quiet(ui_->module);
  ui_->module->clear();
  for (const ExternalModule& module : line_.modules)
    if (Fits(module, Model())) ui_->module->addItem(module.code);
  // A module that does not fit the model is missing from the list by now, so the selection falls
  // back to "NONE".
  if (!SelectByPrefix(*ui_->module, selected)) SelectByPrefix(*ui_->module, "NONE");
}

void CModelSelDlg::FillLink() {
  const bool com = choice_.channel == "COM", lan = choice_.channel == "LAN",
             usb = choice_.channel == "USB";
  // The settings text is read as a serial port only if the saved channel is COM; for another
  // channel it holds something else, and the defaults fill the fields.
  const SerialSettings serial = com ? ParseSerialSettings(choice_.settings) : SerialSettings();
  const SerialSettings serialDefault = ParseSerialSettings(choice_.comDefault);
  FillPorts(*ui_->port, serial.port, serialDefault.port);
  for (const char* const rate : kBaudRates) ui_->baudRate->addItem(rate);
  if (!SelectByPrefix(*ui_->baudRate, serial.baudRate) &&
      !SelectByPrefix(*ui_->baudRate, serialDefault.baudRate))
    SelectByPrefix(*ui_->baudRate, "115200");

  LanSettings address = ParseLanSettings(choice_.lanDefault, {});
  if (lan) {
    address = ParseLanSettings(choice_.settings, {{}, kDefaultLanPort});
  } else if (address.port.empty()) {
    address = {{192, 168, 1, 10}, kDefaultLanPort};
  }
  LimitToIpAddress(*ui_->address);
  ui_->address->setText(ToQString(IpAddressText(address.address)));
  ui_->lanPort->setText(ToQString(address.port));

  // The last step below checks the COM button for any channel other than LAN or USB, also for an
  // empty one.
  const std::string virtualPort = usb ? ParseSerialSettings(choice_.settings).port : "";
  FillPorts(*ui_->virtualPort, virtualPort, ParseSerialSettings(choice_.usbDefault).port);
  (lan ? ui_->lan : usb ? ui_->usb : ui_->com)->setChecked(true);
}

void CModelSelDlg::UpdateModelControls() {
  const ProgrammerModel& model = Model();
  ui_->moduleDescription->setText(FindModule(ui_->module->currentText().toStdString()).description);
  ui_->modelDescription->setText(model.description);
  ui_->picture->setPixmap(ProgrammerPicture(model, {170, 112}, devicePixelRatioF()));
  ui_->com->setEnabled(model.com);
  ui_->lan->setEnabled(model.lan);
  ui_->usb->setEnabled(model.usb);
  // The fields of a link can be edited only if the model has that link and its button is checked.
  const bool com = model.com && ui_->com->isChecked(), lan = model.lan && ui_->lan->isChecked();
  for (QWidget* const widget : std::initializer_list<QWidget*>{ui_->portLabel, ui_->port,
                                                               ui_->baudRateLabel, ui_->baudRate})
    widget->setEnabled(com);
  for (QWidget* const widget :
       std::initializer_list<QWidget*>{ui_->addressLabel, ui_->address, ui_->lanPort})
    widget->setEnabled(lan);
  ui_->virtualPort->setEnabled(model.usb && ui_->usb->isChecked());
}

void CModelSelDlg::accept() {
  const char* channel = "COM";
  std::string settings;
  if (ui_->lan->isChecked()) {
    const auto address = ParseIpAddress(ui_->address->text().toStdString());
    // Returning without QDialog::accept() keeps the dialog open, with the cursor in the field to
    // be corrected.
    if (!address) {
      QMessageBox::warning(this, windowTitle(), "Invalid IP address.");
      ui_->address->setFocus();
      return;
    }
    channel = "LAN";
    settings = LanSettingsText({*address, ui_->lanPort->text().toStdString()});
  } else if (ui_->usb->isChecked()) {
    channel = "USB";
    settings = ui_->virtualPort->currentText().trimmed().toStdString();
  } else {
    settings = SerialSettingsText(ui_->port->currentText().toStdString(),
                                  ui_->baudRate->currentText().toStdString());
  }
  // The caller would get a cut name, of no port or of another one.
  if (ToUtf16(settings).size() >= kSelectionTextSize) {
    QMessageBox::warning(this, windowTitle(),
                         "The name of the port is too long.\nUse a shorter one of the same port, "
                         "such as /dev/ttyUSB0.");
    return;
  }
  // All checks are done, so the caller gets all four values or none.
  choice_.model = ui_->model->currentText().toStdString();
  choice_.module = ui_->module->currentText().toStdString();
  choice_.channel = channel;
  choice_.settings = settings;
  QDialog::accept();
}

}  // namespace qz
