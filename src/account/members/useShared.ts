/*
 * Collects reminders, cases and medicine chests, and tells for one member which of them are shared
 * with him. `read` fetches the three kinds side by side into shallow refs; the lookups per member
 * combine those refs through the helpers of `sharedWith.ts`, and the tags are drawn from the
 * lookups. Each `read` takes a number, and an older run stops writing as soon as a newer one has
 * begun. What a failed request would have replaced stays in place, and `failed` says which kind is
 * incomplete.
 */
import { reactive, ref, shallowRef } from 'vue'
import { isYes, sameId } from '@/contract/core.ts'
import type { Case } from '@/contract/case.ts'
import type { MedicineChest } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import type { RemindShareUser } from '@/contract/remindShare.ts'
import type { ShareMember } from '@/contract/sharing.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { isLinked } from '@/domain/linkedAccount.ts'
import { BizError, $get, $read } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { sessionFlags } from '@/shell/state/storage.ts'
import { casesWith, chestsWith, remindsWith } from './sharedWith.ts'

/** So many requests are under way at once: what the user does himself must not wait behind hundreds. */
const width = 4

/** One that is refused loses only itself. After one without an answer, or without a login, the others are left alone. */
const endsAll = (error: unknown) => !(error instanceof BizError) || sessionFlags.get('loginExpired') !== null

/** Asks for each, a few at a time. Resolves to whether all were asked. */
async function askForEach<Item>(items: readonly Item[], ask: (item: Item) => Promise<unknown>): Promise<boolean> {
  // A copy, because the workers empty it while the caller's array must stay whole.
  const queue = [...items]
  let isComplete = true
  const work = async () => {
    // The workers share one queue. Nothing is awaited between taking an item and asking for it, so
    // no item goes out twice.
    for (let item = queue.shift(); item !== undefined; item = queue.shift()) {
      // Caught per item, so that a refusal ends neither this worker nor the `Promise.all` below.
      await ask(item).catch((error: unknown) => {
        if (!endsAll(error)) return
        isComplete = false
        // Emptying the queue stops the other workers after their current request. With ten items
        // and the second failing first, items 1 to 4 are already under way and 5 to 10 are never
        // asked.
        queue.length = 0
      })
    }
  }
  await Promise.all(Array.from({ length: width }, work))
  // Stays true after plain refusals: those items were asked, they just brought nothing.
  return isComplete
}

const quiet = { skipBizToast: true }

