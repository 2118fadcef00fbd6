/** The sample case. It tells how an illness went by, and gives neither doses nor advice. */
export const medicines = ['磷酸奥司他韦颗粒', '布洛芬混悬液', '小儿豉翘清热颗粒', '氨溴特罗口服溶液', '口服补液盐散']

/** The newest first. */
export const records = [
  {
    day: 4,
    date: '2025-01-09',
    time: '20:10',
    note: '<p>一整天没有发烧，晚饭吃了一碗面，<strong>精神恢复了</strong>。</p>',
  },
  { day: 3, date: '2025-01-08', time: '21:00', note: '<p>体温 37.4℃，还有点咳嗽，能自己玩一会儿了。</p>' },
  { day: 2, date: '2025-01-07', time: '08:30', note: '<p>夜里醒了两次，早上 38.1℃，喝了半碗粥。</p>' },
  { day: 1, date: '2025-01-06', time: '16:40', note: '<p>去了儿科门诊，<strong>甲流阳性</strong>，医生开了药。</p>' },
  { day: 1, date: '2025-01-06', time: '13:20', note: '<p>午睡后说冷，量体温 39.2℃，没有胃口。</p>' },
]
