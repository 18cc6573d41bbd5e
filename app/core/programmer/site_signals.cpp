/*
 * Finds the programmer's signal behind an ISP line of a site from a table that holds the line's
 * first pin and its step per site.
 */
#include "app/core/programmer/site_signals.h"

#include "common/format.h"

namespace qz {
namespace {

struct SignalRow {
  const char* group;
  unsigned firstPin, pinsPerSite;
};

constexpr SignalRow kSiteSignalTable[kIspLines] = {
    {"PADC", 0, 1},  // L01
    {"PDC", 1, 2},   // L02
    {"PDC", 17, 3},  // L03
    {"PDC", 40, 1},  // L04
    {"PDC", 0, 2},   // L05
    {"PDC", 16, 3},  // L06
    {"PDC", 18, 3},  // L07
};

}  // namespace

SiteSignal FindSiteSignal(int site, IspLine line) {
  const SignalRow& row = kSiteSignalTable[static_cast<int>(line)];
  // L03 of site 2: 17 + 3 * 2 = 23, named "PDC23".
  const unsigned pin = row.firstPin + row.pinsPerSite * static_cast<unsigned>(site);
  return {Format("%s%u", row.group, pin), pin};
}

}  // namespace qz
