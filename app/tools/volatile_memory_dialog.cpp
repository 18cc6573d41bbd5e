#include "app/tools/volatile_memory_dialog.h"

#include <QTimer>

#include "app/core/files/hex_source.h"
#include "app/core/programmer/comm.h"
#include "app/core/programmer/volatile_memory.h"
#include "app/core/state/project_state.h"
#include "app/tools/edit_volatile_dialog.h"
#include "app/windows/dialog_texts.h"
#include "app/windows/messages.h"
#include "common/format.h"
#include "common/windows/busy.h"
#include "ui_volatile_memory_dialog.h"

namespace qz {
namespace {

constexpr char kNotRead[] = "Could not read the volatile memory.";

}  // namespace

CQZ_VolatileMem::CQZ_VolatileMem(const ProjectState& state, Comm& comm, QWidget* parent)
    : QDialog(parent),
      state_(state),
      comm_(comm),
      ui_(std::make_unique<::Ui::VolatileMemoryDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(state);
  for (int site = 1; site <= kMaxSites; ++site) {
    if (!state.sites[static_cast<std::size_t>(site - 1)].present) break;
    ui_->sites->addTab(QString("Site%1").arg(site));
  }
  ui_->memory->setMinimumSize(ui_->memory->SizeForRows(12) + QSize(20, 0));
  connect(ui_->sites, &QTabBar::currentChanged, this, &CQZ_VolatileMem::ShowSite);
  connect(ui_->edit, &QPushButton::clicked, this, &CQZ_VolatileMem::EditVolatileRange);
  connect(ui_->memory, &HexTable::cellDoubleClicked, this, &CQZ_VolatileMem::EditVolatileRange);
  ui_->memory->setFocus();
  QTimer::singleShot(0, this, &CQZ_VolatileMem::ShowSite);
}

CQZ_VolatileMem::~CQZ_VolatileMem() = default;

int CQZ_VolatileMem::Site() const {
  return ui_->sites->currentIndex() + 1;
}

bool CQZ_VolatileMem::ShowSiteMemory() {
  const int row = ui_->memory->SelectedRow();
  std::optional<std::vector<std::uint8_t>> bytes;
  {
    BusyScope busy;
    bytes = VolatileRead(comm_, Site(), 0, kVolatileSize);
  }
  ui_->memory->ShowBytes(0, bytes.value_or(std::vector<std::uint8_t>()));
  ui_->memory->selectRow(row);
  return bytes.has_value();
}

void CQZ_VolatileMem::ShowSite() {
  if (!ShowSiteMemory()) ShowError(this, kNotRead);
}

void CQZ_VolatileMem::EditVolatileRange() {
  const std::uint32_t start = static_cast<std::uint32_t>(ui_->memory->SelectedRow()) * kHexRow;
  std::optional<std::vector<std::uint8_t>> bytes;
  {
    BusyScope busy;
    bytes = VolatileRead(comm_, Site(), start, kHexRow);
  }
  if (!bytes) return ShowError(this, kNotRead);

  CQZ_EditVolatileMem dialog(state_, start, *bytes, this);
  std::string failure;
  if (dialog.exec() == QDialog::Accepted)
    failure = Write(dialog.Start(), dialog.Data(), dialog.AllSites());
  const bool shown = ShowSiteMemory();
  if (failure.empty() && !shown) failure = kNotRead;
  if (!failure.empty()) ShowError(this, failure);
}

std::string CQZ_VolatileMem::Write(std::uint32_t start, const std::vector<std::uint8_t>& bytes,
                                   bool allSites) {
  BusyScope busy;
  const int first = allSites ? 1 : Site();
  const int last = allSites ? ui_->sites->count() : Site();
  std::string failed;
  for (int site = first; site <= last; ++site) {
    const bool linked = failed.empty() || comm_.Answered();
    if (!linked || !VolatileWrite(comm_, site, start, bytes))
      failed += Format(failed.empty() ? "%d" : ", %d", site);
  }
  return failed.empty() ? failed
                        : Format("Could not write the volatile memory of site %s.", failed);
}

}  // namespace qz
