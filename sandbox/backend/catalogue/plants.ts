export interface KnownPlant {
  name: string
  /** its last picture; before that it is a seedling, then a pot of leaves */
  picture: string
  meaning: string
}

/** In the order in which a new gardener meets them. */
export const knownPlants: KnownPlant[] = [
  { name: '向日葵', picture: 'sunflower', meaning: '朝着光，慢慢长高' },
  { name: '郁金香', picture: 'tulip', meaning: '把温柔留给每一天' },
  { name: '木槿', picture: 'hibiscus', meaning: '朝开暮落，日日有新' },
  { name: '仙人掌', picture: 'cactus', meaning: '不声不响，自有力量' },
  { name: '樱花', picture: 'cherry-blossom', meaning: '等过冬天，就是花期' },
  { name: '四叶草', picture: 'four-leaf-clover', meaning: '坚持的人，常遇见好运' },
  { name: '荷花', picture: 'lotus', meaning: '心静的时候，花就开了' },
  { name: '玫瑰', picture: 'rose', meaning: '好好照顾自己，也是浪漫' },
]
