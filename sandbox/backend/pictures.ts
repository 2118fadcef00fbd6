import { createRequire } from 'node:module'
import { Hono } from 'hono'
import { knownPlants } from './catalogue/plants.ts'
import { knownPuzzles } from './catalogue/puzzles.ts'
import { knowledgePicture } from './knowledgePicture.ts'
import { plantPicture } from './plantPicture.ts'
import { puzzlePicture } from './puzzlePicture.ts'

/** A plant as it has grown so far, from 0 on. */
export const plantAddress = (picture: string, stage: number): string =>
  `/objects/pictures/plants/${picture}-${stage}.svg`

/** An entry of the knowledge base by its icon. `kind` says in words what the picture shows. */
export const knowledgeAddress = (icon: string, kind: string): string =>
  `/objects/pictures/knowledge/${icon}-${kind}.svg`

/** The picture of a puzzle, by its place in the catalogue. */
export const puzzleAddress = (at: number): string => `/objects/pictures/puzzles/${at}.svg`

type IconSet = { icons: Record<string, { body: string } | undefined>; width?: number }
let icons: IconSet | undefined

/** The body of an icon. The whole set is large: it is read when somebody first looks at a picture. */
function iconBody(name: string): string | undefined {
  icons ??= createRequire(import.meta.url)('@iconify-json/fluent-emoji/icons.json') as IconSet
  // The shadows of the set are sharpened for one size; at any other their edges are jagged.
  return icons.icons[name]?.body.replaceAll('0 0 0 127 0', '0 0 0 1 0')
}

function draw(file: string): string | undefined {
  const [, kind, name, detail] = /^(?:(plants|knowledge|puzzles)\/)?([^/]+?)(?:-(\d|[^\w-]+))?\.svg$/.exec(file) ?? []
  if (kind === 'puzzles') {
    const puzzle = knownPuzzles[Number(name)]
    return (
      puzzle &&
      puzzlePicture(
        puzzle,
        puzzle.icons.map((icon) => iconBody(icon) ?? ''),
      )
    )
  }
  const body = name && iconBody(name)
  if (!body) return undefined
  if (kind === 'knowledge') return knowledgePicture(name, body)
  const plant = kind === 'plants' && knownPlants.find(({ picture }) => picture === name)
  if (plant) return plantPicture(plant, Number(detail), body)
  const { width = 16 } = icons!
  return `<svg xmlns="http://www.w3.org/2000/svg" width="512" height="512" viewBox="0 0 ${width} ${width}">${body}</svg>`
}

/**
 * The pictures that the backend itself brings along: those of the emoji set, by their names there, the plants, the
 * entries of the knowledge base and the puzzles.
 */
export function pictures(): Hono {
  const app = new Hono()
  app.get('/:file{.+\\.svg}', (context) => {
    const svg = draw(context.req.param('file'))
    return svg
      ? context.body(svg, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' })
      : context.notFound()
  })
  return app
}
