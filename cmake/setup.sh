# Shared by run and test: installs what the build needs, and `build TARGET` makes it in build/.
# All it has to say goes to standard error, and it never reads the player's input.
set -euo pipefail
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd -P)

install_packages() {
  local packages=(
    g++ cmake ninja-build libfmt-dev libboost-context-dev libsqlite3-dev libzstd-dev nlohmann-json3-dev
    libcli11-dev libgtest-dev libbenchmark-dev libboost-dev libpng-dev libsodium-dev
    "${also_needed[@]}"
  )
  local installed missing=() package as_root=()
  installed=$(dpkg-query -W -f '${Package} ${db:Status-Status}\n' "${packages[@]}" 2>/dev/null || true)
  for package in "${packages[@]}"; do
    [[ $'\n'$installed$'\n' == *$'\n'"$package installed"$'\n'* ]] || missing+=("$package")
  done
  [ ${#missing[@]} -gt 0 ] || return 0

  if [ "$(id -u)" != 0 ]; then
    if ! command -v sudo >/dev/null; then
      echo "Brickhollow needs these Debian packages; install them as root: apt-get install ${missing[*]}" >&2
      exit 1
    fi
    as_root=(sudo)
  fi
  echo "Installing Debian packages: ${missing[*]}" >&2
  quietly "${as_root[@]}" apt-get update
  quietly "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -y install --no-install-recommends "${missing[@]}"
}

# Runs a command without a word, unless it fails.
quietly() {
  local log
  log=$("$@" </dev/null 2>&1) || { echo "$log" >&2; exit 1; }
}

build() {
  local target=$1 stamp=build/last_$1 jobs
  cd "$root"
  # What was built knows its folder by its whole path: in another one it is built anew.
  if [ ! -f build/build.ninja ] || ! grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$root" build/CMakeCache.txt; then
    rm -f build/build.ninja build/last_*
    quietly cmake --fresh -G Ninja -B build
  fi
  # A compiler takes up to 0.7 GB: where memory is short, fewer run at once.
  jobs=$(awk -v n=$(($(nproc) + 2)) '/^MemAvailable/ && $2 < n * 700000 { n = int($2 / 700000) } END { print n < 1 ? 1 : n }' /proc/meminfo)
  if [ -e "$stamp" ] && [ -z "$(find CMakeLists.txt app engine games mods builtin web -newer "$stamp" -print -quit 2>/dev/null)" ]; then
    quietly ninja -j "$jobs" -C build "$target"
  else
    [ -e "$stamp" ] || echo "Building Brickhollow; the first time takes some minutes" >&2
    if [ -t 2 ]; then ninja -j "$jobs" -C build "$target" </dev/null >&2; else quietly ninja -j "$jobs" -C build "$target"; fi
    touch "$stamp"
  fi
}

install_packages
