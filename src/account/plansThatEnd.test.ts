/*
 * Checks the texts about ending plans against fixed replies, with account 10 as the user and 20 as
 * his mother's.
 */
import { expect, test, vi } from 'vitest'
import type { TakeUser } from '@/contract/takeUser.ts'
import { endsWithAccount, endsWithout } from './plansThatEnd.ts'

const mother = { id: 2, userId: 20, nickName: '妈妈' } as TakeUser
/** As a backend sends them that says only whose account or member takes the medicine. */
const replies: Record<string, unknown> = {
  '/remind/takeUserList': [{ id: 1, isOneself: '1' }, mother],
  '/remind/getRemindList1': [
    { medicineName: '钙片', createBy: 10, takeUser: 1, nickName: '本人' },
    { medicineName: '降压片', createBy: 10, takeUser: 2, userId: 20, nickName: '妈妈' },
    { medicineName: '布洛芬', createBy: 10, takeUser: 2, userId: 20, nickName: '妈妈', isAsNeed: '1', isRecord: 1 },
    { medicineName: '维生素', createBy: 20, takeUser: 9, userId: 10, nickName: '本人' },
    { medicineName: '胰岛素', createBy: 20, takeUser: 8, userId: 20, nickName: '本人', isShare: '1' },
  ],
}
vi.mock('@/shell/backend/http.ts', () => ({ $read: async (path: string) => replies[path] }))
vi.mock('@/shell/user/loginState.ts', () => ({ accountId: () => 10 }))
// `readPlans` sets its time limit through `window`, which has to exist here.
vi.stubGlobal('window', globalThis)

/**
 * The texts begin with a line break, so the first piece is empty and dropped.
 */
const linesOf = (message: string) => message.split('<br>').slice(1)

test('whoever parts from a member, or closes his account, reads which plans of others and of his own end', async () => {
  // 降压片 was made by 10 for her, 维生素 by 20 for the user. 钙片 and 胰岛素 are taken by their own makers,
  // and 布洛芬, marked as needed, isn't listed.
  expect(linesOf(await endsWithout(mother))).toEqual([
    '<b>妈妈不会再收到这些用药提醒</b>：降压片（以后重新关联，也可能要重新添加）',
    '<b>你可能不会再收到</b>：维生素',
  ])
  expect(linesOf(await endsWithAccount())).toEqual(['你为家人设置的用药提醒也会停止', '<b>妈妈</b>：降压片'])
})
