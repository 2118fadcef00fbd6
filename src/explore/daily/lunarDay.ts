import { Lunar } from 'lunar-typescript'
import { dayNumber, dayOfDate } from '@/domain/days.ts'

export interface LunarDay {
  /** "冬月廿三" */
  yinMonthDay: string
  /** year, month and day in the sexagenary cycle, each with its animal: "丙午(马)年庚子(鼠)月..." */
  seriesTime: string
  /** the festival of the day, or the next solar term, and the days until it */
  next: { getName: string; timeNum: number }
}

export function lunarDayOf(time: Date): LunarDay {
  const lunar = Lunar.fromDate(time)
  const yearLength = '二〇二七年'.length
  const festivals = [lunar.getFestivals(), lunar.getOtherFestivals()].find((names) => names.length)
  const term = lunar.getNextJieQi()
  return {
    yinMonthDay: lunar.toString().slice(yearLength),
    seriesTime: lunar.toFullString().split(' ').slice(1, 4).join(''),
    next: festivals
      ? { getName: festivals.join(' '), timeNum: 0 }
      : { getName: term.getName(), timeNum: dayNumber(term.getSolar().toYmd()) - dayNumber(dayOfDate(time)) },
  }
}
