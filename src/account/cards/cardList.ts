/** The cards that the shells offer for the phone's home screen, in the order of the gallery. */
export const cardList = [
  { caption: '每日健康 2x2', tab: 0 },
  { caption: '吃药打卡·图示 2x2', tab: 2 },
  { caption: '吃药打卡·列表 2x2', tab: 3 },
  { caption: '噪音检测 2x2', tab: 4 },
  { caption: '喝水提醒卡片 2x4', tab: 6 },
  { caption: '长辈版大号字卡片2x4', tab: 5 },
  { caption: '吃药卡片1x2', tab: 7 },
  { caption: '每日健康卡片 1x2', tab: 8 },
] as const

/** The number by which the Android shell knows a card. */
export type CardKind = (typeof cardList)[number]['tab']

/** It is announced, and can't be added yet. */
export const announced: CardKind = 7
