/*
 * Lists the known tones together with the one the user chose, and stores that choice as a single
 * row per user.
 */
import type { SystemEndpoints } from '../../src/contract/system.ts'
import type { Row } from './db.ts'
import { table } from './db.ts'
import { handlers, known } from './define.ts'
import { knownTones, toneAddress } from './tones.ts'

const chosen = table<Row & { userId: number; toneId: number }>('chosenTones')

export default handlers<SystemEndpoints>({
  'GET /system/getAudioList': ({ db, user }) => {
    // Stays undefined until the user has chosen; each tone in the list carries the same value.
    const checkAudioId = db.rows(chosen).find(({ userId }) => userId === user.id)?.toneId
    return knownTones.map((tone) => ({
      id: tone.id,
      name: tone.name,
      keyValue: toneAddress(tone),
      duration: tone.seconds,
      createBy: 'admin',
      checkAudioId,
    }))
  },
  'POST /system/checkAudio': ({ body, db, user }) => {
    // The tone is looked up before the old choice is removed. Number accepts an id sent as text.
    const tone = known(knownTones.find(({ id }) => id === Number(body.id)))
    db.remove(chosen, ({ userId }) => userId === user.id)
    db.insert(chosen, { userId: user.id, toneId: tone.id })
    return null
  },
})
