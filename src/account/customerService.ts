import { settings } from '@/settings.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'

/** People answer in WeChat: the page leads there after a question. */
export async function goWeixinKf(): Promise<void> {
  const isSure = await $modalOverlay.confirm('联系客服需要跳转至微信，确定跳转吗？')
  if (isSure) location.href = settings.customerService
}
