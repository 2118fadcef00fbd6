/** A medication plan as somebody says it. */
export interface Sentence {
  medicineName: string
  /** HH:MM, ascending */
  times: string[]
  dose: string
  unit: string
  /** gap of an interval, or rest days after `takeDays` */
  restDays: number | ''
  takeDays: number | ''
  /** characters 一 to 日 */
  weekdays: string[]
  /** days until the first dose */
  startsIn: number
  /** length in days; missing: long-term */
  days?: number
  remark: string
  /** name of the person it is for */
  member?: string
}

const digits = '零一二三四五六七八九'
const number = '(\\d+(?:\\.\\d+)?|半|[一二两三四五六七八九十]+)'
const units = '片|粒|颗|袋|支|毫升|ml|滴|包|丸|毫克|mg|克|g|勺|贴|喷|单位|瓶'

/** "两", "十五", "半", "2.5" */
function valueOf(text: string): number {
  if (text === '半') return 0.5
  if (/^\d/.test(text)) return Number(text)
  const [tens, ones = ''] = text.replace('两', '二').includes('十') ? text.split('十') : ['', text.replace('两', '二')]
  const ten = text.includes('十') ? 10 * (tens ? digits.indexOf(tens) : 1) : 0
  return ten + (ones ? digits.indexOf(ones) : 0)
}

const spread: Record<number, string[]> = {
  1: ['08:00'],
  2: ['08:00', '20:00'],
  3: ['08:00', '13:00', '19:00'],
  4: ['08:00', '12:00', '16:00', '20:00'],
}
const partsOfDay: [words: RegExp, time: string][] = [
  [/早中晚|三餐/, '08:00;13:00;19:00'],
  [/早晚/, '08:00;20:00'],
  [/早上|早饭|早餐|上午|清晨|早/, '08:00'],
  [/中午|午饭|午餐/, '12:30'],
  [/下午/, '15:00'],
  [/晚上|晚饭|晚餐|傍晚|晚/, '19:00'],
  [/睡前/, '21:30'],
]
const daysIn: Record<string, number> = { 天: 1, 日: 1, 周: 7, 星期: 7, 月: 30 }

/**
 * Reads a plan such as "维生素C，一天一次，每次一片，7天". Nothing comes back unless medicine, times and dose are said:
 * a dose is nothing to guess at. `names` are those of known medicines, `members` those of the people it may be for.
 */
export function readSentence(text: string, names: string[], members: string[]): Sentence | undefined {
  let rest = text.normalize('NFKC').replace(/^例如:/, '')
  /** What is understood is cut out, so that it is read once. */
  const take = (pattern: string | RegExp): RegExpExecArray | null => {
    const found = new RegExp(pattern, 'i').exec(rest)
    if (found) rest = rest.replace(found[0], ',')
    return found
  }
  const longestFirst = (list: string[]) => list.filter((name) => name.length > 1).sort((a, b) => b.length - a.length)
  const takeName = (list: string[]) => {
    const name = longestFirst(list).find((each) => rest.includes(each))
    if (name) rest = rest.replace(name, ',')
    return name
  }

  const knownName = takeName(names)
  const member = takeName(members)

  const cycle = take(`吃${number}天,?停${number}天`)
  const gap = take(`每?隔${number}[天日]`)
  const every = take(`每${number}天`)
  const everyOther = take('每?隔[天日]')
  const weekdays = take(
    '(?:每?(?:周|星期|礼拜))([一二三四五六日天末](?:[,、和]?(?:周|星期)?[一二三四五六日天])*)(?!次)',
  )
  const restDays = cycle
    ? valueOf(cycle[2]!)
    : gap
      ? valueOf(gap[1]!)
      : every
        ? valueOf(every[1]!) - 1
        : everyOther
          ? 1
          : ''

  const times: string[] = []
  // "8点半片" is half a tablet at eight.
  const clock = `(凌晨|早上|上午|中午|下午|晚上|早|晚)?(\\d{1,2}|[一二两三四五六七八九十]+)(?:点|:)(\\d{2}|半(?!${units}))?分?钟?`
  for (let found; (found = take(clock));) {
    const isLate = /下午|晚/.test(found[1] ?? '')
    const hour = valueOf(found[2]!) + (isLate && valueOf(found[2]!) < 12 ? 12 : 0)
    const minute = found[3] === '半' ? '30' : (found[3] ?? '00')
    if (hour < 24) times.push(`${String(hour).padStart(2, '0')}:${minute}`)
  }
  const remark = [...rest.matchAll(/(?:饭|餐)[前后]|随餐|空腹|睡前/g)].map(([words]) => words).join('，')
  const perDay = take(`(?:一天|每天|每日|一日|天天)?,?(?:吃)?${number}次`)
  if (!times.length) for (const [words, time] of partsOfDay) if (take(words)) times.push(...time.split(';'))
  if (!times.length && perDay) times.push(...(spread[valueOf(perDay[1]!)] ?? []))

  const dose = take(`(?:每次|一次|每回|各|吃|服用?|用)*,?${number}(${units})`)
  const start = take(/明天|后天/)
  take('每天|每日|一天|今天|天天')
  const length = take(`(?:连续|连吃|一共|共|吃|服用?)*${number}个?(天|日|周|星期|月)`)

  const fillers =
    /请|提醒|帮我?|记得|按时|开始|长期|服用|每次|一次|饭前|饭后|餐前|餐后|随餐|空腹|[给让为我吃服用的从起在各]/g
  const medicineName =
    knownName ??
    rest
      .replace(fillers, ',')
      .split(/[\s,，。、;；!！]+/)
      .find((part) => part.length > 1)
  if (!medicineName || !times.length || !dose) return undefined
  return {
    medicineName,
    times: [...new Set(times)].sort(),
    dose: String(valueOf(dose[1]!)),
    unit: dose[2]!.replace(/^ml$/i, '毫升').replace(/^mg$/i, '毫克').replace(/^g$/i, '克'),
    restDays: restDays || '',
    takeDays: cycle ? valueOf(cycle[1]!) : '',
    weekdays: weekdays
      ? [
          ...new Set(
            weekdays[1]!
              .replace('末', '六日')
              .replace('天', '日')
              .match(/[一二三四五六日]/g),
          ),
        ]
      : [],
    startsIn: start ? ['', '明天', '后天'].indexOf(start[0]) : 0,
    ...(length && { days: valueOf(length[1]!) * daysIn[length[2]!]! }),
    remark,
    ...(member && { member }),
  }
}
