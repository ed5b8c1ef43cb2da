# Read by ./run and ./test: installs what is missing and builds.
packages=(
    g++ cmake ninja-build ccache mold pkg-config
    clang-19 libclang-rt-19-dev llvm-19  # what is tested is what runs; sanitizer reports with lines
    g++-mingw-w64-x86-64-posix  # hostlink.exe, which reaches the programs of Windows
    libgtest-dev libgmock-dev libbenchmark-dev openssl pxlib-dev
    qt6-base-dev qt6-svg-dev qt6-serialport-dev qt6-translations-l10n
    ca-certificates xdg-utils  # the national services; opening reports and addresses
    fonts-dejavu-core fonts-dejavu-extra fonts-liberation
    libsqlite3-dev
    libproj-dev proj-data
    libeigen3-dev
    libxerces-c-dev libexpat1-dev
    libexiv2-dev
)
grep -q '^VERSION_ID="12"' /etc/os-release || packages+=(qt6-svg-plugins)  # the icons; Debian 12 has it in libqt6svg6
jobs=${JOBS:-$(nproc)}

install_missing() {
    local missing=() package
    for package in "${packages[@]}"; do
        dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q '^install ok installed$' || missing+=("$package")
    done
    [ ${#missing[@]} -gt 0 ] || return 0
    echo "Installing ${missing[*]}"
    local sudo=()
    [ "$(id -u)" -eq 0 ] || sudo=(sudo)
    "${sudo[@]}" apt-get -o DPkg::Lock::Timeout=600 update -qq
    DEBIAN_FRONTEND=noninteractive "${sudo[@]}" apt-get -o DPkg::Lock::Timeout=600 install -y --no-install-recommends "${missing[@]}"
}

configure() { [ "build/$1/build.ninja" -nt CMakePresets.json ] || cmake --preset "$1" --fresh >/dev/null; }

build() {  # preset target...
    local preset=$1
    shift
    configure "$preset"
    cmake --build "build/$preset" -j "$jobs" --target "$@"
}

install_missing
