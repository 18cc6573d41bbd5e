/*
 * Shows the device catalogue as a table with filters and writes the selected row into the caller's
 * ChosenDevice. ShowCatalogue fills the list and the manufacturer box and hands over to
 * RefilterDeviceList, which every change of filter or order also runs through. That one filters,
 * restores the selection and brings the labels up to date. The table model has no rows of its own
 * but reads list_ directly, so each change of list_ has to happen inside Model::Reset.
 */
#include "devsel/windows/device_dialog.h"

#include <QAbstractTableModel>
#include <QKeyEvent>
#include <QMessageBox>
#include <algorithm>

#include "common/text.h"
#include "common/windows/busy.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "devsel/windows/loading_window.h"
#include "ui_device_dialog.h"

namespace qz {
namespace {

constexpr char kAll[] = "All";

}  // namespace

class CDevSelDlg::Model : public QAbstractTableModel {
 public:
  Model(const DeviceList& list, QObject* parent) : QAbstractTableModel(parent), list_(list) {}

  template <typename Change>
  void Reset(Change change) {
    // Tells the view to drop its indexes before the rows change. Without this pair it would go on
    // using row numbers of the old list.
    beginResetModel();
    change();
    endResetModel();
  }

  int rowCount(const QModelIndex& parent = {}) const override {
    // A table has no rows below its cells, hence 0 for a valid parent.
    return parent.isValid() ? 0 : static_cast<int>(list_.Rows().size());
  }
  int columnCount(const QModelIndex& = {}) const override { return 3; }

  QVariant data(const QModelIndex& index, int role) const override {
    if (role != Qt::DisplayRole) return {};
    const CatalogueDevice& device = *list_.Rows()[static_cast<std::size_t>(index.row())];
    // The order here, in headerData and in DeviceColumn must be the same, because a click on a
    // header casts the column number to DeviceColumn.
    const std::string* const texts[] = {&device.manufacturer, &device.deviceCode,
                                        &device.deviceType};
    return ToQString(*texts[index.column()]);
  }

  QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
    if (orientation != Qt::Horizontal) return {};
    if (role == Qt::TextAlignmentRole) return static_cast<int>(Qt::AlignLeft | Qt::AlignVCenter);
    if (role != Qt::DisplayRole) return {};
    return QString(section == 0 ? "Manufacturer" : section == 1 ? "Device" : "Type");
  }

 private:
  const DeviceList& list_;
};

CDevSelDlg::CDevSelDlg(DeviceCatalogue& catalogue, ChosenDevice& device, QWidget* parent)
    : QDialog(parent),
      catalogue_(catalogue),
      device_(device),
      ui_(std::make_unique<::Ui::DeviceDialog>()),
      model_(new Model(list_, this)) {
  ui_->setupUi(this);
  for (QLabel* const label : {ui_->manufacturer, ui_->device}) MakeBold(*label);
  KeepPlaceWhenHidden(*ui_->logo);
  // Makes the button invisible, yet it still takes clicks and starts RebuildDeviceCache.
  ui_->rebuild->setStyleSheet("border: none; background: transparent; color: transparent;");
  ui_->devices->setModel(model_);
  // Has to follow setModel, which gives the view a new selection model.
  connect(ui_->devices->selectionModel(), &QItemSelectionModel::selectionChanged, this,
          &CDevSelDlg::UpdateDeviceSelection);
  ui_->devices->horizontalHeader()->setSortIndicatorShown(true);
  ui_->devices->setColumnWidth(0, 190);
  ui_->devices->setColumnWidth(1, 230);

  {
    BusyScope busy;
    // Takes the parent's window, as this dialog isn't on screen yet. The block closes the window
    // and ends the busy state before the list is filled.
    CWaitLoading window(parent);
    catalogue_.Load([&](const std::string& file) { window.ShowDriver(file); });
  }
  ShowCatalogue();

  connect(ui_->manufacturerFilter, &QComboBox::currentIndexChanged, this,
          &CDevSelDlg::RefilterDeviceList);
  connect(ui_->deviceFilter, &QLineEdit::textChanged, this, &CDevSelDlg::RefilterDeviceList);
  connect(ui_->devices->horizontalHeader(), &QHeaderView::sectionClicked, this, [this](int column) {
    model_->Reset([&] { list_.SortBy(static_cast<DeviceColumn>(column)); });
    // The reset has cleared the selection, and the header needs its new arrow: both are put right
    // here.
    RefilterDeviceList();
  });
  connect(ui_->devices, &QTableView::doubleClicked, this, &CDevSelDlg::accept);
  connect(ui_->rebuild, &QPushButton::clicked, this, &CDevSelDlg::RebuildDeviceCache);
  for (QWidget* const widget : std::initializer_list<QWidget*>{ui_->deviceFilter, ui_->devices})
    widget->installEventFilter(this);
  ui_->deviceFilter->setFocus();
}

// Stands here because the unique_ptr needs the complete Ui::DeviceDialog, which the header only
// declares.
CDevSelDlg::~CDevSelDlg() = default;

void CDevSelDlg::ShowCatalogue() {
  model_->Reset([this] { list_.SetDevices(catalogue_.Devices()); });
  // Otherwise clearing and filling the box would set off RefilterDeviceList in between, with the
  // box half filled. One call at the end does it.
  const QSignalBlocker quiet(ui_->manufacturerFilter);
  ui_->manufacturerFilter->clear();
  ui_->manufacturerFilter->addItem(kAll);
  for (const std::string& name : list_.Manufacturers())
    ui_->manufacturerFilter->addItem(ToQString(name));
  RefilterDeviceList();
}

