#pragma once

#include <QPixmap>

#include "devsel/core/model_tables.h"

namespace qz {

// A drawing of the programmer: its housing with one connector and one light for each site.
QPixmap ProgrammerPicture(const ProgrammerModel& model, QSize size, qreal pixelRatio);

}  // namespace qz
