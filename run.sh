#!/usr/bin/env bash
# Installs what is missing, builds and starts the main program.
set -euo pipefail
cd "$(dirname "$0")"
source scripts/setup.sh
install_packages
build release
exec build/release/bin/QZ_ProjGen "$@"
