/*
 * Holds what is typed into a support form and sends it. A submission checks the fields, waits
 * until the attachments are stored, builds the ticket and creates it. On success the fields and
 * the sent attachments are cleared before onDone is called; otherwise the text stays for another
 * attempt. isBusy covers the whole way, and the attachments learn of the outcome through clear or
 * notSent.
 */
import { reactive, shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { TicketBody, TicketLiked, TicketRate } from '@/contract/ticket.ts'
import { $create, isUnanswered } from '@/shell/backend/createOnce.ts'
import { $read } from '@/shell/backend/http.ts'
import { localStore } from '@/shell/state/storage.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import { deviceValues } from './deviceInfo.ts'
import { useAttachments } from './useAttachments.ts'

/**
 * The type parameter keeps the literal type of each text, so a chosen value still fits TicketRate
 * or TicketLiked instead of widening to string.
 */
const choice = <Text extends string>(value: Text) => ({ value, text: value })
export const rates = (['未复现', '低', '中', '高'] satisfies TicketRate[]).map(choice)
export const satisfactions = (['非常满意', '满意', '一般', '不满意'] satisfies TicketLiked[]).map(choice)

const warn = (message: string) => ToastSuccess(message, 1500, 'toast-width')

/** The two forms for the support staff: 0 a problem, 1 a suggestion. */
export function useTicketForm(type: 0 | 1, onDone: () => void) {
  const form = reactive({
    content: '',
    rate: '' as TicketRate | '',
    reason: '',
    liked: '' as TicketLiked | '',
    contact: '',
  })
  const attachments = useAttachments()
  const isBusy = shallowRef(false)

  /** What is missing, in the order of the form. */
  function missing(): string {
    // The text is not trimmed, so spaces count too; exactly ten characters pass.
    if (form.content.length < 10) return '必填内容不得少于10个字'
    if (type === 1) return ''
    if (!form.rate) return '复现频率不能为空'
    // For 未复现 neither the steps nor a screenshot are asked for; the other rates need both.
    if (form.rate === '未复现') return ''
    if (!form.reason) return '问题流程不能为空'
    return attachments.list.length ? '' : '问题截图不能为空'
  }

  async function submitFeedback(): Promise<void> {
    // An empty text ends here without a message, while one to nine characters get the warning from
    // missing().
    if (!form.content || isBusy.value) return
    const fault = missing()
    if (fault) return warn(fault)
    // Set before the first wait, so a second press during a slow upload does not create another
    // ticket.
    isBusy.value = true
    try {
      const imageList = await attachments.addresses()
      if (!imageList) return
      const { content, contact, rate, reason, liked } = form
      const common = {
        content,
        contact,
        imageList,
        device: [localStore.known('accountNumberId') ?? '', ...deviceValues()].join('/'),
      }
      const body: TicketBody = type === 0 ? { ...common, type, rate, reason, liked: '' } : { ...common, type, liked }
      // The callback looks for tickets with the same content among the first ten of the user's
      // list.
      const reply = await $create('/ticket/user/info/add', body, async () =>
        (await $read('/ticket/user/info/list', { pageNum: 1, pageSize: 10 }))?.pageVo.data.filter(
          (ticket) => ticket.content === content,
        ),
      )
      if (!isSuccess(reply)) {
        // A ticket without an answer may have arrived and may refer to these pictures, so they are
        // given up only when it was really refused.
        if (!isUnanswered('/ticket/user/info/add', body)) attachments.notSent()
        if (reply) ToastSuccess(reply.msg || '提交失败')
        return
      }
      Object.assign(form, { content: '', rate: '', reason: '', liked: '', contact: '' })
      attachments.clear(imageList)
      ToastSuccess('提交成功')
      onDone()
    } finally {
      // This also runs after the early returns, so a failed upload or a refusal leaves the form
      // ready for another attempt.
      isBusy.value = false
    }
  }

  return reactive({ type, form, attachments, isBusy, submitFeedback })
}
export type TicketForm = ReturnType<typeof useTicketForm>
