/** The weather around a plant. Without a hint there is none. */
export type WeatherScene = 'sunny' | 'rain' | undefined

const words: [scene: WeatherScene, signs: string[]][] = [
  ['rain', ['rain', '雨']],
  ['sunny', ['sun', '晴', 'morning', '清晨']],
]

/** `hint`: free words such as "小雨" or "SUNNY". Others mean sun on even days of the month, and rain on odd ones. */
export function weatherScene(hint: string | null | undefined, now: Date): WeatherScene {
  if (!hint) return undefined
  const text = hint.toLowerCase()
  const known = words.find(([, signs]) => signs.some((sign) => text.includes(sign)))
  return known ? known[0] : now.getDate() % 2 ? 'rain' : 'sunny'
}
