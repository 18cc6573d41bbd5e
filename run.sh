#!/usr/bin/env bash
# Installs what is missing, builds the programs and starts the main one, from a folder outside the
# checkout: a new user's projects and images land beside the program.
set -euo pipefail
cd "$(dirname "$0")"
source scripts/setup.sh
install_packages
build program {app,drivers,image,comm,cipher}/all programmer_simulator
folder=${XDG_DATA_HOME:-$HOME/.local/share}/QZ_ProjGen
mkdir -p "$folder"
rm -f "$folder"/tgt_*.so  # drivers that are no more
cp -r --update --remove-destination build/program/bin/. "$folder"
exec "$folder/QZ_ProjGen" "$@"
