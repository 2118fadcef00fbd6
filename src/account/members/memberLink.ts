import { isSuccess } from '@/contract/core.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { $post } from '@/shell/backend/http.ts'
import { copyLink } from '@/shell/phone/shellCalls.ts'
import { ToastError } from '@/shell/toast/toast.ts'

/** Copies a link by which somebody joins his account to this member, who has none yet, and opens WeChat to send it. */
export async function getMemberLink({ id: takeUserId }: TakeUser) {
  const response = await $post('/remind/copyInvite', {}, { takeUserId }).catch(() => undefined)
  if (!response) return
  const { data: reply } = response
  if (!isSuccess(reply) || !reply.data) return ToastError((!isSuccess(reply) && reply.msg) || '没有取得链接，请重试')
  void copyLink(
    `点击链接成为我在Dosivaapp中的成员一起关注身体健康，管理药品吧${reply.data}`,
    '分享链接已复制，快发给微信好友~',
    true,
  )
}
