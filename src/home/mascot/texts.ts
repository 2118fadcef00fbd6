/**
 * What the mascot says of its own. At most 30 characters, warm and concrete; never advice on health, a promise or a
 * reproach. The places of the encouragements are stored: new ones take the place of old ones.
 */
export const healingTexts = [
  '给自己一个大大的拥抱~',
  '今天也慢慢来，不赶时间。',
  '把肩膀放松一点，你已经很努力了。',
  '窗外有光，心里就亮一点。',
  '累了就坐一会儿，歇歇脚。',
  '昨天的你，帮今天的你省了不少心。',
  '小事一件一件做，日子就稳了。',
  '有人惦记你，你也惦记着别人，真好。',
  '今天的第一件好事，是你来了。',
  '不用样样都好，有一样好就值得高兴。',
  '深深吸一口气，再慢慢呼出来。',
  '给窗台上的花也打个招呼吧。',
  '你照顾别人的样子，很暖。',
  '想不起来的事，翻翻记录就好。',
  '想哭就哭一会儿，想笑就大声笑。',
  '今天的天空，抽空抬头看一眼。',
  '别和别人比，你有自己的步子。',
  '老朋友的电话，今天打一个吧。',
  '每一次服药，都是向健康迈出的坚定步伐。',
  '一盏灯，一张椅子，就是好时光。',
  '你的努力，值得最好的回报。',
  '慢一点，也是在往前走。',
  '听一首老歌，心就松下来了。',
  '把今天过好，明天自己会来。',
  '谢谢你，一直没有放下自己。',
  '难走的路，你已经走了好长一段。',
  '晒晒被子，也晒晒心情。',
  '今天也留一点时间给自己。',
  '路不通就转弯，心不悦就看淡。',
]

/** By the term's name, which begins the sentence. */
export const solarTermTexts: Record<string, string> = {
  立春: '万物开始生长，你的健康计划也在悄悄发芽',
  雨水: '细雨润着新芽，出门带把伞吧',
  惊蛰: '春雷叫醒了小虫，也叫醒了新的一天',
  春分: '昼夜一样长，日子也过得匀匀称称',
  清明: '风里有草香，把想念说给风听',
  谷雨: '雨落进田里，心事也慢慢落地',
  立夏: '树荫浓了，散步就挑有影子的那边',
  小满: '麦粒将满未满，这样就很好',
  芒种: '田里正忙，你这边一件一件来就好',
  夏至: '白天最长，多出来的光留给自己',
  小暑: '热风来了，竹椅和蒲扇也该出场了',
  大暑: '知了唱得正欢，找个阴凉处歇歇',
  立秋: '第一片叶子落下，日子换了颜色',
  处暑: '暑气要走了，傍晚的风舒服起来',
  白露: '草尖有了露珠，早晚添件薄衣',
  秋分: '桂花开了，开窗就能闻见',
  寒露: '天高了，云也走得慢了',
  霜降: '柿子红了，挂在枝头像小灯笼',
  立冬: '把厚被子晒一晒，夜里就暖了',
  小雪: '天凉了，屋里的灯更显得暖',
  大雪: '窗上有了雾气，画个笑脸吧',
  冬至: '过了最长的一夜，白天就一天天变长',
  小寒: '梅花打了苞，冷天里也有香味',
  大寒: '一年快走到头，你也辛苦了',
}

const festivals = {
  newYear: '今日元旦，新的一年，我们照常见面',
  eve: '今日除夕，团圆饭慢慢吃，药也照常吃',
  spring: '今日春节，给你拜年啦！出门拜年，药也带上',
  lantern: '今日元宵，看灯慢慢走，药照常吃',
  labour: '今日劳动节，人歇一歇，药不放假',
  dragonBoat: '今日端午，粽子虽好别贪多，药照常吃',
  midAutumn: '今日中秋，抬头看看月亮，药也照常吃',
  national: '今日国庆，出门走走，药盒也带上',
  doubleNinth: '今日重阳，给长辈打个电话，也给自己道声辛苦',
}

/** By day: most festivals follow the moon. */
export const festivalTexts: Record<string, string> = {
  '2026-01-01': festivals.newYear,
  '2026-02-16': festivals.eve,
  '2026-02-17': festivals.spring,
  '2026-03-03': festivals.lantern,
  '2026-05-01': festivals.labour,
  '2026-06-19': festivals.dragonBoat,
  '2026-09-25': festivals.midAutumn,
  '2026-10-01': festivals.national,
  '2026-10-18': festivals.doubleNinth,
  '2027-01-01': festivals.newYear,
  '2027-02-05': festivals.eve,
  '2027-02-06': festivals.spring,
  '2027-02-20': festivals.lantern,
  '2027-05-01': festivals.labour,
  '2027-06-09': festivals.dragonBoat,
  '2027-09-15': festivals.midAutumn,
  '2027-10-01': festivals.national,
  '2027-10-13': festivals.doubleNinth,
}

export const weekdayTexts = [
  '按时吃药的你，已经比想象中更稳了，继续保持',
  '忙归忙，药盒就放在看得见的地方吧',
  '今天也照常，一件事一件事来',
]
export const weekendTexts = [
  '周末愉快！休息归休息，吃药时间照旧',
  '周末慢悠悠，药盒也来晒晒太阳',
  '难得周末，做一件自己喜欢的小事吧',
]

/** After a dose, while others are still open. */
export const clockPraiseTexts = [
  '记下了，这一下很棒。',
  '打卡成功，给努力的你鼓个掌。',
  '好，又完成一件。',
  '收到，这一格打上勾了。',
  '这一次，稳稳当当。',
  '你做事，我放心。',
  '小药丸给你点个赞。',
  '一步一步，走得真稳。',
  '记好了，去忙别的吧。',
  '照顾好每一次，你做得真好。',
]
