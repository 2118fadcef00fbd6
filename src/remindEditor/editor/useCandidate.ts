import { sameId } from '@/contract/core.ts'
import type { RecognitionResult } from '@/contract/remote.ts'
import { findCategory } from '@/widgets/medicine/findCategory.ts'
import type { MedicinePictures } from '@/widgets/medicine/useMedicinePictures.ts'
import type { IdentifyType } from '@/widgets/recognition/useRecognition.ts'
import { fillFromCandidate } from '../form/candidate.ts'
import type { RemindForm } from '../form/remindForm.ts'
import type { RemindWaysEditor } from './useRemindWays.ts'
import type { TakeUsersEditor } from './useTakeUsers.ts'

interface Parts {
  ways: RemindWaysEditor
  takeUsers: TakeUsersEditor
  pictures: MedicinePictures
}

/** Takes over what was recognised on a box or a prescription. */
export function useCandidate(form: RemindForm, { ways, takeUsers, pictures }: Parts) {
  function applyCandidate(found: RecognitionResult, identifyType: IdentifyType) {
    const isFromPhoto = identifyType === 'imageIdentify'
    const mayChoose = isFromPhoto && form.kind === 'new'
    const member = takeUsers.userListData.value.find(({ id }) => mayChoose && sameId(id, found.takeUser))
    if (member) takeUsers.chooseUser(member)

    const { remindTime, executeFrequency, repeatFrequency } = form.reminderData
    fillFromCandidate(form, found)
    // What the user has chosen to be reminded by stays where nothing has changed that it depends on.
    const { reminderData: now } = form
    if (now.remindTime !== remindTime) ways.afterStartChange()
    if (now.executeFrequency !== executeFrequency || now.repeatFrequency !== repeatFrequency) ways.changeCheckVal()

    const { medicineName } = now
    const isStillIt = () => now.medicineName === medicineName
    if (found.category) void findCategory(found.category).then((id) => isStillIt() && (now.category = id))
    // They go with this medicine when another one takes its place.
    const keep = (key: string) => key && Object.assign(form.medicine, { image: key, thumbnail: key })
    if (found.img && !isFromPhoto) void pictures.addFound(found.img, isStillIt).then(keep)
  }

  return { applyCandidate }
}
