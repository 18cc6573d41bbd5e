// Line drawings that follow the theme and stay sharp at any size.
//
// A drawing is an SVG file of 24 x 24 units with lines 1.75 wide, round ends and joins. Its colours
// are written as "currentColor" (the text colour), "accent", "good", "bad" and "warning" (the
// colours of style.h).
#pragma once

#include <QIcon>
#include <QString>

namespace qz {

QIcon LoadIcon(const QString& file);  // ":/icons/run.svg"

}  // namespace qz
