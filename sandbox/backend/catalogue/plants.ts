export interface KnownPlant {
  name: string
  /** its picture in the set */
  picture: string
  /** of the bud, light and deep */
  colours: [string, string]
  /** left edge, top and width of the picture in its pot, and where its stem stands: 0 left, 1 right */
  place: [x: number, y: number, width: number, stem?: number]
  /** "flower": only a blossom, for a stem of ours; "whole": grows as it is, without a bud */
  kind?: 'flower' | 'whole'
  meaning: string
}

/** In the order in which a new gardener meets them. */
export const knownPlants: KnownPlant[] = [
  { name: '向日葵', picture: 'sunflower', colours: ['#ffc93c', '#f29a1f'], place: [14, 9, 36], meaning: '朝着光，慢慢长高' },
  { name: '郁金香', picture: 'tulip', colours: ['#e56bc4', '#b33a9c'], place: [15, 11, 34], meaning: '把温柔留给每一天' },
  { name: '木槿', picture: 'hibiscus', colours: ['#ff6fd0', '#e4258f'], place: [19, 10, 26], kind: 'flower', meaning: '朝开暮落，日日有新' },
  { name: '仙人掌', picture: 'cactus', colours: ['#7bd069', '#3f9f55'], place: [16.5, 14, 31], kind: 'whole', meaning: '不声不响，自有力量' },
  { name: '樱花', picture: 'cherry-blossom', colours: ['#ff9aa5', '#f0627a'], place: [19.5, 11, 25], kind: 'flower', meaning: '等过冬天，就是花期' },
  { name: '四叶草', picture: 'four-leaf-clover', colours: ['#5fe0a0', '#1f9b6b'], place: [12.5, 13, 32, 0.61], kind: 'whole', meaning: '坚持的人，常遇见好运' },
  { name: '荷花', picture: 'lotus', colours: ['#ff7cc2', '#e2378f'], place: [16.5, 14, 31], kind: 'whole', meaning: '心静的时候，花就开了' },
  { name: '玫瑰', picture: 'rose', colours: ['#ff6b5e', '#c92f36'], place: [14.5, 10, 35], meaning: '好好照顾自己，也是浪漫' },
]
