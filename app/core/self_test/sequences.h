// What the self-test does with the hardware, one step a line.
#pragma once

#include "app/core/self_test/sequence.h"

namespace qz {

using Sequence = std::span<const Step>;

extern const Sequence kPrepareTestHardware;  // and check the power supply
extern const Sequence kResetTestHardware;

extern const Sequence kTestProgrammingSite;
extern const Sequence kTestMicroSite;  // of the small programmer

extern const Sequence kTestLowLevelInterface;  // of the single-site programmer
extern const Sequence kTestMicroLowLevelInterface;

}  // namespace qz
