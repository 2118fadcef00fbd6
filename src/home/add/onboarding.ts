import { isSuccess, isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { $read, postUnseen } from '@/shell/backend/http.ts'
import { sessionFlags } from '@/shell/state/storage.ts'
import { startRemindGuideByKind } from '@/shell/tour/index.ts'

/** The purposes that begin here; the others belong to the members' screen and the case list. */
const ownScene = '0'
const childScene = '2'

const child = { nickName: '孩子', avatar: 'nanhai.png', userCategory: 1 } as const

/** Starts the tour once for each choice in the welcome guide: a second call finds nothing. */
export async function consumeOnboardGuide(): Promise<void> {
  const scene = sessionFlags.get('onboardScene')
  if (scene !== ownScene && scene !== childScene) return
  sessionFlags.remove('onboardScene')
  if (scene === childScene) await ensureOnboardChild().catch(forgetChild)
  startRemindGuideByKind(scene)
}

const forgetChild = () => sessionFlags.remove('onboardChildId')

/** Finds the child that the tour is about, or adds it. While the members can't be read, there may be one already. */
async function ensureOnboardChild(): Promise<void> {
  const members = await readMembers()
  if (!members) return forgetChild()
  const known = sessionFlags.get('onboardChildId')
  if (known && members.some(({ id }) => sameId(id, known))) return
  const id = members.find(isNamesake)?.id ?? (await addChild())
  if (id) sessionFlags.set('onboardChildId', String(id))
  else forgetChild()
}

const readMembers = () => $read('/remind/takeUserList', {}, { isUnseen: true })
const isNamesake = ({ nickName, isOneself }: TakeUser) => nickName === child.nickName && !isYes(isOneself)

/** The user has not asked for it, and the tour knows the way without: no failure is told. */
async function addChild(): Promise<Id | undefined> {
  const reply = (await postUnseen('/remind/addTakeUser', { id: '', ...child }))?.data
  return (isSuccess(reply) && reply.data?.id) || (await readMembers())?.find(isNamesake)?.id
}
