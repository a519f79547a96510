# Shared by ./run and ./test: brings the packages, configures and builds. Works from the project's folder.

cd "$(dirname "${BASH_SOURCE[0]}")/.."

# Installs the packages in the given lists that this machine lacks.
install_packages() {
    local missing
    missing=$(comm -13 <(dpkg-query -W -f '${db:Status-Abbrev}${Package}\n' | sed -n 's/^ii //p' | sort -u) \
                       <(grep -hv '^#' "$@" | sort -u))
    # For the speech engine. Where npm does not come from Debian, its package could not be installed.
    command -v npm >/dev/null || missing+=" npm"
    [ -z "$missing" ] && return
    echo "Installing:" $missing
    local root=()
    [ "$(id -u)" = 0 ] || root=(sudo)
    "${root[@]}" apt-get update -qq
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null
}

# build PRESET [TARGET...]
build() {
    local preset=$1 folder=build
    shift
    [ "$preset" = release ] || folder=build-$preset
    [ -f "$folder/build.ninja" ] || cmake --preset "$preset" >"/tmp/configure.$$" || { cat "/tmp/configure.$$"; return 1; }
    rm -f "/tmp/configure.$$"
    ninja -C "$folder" --quiet "$@"
}
