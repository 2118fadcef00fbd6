/** The backend names the column that could not take a value. */
const columns: [column: string, message: string][] = [
  ["'medicine_count'", '余量超出最大数值，请正确填写'],
  ["'medicine_name'", '药名超出最大数值，请正确填写'],
  ["'remark'", '备注超出最大数值，请正确填写'],
]

export const refusalText = (msg = ''): string => columns.find(([column]) => msg.includes(column))?.[1] ?? msg

export const nameMissing = '药物名称不能为空'
export const chestGone = '所属药箱已被删除或不再共享，请重新选择药箱后保存'
export const notRead = '药品信息没有读取成功，暂时不能保存'
