import { computed, ref } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { settle } from '@/widgets/doses/quietHand.ts'
import { useBannerText } from './useBanner.ts'

const quietly = { skipBizToast: true }

/** The notices that the user has not read. Nobody waits for them, and a failure leaves what is known. */
export function useNotices() {
  const queryIsReadCount = ref(0)
  /** text of the newest one */
  const findMessageVal = ref('')
  const notice = useBannerText(findMessageVal)

  /** A text that was read must not come back with the next one. */
  function setCount(count: number): void {
    queryIsReadCount.value = count
    if (!count) findMessageVal.value = ''
  }

  /** What was asked for before the user has read them no longer counts. */
  let asked = 0

  async function queryIsRead(): Promise<void> {
    const own = ++asked
    const count = await $read('/pushMessage/queryIsRead', {}, quietly)
    if (count === undefined || own !== asked) return
    setCount(count)
    const [newest] = (count > 0 && (await $read('/pushMessage/findMessage', {}, quietly))) || []
    if (newest && own === asked) findMessageVal.value = newest.message
  }

  async function readMessage(): Promise<void> {
    asked++
    const { data } = await $post('/pushMessage/readMessage', {})
    if (isSuccess(data)) setCount(0)
  }

  /** Who sees the list has read them all. */
  function goNotice(): void {
    readMessage().catch(() => {})
    void $routPush('/notice')
  }

  function closeNotice(): void {
    findMessageVal.value = ''
    settle()
    readMessage().catch(() => {})
  }

  return {
    hasUnread: computed(() => queryIsReadCount.value > 0),
    /** what the banner says; empty: there is none */
    notice,
    queryIsRead,
    goNotice,
    closeNotice,
  }
}
