import { toDate } from '@/domain/dates.ts'
import { weekDaily } from '@/domain/days.ts'
import { getSolarTerm } from '@/domain/solarTerm.ts'

/** The phrase of each weekday, Sunday first. */
const headerPresetPhrases = ['从容自在', '一切安好', '起居有常', '食饮有节', '不妄作劳', '精神内守', '恬淡虚无']

/** The phrase for a date's weekday; for today's when the text is no date. */
export function pickHeaderPreset(day: string, now: Date): string {
  const date = day ? toDate(day) : now
  return headerPresetPhrases[Number.isNaN(date.getTime()) ? now.getDay() : date.getDay()]!
}

export interface HeaderDate {
  lead: string
  phrase: string
}

/**
 * The header's date: the shown day with a phrase while the strip shows the current week, else the week's place in
 * its month. `ownText`: the user's own words in place of the phrase.
 */
export function headerDateText(
  shownDay: string,
  week: string[],
  now: Date,
  today: string,
  ownText: string,
): HeaderDate {
  if (week.length && !week.includes(today)) {
    const middle = toDate(week[3] ?? week[0])
    if (Number.isNaN(middle.getTime())) return { lead: '今日', phrase: '' }
    const offset = (new Date(middle.getFullYear(), middle.getMonth(), 1).getDay() + 6) % 7
    const weekOfMonth = Math.floor((middle.getDate() - 1 + offset) / 7) + 1
    return { lead: `${middle.getMonth() + 1}月`, phrase: `第${weekOfMonth}周` }
  }
  const isToday = !shownDay || shownDay === today
  const date = isToday ? now : toDate(shownDay)
  if (Number.isNaN(date.getTime())) return { lead: '今日', phrase: '' }
  return {
    lead: isToday ? `周${weekDaily[date.getDay()]}` : `${date.getMonth() + 1}月${date.getDate()}日`,
    phrase: ownText || getSolarTerm(date) || pickHeaderPreset(isToday ? '' : shownDay, now),
  }
}
