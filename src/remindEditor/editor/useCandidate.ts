import { isSuccess, sameId } from '@/contract/core.ts'
import type { RecognitionResult } from '@/contract/remote.ts'
import { $get } from '@/shell/http.ts'
import type { IdentifyType } from '@/widgets/recognition/useRecognition.ts'
import { fillFromCandidate } from '../form/candidate.ts'
import type { RemindForm } from '../form/remindForm.ts'
import type { PicturesEditor } from './usePictures.ts'
import type { RemindWaysEditor } from './useRemindWays.ts'
import type { TakeUsersEditor } from './useTakeUsers.ts'

interface Parts {
  ways: RemindWaysEditor
  takeUsers: TakeUsersEditor
  pictures: PicturesEditor
}

/** Takes over what was recognised on a box or a prescription. */
export function useCandidate(form: RemindForm, { ways, takeUsers, pictures }: Parts) {
  async function setCategory(name: string) {
    const { reminderData } = form
    const { medicineName } = reminderData
    const reply = await $get('/medicine/getCategoryList').catch(() => undefined)
    if (!isSuccess(reply) || reminderData.medicineName !== medicineName) return
    reminderData.category = reply.data.find(({ categoryName }) => categoryName === name)?.id ?? '-1'
  }

  function applyCandidate(found: RecognitionResult, identifyType: IdentifyType) {
    const isFromPhoto = identifyType === 'imageIdentify'
    const member = takeUsers.userListData.value.find(({ id }) => isFromPhoto && sameId(id, found.takeUser))
    if (member) takeUsers.chooseUser(member)

    const { remindTime, executeFrequency, repeatFrequency } = form.reminderData
    fillFromCandidate(form, found)
    // What the user has chosen to be reminded by stays where nothing has changed that it depends on.
    const { reminderData: now } = form
    if (now.remindTime !== remindTime) ways.afterStartChange()
    if (now.executeFrequency !== executeFrequency || now.repeatFrequency !== repeatFrequency) ways.changeCheckVal()
    if (found.category) void setCategory(found.category)
    if (found.img && !isFromPhoto) void pictures.addFoundPicture(found.img.replace(/^http:/, 'https:'))
  }

  return { applyCandidate }
}
