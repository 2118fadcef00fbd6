/** What a new user can begin with. */
export interface Scene {
  id: 0 | 1 | 2 | 3
  title: string
  desc: string
  action: string
  path: '/remindMeds' | '/memberFamily' | '/medicalRecord'
  tone: Tone
}

export type Tone = 'blue' | 'pink' | 'green' | 'amber'

export const scenes: Scene[] = [
  {
    id: 0,
    title: '提醒自己按时吃药',
    desc: '先设置一条自己的用药提醒',
    action: '设置第一条提醒',
    path: '/remindMeds',
    tone: 'green',
  },
  {
    id: 1,
    title: '帮父母管理用药',
    desc: '先添加家人，再设置用药',
    action: '添加一位家人',
    path: '/memberFamily',
    tone: 'amber',
  },
  {
    id: 2,
    title: '记录孩子用药健康',
    desc: '给孩子添加一条用药记录',
    action: '记录孩子用药',
    path: '/remindMeds',
    tone: 'pink',
  },
  {
    id: 3,
    title: '建立家庭健康档案',
    desc: '收好诊单药方，复诊时备用',
    action: '建立第一份档案',
    path: '/medicalRecord',
    tone: 'blue',
  },
]

/** Whole days since the service began, at midnight of 15 April 2022 on the user's clock. */
export function operateDays(now: Date): number {
  return Math.floor((now.getTime() - new Date(2022, 3, 15).getTime()) / 86_400_000)
}
