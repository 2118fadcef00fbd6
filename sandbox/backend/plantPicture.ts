/*
 * Builds the SVG picture of a plant in its pot as one string, on a square of 64 units. growth
 * chooses what stands in the pot from the stage and the kind of plant, using the drawn parts or
 * the icon handed in. plantPicture lays this between soil and pot, so the rim covers the foot of
 * the stem. The parts refer to gradients by id, and these must be defined in the same picture.
 */
import type { KnownPlant } from './catalogue/plants.ts'

/** Seed, sprout, leaves, bud and flower. */
export const plantStages = 5

/**
 * `line` replaces the whole direction; by default the colour runs from the upper left to the lower
 * right.
 */
const gradient = (id: string, from: string, to: string, line = 'x1="0" y1="0" x2="1" y2="1"') =>
  `<linearGradient id="${id}" ${line}><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`
const down = 'x1="0" y1="0" x2="0" y2="1"'

/**
 * The same for all plants. The gradient 'bloom' is missing here because it takes the plant's own
 * colours, and plantPicture adds it.
 */
const gradients = [
  gradient('sky', '#cdeaff', '#f4fbef', down),
  gradient('far', '#cdeeb0', '#a9dc90', down),
  gradient('near', '#a8dc83', '#6fbe6c', down),
  gradient('pot', '#f6b184', '#cf7558'),
  gradient('brim', '#ffc79c', '#e08a66'),
  gradient('soil', '#8a5a4c', '#6a4038'),
  gradient('seed', '#ffe3b0', '#c98f55'),
  gradient('leaf', '#b9e64f', '#57b13c'),
  gradient('stem', '#8fce4e', '#4f9a3e', 'gradientUnits="userSpaceOnUse" x1="31" y1="20" x2="33" y2="46"'),
  '<radialGradient id="sun" cx="14" cy="12" r="26" gradientUnits="userSpaceOnUse"><stop stop-color="#fff6cf"/><stop offset="1" stop-color="#fff6cf" stop-opacity="0"/></radialGradient>',
  '<radialGradient id="shade"><stop stop-color="#2f6b3a" stop-opacity=".35"/><stop offset="1" stop-color="#2f6b3a" stop-opacity="0"/></radialGradient>',
].join('')

/**
 * Grows from y 46, behind the rim, up to `top`, so a smaller number makes a taller stem. Its
 * gradient uses the picture's units because a vertical line has a bounding box without width, on
 * which a gradient relative to the box would not paint.
 */
const stem = (top: number) => `<path d="M32 46V${top}" stroke="url(#stem)" stroke-width="1.8" stroke-linecap="round"/>`

/** Leaves at these heights, left and right in turn. */
const leaves = (heights: number[], size: number) =>
  heights
    .map((y, at) => {
      // The left leaf is flipped before it is turned; by turning alone it would hang upside down.
      const turn = at % 2 ? `rotate(-10) scale(${size})` : `rotate(-170) scale(${size} -${size})`
      return `<path transform="translate(32 ${y}) ${turn}" d="M0 0C1.5-4.5 6-6.5 11-5.5C10.5-1 6 2 0 0Z" fill="url(#leaf)"/>`
    })
    .join('')

const seed =
  '<path d="M32 42.8c-1.8 0-2.4-1.6-1.7-3 .5-1 1.2-1.7 1.7-2.1.5.4 1.2 1.1 1.7 2.1.7 1.4.1 3-1.7 3z" fill="url(#seed)"/>'
/**
 * Moved to y 22, which is the top of the stem at the stage that shows it.
 */
const bud =
  '<g transform="translate(32 22)"><path d="M0 3C-4.5 2-4.5-4 0-8C4.5-4 4.5 2 0 3Z" fill="url(#bloom)"/><path d="M0 3.500C-3.5 3-4.3.5-3.8-1.500C-1.5-.8-.5.5 0 1.500C.5.5 1.5-.8 3.8-1.500C4.3.5 3.5 3 0 3.500Z" fill="url(#leaf)"/></g>'

function growth({ place: [x, y, width, foot = 0.5], kind }: KnownPlant, stage: number, icon: string): string {
  const whole = (size: number) => {
    const side = width * size
    // Shrinks towards the foot: `foot` is the share of the width at which the plant stands, and
    // the lower edge stays put. At width 32, size 0.45 and foot 0.5 the side is 14.4, the left
    // edge moves in by 8.8 and the top down by 17.6.
    const left = x + foot * (width - side)
    return `<svg x="${left}" y="${y + width - side}" width="${side}" height="${side}" viewBox="0 0 32 32">${icon}</svg>`
  }
  if (stage === 0) return seed
  if (stage === 1) return stem(37) + leaves([37.5, 37.5], 0.75)
  // Such plants show their icon from stage 2 on, at 0.45, 0.72 and then full size; the others show
  // it only when grown.
  if (kind === 'whole') return whole([0.45, 0.72, 1][stage - 2]!)
  if (stage === 2) return stem(29) + leaves([40, 36, 32, 28.5], 0.85)
  if (stage === 3) return stem(22) + leaves([40, 36, 32, 28], 0.95) + bud
  // A flower's icon needs a stem drawn under it; other kinds stand by themselves.
  return (kind === 'flower' ? stem(24) + leaves([40, 36.5], 0.95) : '') + whole(1)
}

/** A plant in its pot at one of its stages. `icon`: its picture in the set, which it has once it is grown. */
export function plantPicture(plant: KnownPlant, stage: number, icon: string): string {
  const [light, deep] = plant.colours
  // Fills the whole square. The layers go from back to front, and the light colour tints the sky
  // faintly. Pot and plant share a group enlarged 1.15 times, so a plant's `place` is measured
  // before that enlargement: y 46 ends up at 45.2.
  const ground = (fill: string) => `<path d="M0 0H64V64H0Z" fill="${fill}"/>`
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" width="512" height="512" viewBox="0 0 64 64"><defs>${gradients}${gradient('bloom', light, deep)}</defs>` +
    `${ground('url(#sky)')}<g opacity=".13">${ground(light)}</g>${ground('url(#sun)')}` +
    '<path d="M0 46C14 36 34 38 46 43C54 46 60 44 64 42V64H0Z" fill="url(#far)"/><path d="M0 53C16 47 44 47 64 54V64H0Z" fill="url(#near)"/>' +
    '<g transform="translate(32 59) scale(1.15) translate(-32 -58)"><ellipse cx="32" cy="57.5" rx="13" ry="2.5" fill="url(#shade)"/>' +
    `<path d="M23.8 45C25.5 41.5 38.5 41.5 40.2 45Z" fill="url(#soil)"/>${growth(plant, stage, icon)}` +
    '<path d="M24 46H40L38.4 55.500A2.5 2.5 0 0 1 36 57.500H28A2.5 2.5 0 0 1 25.6 55.500Z" fill="url(#pot)"/>' +
    '<rect x="22.5" y="44" width="19" height="4.2" rx="1.6" fill="url(#brim)"/></g></svg>'
  )
}
