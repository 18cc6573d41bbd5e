#!/usr/bin/env bash
# Installs what is missing, builds the programs and starts the main one.
set -euo pipefail
cd "$(dirname "$0")"
source scripts/setup.sh
install_packages
build program {app,drivers,image,comm,cipher}/all programmer_simulator
exec build/program/bin/QZ_ProjGen "$@"
