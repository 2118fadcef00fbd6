import { build } from 'vite'
import type { Rolldown } from 'vite'

/** The phone as one classic script, for the preview server: it must run before the application's module does. */
export async function buildPhone(): Promise<string> {
  const result = (await build({
    configFile: false,
    logLevel: 'warn',
    build: {
      write: false,
      minify: false,
      lib: { entry: 'sandbox/phone/index.ts', formats: ['iife'], name: 'sandboxPhone' },
    },
  })) as Rolldown.RolldownOutput[]
  return [result].flat()[0]!.output[0].code
}
