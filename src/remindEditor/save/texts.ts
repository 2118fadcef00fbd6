/** What a save has to tell. */

/** The reminder is stored, but will not ring as wished: notices that have to be closed. */
export const silentPhone =
  '提醒已保存，但手机没有建立本地提醒，<b>到点不会响铃</b>。<br>手机最多保存30条本地提醒（iOS为60条），请删除不用的提醒，或改用其他提醒方式。'
export const noAlarm = '提醒已保存，但手机没有建立系统闹钟，请在手机的闹钟里自行添加。'
export const dailyAlarm =
  '系统闹钟没有间隔和开始日期，<b>不用服药的日子也会响</b>。那些日子请不要服用，或在手机的闹钟里自行调整。'
export const twice = '这条提醒可能有两份，请在首页删除内容较旧的一份，以免重复服药。'
export const unsurePhone = '提醒已保存，但手机没有回答是否允许通知。<br>请在手机设置里确认本应用的通知已打开。'

/** Nothing is stored, or nobody knows: shown beside the save button until the next attempt. */
export const noCalendarEntry = '手机没有建立日历提醒，所以还没有保存。请重试，或先取消「日历提醒」。'
export const failed = '没有保存成功，填写的内容都还在，请稍后重试。'
export const lostAnswer = '网络中断，还不知道提醒是否已经保存。请过几分钟再点一次保存，应用会先查看，不会重复创建。'
export const repeat =
  '还不知道上一次是否已经保存。现在再保存一次，<b>可能会有两条同样的提醒</b>：之后请在首页看一下，删除多出的一条，以免重复服药。'

/** The backend names the column that could not take a value. */
const columns: [column: string, message: string][] = [
  ["'dose'", '剂量超出最大数值，请正确填写'],
  ["'medicine_name'", '药名超出最大数值，请正确填写'],
  ["'remark'", '备注超出最大数值，请正确填写'],
]

export const refusalText = (msg = ''): string => columns.find(([column]) => msg.includes(column))?.[1] ?? msg