/** What the user manages together with his members. It comes after the members themselves, and holds up nothing. */
export function useShared() {
  const reminds = shallowRef<Remind[]>([])
  const shares = shallowRef<ReadonlyMap<number, readonly RemindShareUser[]>>(new Map())
  const cases = shallowRef<{ own: Case[]; shared: Case[] }>({ own: [], shared: [] })
  const chests = shallowRef<MedicineChest[]>([])
  const chestMembers = shallowRef<ReadonlyMap<string, readonly ShareMember[]>>(new Map())
  const isReading = ref(false)
  /** what could not be read, or not all of it */
  const failed = reactive({ reminds: false, cases: false, chests: false })
  // Number of the latest `read`. It is only compared, never shown, so it needs no ref.
  let readings = 0

  async function readReminds(isWanted: () => boolean, withShares: boolean): Promise<boolean> {
    const list = await $read('/remind/getRemindList1', { clockDate: today.value }, quiet)
    // Returns before anything is written: earlier reminders survive a failed read, and a late
    // reply can't overwrite a newer one.
    if (!list || !isWanted()) return false
    reminds.value = list.filter(({ isCutOff }) => !isYes(isCutOff))
    // Without a linked member there is no one to share with, so the request per reminder is saved.
    if (!withShares) return true
    // Filled aside and assigned whole at the end, since a `shallowRef` doesn't notice entries
    // added to its map.
    const found = new Map<number, readonly RemindShareUser[]>()
    const candidates = reminds.value.filter(({ createBy, isShare }) => isYes(isShare) || sameId(createBy, accountId()))
    const isComplete = await askForEach(candidates, async ({ id }) => {
      // Lets an outdated run go through the rest of its queue without sending requests.
      if (!isWanted()) return
      const { data } = await $get('/remind/share/user/get', { remindId: id }, quiet)
      if (data) found.set(id, data)
    })
    // A complete run replaces the map, so entries of vanished reminders drop out. A broken one is
    // laid over the old: with 1 and 2 known and only 2 found anew, 1 keeps its old users.
    if (isWanted()) shares.value = isComplete ? found : new Map([...shares.value, ...found])
    return isComplete
  }

  async function readCases(isWanted: () => boolean): Promise<boolean> {
    const [own, shared] = await Promise.all(([1, 2] as const).map((type) => $read('/case/caseList', { type }, quiet)))
    // Each half falls back on its own, so a failed list of shared cases doesn't discard fresh own
    // ones.
    if (isWanted()) cases.value = { own: own ?? cases.value.own, shared: shared ?? cases.value.shared }
    // An empty array is truthy: having no cases counts as read, only a missing list as failed.
    return Boolean(own && shared)
  }

  async function readChests(isWanted: () => boolean): Promise<boolean> {
    const list = await $read('/medicine/getMedicineChestList', {}, quiet)
    if (!list || !isWanted()) return false
    chests.value = list
    const found = new Map<string, readonly ShareMember[]>()
    // Members are asked only for chests of type 2 that this account created, or that name no
    // creator.
    const own = list.filter(({ type, createBy }) => Number(type) === 2 && (!createBy || sameId(createBy, accountId())))
    const isComplete = await askForEach(own, async ({ id }) => {
      if (!isWanted()) return
      const { data } = await $get('/medicine/getShareMedicineChestInfo', { medicineChestId: id }, quiet)
      if (data) found.set(String(id), data.userList)
    })
    // Same rule as for the shares of reminders: replace after a complete run, merge after a broken
    // one.
    if (isWanted()) chestMembers.value = isComplete ? found : new Map([...chestMembers.value, ...found])
    return isComplete
  }

  async function read(members: readonly TakeUser[]): Promise<void> {
    // If a second call starts during the first, `readings` becomes 2 while the first still holds
    // 1, and its `isWanted` turns false.
    const mine = ++readings
    const isWanted = () => mine === readings
    isReading.value = true
    // The user's own entry doesn't count. Without another linked member, cases and chests aren't
    // requested and the `true` in their place keeps them from being marked as failed.
    const hasAccounts = members.some((member) => !isYes(member.isOneself) && isLinked(member))
    const [hasReminds, hasCases, hasChests] = await Promise.all([
      readReminds(isWanted, hasAccounts),
      !hasAccounts || readCases(isWanted),
      !hasAccounts || readChests(isWanted),
    ])
    // An outdated run leaves `failed` and `isReading` to the newer one, or the loading state would
    // end too early.
    if (!isWanted()) return
    Object.assign(failed, { reminds: !hasReminds, cases: !hasCases, chests: !hasChests })
    isReading.value = false
  }

  const remindsOf = (member: TakeUser) => remindsWith(member, reminds.value, shares.value, accountId())
  const casesOf = (member: TakeUser) => casesWith(member, cases.value, accountId())
  const chestsOf = (member: TakeUser) => chestsWith(member, chests.value, chestMembers.value, accountId())

  /** As the rows of the members show it. */
  const tagsOf = (member: TakeUser): string[] => [
    ...(remindsOf(member).length ? ['用药共享'] : []),
    ...(chestsOf(member).length ? ['药箱共享'] : []),
    ...(casesOf(member).length ? ['诊籍共享'] : []),
  ]

  return reactive({ isReading, failed, read, remindsOf, casesOf, chestsOf, tagsOf })
}
export type SharedThings = ReturnType<typeof useShared>
