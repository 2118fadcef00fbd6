import { isSuccess } from '@/contract/core.ts'
import { medicineMention } from '@/domain/mentions.ts'
import { $post } from '@/shell/backend/http.ts'
import { stoppedRemindId } from './recordRules.ts'

/** Names of reminders that have ended, by id: they change no more. */
const names = new Map<string, Promise<string | undefined>>()

async function readName(remindId: string): Promise<string | undefined> {
  const response = await $post('/remindFeedback/getRemindDetails', { remindId }).catch(() => undefined)
  return isSuccess(response?.data) ? response.data.data?.remind?.medicineName : undefined
}

/** The text of a record. One that marks the end of a reminder names the medicine; where that can't be read it stays as it is. */
export async function stopRecordMention(caseContent: string): Promise<string> {
  const remindId = stoppedRemindId(caseContent)
  if (!remindId) return caseContent
  const reading = names.get(remindId) ?? readName(remindId)
  names.set(remindId, reading)
  const name = await reading
  if (!name) names.delete(remindId)
  return name ? `<p>${medicineMention(remindId, name)} 已停服</p>` : caseContent
}
