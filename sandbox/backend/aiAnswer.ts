/*
 * Composes a Markdown answer from prepared texts by matching the question against keywords,
 * filling in the reminder's plan and the catalogue's entry. Without a fitting topic it says so and
 * repeats the plan; the closing notice ends every answer.
 */
import { findByName } from './catalogue/lookUp.ts'
import type { RemindRow } from './remindStore.ts'

const closing = '以上内容仅供参考，如有不适请咨询医生或药师。'

/** What the assistant answers about a reminder's medicine, as Markdown. It knows the catalogue and what holds for any medicine. */
export function answerTo(question: string, { medicineName, takeTime, dose, unit }: RemindRow): string {
  // May be missing for a medicine outside the catalogue; topics that live on it then have no text.
  const medicine = findByName(medicineName)
  const plan = `你的计划是 **${takeTime.replaceAll(';', '、')}** 服用，每次 ${String(dose).replaceAll(';', '、')} ${unit}。`
  // The order decides when several match: 饭后不舒服 fits both 不舒服 and 饭, and gets the earlier answer
  // about warning signs.
  const topics: [asked: RegExp, answer: string | undefined][] = [
    [
      /食物|饮食|忌口|酒/,
      `服用 **${medicineName}** 期间，先记住这几点：\n\n- 不要饮酒\n- 西柚（葡萄柚）会影响不少药物，先避开\n- 浓茶、咖啡和牛奶与服药隔开一小时\n\n其他禁忌以说明书为准。`,
    ],
    [
      /反应|就医|副作用|不舒服/,
      `出现下面任何一种情况，请**马上就医**，并带上药盒：\n\n1. 皮疹、面部或喉咙肿胀、呼吸困难\n2. 胸痛、心慌或晕倒\n3. 黑便、呕血或持续呕吐\n\n轻微不适也可以在「过程记录」里记下来，复诊时给医生看。`,
    ],
    [
      /注意/,
      `${medicine ? `${medicine.remark}。` : ''}${plan}\n\n- 按时服用，不要自行加量或停药\n- 同时吃别的药，先问医生或药师\n- 定期复查，把感受记下来`,
    ],
    [/漏|忘|补/, `先看看离下一次还有多久，不要一次服用两份。${plan}\n\n补服前请先问医生或药师，并把实际时间记下来。`],
    [/饭|空腹|怎么吃|用法|什么时候/, medicine && `${medicine.remark}。\n\n${plan}`],
    [/作用|原理|治|为什么/, medicine?.effects.map((effect, index) => `${index + 1}. ${effect}`).join('\n')],
    [/你好|您好|在吗/, `你好！关于 **${medicineName}**，可以问我它的作用、用法，或者漏服了怎么办。`],
  ]
  // A topic without text is passed over, so a later match or the fallback can still answer.
  const answer = topics.find(([asked, text]) => asked.test(question) && text)?.[1]
  return `${answer ?? `关于 **${medicineName}** 的这个问题，我手上没有可靠的资料。${plan}`}\n\n${closing}`
}
