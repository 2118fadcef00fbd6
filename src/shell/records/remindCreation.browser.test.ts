/*
 * Checks with a signed-in visitor that the lookup skips a reminder already reported as created,
 * yet finds an equal one that was not.
 */
import { expect, test } from 'vitest'
import { asNeededRecord } from '@/domain/asNeededRecord.ts'
import { signInVisitor } from '../../../tests/setup/account.ts'
import { $post, $read } from '../backend/http.ts'
import { createRemind, findCreated } from './remindCreation.ts'

test('a dose that was recorded does not stand for the next one like it, whose answer is lost', async () => {
  await signInVisitor()
  const takeUser = (await $read('/remind/takeUserList'))![0]!.id
  const dose = {
    medicineName: '布洛芬',
    day: '2027-03-10',
    time: '08:00',
    dose: 1,
    unit: '片',
    takeUser,
    image: '',
    thumbnail: '',
    picture: '',
  }
  const body = asNeededRecord(dose, (time) => time)
  expect(await createRemind('/remind/addRemind', body, false)).toMatchObject({ outcome: 'created' })
  // The time given is the present, so finding nothing means `unknown` and not yet `failed`.
  expect(await findCreated(body, Date.now())).toEqual({ outcome: 'unknown' })
  // Posted directly, past `createRemind`, so its id is not among those told.
  await $post('/remind/addRemind', body)
  expect(await findCreated(body, Date.now())).toMatchObject({ outcome: 'created' })
})
