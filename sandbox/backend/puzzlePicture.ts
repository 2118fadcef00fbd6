/*
 * Draws a puzzle's picture as one SVG text: sky, two pale circles and three layers of land in the
 * puzzle's colours, with its icons on top.
 */
import type { KnownPuzzle } from './catalogue/puzzles.ts'

/**
 * Left, top and size of each icon on the 120 by 90 canvas, in the order of `bodies`; there is no
 * place for a fourth.
 */
const places = [
  [36, 30, 46],
  [12, 16, 20],
  [88, 22, 18],
] as const

/** A landscape that is worth putting together: something to see in every corner. */
export function puzzlePicture({ colours, icons }: KnownPuzzle, bodies: string[]): string {
  const [sky, light, far, near] = colours
  const pictures = bodies.map((body, at) => {
    const [x, y, size] = places[at]!
    // Only the icon at place 0 gets a shadow, centred under it at x 59 and y 75.
    const shade = at
      ? ''
      : `<ellipse cx="${x + size / 2}" cy="${y + size - 1}" rx="${size / 2.4}" ry="3" fill="#2d3b33" opacity=".18"/>`
    // Ids count for the whole drawing, so two icons that both use `a` would share one gradient.
    // The icon's name goes before each id and each reference to it.
    return `${shade}<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 32 32">${body.replaceAll('id="', `id="${icons[at]}-`).replaceAll('url(#', `url(#${icons[at]}-`)}</svg>`
  })
  return (
    '<svg xmlns="http://www.w3.org/2000/svg" width="960" height="720" viewBox="0 0 120 90" preserveAspectRatio="none"><defs>' +
    `<linearGradient id="sky" x1="0" y1="0" x2="0" y2="1"><stop stop-color="${sky}"/><stop offset="1" stop-color="${light}"/></linearGradient>` +
    `<linearGradient id="near" x1="0" y1="0" x2="1" y2="1"><stop stop-color="${far}"/><stop offset="1" stop-color="${near}"/></linearGradient></defs>` +
    '<rect width="120" height="90" fill="url(#sky)"/><circle cx="97" cy="18" r="26" fill="#fff" opacity=".3"/><circle cx="97" cy="18" r="15" fill="#fff" opacity=".35"/>' +
    `<path d="M0 54C18 40 34 44 52 52C74 62 92 40 120 50V90H0Z" fill="${far}" opacity=".55"/>` +
    `<path d="M0 66C26 54 50 66 74 68C94 70 108 60 120 64V90H0Z" fill="${far}"/>` +
    `<path d="M0 76C30 68 70 82 120 72V90H0Z" fill="url(#near)"/>${pictures.join('')}</svg>`
  )
}
