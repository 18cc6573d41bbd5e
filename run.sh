#!/usr/bin/env bash
# Installs what is missing, builds the programs and starts the main one, from a folder outside the
# checkout: a new user's projects and images land beside the program.
set -euo pipefail
cd "$(dirname "$0")"
source scripts/setup.sh
install_packages
folder=${XDG_DATA_HOME:-$HOME/.local/share}/QZ_ProjGen
bin=build/program/bin
if [[ ! -d $folder && -d $bin ]]; then
  # Earlier starts kept projects, images and settings files in the build folder: they come along,
  # and a workspace there gives way to the program's own folder. One in another checkout stays.
  built=$(readlink -m "$(configured_place program)/bin")
  mkdir -p "$folder.new"
  cp -r "$bin/." "$folder.new"
  [[ -d $built && ! $built -ef $bin ]] ||
    sed -i "s|^Workspace=$built\$|Workspace=|" \
      "${XDG_CONFIG_HOME:-$HOME/.config}"/*/QZ_ProjGen.conf 2> /dev/null || true
  mv "$folder.new" "$folder"
fi
build program {app,drivers,image,comm,cipher}/all programmer_simulator
mkdir -p "$folder"
rm -f "$folder"/tgt_*.so  # drivers that are no more
cp --remove-destination "$bin"/{QZ_ProjGen,qzimgcli,qzcipher,programmer_simulator,*.so} "$folder"
exec "$folder/QZ_ProjGen" "$@"
