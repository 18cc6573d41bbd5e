#!/usr/bin/env bash
# Installs what is missing, builds and runs every test. "./test.sh sanitize" does so under the
# address and undefined behaviour sanitizers.
set -euo pipefail
cd "$(dirname "$0")"
source scripts/setup.sh
preset=${1:-release}
install_packages
build "$preset"
ctest --preset "$preset" -j "$(nproc)"
