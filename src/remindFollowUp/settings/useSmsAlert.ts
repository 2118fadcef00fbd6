import { reactive, ref, shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { SmsContact } from '@/contract/smsAlert.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import type { PostResponse } from '@/shell/backend/http.ts'
import { ToastError } from '@/shell/toast/toast.ts'

/** The alert and its contacts: what shows is what the backend has agreed to. */
export function useSmsAlert() {
  /** undefined: not read */
  const enabled = ref<boolean>()
  const contacts = shallowRef<readonly SmsContact[]>([])
  const hasFailed = ref(false)
  const isBusy = ref(false)

  async function load(): Promise<void> {
    hasFailed.value = false
    const record = await $read('/remind/forget/detail', {}, { skipBizToast: true })
    hasFailed.value = record === undefined
    if (record === undefined) return
    enabled.value = Boolean(record)
    if (record) contacts.value = (record.phoneList ?? []).map(({ name, phone }) => ({ name, phone }))
  }

  /** One change at a time. A request without an answer may have worked: the record tells. */
  async function change(
    send: () => Promise<PostResponse<unknown>>,
    isThere: () => boolean,
    apply: () => void,
  ): Promise<boolean> {
    if (isBusy.value) return false
    isBusy.value = true
    const response = await send().catch(() => undefined)
    const isDone = isSuccess(response?.data)
    if (isDone) apply()
    else if (response) ToastError(response.data.msg)
    else await load()
    isBusy.value = false
    return isDone || (!response && isThere())
  }

  /** Whom the messages go to is read anew: nobody may count on one that he does not get. */
  async function toggle(isOn: boolean): Promise<void> {
    const path = isOn ? '/remind/forget/add' : '/remind/forget/del'
    if (
      await change(
        () => $post(path),
        () => enabled.value === isOn,
        () => (enabled.value = isOn),
      )
    )
      await load()
  }

  /** Two people may share a number. */
  const isListed = ({ name, phone }: SmsContact) =>
    contacts.value.some((contact) => contact.name === name && contact.phone === phone)

  const add = (contact: SmsContact) =>
    change(
      () => $post('/remind/forget/addPhone', { phoneList: [contact] }),
      () => isListed(contact),
      () => (contacts.value = [...contacts.value, contact]),
    )

  const remove = (contact: SmsContact) =>
    change(
      () => $post('/remind/forget/delPhone', { phoneList: [contact] }),
      () => !isListed(contact),
      () => (contacts.value = contacts.value.filter(({ phone }) => phone !== contact.phone)),
    )

  void load()
  return reactive({ enabled, contacts, hasFailed, isBusy, load, toggle, add, remove })
}
