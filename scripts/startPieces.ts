import path from 'node:path'
import type { Plugin, Rolldown } from 'vite'

/** What is built for measurements only has other screens in other pieces. */
export const buildsApp: Extract<Plugin['apply'], Function> = ({ root }, { command }) =>
  command === 'build' && (!root || path.resolve(root) === path.resolve('.'))

/** The small parts of the widget kit that all its widgets need: no start does. */
const kitBasics = /vant\/es\/(utils|composables|loading)\//

/**
 * Nearly every start ends on this screen. Its script comes with that of the frame instead of after it; and what it shares
 * with other screens is one file, so that those need little more than their own.
 */
export function startPieces(screen: string): Plugin {
  const id = path.resolve(screen)
  const needs = new Set<string>()

  function collect(module: string, context: Rolldown.ChunkingContext): void {
    if (needs.has(module)) return
    needs.add(module)
    // The kit's index names all its widgets, whoever needs them.
    if (module.includes('vant/es/index')) return
    for (const each of context.getModuleInfo(module)?.importedIds ?? []) collect(each, context)
  }
  function nameOf(module: string, context: Rolldown.ChunkingContext): string | null {
    collect(id, context)
    return needs.has(module) ? 'shared' : null
  }

  return {
    name: 'start-pieces',
    apply: buildsApp,
    buildStart: () => needs.clear(),
    config: () => ({
      build: {
        rolldownOptions: {
          output: {
            codeSplitting: {
              groups: [
                { name: nameOf, debugName: 'shared', minShareCount: 2, priority: 2 },
                { name: 'kit', test: kitBasics, minShareCount: 2, priority: 1 },
              ],
            },
          },
        },
      },
    }),
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle = {} }) {
        const piece = Object.values(bundle).find((file) => file.type === 'chunk' && file.facadeModuleId === id)
        if (piece?.type !== 'chunk') throw new Error(`${screen} is no piece of its own`)
        // Behind what the frame needs: many servers send no more than six files at a time.
        const link = (attrs: Record<string, string>) => ({
          tag: 'link',
          attrs: { ...attrs, crossorigin: '' },
          injectTo: 'head' as const,
        })
        return [
          link({ rel: 'modulepreload', href: `./${piece.fileName}` }),
          ...[...(piece.viteMetadata?.importedCss ?? [])].map((styles) =>
            link({ rel: 'preload', as: 'style', fetchpriority: 'low', href: `./${styles}` }),
          ),
        ]
      },
    },
  }
}
