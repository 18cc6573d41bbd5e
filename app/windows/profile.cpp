#include "app/windows/profile.h"

#include <QCoreApplication>

#include "app/core/state/edition.h"
#include "common/windows/qt_text.h"

namespace qz {
namespace {

QString Name(const std::string& section, const std::string& key) {
  return ToQString(section + "/" + key);
}

}  // namespace

Profile::Profile(int edition) : settings_(CompanyOfEdition(edition), qApp->applicationName()) {}

std::string Profile::Text(const std::string& section, const std::string& key,
                          const std::string& missing) const {
  const QVariant value = settings_.value(Name(section, key));
  return value.isValid() ? value.toString().toStdString() : missing;
}

int Profile::Number(const std::string& section, const std::string& key, int missing) const {
  return settings_.value(Name(section, key), missing).toInt();
}

void Profile::SetText(const std::string& section, const std::string& key,
                      const std::string& value) {
  settings_.setValue(Name(section, key), ToQString(value));
}

void Profile::SetNumber(const std::string& section, const std::string& key, int value) {
  settings_.setValue(Name(section, key), value);
}

// A QSettings keeps its first error for good: another one on the same file tells how it is now.
bool Profile::Store() {
  QSettings now(settings_.organizationName(), settings_.applicationName());
  now.sync();
  return now.status() == QSettings::NoError;
}

}  // namespace qz
