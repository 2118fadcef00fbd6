/** What a save has to tell. */

/** The reminder is stored, but will not ring as wished: notices that have to be closed. */
export const silentPhone =
  '提醒已保存，但手机没有建立本地提醒，<b>到点不会响铃</b>。<br>手机最多保存30条本地提醒（iOS为60条），请删除不用的提醒，或改用其他提醒方式。'
export const noAlarm = '提醒已保存，但手机没有建立系统闹钟，请在手机的闹钟里自行添加。'
export const dailyAlarm =
  '系统闹钟没有间隔和开始日期，<b>不用服药的日子也会响</b>。那些日子请不要服用，或在手机的闹钟里自行调整。'
export const switchedOff =
  '提醒已保存，但用药提醒的推送已关闭，<b>本地提醒暂时不会响</b>。<br>请在「我的-设置-应用内提醒控制」中开启。'
export const oldStock = '提醒已保存，但余量可能没有更新，请在药箱里核对一下。'
export const deletedMedicine =
  '提醒已保存，但它的药品在药箱里已被删除，打卡扣减的余量看不到。可以在「我的-设置-回收箱」里恢复它。'
export const otherPhone =
  '提醒已保存。它在服用者的手机里：对方下次打开应用后才会更新，<b>在那之前手机仍按原来的设置提醒</b>。'
export const otherCalendar =
  '提醒已保存。另一台手机写入日历的旧提醒，要等它打开应用后才会更新，<b>在那之前请只按新的时间和剂量服用</b>。'

/** Nothing is stored, or nobody knows: shown beside the save button until the next attempt. */
export const noCalendarEntry = '手机没有建立日历提醒，所以还没有保存。请重试，或先取消「日历提醒」。'
export const noCalendarPermission =
  '没有日历权限，所以还没有保存。请在手机的「设置」里允许本应用使用日历后再保存，或先取消「日历提醒」。'
export const goneRemind = '这条提醒已被删除，或不再与你共享，不能再修改。'
export const lostUpdate = '网络中断，还不知道修改是否已经保存。在那之前仍按原来的设置提醒，请稍后再点一次。'
export const lostStages = '网络中断，还不知道阶段是否已经保存。请过几分钟再点「完成」，应用会先查看，不会重复创建。'

/** Of treatment courses. */
export const changedMeanwhile = '阶段已按上一次提交的内容保存，<b>之后的修改没有保存</b>。请点开阶段再改一次。'
export const unsavedStages =
  '有阶段还没有保存，<b>到点不会提醒</b>。请回到疗程里点「完成」，关闭应用后已填写的内容不会保留。'
export const leftInOtherPhone = '删除的提醒在服用者的手机里。对方下次打开应用后才会移除，<b>在那之前手机仍会提醒</b>。'
