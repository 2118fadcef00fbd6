import { findByName } from './catalogue/lookUp.ts'
import type { RemindRow } from './remindStore.ts'

const closing = '以上内容仅供参考，如有不适请咨询医生或药师。'

/** What the assistant answers about a reminder's medicine, as Markdown. It knows what the catalogue says, and no more. */
export function answerTo(question: string, { medicineName, takeTime, dose, unit }: RemindRow): string {
  const medicine = findByName(medicineName)
  const plan = `你的计划是每天 **${takeTime.replaceAll(';', '、')}** 服用，每次 ${String(dose).replaceAll(';', '、')} ${unit}。`
  const topics: [asked: RegExp, answer: string | undefined][] = [
    [/漏|忘|补/, `先看看离下一次还有多久，不要一次服用两份。${plan}\n\n补服前请先问医生或药师，并把实际时间记下来。`],
    [/饭|空腹|怎么吃|用法|什么时候/, medicine && `${medicine.remark}。\n\n${plan}`],
    [/作用|原理|治|为什么/, medicine?.effects.map((effect, index) => `${index + 1}. ${effect}`).join('\n')],
    [/你好|您好|在吗/, `你好！关于 **${medicineName}**，可以问我它的作用、用法，或者漏服了怎么办。`],
  ]
  const answer = topics.find(([asked, text]) => asked.test(question) && text)?.[1]
  return `${answer ?? `关于 **${medicineName}** 的这个问题，我手上没有可靠的资料。${plan}`}\n\n${closing}`
}
