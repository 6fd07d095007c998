# Shared by ./run and ./test, which source it from the root of the repository.

# Installs what is missing of the named groups of tools/packages.txt.
install_packages() {
    local group package missing=() as_root=()
    for group in "$@"; do
        for package in $(sed -n "s/^$group //p" tools/packages.txt); do
            dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
        done
    done
    [ ${#missing[@]} -gt 0 ] || return 0

    echo "Installing ${missing[*]}" >&2
    [ "$(id -u)" = 0 ] || as_root=(sudo)
    "${as_root[@]}" apt-get update -qq >&2
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y -qq --no-install-recommends "${missing[@]}" >&2
}

has_chinese_font() {
    [ -n "$(fc-list :lang=zh-cn 2>/dev/null)" ]
}

# Installs the outside judges that come from npm. Their tests are skipped without them.
install_judges() {
    [ ! -d tests/node_modules ] || return 0
    local major
    major=$(node -p 'parseInt(process.versions.node)' 2>/dev/null) || major=0
    if [ "$major" -lt 20 ] || ! npm install --prefix tests --no-audit --no-fund --no-package-lock >&2; then
        echo "LibreDWG needs npm and node 20 or newer: the tests that ask it will be skipped." >&2
    fi
}

# Configures and builds a preset; further arguments are targets. What was installed since the preset was configured may
# bring new ones.
build_preset() {
    local preset=$1
    shift
    [ "build/$preset/build.ninja" -nt /var/lib/dpkg/status ] || cmake --preset "$preset" >&2
    cmake --build --preset "$preset" ${1:+--target "$@"} >&2
}

# Sets the array `on_display` to the words that give a command a display: none when there is one.
find_display() {
    on_display=()
    [ -z "${DISPLAY:-}${WAYLAND_DISPLAY:-}" ] && [ "${QT_QPA_PLATFORM:-}" != offscreen ] || return 0
    install_packages display
    echo "There is no display: using a virtual one." >&2
    on_display=(xvfb-run --auto-servernum --server-args='-screen 0 1920x1080x24 -noreset')
}
