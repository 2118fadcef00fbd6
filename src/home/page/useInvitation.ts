import { ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import { $get, $post } from '@/shell/http.ts'
import { callDirect, currentPhoneModel } from '@/shell/phone/phoneModel.ts'
import { localStore } from '@/shell/storage.ts'
import type { InviteResult } from '@/shell/storage.ts'
import { ToastSuccess } from '@/shell/toast.ts'

function decode(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** An invitation as people read it: a shell hands it over URL-encoded. */
const readable = ({ type, chesetId, createBy, name, username }: InviteResult): InviteResult => ({
  type: decode(type),
  chesetId,
  createBy,
  name: decode(name),
  username: decode(username),
})

/** Asks about an invitation to a shared reminder or a family, until it was answered. `onJoined`: a reminder came in. */
export function useInvitation(loginUser: () => string | number, onJoined: () => void) {
  const joinVisible = ref(false)
  const appLinkParam = shallowRef<InviteResult>()
  let isJoining = false

  function getInviteResult(): void {
    const stored = localStore.readJson('inviteResult')
    if (!stored) return
    const invitation = localStore.known('phoneModel') ? readable(stored) : stored
    if (invitation.type !== 'remind' && invitation.type !== 'takeUser') return
    appLinkParam.value = invitation
    joinVisible.value = true
  }

  function close(): void {
    localStore.remove('inviteResult')
    joinVisible.value = false
  }

  /** 1: the user agrees; 2: he declines, or closes the question. */
  async function handleAgree(choice: 1 | 2): Promise<void> {
    const invitation = appLinkParam.value
    if (!invitation || isJoining) return
    if (choice === 2) {
      close()
      return getClearParams()
    }
    if (invitation.type === 'takeUser' && sameId(invitation.createBy, loginUser())) return ToastSuccess('该成员已存在!')
    isJoining = true
    const reply = await join(invitation).catch(() => undefined)
    isJoining = false
    if (isSuccess(reply)) {
      close()
      ToastSuccess('成功加入!')
      if (invitation.type === 'remind') onJoined()
    } else if (reply) ToastSuccess(reply.msg || '加入失败，请重试')
    getClearParams()
  }

  async function join({ type, chesetId }: InviteResult): Promise<Reply<null>> {
    if (type === 'remind') return $get('/remind/share/bind', { code: String(chesetId) })
    return (await $post('/remind/bindUser', { id: chesetId, userId: loginUser() })).data
  }

  // A link opens the home screen anew, also while it is shown.
  const route = useRoute()
  watch(
    () => route.fullPath,
    () => route.name === 'remindMeds' && getInviteResult(),
  )

  return { joinVisible, appLinkParam, getInviteResult, handleAgree }
}

/** The shell forgets the link that opened the app. */
function getClearParams(): void {
  if (currentPhoneModel() === 'HOM') callDirect('clearSchemeParames')
  if (currentPhoneModel() !== 'Android') return
  const { AndroidWebView } = window as { AndroidWebView?: { clearSchemeParames?: () => void } }
  AndroidWebView?.clearSchemeParames?.()
}
