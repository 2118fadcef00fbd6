/**
 * Holds pairs of ingredients that affect each other, which interactionOf in lookUp.ts searches by
 * looking for each ingredient inside a medicine's name. One entry serves both directions, so a
 * pair is written once, in either order. The level and the doubt go on into the list of
 * interactionsOf.
 */
export interface KnownInteraction {
  /** active ingredients, as they occur in the medicines' names */
  between: [string, string]
  level: '严重' | '中度' | '轻度'
  /** missing: the level is well founded */
  isDoubtful?: true
  /**
   * interactionsOf leaves this out; it is there for callers that take the whole entry from
   * interactionOf.
   */
  reason: string
}

/**
 * The search stops at the first match, so entries run from 严重 to 轻度: where two names fit several
 * pairs, the gravest wins. 布洛芬 paired with itself matches two different products, such as the
 * capsules and the suspension, while equal names are turned away before the search.
 */
export const knownInteractions: KnownInteraction[] = [
  {
    between: ['阿司匹林', '华法林'],
    level: '严重',
    reason: '两药都会减弱止血能力，合用时消化道和颅内出血的风险明显增加。',
  },
  { between: ['布洛芬', '华法林'], level: '严重', reason: '布洛芬损伤胃黏膜并影响血小板，合用时出血风险明显增加。' },
  {
    between: ['氯吡格雷', '华法林'],
    level: '严重',
    reason: '抗血小板药与抗凝药合用，出血风险明显增加，须由医生监测。',
  },
  {
    between: ['布洛芬', '布洛芬'],
    level: '严重',
    reason: '两种药含同一成分，合用等于重复用药，容易过量并损伤肝肾和胃黏膜。',
  },
  {
    between: ['对乙酰氨基酚', '对乙酰氨基酚'],
    level: '严重',
    reason: '两种药含同一成分，合用等于重复用药，过量会严重损伤肝脏。',
  },
  {
    between: ['阿司匹林', '布洛芬'],
    level: '中度',
    reason: '布洛芬会减弱阿司匹林对心脏的保护作用，并增加胃出血的风险。',
  },
  {
    between: ['阿司匹林', '氯吡格雷'],
    level: '中度',
    reason: '两药合用抗血小板作用叠加，只应在医生安排的疗程内同时服用。',
  },
  {
    between: ['氯吡格雷', '奥美拉唑'],
    level: '中度',
    reason: '奥美拉唑抑制氯吡格雷在肝脏的活化，使其抗血栓作用减弱。',
  },
  { between: ['缬沙坦', '布洛芬'], level: '中度', reason: '布洛芬使水钠潴留，会减弱降压效果，并可能加重肾脏负担。' },
  { between: ['美托洛尔', '格列美脲'], level: '中度', reason: '美托洛尔会掩盖心慌等低血糖信号，合用时应勤测血糖。' },
  { between: ['左甲状腺素', '碳酸钙'], level: '中度', reason: '钙会与左甲状腺素结合而妨碍吸收，两药应间隔至少4小时。' },
  {
    between: ['华法林', '阿莫西林'],
    level: '中度',
    reason: '抗生素影响肠道菌群合成维生素K，可能增强华法林的抗凝作用。',
  },
  {
    between: ['华法林', '对乙酰氨基酚'],
    level: '中度',
    reason: '连续数天服用对乙酰氨基酚会增强抗凝作用，应加测凝血指标。',
  },
  { between: ['氯雷他定', '西替利嗪'], level: '中度', reason: '两药作用相同，合用不会更有效，只会加重困倦。' },
  {
    between: ['硝酸甘油', '氨氯地平'],
    level: '中度',
    reason: '两药都扩张血管，合用时可能头晕或血压过低，服药后请缓慢起身。',
  },
  {
    between: ['氨氯地平', '阿托伐他汀'],
    level: '轻度',
    reason: '氨氯地平会轻微提高他汀的血药浓度，如有肌肉酸痛请告知医生。',
  },
  { between: ['二甲双胍', '格列美脲'], level: '轻度', reason: '两药常联合使用，降糖作用叠加，请留意低血糖。' },
  {
    between: ['左甲状腺素', '奥美拉唑'],
    level: '轻度',
    reason: '胃酸减少会略微影响左甲状腺素的吸收，必要时复查甲状腺功能。',
  },
  {
    between: ['蒙脱石', '阿莫西林'],
    level: '轻度',
    isDoubtful: true,
    reason: '蒙脱石可能吸附同时服用的药物，建议间隔1小时。',
  },
]
