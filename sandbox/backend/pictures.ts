import { createRequire } from 'node:module'
import { Hono } from 'hono'
import { knownPlants } from './catalogue/plants.ts'
import { plantPicture } from './plantPicture.ts'

/** A plant as it has grown so far, from 0 on. */
export const plantAddress = (picture: string, stage: number): string => `/objects/pictures/plants/${picture}-${stage}.svg`

type IconSet = { icons: Record<string, { body: string } | undefined>; width?: number }
let icons: IconSet | undefined

/** The pictures that the backend itself brings along: those of the emoji set, by their names there, and the plants. */
export function pictures(): Hono {
  const app = new Hono()
  app.get('/:file{.+\\.svg}', (context) => {
    // The whole set is large: it is read when somebody first looks at a picture.
    icons ??= createRequire(import.meta.url)('@iconify-json/fluent-emoji/icons.json') as IconSet
    const [, plantName, stage] = /^plants\/(.+)-(\d)\.svg$/.exec(context.req.param('file')) ?? []
    const plant = knownPlants.find(({ picture }) => picture === plantName)
    const icon = icons.icons[plant?.picture ?? context.req.param('file').replace('.svg', '')]
    if (!icon) return context.notFound()
    const { width = 16 } = icons
    // The shadows of the set are sharpened for one size; at any other their edges are jagged.
    const body = icon.body.replaceAll('0 0 0 127 0', '0 0 0 1 0')
    const svg = plant
      ? plantPicture(plant, Number(stage), body)
      : `<svg xmlns="http://www.w3.org/2000/svg" width="512" height="512" viewBox="0 0 ${width} ${width}">${body}</svg>`
    return context.body(svg, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' })
  })
  return app
}
