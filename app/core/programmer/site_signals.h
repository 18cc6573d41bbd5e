// The lines of a site's ISP connector and the signals of the programmer behind them.
#pragma once

#include <string>

namespace qz {

enum class IspLine { L01, L02, L03, L04, L05, L06, L07 };
constexpr int kIspLines = 7;

struct SiteSignal {
  std::string name;  // "PADC0", "PDC41"
  unsigned pin;      // of L01: among the PADC lines, which have registers of their own
};

SiteSignal FindSiteSignal(int site, IspLine line);  // site 0 to 7

}  // namespace qz
