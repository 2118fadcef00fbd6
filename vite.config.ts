/// <reference types="vitest/config" />
import fs from 'node:fs'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import { playwright } from '@vitest/browser-playwright'
import pxtorem from 'postcss-pxtorem'
import icons from 'unplugin-icons/vite'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vite'
import type { Plugin as PostcssPlugin } from 'postcss'
import type { Plugin } from 'vite'
import { sandbox } from './sandbox/plugin.ts'
import { findChromium } from './scripts/chromium.ts'
import { licences } from './scripts/licences.ts'
import { modulesTryAgain } from './scripts/modulesTryAgain.ts'
import { releaseSettings } from './scripts/releaseSettings.ts'
import { scriptBudget } from './scripts/scriptBudget.ts'
import { startPieces } from './scripts/startPieces.ts'
import { startClock } from './tests/setup/moment.ts'
import { SecondTries } from './tests/setup/secondTries.ts'

// Take times are minutes of a wall clock: every test run starts from the same one.
process.env.TZ = process.env.VITEST ? 'Asia/Shanghai' : process.env.TZ
const clockLead = process.env.VITEST ? startClock() : 0

// With a cold cache Vite would find these late and reload the page in the middle of a test.
const kitStyles = fs
  .readdirSync('node_modules/vant/es')
  .filter((dir) => fs.existsSync(`node_modules/vant/es/${dir}/style/index.mjs`))
  .map((dir) => `vant/es/${dir}/style/index`)
const editorParts = fs
  .readdirSync('node_modules/@tiptap')
  .filter((part) => part !== 'pm')
  .map((part) => `@tiptap/${part}`)

// The page header heads most screens: templates use it without an import, like the kit's widgets.
const ownWidgets = (name: string) =>
  name === 'TitleBar' ? fileURLToPath(new URL('./src/shell/titleBar/TitleBar.vue', import.meta.url)) : undefined

