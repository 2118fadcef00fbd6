/** The steps of the progress indicator and their sections. */
export const steps = [
  { label: '图标', id: 'sec-icon' },
  { label: '药名', id: 'sec-basic' },
  { label: '用量', id: 'sec-meds' },
  { label: '提醒', id: 'sec-remind' },
  { label: '周期', id: 'sec-period' },
] as const
export type SectionId = (typeof steps)[number]['id'] | 'sec-photo' | 'sec-notes'
