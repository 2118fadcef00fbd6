export interface KnownPlant {
  name: string
  /** Latin name */
  ename: string
  /** its picture in the set */
  picture: string
  /** of the bud, light and deep */
  colours: [string, string]
  /** left edge, top and width of the picture in its pot, and where its stem stands: 0 left, 1 right */
  place: [x: number, y: number, width: number, stem?: number]
  /** "flower": only a blossom, for a stem of ours; "whole": grows as it is, without a bud */
  kind?: 'flower' | 'whole'
  meaning: string
  tags: string[]
  rare: '普通' | '稀有' | '珍稀'
  story: string
}

/** In the order in which a new gardener meets them. */
export const knownPlants: KnownPlant[] = [
  {
    name: '向日葵',
    ename: 'Helianthus annuus',
    picture: 'sunflower',
    colours: ['#ffc93c', '#f29a1f'],
    place: [14, 9, 36],
    meaning: '朝着光，慢慢长高',
    tags: ['菊科', '夏季'],
    rare: '普通',
    story: '年轻的向日葵白天随着太阳转头，夜里再转回东方。等花开了，它就一直望着日出的方向。',
  },
  {
    name: '郁金香',
    ename: 'Tulipa gesneriana',
    picture: 'tulip',
    colours: ['#e56bc4', '#b33a9c'],
    place: [15, 11, 34],
    meaning: '把温柔留给每一天',
    tags: ['百合科', '春季'],
    rare: '普通',
    story: '郁金香要先在冷土里睡过一个冬天，才肯在春天开花。它的球茎把一整年的力气都存了起来。',
  },
  {
    name: '木槿',
    ename: 'Hibiscus syriacus',
    picture: 'hibiscus',
    colours: ['#ff6fd0', '#e4258f'],
    place: [19, 10, 26],
    kind: 'flower',
    meaning: '朝开暮落，日日有新',
    tags: ['锦葵科', '夏季'],
    rare: '普通',
    story: '一朵木槿只开一天，一树木槿却能从夏天开到秋天。古人叫它“舜”，说的就是这一日的花期。',
  },
  {
    name: '仙人掌',
    ename: 'Opuntia dillenii',
    picture: 'cactus',
    colours: ['#7bd069', '#3f9f55'],
    place: [16.5, 14, 31],
    kind: 'whole',
    meaning: '不声不响，自有力量',
    tags: ['仙人掌科', '四季'],
    rare: '普通',
    story: '仙人掌把叶子收成了刺，把水存在茎里。下一场雨来得再晚，它也等得起。',
  },
  {
    name: '樱花',
    ename: 'Prunus serrulata',
    picture: 'cherry-blossom',
    colours: ['#ff9aa5', '#f0627a'],
    place: [19.5, 11, 25],
    kind: 'flower',
    meaning: '等过冬天，就是花期',
    tags: ['蔷薇科', '春季'],
    rare: '稀有',
    story: '樱花的花芽在头一年夏天就长好了，经过一冬的寒冷才会醒来。天一暖，满树同时开放。',
  },
  {
    name: '四叶草',
    ename: 'Trifolium repens',
    picture: 'four-leaf-clover',
    colours: ['#5fe0a0', '#1f9b6b'],
    place: [12.5, 13, 32, 0.61],
    kind: 'whole',
    meaning: '坚持的人，常遇见好运',
    tags: ['豆科', '四季'],
    rare: '稀有',
    story: '白车轴草通常只有三片小叶，几千株里才有一株长出第四片。肯弯下腰慢慢找的人，才遇得见它。',
  },
  {
    name: '荷花',
    ename: 'Nelumbo nucifera',
    picture: 'lotus',
    colours: ['#ff7cc2', '#e2378f'],
    place: [16.5, 14, 31],
    kind: 'whole',
    meaning: '心静的时候，花就开了',
    tags: ['莲科', '夏季'],
    rare: '稀有',
    story: '荷叶上有极细的绒毛，水珠站不住，滚落时把灰尘也带走了。千年前的莲子，至今还能发芽。',
  },
  {
    name: '玫瑰',
    ename: 'Rosa rugosa',
    picture: 'rose',
    colours: ['#ff6b5e', '#c92f36'],
    place: [14.5, 10, 35],
    meaning: '好好照顾自己，也是浪漫',
    tags: ['蔷薇科', '夏季'],
    rare: '珍稀',
    story: '野生的玫瑰长在海边的沙地里，耐得住风和盐。花瓣晒干以后，香气还能留上很久。',
  },
]
