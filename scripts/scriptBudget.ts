import { gzipSync } from 'node:zlib'
import type { Plugin, Rolldown } from 'vite'

/** Screens that a start can open on, by a part of their file name. */
const firstScreens = ['GuidePage', 'RemindMeds']

/**
 * Fails the build when the scripts that are fetched until a first screen shows weigh more than the limit:
 * the entry with all that it imports, plus the screen with all that it imports.
 */
export function scriptBudget({ limitKb }: { limitKb: number }): Plugin {
  return {
    name: 'script-budget',
    apply: 'build',
    generateBundle(_options, bundle) {
      const chunks = Object.values(bundle).filter((file): file is Rolldown.OutputChunk => file.type === 'chunk')
      const byName = new Map(chunks.map((chunk) => [chunk.fileName, chunk]))
      const entry = chunks.find((chunk) => chunk.isEntry)
      if (!entry) return

      const collect = (chunk: Rolldown.OutputChunk | undefined, seen: Set<Rolldown.OutputChunk>) => {
        if (!chunk || seen.has(chunk)) return seen
        seen.add(chunk)
        for (const name of chunk.imports) collect(byName.get(name), seen)
        return seen
      }
      const weigh = (set: Set<Rolldown.OutputChunk>) =>
        [...set].reduce((sum, chunk) => sum + gzipSync(chunk.code).length, 0) / 1024

      const starts = chunks.filter((chunk) => firstScreens.some((name) => chunk.facadeModuleId?.includes(`/${name}.vue`)))
      const sizes = [{ name: 'frame', size: weigh(collect(entry, new Set())) }].concat(
        starts.map((chunk) => ({ name: chunk.name, size: weigh(collect(chunk, collect(entry, new Set()))) })),
      )
      const text = sizes.map(({ name, size }) => `${name} ${size.toFixed(1)} kB`).join(', ')
      console.log(`scripts until the first screen (gzipped): ${text}; limit ${limitKb} kB`)
      if (sizes.some(({ size }) => size > limitKb)) this.error(`the first screen fetches more than ${limitKb} kB of scripts: ${text}`)
    },
  }
}
