# Sourced by run.sh and test.sh: installs what is missing from packages.txt, then builds a preset.

install_packages() {
  local missing=() package
  while read -r package; do
    [[ -z $package || $package == \#* ]] && continue
    dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null | grep -qx installed ||
      missing+=("$package")
  done < scripts/packages.txt
  ((${#missing[@]})) || return 0
  echo "Installing: ${missing[*]}"
  local sudo=()
  ((EUID == 0)) || sudo=(sudo)
  "${sudo[@]}" apt-get update -qq
  "${sudo[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends \
    "${missing[@]}" > /dev/null
}

# The build folder that a preset was configured for: another one after the checkout was moved or
# copied.
configured_place() {
  sed -n 's/^CMAKE_CACHEFILE_DIR:INTERNAL=//p' "build/$1/CMakeCache.txt" 2> /dev/null || true
}

# build PRESET [TARGET]...: everything without a target.
build() {
  local preset=$1 place=build/$1
  shift
  # Without these rules the last configuration was broken off.
  [[ -f $place/CMakeFiles/rules.ninja && $(configured_place "$preset") -ef $place ]] ||
    cmake --fresh --preset "$preset" > /dev/null
  cmake --build --preset "$preset" ${1:+--target "$@"}
}
