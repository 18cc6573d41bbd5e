/*
 * Reads a programmer's network parameters into edit fields and, on OK, sends back those that the
 * user changed. The constructor sets up fields_, the table that reading, checking and writing all
 * walk through. Each entry keeps the text as it was read, and comparing it with the edit decides
 * what is checked and sent. The check covers all changed fields before the first write.
 */
#include "app/tools/network_settings_dialog.h"

#include "app/core/programmer/comm.h"
#include "app/core/programmer/network_settings.h"
#include "app/windows/dialog_texts.h"
#include "app/windows/messages.h"
#include "common/ip_address.h"
#include "common/windows/busy.h"
#include "common/windows/number_fields.h"
#include "common/windows/qt_text.h"
#include "ui_network_settings_dialog.h"

namespace qz {
namespace {

constexpr const char* kBaudRates[] = {"230400", "115200", "57600", "38400", "19200", "9600"};
constexpr int kUsualBaudRate = 1;
constexpr std::uint32_t kMaximumPort = 65535;

}  // namespace

CQZ_ProgrammerSettings::CQZ_ProgrammerSettings(const Wording& wording, Comm& comm, QWidget* parent)
    : QDialog(parent), comm_(comm), ui_(std::make_unique<::Ui::NetworkSettingsDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(wording);
  fields_ = {{kIpAddress, ui_->address},
             {kGateway, ui_->gateway},
             {kSubnetMask, ui_->subnetMask},
             {kCommandPort, ui_->port}};
  for (QLineEdit* const edit : {ui_->address, ui_->gateway, ui_->subnetMask}) {
    LimitToIpAddress(*edit);
  }
  for (const char* rate : kBaudRates) ui_->baudRate->addItem(rate);
  ReadNetworkSettings();
}

CQZ_ProgrammerSettings::~CQZ_ProgrammerSettings() = default;

bool CQZ_ProgrammerSettings::Field::IsChanged() const {
  // Spaces around the text do not count as a change.
  return edit->text().trimmed() != value;
}

void CQZ_ProgrammerSettings::ReadNetworkSettings() {
  const BusyScope busy;
  ui_->baudRate->setCurrentIndex(-1);
  IpAddress address{};
  for (Field& field : fields_) {
    auto value = ReadNetworkParameter(comm_, field.parameter);
    // Without an answer the remaining fields stay empty and count as unchanged. A parameter that
    // merely has no value is skipped.
    if (!comm_.Answered()) return;
    if (!value) continue;
    if (field.edit != ui_->port) {
      // An answer that cannot be parsed keeps the address of the field before it.
      address = ParseIpAddress(*value, address).value_or(address);
      value = IpAddressText(address);
    }
    field.value = ToQString(*value);
    field.edit->setText(field.value);
  }
  if (const auto rate = ReadNetworkParameter(comm_, kBaudRate)) {
    // "9600" finds the last item; a rate that is not in the list selects 115200.
    const int index = ui_->baudRate->findText(ToQString(*rate), Qt::MatchStartsWith);
    ui_->baudRate->setCurrentIndex(index < 0 ? kUsualBaudRate : index);
  }
}

bool CQZ_ProgrammerSettings::Validate() {
  for (const Field& field : fields_) {
    if (!field.IsChanged()) continue;
    if (field.edit == ui_->port) {
      std::uint32_t port = 0;
      if (!ValidateNumberField(*field.edit, port, 1, kMaximumPort, NumberForm::Decimal)) {
        return false;
      }
      // The text is put into plain form. If 8080 was read and 08080 typed, it now equals the
      // stored value and is not sent.
      field.edit->setText(QString::number(port));
    } else if (const auto address = ParseIpAddress(field.edit->text().toStdString())) {
      field.edit->setText(ToQString(IpAddressText(*address)));
    } else {
      ShowError(this, "Invalid IP address.");
      field.edit->setFocus();
      return false;
    }
  }
  return true;
}

void CQZ_ProgrammerSettings::WriteNetworkSettings() {
  for (const Field& field : fields_) {
    if (!field.IsChanged() ||
        WriteNetworkParameter(comm_, field.parameter, field.edit->text().toStdString())) {
      continue;
    }
    ShowError(this, "Could not set communication parameters.");
    // A refused parameter does not keep the others from being sent, but a silent programmer ends
    // the loop.
    if (!comm_.Answered()) return;
  }
}

void CQZ_ProgrammerSettings::accept() {
  if (!Validate()) return;
  WriteNetworkSettings();
  QDialog::accept();
}

}  // namespace qz
