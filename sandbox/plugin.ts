import fs from 'node:fs'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { getRequestListener } from '@hono/node-server'
import { runnerImport } from 'vite'
import type { Connect, Plugin, PreviewServer, ViteDevServer } from 'vite'

type BackendModule = typeof import('./backend/server.ts')

/** The last changes reach the file when the server stops, or restarts with another backend. */
function saveOnExit(db: { save: () => void }, { httpServer }: ViteDevServer | PreviewServer): void {
  const save = () => db.save()
  process.once('exit', save)
  httpServer?.once('close', () => {
    process.off('exit', save)
    save()
  })
  if (!process.listenerCount('SIGINT')) process.once('SIGINT', () => process.exit(130))
}

/**
 * Puts the stand-ins of the backend and of the native shell into Vite's own servers: one process, one port.
 * A build holds no trace of them.
 */
export function sandbox(): Plugin {
  const inMemory = Boolean(process.env.VITEST || process.env.SANDBOX_MEMORY)
  const phoneScript = `<script type="module" src="/sandbox/phone/index.ts"></script>`

  /** The backend shares rules with the application, so it is loaded as the application is. */
  const backend = async (server: ViteDevServer | PreviewServer): Promise<Connect.NextHandleFunction> => {
    const { module, dependencies } = await runnerImport<BackendModule>(path.resolve('sandbox/backend/server.ts'), {
      configFile: false,
      logLevel: 'warn',
      resolve: { alias: { '@': fileURLToPath(new URL('../src', import.meta.url)) } },
    })
    // A change of the backend restarts the server, as a change of the configuration does.
    if ('watcher' in server) server.config.configFileDependencies.push(...dependencies)
    const app = module.createBackend({ file: inMemory ? undefined : path.resolve('.sandbox/data.json') })
    if (!inMemory) saveOnExit(app.db, server)
    const listener = getRequestListener(app.fetch, { overrideGlobalObjects: false })
    return (request, response, next) => {
      const url = request.originalUrl ?? request.url ?? ''
      if (/^\/(api|sandbox-control|objects)\//.test(url)) void listener(request, response)
      else next()
    }
  }

  return {
    name: 'sandbox',
    apply: 'serve',
    // Found late, it would make the page reload in the middle of its first start.
    config: () => ({ optimizeDeps: { include: ['@vant/touch-emulator'] } }),
    transformIndexHtml: { order: 'pre', handler: (html) => html.replace('<script', `${phoneScript}\n    <script`) },
    async configureServer(server) {
      server.middlewares.use(await backend(server))
    },
    async configurePreviewServer(server) {
      server.middlewares.use(await backend(server))
      const { buildPhone } = await import('./phone/build.ts')
      const phone = await buildPhone()
      server.middlewares.use((request, response, next) => {
        const url = (request.url ?? '').split('?')[0]
        if (url === '/sandbox-phone.js') {
          response.setHeader('Content-Type', 'text/javascript').end(phone)
        } else if (url === '/' || url === '/index.html') {
          const html = fs.readFileSync(path.resolve(server.config.build.outDir, 'index.html'), 'utf8')
          response.setHeader('Content-Type', 'text/html')
          response.end(html.replace('<script', '<script src="/sandbox-phone.js"></script>\n    <script'))
        } else next()
      })
    },
  }
}
