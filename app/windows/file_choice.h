#pragma once

#include <QString>

class QWidget;

namespace qz {

// Asks for an existing file. The dialog begins in `folder`, or in the nearest folder above that
// exists. A name typed without its `suffix` means the file that has it. Empty: cancelled.
QString ChooseFile(QWidget* parent, const QString& title, const QString& folder,
                   const QString& filter, const QString& suffix);
// The same for a folder, which can be created on the way.
QString ChooseFolder(QWidget* parent, const QString& title, const QString& folder);

}  // namespace qz