const kitStylesOfOurs: PostcssPlugin = {
  postcssPlugin: 'kit-styles-of-ours',
  /**
   * The kit works out its colours once, at the root of the page. A screen or sheet in colours of its own
   * (see `useAppearance`) needs them worked out anew.
   */
  Rule(rule) {
    if (rule.selector === ':root,:host') rule.selector = ':root,:host,[data-theme]'
  },
  /** Nothing comes from a foreign server, the second source of its icon font neither. */
  Declaration: {
    src(declaration) {
      declaration.value = declaration.value.replace(/,\s*url\(["']?(https?:)?\/\/.*$/, '')
    },
  },
}

/**
 * The kit carries its icon font inside its styles, and with it the styles of the first screen would be four times as
 * long. As a file of its own, only a phone that shows one of its icons fetches it.
 */
const kitFontAsFile: Plugin = {
  name: 'kit-font-as-file',
  apply: 'build',
  generateBundle(_options, bundle) {
    for (const file of Object.values(bundle)) {
      if (file.type !== 'asset' || !file.fileName.endsWith('.css')) continue
      file.source = String(file.source).replace(
        /data:font\/woff2;[^,]*base64,([\w+/=]+)/g,
        (_address, font: string) => {
          const reference = this.emitFile({
            type: 'asset',
            name: 'kit-icons.woff2',
            source: Buffer.from(font, 'base64'),
          })
          return `./${path.basename(this.getFileName(reference))}`
        },
      )
    }
  },
}

/** What fails in a browser on a busy machine gets one more try where nobody watches. */
const browserTries = process.env.CI ? 1 : 0
const phoneScreen = { width: 375, height: 812 }

/** The shadows of the picture set are sharpened for one size; at any other their edges are jagged. */
const smoothPictures: Plugin = {
  name: 'smooth-pictures',
  transform: (code, id) =>
    id.startsWith('~icons/fluent-emoji/') ? code.replaceAll('0 0 0 127 0', '0 0 0 1 0') : undefined,
}

export default defineConfig({
  base: './',
  cacheDir: '.cache/vite',
  resolve: {
    alias: [
      { find: '@', replacement: fileURLToPath(new URL('./src', import.meta.url)) },
      // Its ready-made file has an old XML reader inside: from its sources, the one that package.json names is built in.
      { find: /^cos-js-sdk-v5$/, replacement: 'cos-js-sdk-v5/index.js' },
    ],
  },
  plugins: [
    // Components are written with `setup` alone; only the tests' mounting needs the older way.
    vue({ features: { optionsAPI: process.env.NODE_ENV !== 'production' } }),
    components({ dirs: [], resolvers: [VantResolver(), ownWidgets], dts: false }),
    icons({ compiler: 'vue3', scale: 1, defaultClass: 'icon' }),
    smoothPictures,
    kitFontAsFile,
    modulesTryAgain(),
    startPieces('src/home/RemindMeds.vue'),
    sandbox(),
    scriptBudget({ limitKb: 130 }),
    licences,
    releaseSettings(),
  ],
  css: {
    postcss: {
      plugins: [
        kitStylesOfOurs,
        // The widget kit is drawn in px; our own styles are written in rem.
        pxtorem({
          rootValue: 16,
          propList: ['*'],
          minPixelValue: 2,
          exclude: (file: string) => !file.includes('node_modules/vant'),
        }),
      ],
    },
  },
  optimizeDeps: {
    include: [
      'vue',
      'vue-router',
      'dompurify',
      'vant/es',
      'vitest-browser-vue',
      'cos-js-sdk-v5',
      'cropperjs',
      'zxing-wasm/reader',
      'markdown-it',
      'modern-screenshot',
      'vue-draggable-plus',
      'lunar-typescript',
      '@noble/ciphers/aes.js',
      '@noble/hashes/hmac.js',
      '@noble/hashes/legacy.js',
      'd3-array',
      'd3-shape',
      '@tiptap/pm/model',
      '@tiptap/pm/state',
      ...editorParts,
      ...kitStyles,
    ],
  },
  build: { target: ['chrome70', 'safari13'], manifest: true, chunkSizeWarningLimit: 1000 },
  server: {
    port: 5173,
    watch: { ignored: ['**/.cache/**'] },
    // All that was typed into the sandbox.
    fs: { deny: ['.env', '.env.*', '*.{crt,pem}', '**/.git/**', '**/.sandbox/**'] },
  },
  preview: { port: 4173 },
  test: {
    // What passes has nothing to say.
    silent: 'passed-only',
    provide: { clockLead },
    expect: { poll: { timeout: 10_000 } },
    reporters: [new SecondTries(), 'default'],
    projects: [
      {
        extends: true,
        test: {
          name: 'rules',
          include: ['{src,sandbox,scripts}/**/*.test.ts'],
          exclude: ['**/*.browser.test.ts'],
          environment: 'node',
          // Some play through days of several phones, beside browsers that want the processor too.
          testTimeout: 60_000,
          hookTimeout: 60_000,
          setupFiles: ['tests/setup/ahead.ts', 'tests/setup/storage.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'screens',
          include: ['src/**/*.browser.test.ts'],
          setupFiles: ['tests/setup/ahead.ts', 'tests/setup/patience.ts', 'tests/setup/browser.ts'],
          testTimeout: 60_000,
          retry: browserTries,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: { executablePath: findChromium() },
              contextOptions: {
                viewport: phoneScreen,
                deviceScaleFactor: 2,
                isMobile: true,
                hasTouch: true,
                locale: 'zh-CN',
                timezoneId: 'Asia/Shanghai',
              },
            }),
            instances: [{ browser: 'chromium', viewport: phoneScreen }],
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'flows',
          include: ['tests/flows/**/*.flow.ts'],
          environment: 'node',
          globalSetup: ['tests/setup/app.ts'],
          setupFiles: ['tests/setup/ahead.ts', 'tests/setup/patience.ts'],
          testTimeout: 120_000,
          retry: browserTries,
          // Beside the screens, twice as many browsers would share the processor.
          sequence: { groupOrder: 1 },
          hookTimeout: 60_000,
        },
      },
    ],
  },
})
