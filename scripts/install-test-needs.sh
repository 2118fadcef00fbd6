#!/usr/bin/env bash
# Brings what the tests need to a new machine: the packages, a Chromium, and fonts for Chinese text.
set -euo pipefail
cd "$(dirname "$0")/.."

npm install

has_chromium() {
  [ -n "${CHROMIUM_PATH:-}" ] || command -v chromium chromium-browser google-chrome google-chrome-stable >/dev/null
}
has_fonts() { command -v fc-list >/dev/null && [ -n "$(fc-list :lang=zh)" ]; }

has_chromium && has_fonts && exit

if command -v apt-get >/dev/null && { [ "$(id -u)" = 0 ] || command -v sudo >/dev/null; }; then
  echo 'Installing Chromium and Chinese fonts ...'
  as_root=$([ "$(id -u)" = 0 ] || echo sudo)
  # An unreachable source of other packages is no reason to stop.
  $as_root apt-get update -qq || true
  $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends \
    chromium fonts-noto-cjk fonts-noto-color-emoji fontconfig >/dev/null
elif ! has_chromium; then
  echo 'Install Chromium or name one in CHROMIUM_PATH, then run the tests again.' >&2
  exit 1
fi
