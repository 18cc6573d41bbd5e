// Finds the dividers of a PLL for a wanted clock.
#pragma once

namespace qz::driver {

// Register values: the oscillator is divided by input + 1, then multiplied by 2 * (multiplier + 1),
// then divided by 2, or by 4 * output where that isn't 0.
struct PllDividers {
  int input = 0, multiplier = 0, output = 0;
  double reference = 0, multiplied = 0;  // clocks behind the first and the second step
};

// The ones that come nearest to the target, and of several the first. `outputs`: how many values
// the output divider has; `lowest`: of the multiplied clock.
PllDividers FindPllDividers(double oscillator, double target, int outputs = 31, double lowest = 0);

}  // namespace qz::driver
