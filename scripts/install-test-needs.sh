#!/usr/bin/env bash
# Brings what the tests need to a new machine: the packages, a Chromium, and fonts for Chinese text.
set -euo pipefail
cd "$(dirname "$0")/.."

[ -d node_modules/vitest ] || npm ci --no-audit --no-fund

has_chromium() {
  [ -n "${CHROMIUM_PATH:-}" ] || command -v chromium chromium-browser google-chrome google-chrome-stable >/dev/null
}
has_fonts() { command -v fc-list >/dev/null && [ -n "$(fc-list :lang=zh)" ]; }

if ! has_chromium || ! has_fonts; then
  if ! command -v apt-get >/dev/null; then
    has_chromium && exit 0
    echo 'Install Chromium or name one in CHROMIUM_PATH, then run the tests again.' >&2
    exit 1
  fi
  as_root=$([ "$(id -u)" = 0 ] || echo sudo)
  $as_root apt-get update -qq
  $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends \
    chromium fonts-noto-cjk fonts-noto-color-emoji fontconfig
fi
