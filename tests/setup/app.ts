import type { AddressInfo } from 'node:net'
import type { TestProject } from 'vitest/node'
import { build, preview } from 'vite'

declare module 'vitest' {
  export interface ProvidedContext {
    /** address of the built application with its sandbox */
    appUrl: string
  }
}

/** Builds the application and serves it with its sandbox, for the flows. */
export default async function setup(project: TestProject) {
  process.env.SANDBOX_MEMORY = '1'
  const outDir = '.cache/flows'
  // Only the build is one for users: component tests beside it need the development version of Vue.
  const { NODE_ENV } = process.env
  process.env.NODE_ENV = 'production'
  await build({ logLevel: 'warn', envDir: false, build: { outDir, emptyOutDir: true } })
  process.env.NODE_ENV = NODE_ENV
  const server = await preview({ logLevel: 'warn', build: { outDir }, preview: { port: 0, host: '127.0.0.1' } })
  const { port } = server.httpServer.address() as AddressInfo
  project.provide('appUrl', `http://127.0.0.1:${port}`)
  return () => server.close()
}
