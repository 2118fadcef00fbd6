/*
 * Turns the tour's sentences with names in braces into text about the user's own data. `fillWords`
 * looks up each name in a table of small functions, which read the open form, the stored records
 * or the day. Those that name a time rely on `firstDose`, which asks the day's schedule for one
 * day after another.
 */
import { isYes } from '@/contract/core.ts'
import type { Remind, RemindBody } from '@/contract/remind.ts'
import { dayCard } from '@/domain/daySchedule.ts'
import { addDays } from '@/domain/days.ts'
import { isLongTerm } from '@/domain/remindTerms.ts'
import type { TzAdapter } from '@/domain/tzAdapter.ts'
import type { told } from './link.ts'

/** The words of the tour that speak of what the user has typed or stored. */

const farthest = 400

/** "明天 8:15": the first dose from tomorrow on, else what is left of today. Undefined: nothing will ever ring. */
export function firstDose(body: RemindBody, today: string, tz?: TzAdapter | null): string | undefined {
  // The default stands before the spread, so a creation time in the body wins over it.
  const remind = { createTime: `${today} 00:00:00`, ...body } as Remind
  if (isYes(remind.isRecord)) return undefined
  // Today comes last, although it is the nearest day. The search ends after 400 days, so a
  // reminder without any dose cannot keep it running.
  for (let ahead = 1; ahead <= farthest; ahead++) {
    const time = timeOn(remind, addDays(today, ahead), tz)
    if (time) return `${dayName(today, ahead)} ${time}`
  }
  const time = timeOn(remind, today, tz)
  return time && `今天 ${time}`
}

function timeOn(remind: Remind, day: string, tz?: TzAdapter | null): string | undefined {
  // The times are sorted as text, which is right only while hours have two digits: "08:15" comes
  // before "19:15", "8:15" would not. The zero is therefore cut off after sorting.
  const times = dayCard(remind, day, tz)?.takeTimeList.map(({ newTime }) => newTime)
  return times?.sort()[0]?.replace(/^0/, '')
}

function dayName(today: string, ahead: number): string {
  if (ahead === 1) return '明天'
  // Eight days after 2027-05-01 is "2027-05-09", which becomes "5月9日".
  const [, month, day] = addDays(today, ahead).split('-')
  return `${Number(month)}月${Number(day)}日`
}

interface Known {
  /** what the open form would store */
  form?: RemindBody
  stored: typeof told.value
  today: string
  tz?: TzAdapter | null
  /** a button of the open box leads to the phone's settings */
  canAllow: boolean
}

const isForOther = (remind: RemindBody | undefined) => Boolean(remind?.nickName) && !isYes(remind?.isOneself)

const sent = '关联通知已发出，对方确认前显示在非账号成员，确认后变为账号成员。'

/** Fills in what stands in braces. */
export function fillWords(words: string, { form, stored, today, tz, canAllow }: Known): string {
  const { remind, member, case: made } = stored
  // Functions, so that only the names which occur are worked out. Every name used in braces in
  // `steps.ts` needs an entry here, or the call throws.
  const parts: Record<string, () => string> = {
    child: () => (isForOther(form) ? `用药人已经是「${form!.nickName}」，` : ''),
    period: () => (hasEnd(form, today) ? '核对用药起止日期' : '用药起止日期用长期有效'),
    when: () => {
      const when = form && firstDose(form, today, tz)
      return when ? `${when} ` : '到时间'
    },
    allow: () => (canAllow ? '点「去设置」打开通知，回来再点保存。' : '点「我知道了」，再点一次保存。'),
    medicine: () => remind?.medicineName ?? '',
    done: () => {
      const name = remind?.medicineName ?? ''
      const when = remind && firstDose(remind, today, tz)
      if (!when) return `已添加${name}`
      return `${when} 会提醒你${isForOther(remind) ? `给${remind.nickName}` : ''}吃${name || '这个'}`
    },
    memberDone: () => {
      const name = member?.nickName ? `「${member.nickName}」` : '这位家人'
      return `已添加${name}。${member?.isInvited ? sent : ''}接着点${name}，再点「添加协作项目」，就能设置用药。`
    },
    caseDone: () => `${made ? `诊籍「${made.caseName}」` : '这份诊籍'}已建好。`,
  }
  // What is filled in is not searched again, so braces or a dollar sign in a medicine's name stay
  // as typed.
  return words.replace(/\{(\w+)\}/g, (_all, name: string) => parts[name]!())
}

/**
 * A long-term end date counts as no end.
 */
const hasEnd = (form: RemindBody | undefined, today: string): boolean =>
  Boolean(form?.remindTimeEnd) && !isLongTerm(form!.remindTimeEnd, today)
