# What ./play and ./test share. Sourced by them.
[ -n "$BASH_VERSION" ] || exec bash "$0" "$@"  # for "sh play"
house=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)

say() { echo "$*" >&2; }

# On a file system without locks this fails silently, and nobody waits for another.
flock() { command flock "$@" 2>/dev/null; }

# install_packages [PRESET]: what packages.txt lists and this machine lacks. Only the dev preset needs the last section.
install_packages() {
    local packages missing root=() end='/^# For .*--checked/q'
    [ "$1" != dev ] || end=
    mapfile -t packages < <(sed "$end" "$house/packages.txt" | grep -v '^#')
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

# build PRESET TARGET...: writes everything to stderr, and little if there is nothing to build.
build() {
    local preset=$1 folder=$house/build/$1 prepared compiler fresh log lock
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
    if [ ! -w "$folder" ]; then
        # If the sources can't be changed either, the existing build is used as it is.
        if [ ! -w "$house" ] && (cd "$folder/bin" && ls "$@") >/dev/null 2>&1; then
            exec {lock}<&-
            return
        fi
        say "Nothing can be built: $folder cannot be written to."
        exit 1
    fi
    # If this folder was moved or copied, the prepared build would still use the sources of the other one. (A path that
    # ends with a space is in quotes there.)
    prepared=$(sed -n "s/ '$/ /; s/^CMAKE_HOME_DIRECTORY:INTERNAL='\?//p" "$folder/CMakeCache.txt" 2>/dev/null)
    # The same goes for a folder that was prepared for another compiler than the preset names now.
    compiler=$(cd "$house" && cmake --preset "$preset" -N | sed -n 's/^ *CMAKE_CXX_COMPILER="\(.*\)"$/\1/p')
    if [ ! "$prepared" -ef "$house" ] ||
        ! grep -qs "^CMAKE_CXX_COMPILER:.*$compiler\$" "$folder/CMakeCache.txt"; then
        fresh=--fresh
        rm -f "$folder/build.ninja"  # first: otherwise it would stay if the player presses Ctrl+C now
    fi
    if [ ! -f "$folder/build.ninja" ]; then
        say "Preparing the $preset build"
        log=$(cd "$house" && cmake $fresh --preset "$preset" 2>&1) || {
            say "$log"
            exit 1
        }
    fi
    # clang refuses a precompiled header when a system header in it has changed. ninja doesn't notice such a change, since
    # a package's files are older than their installation.
    [ "$preset" = release ] || find "$folder" -name '*.pch' ! -newer /var/lib/dpkg/status -delete 2>/dev/null
    NINJA_STATUS="[%f of %t, %es] " cmake --build "$folder" -j "$(nproc)" --target "$@" >&2 || {
        say "The $preset build failed."
        exit 1
    }
    exec {lock}<&-  # programs that are started now would inherit it
}
