#include "drivers/framework/pll_search.h"

#include <cmath>

namespace qz::driver {

PllDividers FindPllDividers(double oscillator, double target, int outputs, double lowest) {
  constexpr double kHighest = 100000000;
  PllDividers best;
  double bestError = 100;
  for (int input = 0; input <= 62; ++input) {
    const double reference = oscillator / (input + 1);
    for (int multiplier = 0; multiplier <= 62; ++multiplier) {
      const double multiplied = 2 * reference * (multiplier + 1);
      if (multiplied > kHighest) break;
      if (multiplied < lowest) continue;
      for (int output = 0; output < outputs; ++output) {
        const double clock = multiplied / (output == 0 ? 2 : 4 * output);
        const double error = std::abs(clock - target) / target * 100;
        if (error >= bestError) continue;
        best = {input, multiplier, output, reference, multiplied};
        bestError = error;
        if (error == 0) return best;
      }
    }
  }
  return best;
}

}  // namespace qz::driver
