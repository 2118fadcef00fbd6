import fs from 'node:fs'
import path from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Plugin, Rolldown } from 'vite'
import { buildsApp } from './startPieces.ts'

/** A start passes the first and ends on one of the others. */
const startRoutes = ['/translate', '/guide', '/remindMeds']

/** The screen's file for each of these routes, as the table of screens names it. */
function startScreens(): string[] {
  const table = fs.readFileSync('src/routes.ts', 'utf8')
  return startRoutes.flatMap((route) => {
    const file = new RegExp(`route\\('${route}',[^)]*\\(\\) => import\\('([^']+)'`).exec(table)?.[1]
    return file ? [path.resolve('src', file.replace(/^@\//, './'))] : []
  })
}

/**
 * Fails the build when the scripts that are fetched until a first screen shows weigh more than the limit:
 * the entry with all that it imports, plus the screens on the way with all that they import.
 */
export function scriptBudget({ limitKb }: { limitKb: number }): Plugin {
  return {
    name: 'script-budget',
    apply: buildsApp,
    generateBundle: {
      // As they are sent: with all that other plugins add.
      order: 'post',
      handler(_options, bundle) {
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
        const [way, ...ends] = startScreens().map((file) => chunks.find((chunk) => chunk.moduleIds.includes(file)))
        const sizes = [way, ...ends].map((screen) => {
          const scripts = collect(screen, collect(way, collect(entry, new Set())))
          const size = [...scripts].reduce((sum, chunk) => sum + gzipSync(chunk.code).length, 0) / 1024
          return { name: screen?.name ?? 'frame', size }
        })
        const text = sizes.map(({ name, size }) => `${name} ${size.toFixed(1)} kB`).join(', ')
        console.log(`scripts until the first screen (gzipped): ${text}; limit ${limitKb} kB`)
        if (sizes.some(({ size }) => size > limitKb))
          this.error(`the first screen fetches more than ${limitKb} kB of scripts: ${text}`)
      },
    },
  }
}
