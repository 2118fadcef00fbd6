import { reactive, ref, shallowRef } from 'vue'
import { isYes, sameId } from '@/contract/core.ts'
import type { Case } from '@/contract/case.ts'
import type { MedicineChest } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import type { RemindShareUser } from '@/contract/remindShare.ts'
import type { ShareMember } from '@/contract/sharing.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { isLinked } from '@/domain/linkedAccount.ts'
import { $read } from '@/shell/http.ts'
import { accountId } from '@/shell/loginState.ts'
import { casesWith, chestsWith, remindsWith } from './sharedWith.ts'

/** So many requests are under way at once: what the user does himself must not wait behind hundreds. */
const width = 4

/** Runs a request for each, a few at a time. After one without an answer the others are left alone. */
async function forEachOf<Item>(items: readonly Item[], request: (item: Item) => Promise<boolean>): Promise<void> {
  const queue = [...items]
  const work = async () => {
    for (let item = queue.shift(); item !== undefined; item = queue.shift()) if (!(await request(item))) queue.length = 0
  }
  await Promise.all(Array.from({ length: width }, work))
}

const quiet = { skipBizToast: true }

/** What the user manages together with his members. It comes after the members themselves, and holds up nothing. */
export function useShared() {
  const reminds = shallowRef<Remind[]>()
  const shares = shallowRef<ReadonlyMap<number, readonly RemindShareUser[]>>(new Map())
  const cases = shallowRef<{ own: Case[]; shared: Case[] }>()
  const chests = shallowRef<MedicineChest[]>()
  const chestMembers = shallowRef<ReadonlyMap<string, readonly ShareMember[]>>(new Map())
  const isReading = ref(false)
  let readings = 0

  async function readReminds(isWanted: () => boolean, withShares: boolean): Promise<void> {
    const list = await $read('/remind/getRemindList1', {}, quiet)
    if (!list || !isWanted()) return
    reminds.value = list.filter(({ isCutOff }) => !isYes(isCutOff))
    if (!withShares) return
    const found = new Map<number, readonly RemindShareUser[]>()
    const candidates = reminds.value.filter(({ createBy, isShare }) => isYes(isShare) || sameId(createBy, accountId()))
    await forEachOf(candidates, async ({ id }) => {
      const users = await $read('/remind/share/user/get', { remindId: id }, quiet)
      if (users) found.set(id, users)
      return Boolean(users) && isWanted()
    })
    if (isWanted()) shares.value = found
  }

  async function readCases(isWanted: () => boolean): Promise<void> {
    const [own, shared] = await Promise.all(([1, 2] as const).map((type) => $read('/case/caseList', { type }, quiet)))
    if (isWanted() && (own || shared)) cases.value = { own: own ?? [], shared: shared ?? [] }
  }

  async function readChests(isWanted: () => boolean): Promise<void> {
    const list = await $read('/medicine/getMedicineChestList', {}, quiet)
    if (!list || !isWanted()) return
    chests.value = list
    const found = new Map<string, readonly ShareMember[]>()
    const own = list.filter(({ type, createBy }) => Number(type) === 2 && (!createBy || sameId(createBy, accountId())))
    await forEachOf(own, async ({ id }) => {
      const info = await $read('/medicine/getShareMedicineChestInfo', { medicineChestId: id }, quiet)
      if (info) found.set(String(id), info.userList)
      return Boolean(info) && isWanted()
    })
    if (isWanted()) chestMembers.value = found
  }

  async function read(members: readonly TakeUser[]): Promise<void> {
    const mine = ++readings
    const isWanted = () => mine === readings
    isReading.value = true
    const hasAccounts = members.some((member) => !isYes(member.isOneself) && isLinked(member))
    await Promise.all([readReminds(isWanted, hasAccounts), ...(hasAccounts ? [readCases(isWanted), readChests(isWanted)] : [])])
    if (isWanted()) isReading.value = false
  }

  const remindsOf = (member: TakeUser) => remindsWith(member, reminds.value ?? [], shares.value, accountId())
  const casesOf = (member: TakeUser) => casesWith(member, cases.value ?? { own: [], shared: [] }, accountId())
  const chestsOf = (member: TakeUser) => chestsWith(member, chests.value ?? [], chestMembers.value, accountId())

  /** As the rows of the members show it. */
  const tagsOf = (member: TakeUser): string[] => [
    ...(remindsOf(member).length ? ['用药共享'] : []),
    ...(chestsOf(member).length ? ['药箱共享'] : []),
    ...(casesOf(member).length ? ['诊籍共享'] : []),
  ]

  return reactive({ isReading, read, remindsOf, casesOf, chestsOf, tagsOf })
}
export type SharedThings = ReturnType<typeof useShared>
