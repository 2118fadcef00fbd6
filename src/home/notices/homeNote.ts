import type { DayCard } from '@/domain/daySchedule.ts'
import { renewPage } from '@/shell/popups/renewPage.ts'

/** Opens the note editor, which offers these reminders to be mentioned; `reminderId` is from the start. */
export async function writeHomeNote(remindList: readonly DayCard[], reminderId?: number): Promise<void> {
  try {
    const { writeNote } = await import('@/widgets/editor/index.ts')
    void writeNote({ place: 'home', remindList, reminderId })
  } catch (error) {
    void renewPage(error, '没有加载出来，请检查网络后重试')
  }
}
