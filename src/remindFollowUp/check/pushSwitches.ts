import { $read } from '@/shell/backend/http.ts'

/** null: the account has no record yet; undefined: it can't be read. */
export const readSwitches = () => $read('/push/getSwitchInfo', {}, { skipBizToast: true })

export const isOff = (value: unknown): boolean => String(value) === '1'
