import type { Plugin } from 'vite'

const load = 'const $load=a=>import(a).catch(()=>import(a)).catch(()=>import(a+"?"+Date.now()));'

/**
 * A piece of the application that failed to load once must not stay missing until the app restarts: many of the web views
 * in use remember a module that failed, and never ask for it again. In a build each `import()` therefore tries once more,
 * and then under another address.
 *
 * That helps the piece itself and not what it needs, so nothing else may have failed before it: only the piece is fetched
 * ahead, its needs come when it is there.
 */
export function modulesTryAgain(): Plugin {
  return {
    name: 'modules-try-again',
    apply: 'build',
    config: () => ({
      build: {
        modulePreload: { resolveDependencies: (piece, needs, { hostType }) => (hostType === 'js' ? [piece] : needs) },
      },
    }),
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type !== 'chunk') continue
          const code = file.code.replace(/\bimport\(([`'"]\.[^`'"]+\.js[`'"])\)/g, '$load($1)')
          if (code !== file.code) file.code = load + code
        }
      },
    },
  }
}
