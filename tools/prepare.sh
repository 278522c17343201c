# For ./play and ./test: installs what the build needs and builds it.

if [ "$(uname -m)" != x86_64 ]; then
    echo "The game draws with instructions of 64-bit x86 processors, and this one is $(uname -m)."
    exit 1
fi

# On a fresh machine nothing but bash and apt-get is there.
packages="g++ cmake ninja-build pkg-config libsdl2-dev libfluidsynth-dev libpng-dev libfreetype-dev fonts-dejavu-core
          fonts-fantasque-sans libgtest-dev libbenchmark-dev"

install_packages() {
    local missing="" package
    for package in $packages; do
        dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing="$missing $package"
    done
    [ -n "$missing" ] || return 0
    echo "Installing:$missing"
    local as_root=""
    if [ "$(id -u)" != 0 ]; then
        as_root="sudo"
        if ! sudo true; then
            echo "Whoever has root's password types this line, and then starts $0 again:"
            echo "su - -c 'apt-get update; apt-get install --no-install-recommends$missing'"
            exit 1
        fi
    fi
    $as_root apt-get update -q
    # shellcheck disable=SC2086
    $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends $missing
}

# Whether there is a build, made in this very place: after its folder was moved or copied it doesn't work.
is_configured() {
    [ -f "build/$1/build.ninja" ] &&
        [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$1/CMakeCache.txt")" -ef . ]
}

# build PRESET TARGET...: quiet unless something fails or looks like a slip.
build() {
    local preset=$1 log="build/$1.log"
    shift
    mkdir -p build
    echo "Building ($preset)"
    is_configured "$preset" || cmake --fresh --preset "$preset" >"$log" 2>&1 || { cat "$log"; exit 1; }
    cmake --build --preset "$preset" --target "$@" >"$log" 2>&1 || { cat "$log"; exit 1; }
    grep '^Note: ' "$log" || true  # of the disc builder
}
