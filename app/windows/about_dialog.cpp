#include "app/windows/about_dialog.h"

#include "app/core/programmer/programmer_model.h"
#include "app/core/state/edition.h"
#include "app/core/text/branding.h"
#include "app/core/text/wording.h"
#include "app/windows/dialog_texts.h"
#include "common/windows/qt_text.h"
#include "devsel/core/model_tables.h"
#include "ui_about_dialog.h"

namespace qz {
namespace {

constexpr char kMakerNotice[] = "Made by Velmora. All rights reserved.";
constexpr char kPlainNotice[] = "All rights reserved.";

constexpr char kMakerSite[] = "www.velmora.example";
constexpr char kFirstPartnerSite[] = "www.dorlin.example";
constexpr char kSecondPartnerSite[] = "www.pentrel.example";

}  // namespace

CAboutDlg::CAboutDlg(const Wording& wording, QWidget* parent)
    : QDialog(parent), ui_(std::make_unique<::Ui::AboutDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(wording);

  const bool namesMaker = NamesMaker(wording);
  const QString site = namesMaker             ? kMakerSite
                       : wording.edition == 1 ? kFirstPartnerSite
                                              : kSecondPartnerSite;
  ui_->picture->SetProduct(ToQString(BrandText("Quazel!", wording)),
                           FindModel(wording.model).sites);
  QFont bold = font();
  bold.setBold(true);
  bold.setPointSize(bold.pointSize() + 2);
  ui_->labelTitle->setFont(bold);
  ui_->labelTitle->setText(ToQString(BrandText(kProgramTitle, wording)));
  ui_->labelVersion->setText(kVersionText);
  ui_->labelNotice->setText(namesMaker ? kMakerNotice : kPlainNotice);
  ui_->labelLink->setText(QString("<a href=\"https://%1\">%1</a>").arg(site));
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
}

CAboutDlg::~CAboutDlg() = default;

}  // namespace qz
