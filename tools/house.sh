# What ./play and ./test share. Sourced by them.
house=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)

say() { echo "$*" >&2; }

# Where the file system knows no locks, nobody waits for another.
flock() { command flock "$@" 2>/dev/null; }

# Installs what packages.txt lists and this machine lacks.
install_packages() {
    local packages missing root=()
    mapfile -t packages < <(grep -v '^#' "$house/packages.txt")
    missing=$(comm -23 <(printf '%s\n' "${packages[@]}" | sort) \
        <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' "${packages[@]}" 2>/dev/null | sed -n 's/^installed //p' | sort))
    [ -n "$missing" ] || return 0
    say "Installing:" $missing
    if [ "$(id -u)" != 0 ]; then
        if ! command -v sudo >/dev/null; then
            say "That needs the rights of root: apt-get install" $missing
            exit 1
        fi
        root=(sudo)
    fi
    "${root[@]}" apt-get -qq update >&2 &&
        "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -qq install --no-install-recommends $missing >&2 || {
        say "The packages could not be installed."
        exit 1
    }
}

# build PRESET TARGET...: everything goes to stderr, little when nothing is to be done.
build() {
    local preset=$1 folder=$house/build/$1 log lock
    shift
    if [[ $house = *[][\"\\\$\;\#\|\<\>]* ]]; then
        say "Nothing can be built in a folder whose path has one of these in it: [ ] \" \\ \$ ; # | < >"
        exit 1
    fi
    # Two builds at once would spoil each other's files.
    mkdir -p "$folder" && exec {lock}<"$folder" || exit 1
    flock --nonblock --conflict-exit-code 9 "$lock"
    if [ $? = 9 ]; then
        say "Waiting for another build"
        flock "$lock"
    fi
    if [ ! -f "$folder/build.ninja" ]; then
        say "Preparing the $preset build"
        log=$(cd "$house" && cmake --preset "$preset" 2>&1) || {
            say "$log"
            exit 1
        }
    fi
    NINJA_STATUS="[%f of %t, %es] " cmake --build "$folder" -j "$(nproc)" --target "$@" >&2 || {
        say "The $preset build failed."
        exit 1
    }
    exec {lock}<&-  # what is started now would keep it
}
