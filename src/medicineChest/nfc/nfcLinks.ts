import type { Case } from '@/contract/case.ts'
import type { MedicineChest } from '@/contract/medicine.ts'
import type { Flag } from '@/contract/qualitative.ts'
import { indicatorName } from '@/domain/indicators.ts'

/** What a touched tag can open: a screen, with what it is to show there. */
export interface Target {
  title: string
  /** left out where the function has a screen of its own */
  path?: string
  query?: string
  /** what the screen does with the touch */
  kind?: string
}

export interface NfcFunction {
  id: 'medicine-reminder' | 'flag' | 'medicineChest' | 'medicineCase' | 'Water'
  title: string
  description: string
  /** two letters that stand for it */
  icon: string
  path?: string
  targets: readonly Target[]
}

/** In the order shown. Where there are no targets yet, they are the user's own and still to be read. */
export const nfcFunctions: readonly NfcFunction[] = [
  {
    id: 'medicine-reminder',
    title: '用药提醒',
    description: '提醒、打卡与补记',
    icon: 'Rx',
    targets: [
      { title: '今日用药', path: '/remindMeds' },
      { title: '新增提醒', path: '/addReminder', kind: 'nfc=addReminder' },
    ],
  },
  { id: 'flag', title: '身体指标', description: '记录或查看趋势', icon: 'BI', path: '/newFlagsDetails', targets: [] },
  {
    id: 'medicineChest',
    title: '药箱',
    description: '支持多个药箱入口',
    icon: 'BX',
    path: '/virtualMedicine',
    targets: [],
  },
  {
    id: 'medicineCase',
    title: '诊籍',
    description: '病历、指标、诊单',
    icon: 'MR',
    path: '/medicalRecordDetails',
    targets: [],
  },
  {
    id: 'Water',
    title: '喝水',
    description: '饮水打卡与提醒',
    icon: 'H2',
    path: '/remindMeds',
    targets: [
      { title: '喝水打卡', query: 'tabval=1', kind: 'nfc=clock' },
      { title: '今日饮水', query: 'tabval=1', kind: 'nfc=water' },
    ],
  },
]

/** Values stand in the address as they are, but for the characters that would end or change them. */
const value = (text: unknown): string => String(text).replace(/[%&#+]/g, encodeURIComponent)
const queryOf = (fields: Record<string, unknown>): string =>
  Object.entries(fields)
    .map(([name, text]) => `${name}=${value(text)}`)
    .join('&')

export const flagTargets = (flags: readonly Flag[]): Target[] =>
  flags
    .filter(({ qualitative }) => qualitative)
    .map((flag, index) => ({
      title: `记录指标 - ${indicatorName(flag)}`,
      query: queryOf({ flagId: flag.id, qualitativeId: flag.qualitativeId, index }),
      kind: 'nfc=record',
    }))

const pending = { medicineChestName: '待处理', createBy: 'admin', id: -1 }

export const chestTargets = (chests: readonly MedicineChest[]): Target[] =>
  [...chests.filter(({ id, medicineChestName }) => id && medicineChestName), pending].map((chest) => ({
    title: chest.medicineChestName,
    query: queryOf({ medicineInfo: JSON.stringify(chest) }),
    kind: 'nfc=medicineChest',
  }))

export const caseTargets = (cases: readonly Case[]): Target[] =>
  cases
    .filter(({ id }) => id)
    .map(({ id, caseName, nickName }) => ({
      title: `记录诊籍 - ${caseName || '未命名诊籍'}${nickName ? `·${nickName}` : ''}`,
      query: queryOf({ id }),
      kind: 'nfc=details',
    }))

/** The address that goes onto the tag. */
export function nfcLink({ path }: Pick<NfcFunction, 'path'>, target: Target | undefined, today: string): string {
  let link = path ?? target?.path ?? ''
  if (target?.query) link += `?${target.query}`
  if (target?.kind) link += (link.includes('?') ? '&' : '?') + target.kind
  return link.includes('addReminder') ? `${link}&time=${today}` : link
}
