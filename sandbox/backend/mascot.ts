/*
 * Serves the mascot's texts as one flat list, in which each text carries its type as a number.
 */
import type { MascotEndpoints } from '../../src/contract/mascot.ts'
import { mascotTexts } from './catalogue/mascotTexts.ts'
import { handlers } from './define.ts'

export default handlers<MascotEndpoints>({
  'GET /remind/ip/writing': () =>
    Object.entries(mascotTexts).flatMap(([type, texts]) => texts.map((content) => ({ type: Number(type), content }))),
})
