# For the setup scripts: installs Debian packages that are missing, as root or with sudo.
as_root() {
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}
apt_get() {
    as_root env DEBIAN_FRONTEND=noninteractive apt-get -q -o DPkg::Lock::Timeout=600 "$@"
}
install_missing() {
    dpkg -s "$@" > /dev/null 2>&1 && return
    apt_get update
    apt_get install -y --no-install-recommends "$@"
}
