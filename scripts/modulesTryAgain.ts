import type { Plugin } from 'vite'

const preload = 'const link = document.createElement("link");'

/**
 * A piece of the application that failed to load once must not stay missing until the app restarts. Many of the web
 * views in use remember a module that failed, and never ask for it again: the piece itself, or one that it needs.
 *
 * So in a build each `import()` tries once more, and then under another address. And what a piece needs is fetched ahead
 * as a mere file, not as a module: when that fails, nobody remembers it.
 */
export function modulesTryAgain(): Plugin {
  return {
    name: 'modules-try-again',
    apply: 'build',
    transform: {
      filter: { id: /vite\/preload-helper/ },
      handler(code) {
        if (!code.includes(preload)) this.error('Vite fetches the needs of a piece in another way than this plugin knows')
        return code.replace(preload, `if (!isCss) return void fetch(dep.href).catch(() => {});\n${preload}`)
      },
    },
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type !== 'chunk') continue
          file.code = file.code.replace(/\bimport\(([`'"])(\.[^`'"]+\.js)\1\)/g, (load, _quote, address) =>
            [load, `.catch(()=>${load})`, `.catch(()=>import("${address}?"+Date.now()))`].join(''),
          )
        }
      },
    },
  }
}
