/** A medication plan as somebody says it. */
export interface Sentence {
  medicineName: string
  /** HH:MM, ascending */
  times: string[]
  /** one, or one for each of `times` joined by ";" */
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
const partOfDay = '早上|早饭|早餐|上午|清晨|中午|午饭|午餐|下午|晚上|晚饭|晚餐|傍晚|睡前|早|晚'
const timeOf = (words: string) => partsOfDay.find(([pattern]) => pattern.test(words))![1]
const daysIn: Record<string, number> = { 天: 1, 日: 1, 周: 7, 星期: 7, 月: 30 }

/** What says how much, how often or when not, and was not understood. */
const unread = /[\d半隔每次周月年零一二两三四五六七八九十不别停除]|星期|礼拜/

/**
 * Reads a plan such as "维生素C，一天一次，每次一片，7天". Nothing comes back unless medicine, times and dose are said, and
 * every number and repetition is understood: a dose is nothing to guess at. `names` are those of known medicines, `members` those of the people it may be for.
 */
export function readSentence(text: string, names: string[], members: string[]): Sentence | undefined {
  let rest = text
    .normalize('NFKC')
    .replace(/^例如:/, '')
    .replace(/(?<![\d.])1(?=[天日次])/g, '一')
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
  // "两天一次" is a gap, and "吃两天" a length.
  const every = take(`每${number}天`) ?? take(`(?<![吃服用连续共\\d]|每)(?!一天)${number}天(?=[吃打服用]*一次)`)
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

  // "每周一次" names no day, and "每三个月" is no length.
  const perWeek = take(`(?:每|一)个?(?:周|星期|礼拜),?(?:吃|打|服用?)?${number}次`)
  const namedDays = new Set(
    weekdays?.[1]!
      .replace('末', '六日')
      .replace('天', '日')
      .match(/[一二三四五六日]/g),
  )
  if (
    (perWeek && valueOf(perWeek[1]!) !== namedDays.size) ||
    /[每隔][^,天日早中晚]{0,3}(?:周|星期|礼拜|月|年|小时)|(?:周|星期|礼拜|月|年)[吃打服用]*一次/.test(rest)
  )
    return undefined

  const times: string[] = []
  // "早上10单位，晚上8单位": each time has its own amount.
  const own = new RegExp(`(${partOfDay})(?:[饭餐]?[前后])?(?:吃|打|服用?|用|注射)*${number}(${units})(半)?`, 'gi')
  const amounts = [...rest.matchAll(own)].map(([words, part, amount, unit, half]) => ({
    words,
    time: timeOf(part!),
    dose: valueOf(amount!) + (half ? 0.5 : 0),
    unit: unit!,
  }))
  const isEach = amounts.length > 1 && new Set(amounts.map(({ unit }) => unit)).size === 1
  if (isEach) {
    for (const { words } of amounts) rest = rest.replace(words, ',')
    amounts.sort((a, b) => a.time.localeCompare(b.time))
    times.push(...amounts.map(({ time }) => time))
  }
  // "8点半片" is half a tablet at eight.
  const clock = `(凌晨|早上|上午|中午|下午|晚上|早|晚)?(\\d{1,2}|[一二两三四五六七八九十]+)(?:点|:)(\\d{2}|半(?!${units}))?分?钟?`
  for (let found; (found = take(clock));) {
    const isLate = /下午|晚/.test(found[1] ?? '')
    const hour = valueOf(found[2]!) + (isLate && valueOf(found[2]!) < 12 ? 12 : 0)
    const minute = found[3] === '半' ? '30' : (found[3] ?? '00')
    if (hour < 24) times.push(`${String(hour).padStart(2, '0')}:${minute}`)
  }
  const remark = [...rest.matchAll(/(?:饭|餐)[前后]|随餐|空腹|睡前/g)].map(([words]) => words).join('，')
  // In "早晚一次一片" the word for once belongs to the dose.
  const perDay =
    take(`(?:一天|每天|每日|一日|天天),?(?:吃)?${number}次`) ?? take(`(?<!每)${number}次(?!,?${number}(?:${units}))`)
  if (!times.length) for (const [words, time] of partsOfDay) if (take(words)) times.push(...time.split(';'))
  if (!times.length && perDay) times.push(...(spread[valueOf(perDay[1]!)] ?? []))

  if (perDay && valueOf(perDay[1]!) !== times.length) return undefined

  const dose = isEach ? null : take(`(?:每次|一次|每回|各|吃|服用?|用)*,?${number}(${units})(半)?`)
  const start = take(/明天|后天/)
  take('每天|每日|一天|今天|天天')
  const length = take(`(?:连续|连吃|一共|共|吃|服用?)*${number}个?(天|日|周|星期|月)`)

  const fillers =
    /请|提醒|帮我?|记得|按时|开始|长期|服用|每次|一次|饭前|饭后|餐前|餐后|随餐|空腹|[给让为我吃服用的从起在各]/g
  const parts = rest.replace(fillers, ',').split(/[\s,，。、;；!！]+/)
  const medicineName = knownName ?? parts.find((part) => part.length > 1)
  if (!medicineName || !times.length || !(dose || isEach)) return undefined
  // "每晚" has left its first half.
  if (parts.some((part) => part !== medicineName && part !== '每' && unread.test(part))) return undefined
  const unit = isEach ? amounts[0]!.unit : dose![2]!
  return {
    medicineName,
    times: [...new Set(times)].sort(),
    dose: isEach ? amounts.map((each) => each.dose).join(';') : String(valueOf(dose![1]!) + (dose![3] ? 0.5 : 0)),
    unit: unit.replace(/^ml$/i, '毫升').replace(/^mg$/i, '毫克').replace(/^g$/i, '克'),
    restDays: restDays || '',
    takeDays: cycle ? valueOf(cycle[1]!) : '',
    weekdays: [...namedDays],
    startsIn: start ? ['', '明天', '后天'].indexOf(start[0]) : 0,
    ...(length && { days: valueOf(length[1]!) * daysIn[length[2]!]! }),
    remark,
    ...(member && { member }),
  }
}
