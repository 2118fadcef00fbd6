import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { dayOfDate } from '@/domain/days.ts'
import { isLinked } from '@/domain/linkedAccount.ts'
import { isPlan } from '@/domain/plans.ts'
import { takerOf } from '@/domain/takerOf.ts'
import { escapeHtml } from '@/domain/text.ts'
import { $read } from '@/shell/backend/http.ts'
import { now } from '@/shell/time/now.ts'
import { accountId } from '@/shell/user/loginState.ts'

/**
 * Plans that one person has made for another end for him when the two part, or when the account of their maker is closed.
 * Whoever is asked whether he wants that reads before which medicines they are. All texts are mark-up.
 */

/** Nobody waits longer for a question. */
const patience = 3000

/** Plans that go on, and which of them the user takes. Undefined: they can't be read. */
async function readPlans() {
  const late = new Promise<[]>((resolve) => window.setTimeout(resolve, patience, []))
  const today = dayOfDate(now())
  const [reminds, members] = await Promise.race([
    Promise.all([
      $read('/remind/getRemindList1', { clockDate: today }, { isUnseen: true }),
      $read('/remind/takeUserList', {}, { isUnseen: true }),
    ]),
    late,
  ])
  if (!reminds || !members) return undefined
  const self = members.find(({ isOneself }) => isYes(isOneself))?.id ?? ''
  return {
    plans: reminds.filter((remind) => isPlan(remind, today)),
    isOwn: (remind: Remind) => takerOf(remind, accountId() ?? '', self) === 'own',
  }
}

const line = (whose: string, plans: Remind[]) =>
  plans.length
    ? `<br><b>${whose}</b>：${[...new Set(plans.map(({ medicineName }) => escapeHtml(medicineName)))].join('、')}`
    : ''

/** What the user and this member lose; nothing for one without an account, whose plans stay. */
export async function endsWithout(member: TakeUser): Promise<string> {
  if (!isLinked(member)) return ''
  const known = await readPlans()
  if (!known) return '<br><b>你们为对方设置的用药提醒可能会停止</b>'
  const { plans, isOwn } = known
  const madeBy = (account: Id | null | undefined) => plans.filter(({ createBy }) => sameId(createBy, account))
  const isHis = ({ takeUser, userId }: Remind) => sameId(takeUser, member.id) || sameId(userId, member.userId)
  const lost = line(`${escapeHtml(member.nickName)}不会再收到这些用药提醒`, madeBy(accountId()).filter(isHis))
  return (
    (lost && `${lost}（以后重新关联，也可能要重新添加）`) +
    // Whether they stay with him is for the backend to say.
    line('你可能不会再收到', madeBy(member.userId).filter(isOwn))
  )
}

/** What others lose with the user's account. */
export async function endsWithAccount(): Promise<string> {
  const known = await readPlans()
  if (!known) return '<br><b>你为家人设置的用药提醒也可能会停止</b>'
  const { plans, isOwn } = known
  const forOthers = plans.filter((remind) => sameId(remind.createBy, accountId()) && !isOwn(remind))
  const names = [...new Set(forOthers.map(({ nickName }) => nickName))]
  const lines = names.map((name) =>
    line(
      escapeHtml(name),
      forOthers.filter(({ nickName }) => nickName === name),
    ),
  )
  return lines.length ? `<br>你为家人设置的用药提醒也会停止${lines.join('')}` : ''
}
