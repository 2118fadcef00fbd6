/** How grave it is to take two medicines together. */
export type RiskLevel = 'high' | 'medium' | 'low'

interface LevelInfo {
  /** heading of its group */
  title: string
  /** badge of its group */
  badge: string
  label: string
  description: string
  /** of icons and marks; words have the tone of the class */
  colour: string
  tone: 'is-bad' | 'is-warning' | 'is-good'
}

export const levelInfo: Record<RiskLevel, LevelInfo> = {
  high: {
    title: '严重',
    badge: '高度风险',
    label: '严重风险',
    description: '存在明确临床风险，需立即评估处理',
    colour: '#f28787',
    tone: 'is-bad',
  },
  medium: {
    title: '中度',
    badge: '中度风险',
    label: '中度风险',
    description: '存在明确相互作用，需关注并采取措施',
    colour: '#e09b30',
    tone: 'is-warning',
  },
  low: {
    title: '轻度',
    badge: '低度风险',
    label: '低度风险',
    description: '相互作用较弱，常规剂量下影响有限',
    colour: '#93d56b',
    tone: 'is-good',
  },
}

export const isLevel = (text: string): text is RiskLevel => ['high', 'medium', 'low'].includes(text)

export const disclaimer = '以上信息仅供参考，不构成医疗建议。实际用药请遵医嘱或咨询专业药师。'
