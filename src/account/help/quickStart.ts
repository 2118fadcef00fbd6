import places from './pictures/home.json'

/** `npm run pictures` takes them from the running application, and notes where the dots belong on the first one. */
const pictures = import.meta.glob<string>('./pictures/*.webp', { import: 'default', eager: true })
const picture = (name: string) => pictures[`./pictures/${name}.webp`]!

export const homePicture = picture('home')

interface Explanation {
  title: string
  text: string
  picture: string
}

/** What each dot on the picture of the home screen explains; the fourth has one picture for each view. */
const explanations: Explanation[][] = [
  [
    {
      title: '添加用药',
      text: '日常用药、临时用药和多阶段用药都从这里添加，也可以用一句话创建。',
      picture: picture('add'),
    },
  ],
  [
    {
      title: '选择日期',
      text: '绿色是全部吃完，黄色是吃了一部分，红色是都没有吃。点日期查看那一天，点左边的图标打开日历。',
      picture: picture('week'),
    },
  ],
  [
    {
      title: '筛选',
      text: '换一种视图，改变排序，或只看某位家人的药。长辈模式也在这里开启。',
      picture: picture('views'),
    },
  ],
  [
    { title: '药品视角卡片', text: '一种药一张卡片，今天要吃的每个时间都在上面。', picture: picture('medicines') },
    { title: '时间视角卡片', text: '同一时间要吃的药放在一起，照着时间一次吃完。', picture: picture('times') },
  ],
  [
    {
      title: '服药时间',
      text: '吃完点一下时间前的方框，再点一次就撤回。点已打卡的时间，可以改成实际服药的时间。',
      picture: picture('doses'),
    },
  ],
  [{ title: '更多操作', text: '编辑、暂停或结束用药，查看余量和详情，或把提醒分享给家人。', picture: picture('menu') }],
]

export const dots = explanations.map((tabs, at) => ({ number: at + 1, place: places[at]!, tabs }))
export type Dot = (typeof dots)[number]
