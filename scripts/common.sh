# Shared by ./run and ./test: brings the packages, configures and builds. Works from the project's folder.

cd "$(dirname "${BASH_SOURCE[0]}")/.."

# Installs the packages in the given lists that this machine lacks.
install_packages() {
    local missing progress=/dev/null
    # By the names that they provide, too: some have another one on Debian 13.
    missing=$(comm -13 <(dpkg-query -W -f '${db:Status-Abbrev}${Package}, ${Provides}\n' | sed -n 's/^ii //p' |
                             tr ',' '\n' | awk '{ print $1 }' | sort -u) \
                       <(needed_packages "$@" | sort -u) | xargs)
    [ -z "$missing" ] && return
    echo "Installing: $missing"
    [ -t 1 ] && progress=/dev/tty
    # A source that can't be reached may be some other maker's. But if none can, each package would be tried for long.
    local install="apt-get install --no-remove --no-install-recommends $missing"
    as_root sh -c "export DEBIAN_FRONTEND=noninteractive
        LC_ALL=C apt-get update | grep -E '^(Hit|Get)' && $install --yes -o Dpkg::Progress-Fancy=1" >$progress ||
        { echo -e "That has failed. Run this as root, and start again:\n    apt-get update; $install"; return 1; }
}

needed_packages() {
    local others='#'
    # Debian 12 has Qt's reader of SVG pictures in libqt6svg6.
    grep -q '^VERSION_ID="12"' /etc/os-release && others='#|qt6-svg-plugins'
    grep -hvE "^($others)" "$@"
    # For the speech engine. Where npm does not come from Debian, its package could not be installed.
    command -v npm >/dev/null || echo npm
}

as_root() {
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}

# build PRESET [TARGET...]
build() {
    local preset=$1 folder=build quiet=--quiet
    shift
    [ "$preset" = release ] || folder=build-$preset
    local prepared
    prepared=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2>/dev/null || true)
    # One that was copied or renamed with its project would build the original, or nothing.
    if [ ! -f "$folder/build.ninja" ] || ! [ "$prepared" -ef . ]; then
        # Compilers would say so after minutes, and in riddles.
        [ "$(df -m --output=avail . | tail -n 1)" -ge 750 ] ||
            { echo "The disk is too full: the program needs 750 MB in this folder."; return 1; }
        echo "Preparing the build"
        cmake --fresh --preset "$preset" >/dev/null
    fi
    [ -t 1 ] && quiet=
    ninja -C "$folder" $quiet "$@"
}
