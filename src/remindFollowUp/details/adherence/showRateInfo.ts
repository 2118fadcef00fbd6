/*
 * Explains one of two rates in an alert: the kind picks the fixed texts, and the message is put
 * together as HTML because the body carries bold markup of its own.
 */
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'

const rates = {
  compliance: {
    title: '什么是依从率？',
    body: '按计划完成打卡的比例。比如当天计划吃 3 次、实际打卡 3 次，这一天就是 <b>100% 完成</b>。',
    tip: '偶尔漏一次别灰心，第二天接着来就好。',
  },
  punctual: {
    title: '什么是准时率？',
    body: '在计划时间的<b>前后 30 分钟内</b>完成打卡，这一针就算准时。准时率就是准时打卡占计划次数的比例。',
    tip: '偶尔晚一点也没关系，坚持记录就是好样的。',
  },
}

export function showRateInfo(kind: keyof typeof rates): void {
  const { title, body, tip } = rates[kind]
  const message = `<p>${body}</p><p>${tip}</p>`
  $modalOverlay.alert({ title, message, confirmButtonText: '我知道了', closeOnClickModal: true })
}
