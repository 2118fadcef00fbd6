/*
 * Checks readSentence with three tables of Chinese sentences: those that give a plan, those that
 * lack a part of one, and those whose meaning would have to be guessed. The last two must give
 * undefined.
 */
import { expect, test } from 'vitest'
import { readSentence } from './sentence.ts'

/**
 * The names and members are fixed here, so a medicine outside the list, such as 维生素C, tests how a
 * name is found in what remains of the sentence.
 */
const read = (text: string) => readSentence(text, ['阿司匹林肠溶片', '六味地黄丸'], ['本人', '妈妈', '小宝'])

// toMatchObject compares just the fields listed, so a row names what it is about. "两天一次" is a gap
// of two days, hence restDays 1, while "1天1次" must leave restDays empty.
test.each([
  ['维生素C，一天一次，每次一片，7天', { medicineName: '维生素C', times: ['08:00'], dose: '1', unit: '片', days: 7 }],
  [
    '给妈妈吃阿司匹林肠溶片，每天早上8点和晚上8点半，各半片，饭后',
    { member: '妈妈', medicineName: '阿司匹林肠溶片', times: ['08:00', '20:30'], dose: '0.5', remark: '饭后' },
  ],
  [
    '小宝 布洛芬混悬液 早晚各5ml 连续三天',
    { member: '小宝', medicineName: '布洛芬混悬液', times: ['08:00', '20:00'], dose: '5', unit: '毫升', days: 3 },
  ],
  ['维生素D隔天一次，每次1粒', { medicineName: '维生素D', restDays: 1, dose: '1', unit: '粒' }],
  ['甲氨蝶呤每周一、四晚上吃两片', { medicineName: '甲氨蝶呤', weekdays: ['一', '四'], times: ['19:00'], dose: '2' }],
  [
    '六味地黄丸一日三次一次八丸，明天开始吃两周',
    { medicineName: '六味地黄丸', times: ['08:00', '13:00', '19:00'], dose: '8', unit: '丸', startsIn: 1, days: 14 },
  ],
  [
    '黄体酮，吃21天停7天，每晚10:30吃1粒',
    { medicineName: '黄体酮', takeDays: 21, restDays: 7, times: ['22:30'], dose: '1' },
  ],
  ['阿司匹林肠溶片晚上8点半片', { times: ['20:00'], dose: '0.5' }],
  [
    '阿莫西林 一天三次 一次一粒 饭后 吃七天',
    { medicineName: '阿莫西林', times: ['08:00', '13:00', '19:00'], dose: '1', unit: '粒', days: 7, remark: '饭后' },
  ],
  ['每天早上一片氨氯地平', { medicineName: '氨氯地平', times: ['08:00'], dose: '1' }],
  ['睡前吃半片安定，长期', { medicineName: '安定', times: ['21:30'], dose: '0.5' }],
  ['胰岛素三餐前各打6单位', { medicineName: '胰岛素', times: ['08:00', '13:00', '19:00'], dose: '6', unit: '单位' }],
  ['门冬胰岛素 早上10单位，晚上8单位', { times: ['08:00', '19:00'], dose: '10;8', unit: '单位' }],
  ['每天早晚吃一片半美托洛尔', { medicineName: '美托洛尔', times: ['08:00', '20:00'], dose: '1.5' }],
  ['甲氨蝶呤每周一次，周六晚上吃四片', { weekdays: ['六'], times: ['19:00'], dose: '4' }],
  ['维生素D两天一次，每次1粒', { medicineName: '维生素D', restDays: 1, times: ['08:00'], dose: '1' }],
  ['降压药，1天1次，1次1片，吃7天', { medicineName: '降压药', restDays: '', times: ['08:00'], days: 7 }],
  ['维生素B12每天一次一片', { medicineName: '维生素B12', times: ['08:00'], dose: '1' }],
])('%s', (text, plan) => expect(read(text)).toMatchObject(plan))

// In each of these the medicine, the times or the dose is missing; the last one has a medicine and
// a time but no amount.
test.each(['', '今天有点头晕', '阿司匹林肠溶片', '每天三次，每次一片', '阿司匹林肠溶片每天一次'])(
  'too little for a plan: "%s"',
  (text) => expect(read(text)).toBeUndefined(),
)

// Each has a medicine and an amount, but also something a plan can't hold or that contradicts it:
// "一天三次" asks for three times and "早晚" names two.
test.each([
  '甲氨蝶呤每周一次，每次四片',
  '阿仑膦酸钠一周一次一次一片',
  '维生素D每三个月一次，每次1粒',
  '维生素D隔周一次，每次1粒',
  '阿达木单抗两周打一次，每次1支',
  '华法林每天晚上2片，周日不吃',
  '布洛芬每8小时一次，每次1粒',
  '泼尼松每天早上4片，三天后2片',
  '二甲双胍一天三次，早晚各一片',
  '对乙酰氨基酚每天一次，每次1-2片',
])('nothing is guessed: "%s"', (text) => expect(read(text)).toBeUndefined())
