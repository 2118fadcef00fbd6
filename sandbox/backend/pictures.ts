import { createRequire } from 'node:module'
import { Hono } from 'hono'

/** A picture of the emoji set, by its name there. */
export const pictureAddress = (name: string): string => `/objects/pictures/${name}.svg`

type IconSet = { icons: Record<string, { body: string } | undefined>; width?: number }
let icons: IconSet | undefined

/** The pictures that the backend itself brings along, such as those of the plants. */
export function pictures(): Hono {
  const app = new Hono()
  app.get('/:file{.+\\.svg}', (context) => {
    // The whole set is large: it is read when somebody first looks at a picture.
    icons ??= createRequire(import.meta.url)('@iconify-json/fluent-emoji/icons.json') as IconSet
    const { width = 16 } = icons
    const icon = icons.icons[context.req.param('file').replace('.svg', '')]
    if (!icon) return context.notFound()
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="512" height="512" viewBox="0 0 ${width} ${width}">${icon.body}</svg>`
    return context.body(svg, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' })
  })
  return app
}