void CDevSelDlg::RefilterDeviceList() {
  // The position decides, not the text: 0 is the entry for all and -1 an empty box. A manufacturer
  // whose name happened to be "All" could still be chosen.
  const std::string manufacturer = ui_->manufacturerFilter->currentIndex() <= 0
                                       ? std::string()
                                       : ui_->manufacturerFilter->currentText().toStdString();
  model_->Reset([&] { list_.Filter(manufacturer, ui_->deviceFilter->text().toStdString()); });
  const DeviceOrder order = list_.Order();
  ui_->devices->horizontalHeader()->setSortIndicator(
      static_cast<int>(order.column), order.descending ? Qt::DescendingOrder : Qt::AscendingOrder);
  const auto count = list_.Rows().size();
  // Gives "1 device found", but "0 devices found" and "2 devices found".
  ui_->found->setText(QString("%1 device%2 found").arg(count).arg(count == 1 ? "" : "s"));
  SelectDevice();
  // Needed although selectionChanged is connected: a model reset clears the selection without that
  // signal, so with no row selected the labels would keep the former device.
  UpdateDeviceSelection();
}

// The only device of the list, else the chosen one where it is listed.
void CDevSelDlg::SelectDevice() {
  const auto& rows = list_.Rows();
  const auto find = [&](bool sameDriver) {
    return std::find_if(rows.begin(), rows.end(), [&](const CatalogueDevice* row) {
      return row->manufacturer == device_.manufacturer && row->deviceCode == device_.deviceCode &&
             (!sameDriver || row->library == device_.driver);
    });
  };
  // A single row is taken whatever it is, so typing until one device remains chooses it. Among
  // several rows the first search also asks for the driver, and the second does without it.
  auto found = rows.size() == 1 ? rows.begin() : find(true);  // two drivers may list a device
  if (found == rows.end()) found = find(false);
  // With no match nothing is selected and device_ keeps its value, so the device is selected again
  // as soon as the filter lets it through.
  if (found == rows.end()) return;
  const int row = static_cast<int>(found - rows.begin());
  ui_->devices->selectRow(row);
  ui_->devices->scrollTo(model_->index(row, 0), QAbstractItemView::PositionAtCenter);
}

void CDevSelDlg::UpdateDeviceSelection() {
  const QModelIndexList selected = ui_->devices->selectionModel()->selectedRows();
  if (selected.isEmpty()) {
    ui_->manufacturer->setText("--");
    ui_->device->setText("--");
    ui_->logo->hide();
    return;
  }
  const CatalogueDevice& row = *list_.Rows()[static_cast<std::size_t>(selected.front().row())];
  // Copies the texts, since the row lasts only until the list is next sorted or filled. The early
  // return above leaves device_ as it was.
  device_ = {row.manufacturer, row.deviceCode, row.library};
  ui_->manufacturer->setText(ToQString(row.manufacturer));
  ui_->device->setText(ToQString(row.deviceCode));
  ui_->logo->setText(ui_->manufacturer->text());
  // A single arg() replaces both places of %1, so border and text get the same colour.
  ui_->logo->setStyleSheet(QString("border: 1px solid %1; border-radius: 6px; color: %1;"
                                   "font-weight: 600; padding: 6px;")
                               .arg(AccentColor().name()));
  ui_->logo->show();
}

// By key one comes from the filter to the list's first row: the arrows would pass over it.
bool CDevSelDlg::eventFilter(QObject* object, QEvent* event) {
  if (object == ui_->deviceFilter && event->type() == QEvent::KeyPress &&
      static_cast<QKeyEvent*>(event)->key() == Qt::Key_Down) {
    // The reason matters: the branch below selects the first row only for focus that comes by Tab,
    // not for a mouse click, which selects its own row.
    ui_->devices->setFocus(Qt::TabFocusReason);
    return true;
  }
  if (object == ui_->devices && event->type() == QEvent::FocusIn &&
      static_cast<QFocusEvent*>(event)->reason() == Qt::TabFocusReason &&
      !ui_->devices->selectionModel()->hasSelection()) {
    ui_->devices->selectRow(0);
  }
  return QDialog::eventFilter(object, event);
}

void CDevSelDlg::accept() {
  // Asks the view and not device_, which may still hold an earlier choice while nothing is
  // selected.
  if (ui_->devices->selectionModel()->hasSelection()) {
    QDialog::accept();
  } else {
    QMessageBox::information(this, "Device Selection", "No device has been selected.");
  }
}

void CDevSelDlg::RebuildDeviceCache() {
  QMessageBox::information(this, windowTitle(), "Start Device List Generation");
  auto rebuilt = DeviceCatalogue::Rebuilt::NotWritten;
  {
    BusyScope busy;
    CWaitLoading window(this);
    // The old records go away with the rebuild.
    model_->Reset([this] { list_.SetDevices({}); });
    rebuilt = catalogue_.RebuildCache([&](const std::string& file) { window.ShowDriver(file); });
  }
  // Runs for every outcome, because the list was emptied above. Sorting goes back to manufacturer
  // upwards and the box to its first entry, while the typed device text stays and device_ is
  // looked up again.
  ShowCatalogue();
  switch (rebuilt) {
    case DeviceCatalogue::Rebuilt::Done:
      QMessageBox::information(this, windowTitle(), "Device List Genereted!");
      break;
    case DeviceCatalogue::Rebuilt::NoDrivers:
      QMessageBox::critical(this, windowTitle(), "No device driver was found.");
      break;
    case DeviceCatalogue::Rebuilt::NotWritten:
      QMessageBox::critical(this, windowTitle(), "The device list could not be written.");
      break;
  }
}

}  // namespace qz
