import path from 'node:path'
import type { AddressInfo } from 'node:net'
import { build, preview } from 'vite'

/** Builds an application with the project's own configuration and serves it with a sandbox of its own. */
export async function serve(root = '.') {
  process.env.SANDBOX_MEMORY = '1'
  process.env.NODE_ENV = 'production'
  const options = {
    configFile: path.resolve('vite.config.ts'),
    root: path.resolve(root),
    envDir: false,
    logLevel: 'warn',
  } as const
  const outDir = path.resolve('.cache/bench', path.basename(path.resolve(root)))
  await build({ ...options, build: { outDir, emptyOutDir: true } })
  const server = await preview({ ...options, build: { outDir }, preview: { port: 0, host: '127.0.0.1' } })
  const { port } = server.httpServer.address() as AddressInfo
  return { url: `http://127.0.0.1:${port}/`, close: () => server.close() }
}
