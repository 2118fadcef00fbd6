import { reactive } from 'vue'
import { today } from '@/shell/time/now.ts'
import { useFormChanges } from '@/shell/popups/backQuestion.ts'
import { useChests } from '@/widgets/medicine/useChests.ts'
import { useMedicinePictures } from '@/widgets/medicine/useMedicinePictures.ts'
import { useRecognition } from '@/widgets/recognition/useRecognition.ts'
import { useSectionFocus } from '../focus/useSectionFocus.ts'
import { newRemindForm } from '../form/remindForm.ts'
import type { RemindForm } from '../form/remindForm.ts'
import { formContent } from '../save/formContent.ts'
import { useCandidate } from './useCandidate.ts'
import { useCases } from './useCases.ts'
import { useMedicine } from './useMedicine.ts'
import { useMenus } from './useMenus.ts'
import { usePermissionTip } from './usePermissionTip.ts'
import { usePlan } from './usePlan.ts'
import { useRemindWays } from './useRemindWays.ts'
import { useTakeTimes } from './useTakeTimes.ts'
import { useTakeUsers } from './useTakeUsers.ts'

/**
 * The form of one reminder with everything that fills it: what the pages that add, change or plan one have in common.
 *
 *   const editor = useReminderEditor()                    // or with the form of a stage, of a stored reminder
 *   <EditorPage :editor="editor" title="添加提醒" @back="goBack"> the page's save button </EditorPage>
 *
 * `editor.form` holds what is typed, `toRemindBody` makes the reminder of it, and its `kind` tells the few things that the
 * three pages do differently. Each other part looks after some fields of it and the sheets that ask for them.
 */
export function useReminderEditor(initial: RemindForm = newRemindForm(today.value)) {
  const form = reactive(initial)
  const changes = useFormChanges(() => formContent(form))
  const menus = useMenus()
  const focus = useSectionFocus(menus)
  const permission = usePermissionTip(form)
  const ways = useRemindWays(form, { permission, changes })
  const plan = usePlan(form, ways)
  const times = useTakeTimes(form)
  const cases = useCases(form)
  const takeUsers = useTakeUsers(form, { ways, cases, changes })
  const chests = useChests()
  const pictures = useMedicinePictures(form.reminderData, {
    mostPhotos: 2,
    ...(form.kind === 'stored' && { chooses: [] }),
  })
  if (form.kind !== 'new') pictures.show({ ...form.reminderData })
  const medicine = useMedicine(form, { pictures, changes })
  const { applyCandidate } = useCandidate(form, { ways, takeUsers, pictures })
  const recognition = useRecognition({
    age: () => takeUsers.selectUserInfo.value?.age,
    single: 'show',
    apply: applyCandidate,
  })

  return reactive({
    form,
    changes,
    menus,
    focus,
    permission,
    ways,
    plan,
    times,
    cases,
    takeUsers,
    chests,
    pictures,
    medicine,
    recognition,
  })
}
export type ReminderEditor = ReturnType<typeof useReminderEditor>
