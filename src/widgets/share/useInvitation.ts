/*
 * Turns the invitation stored under `inviteResult` into a question on the screen and carries out
 * the answer. `look` reads it on mounting, on activation and when a link changes the address of
 * the same screen, and opens the question only for the screen's own types. `answer` either drops
 * the invitation or joins through the entry in `kinds`; `end` removes it from storage and closes
 * the question. A refused or failed joining leaves both in place for another try, unless the
 * target is gone.
 */
import { onActivated, onMounted, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import { logCase, logChest } from '@/shell/records/activityLog.ts'
import { $get, $post, isNotThere, mayHaveArrived } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { callDirect, currentPhoneModel } from '@/shell/phone/phoneModel.ts'
import { localStore } from '@/shell/state/storage.ts'
import type { InviteResult } from '@/shell/state/storage.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'

/**
 * `%E5%AE%89` becomes 安. A lone percent sign, as in `100%`, makes `decodeURIComponent` throw, and
 * the text is then kept as it is.
 */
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

/**
 * `join` resolves with the backend's reply even if that is a refusal, and rejects when the request
 * fails; `told` is shown only after success.
 */
interface Kind {
  join: (invitation: InviteResult, userId: string | number) => Promise<Reply<null>>
  told: string
}

/** How each kind of invitation is accepted. */
const kinds: Record<string, Kind> = {
  remind: {
    join: ({ chesetId }) => $get('/remind/share/bind', { code: String(chesetId) }),
    told: '成功加入!',
  },
  takeUser: {
    // `$post` wraps the reply in `data`, whereas `$get` above yields the reply itself.
    join: async ({ chesetId }, userId) => (await $post('/remind/bindUser', { id: chesetId, userId })).data,
    told: '成功加入!',
  },
  chest: {
    join: async ({ chesetId, createBy }, userId) => {
      const { data: reply } = await $post('/medicine/chestBindUser', { medicineChestId: chesetId, userId })
      // Logged only once the backend has agreed, since a refused guest has not joined. The call
      // isn't awaited, so the log doesn't hold up the answer.
      if (isSuccess(reply)) logChest({ id: chesetId }, 'memberJoined', { operatorName: createBy })
      return reply
    },
    told: '成功加入药箱!',
  },
  case: {
    join: async ({ chesetId, createBy }, userId) => {
      const { data: reply } = await $post('/case/caseBindUser', { caseId: chesetId, userId, userRuler: 2 })
      if (isSuccess(reply)) logCase(chesetId, 'memberJoined', { operatorName: createBy })
      return reply
    },
    told: '成功加入诊籍!',
  },
}

/** Asks about the invitations that this screen answers, whenever it is shown, until they are answered. */
export function useInvitation(types: () => readonly string[], onJoined: (invitation: InviteResult) => void) {
  const isOpen = ref(false)
  const invitation = shallowRef<InviteResult>()
  // Holds back a second tap, of either button, while a request is under way.
  let isJoining = false
  /** what the user may have joined already: the answer was lost */
  let unanswered: InviteResult['chesetId'] | undefined

  // An invitation of another type stays in storage untouched, for the screen that answers it.
  // Decoding waits for a known `phoneModel`; otherwise a name that contains something like `%41`
  // would be altered.
  function look(): void {
    const stored = localStore.readJson('inviteResult')
    if (!stored) return
    const found = localStore.known('phoneModel') ? readable(stored) : stored
    if (!types().includes(found.type)) return
    invitation.value = found
    isOpen.value = true
  }

  function end(): void {
    localStore.remove('inviteResult')
    isOpen.value = false
  }

  /** 1: the user agrees; 2: he declines, or closes the question. */
  async function answer(choice: 1 | 2): Promise<void> {
    const asked = invitation.value
    if (!asked || isJoining) return
    if (choice === 2) {
      end()
      // An agreement whose answer was lost can't be taken back by declining, so the user is told
      // to check.
      if (asked.chesetId === unanswered) ToastSuccess('刚才的“同意”可能已经生效，请稍后查看是否已经加入')
    } else {
      const userId = accountId() ?? ''
      if (asked.type === 'takeUser' && sameId(asked.createBy, userId)) return ToastSuccess('该成员已存在!')
      // Each type that a screen passes in `types` must be a key of `kinds`, or this throws.
      const { join, told } = kinds[asked.type]!
      isJoining = true
      let isGone = false
      // A failure becomes `undefined`, so `isJoining` is released in any case and neither the
      // success nor the refusal below is announced.
      const reply = await join(asked, userId).catch((error) => {
        isGone = isNotThere(error)
        if (mayHaveArrived(error)) unanswered = asked.chesetId
        return undefined
      })
      isJoining = false
      if (isGone) {
        end()
        ToastSuccess('邀请已失效，对方可能已删除')
      }
      if (isSuccess(reply)) {
        end()
        ToastSuccess(told)
        onJoined(asked)
      } else if (reply) ToastSuccess(reply.msg || '加入失败，请重试')
    }
    clearLink()
  }

  onMounted(look)
  onActivated(look)
  // A link opens the screen anew, also while it is shown.
  const route = useRoute()
  // The route is shared by the whole app and a kept-alive screen goes on watching it, so changes
  // that lead to another path are ignored.
  const { path } = route
  watch(
    () => route.fullPath,
    () => route.path === path && look(),
  )

  return { isOpen, invitation, answer }
}

/** The shell forgets the link that opened the app. */
function clearLink(): void {
  // The two shells are reached differently. On Android the method is called on `AndroidWebView`
  // itself, since a bridge method detached from its object fails, and a shell without it is passed
  // over.
  if (currentPhoneModel() === 'HOM') callDirect('clearSchemeParames')
  if (currentPhoneModel() !== 'Android') return
  const { AndroidWebView } = window as { AndroidWebView?: { clearSchemeParames?: () => void } }
  AndroidWebView?.clearSchemeParames?.()
}
