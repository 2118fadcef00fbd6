/** A medicine that the look-ups know. Names are generic; makers and bar codes are invented. */
export interface KnownMedicine {
  /**
   * findByName strips white space from the query but not from this name, so a name with a space in
   * it could never match exactly. The name must also contain the ingredient just as
   * interactions.ts spells it, because interactionOf searches for that text: 盐酸西替利嗪片 works since
   * 西替利嗪 stands inside it, and the words around it do no harm. It is also the heading in
   * effectText and the name that toRecognition returns, so it is passed on as written here.
   */
  name: string
  /** EAN-13 */
  code: string
  /**
   * Like code and pack, this stays in the catalogue: toRecognition does not pass it on, so
   * changing it leaves the recognised result as it was.
   */
  maker: string
  /** strength and size of the pack */
  pack: string
  /** quantity in the pack, in `unit` */
  count: number
  /**
   * Both count and the doses are amounts in this unit, so they must be changed together. For
   * 布洛芬混悬液 the unit is 毫升(ml): count 100 and dose '10' make ten adult doses, and childDose '5'
   * makes twenty for a child. The strength in pack plays no part in this. Doses are strings, and
   * toRecognition answers '' for a missing one, whereas count stays a number; half a tablet is
   * written '0.5'.
   */
  unit: string
  /** what an adult usually takes at each time; missing where the pack is no medicine to take */
  dose?: string
  /** for children from 6 to 12 years; missing: only as a doctor says */
  childDose?: string
  /** missing: when needed */
  takeTime?: string
  /** shelf life */
  months: number
  /**
   * One of the category names in categories.ts, copied unchanged into the recognised result. It is
   * a plain string, so the compiler does not notice a misspelling, nor is it looked up there while
   * this list is built. Renaming a category means changing it in both files. Unlike adviceEntries,
   * which stores an id beside the name, an entry here carries the name alone.
   */
  category: string
  /**
   * Written without a full stop, and so that it can follow another clause: for an age under 12
   * toRecognition puts 儿童请遵医嘱； in front. At age 7 二甲双胍片 therefore gives 儿童请遵医嘱；随餐服用，可减轻胃部不适, while
   * an adult, or a call without an age, gets the second half alone.
   */
  remark: string
  /**
   * effectText puts the numbers in front, from 1 on in this order, so the texts carry none
   * themselves. Each text must stay on one line, because the lines are joined by line breaks and a
   * break inside would look like a further, unnumbered line. An empty list would leave the heading
   * directly above the closing line. The test for 二甲双胍 expects at least two entries.
   */
  effects: string[]
}

/**
 * The order counts where a name is incomplete. findByName first seeks an equal name, then takes
 * the first entry that contains the query or is contained in it: 布洛芬 gives 布洛芬缓释胶囊, because it
 * stands before 布洛芬混悬液, while the latter typed in full is found by the first pass. A longer text
 * such as 氯雷他定片10毫克 finds 氯雷他定片 in the second. Times are separated by a semicolon, as
 * toRecognition counts the parts: 08:00;18:00 gives a takeCount of 2. 硝酸甘油片 has no times and gets
 * 1 with an empty takeTime.
 */
export const knownMedicines: KnownMedicine[] = [
  {
    name: '阿司匹林肠溶片', code: '6999000100206', maker: '青禾制药', pack: '100毫克×30片', count: 30, unit: '片', months: 36,
    dose: '1', takeTime: '08:00', category: '心脑血管',
    remark: '餐前用水整片送服，不可嚼碎',
    effects: [
      '抑制血小板聚集：减少血栓形成，用于预防心肌梗死和脑卒中',
      '肠溶包衣：药片到肠道才溶解，减轻对胃的刺激',
    ],
  },
  {
    name: '二甲双胍片', code: '6999000100275', maker: '远山药业', pack: '500毫克×48片', count: 48, unit: '片', months: 36,
    dose: '1', takeTime: '08:00;18:00', category: '糖尿病',
    remark: '随餐服用，可减轻胃部不适',
    effects: [
      '减少肝脏生成葡萄糖：降低空腹血糖',
      '提高身体对胰岛素的敏感性：让肌肉更好地利用血糖',
    ],
  },
  {
    name: '氨氯地平片', code: '6901234567892', maker: '远山药业', pack: '5毫克×28片', count: 28, unit: '片', months: 36,
    dose: '1', takeTime: '08:00', category: '心脑血管',
    remark: '每天同一时间服用，漏服超过12小时不补',
    effects: [
      '阻止钙离子进入血管平滑肌：使血管舒张，血压下降',
      '作用持续约24小时：每天一次即可平稳降压',
    ],
  },
  {
    name: '缬沙坦胶囊', code: '6999000100411', maker: '和风医药', pack: '80毫克×28粒', count: 28, unit: '粒', months: 36,
    dose: '1', takeTime: '08:00', category: '心脑血管',
    remark: '孕妇禁用，定期检查血钾',
    effects: [
      '阻断血管紧张素受体：减弱血管收缩，降低血压',
      '减少醛固酮分泌：减轻水钠潴留，保护肾脏',
    ],
  },
  {
    name: '美托洛尔缓释片', code: '6999000100480', maker: '青禾制药', pack: '47.5毫克×28片', count: 28, unit: '片', months: 36,
    dose: '1', takeTime: '08:00', category: '心脑血管',
    remark: '不可突然停药，不可嚼碎',
    effects: [
      '减慢心率：降低心脏的耗氧量',
      '减弱心肌收缩力：用于高血压、心绞痛和心律失常',
    ],
  },
  {
    name: '阿托伐他汀钙片', code: '6999000100558', maker: '和风医药', pack: '20毫克×28片', count: 28, unit: '片', months: 24,
    dose: '1', takeTime: '21:00', category: '心脑血管',
    remark: '出现不明原因的肌肉酸痛请就医',
    effects: [
      '抑制肝脏合成胆固醇：降低血液中的低密度脂蛋白',
      '稳定血管斑块：减少心脑血管事件',
    ],
  },
  {
    name: '氯吡格雷片', code: '6999000100626', maker: '远山药业', pack: '75毫克×28片', count: 28, unit: '片', months: 36,
    dose: '1', takeTime: '08:00', category: '心脑血管',
    remark: '手术或拔牙前请告知医生',
    effects: [
      '抑制血小板聚集：预防动脉血栓',
      '起效后作用持续数天：停药需遵医嘱',
    ],
  },
  {
    name: '华法林钠片', code: '6999000100695', maker: '青禾制药', pack: '2.5毫克×60片', count: 60, unit: '片', months: 36,
    dose: '1', takeTime: '20:00', category: '心脑血管',
    remark: '定期检查凝血指标，饮食中的绿叶菜保持稳定',
    effects: [
      '抑制维生素K参与的凝血因子合成：防止血栓形成',
      '作用缓慢而持久：剂量需按化验结果调整',
    ],
  },
  {
    name: '格列美脲片', code: '6999000100763', maker: '远山药业', pack: '2毫克×30片', count: 30, unit: '片', months: 36,
    dose: '1', takeTime: '07:30', category: '糖尿病',
    remark: '早餐前服用，随身带糖果以防低血糖',
    effects: [
      '刺激胰岛分泌胰岛素：降低血糖',
      '增强外周组织对胰岛素的反应：改善血糖利用',
    ],
  },
  {
    name: '阿卡波糖片', code: '6999000100831', maker: '和风医药', pack: '50毫克×30片', count: 30, unit: '片', months: 36,
    dose: '1', takeTime: '07:00;12:00;18:00', category: '糖尿病',
    remark: '与第一口饭一起嚼服',
    effects: [
      '延缓肠道对碳水化合物的分解：降低餐后血糖',
      '不刺激胰岛素分泌：单独使用很少引起低血糖',
    ],
  },
  {
    name: '左甲状腺素钠片', code: '6999000100909', maker: '青禾制药', pack: '50微克×100片', count: 100, unit: '片', months: 24,
    dose: '1', takeTime: '06:30', category: '内分泌',
    remark: '早餐前半小时空腹服用',
    effects: [
      '补充甲状腺激素：用于甲状腺功能减退',
      '调节全身代谢：改善乏力、怕冷等症状',
    ],
  },
  {
    name: '奥美拉唑肠溶胶囊', code: '6999000100978', maker: '和风医药', pack: '20毫克×14粒', count: 14, unit: '粒', months: 24,
    dose: '1', takeTime: '07:00', category: '胃肠道',
    remark: '早餐前整粒吞服',
    effects: [
      '抑制胃壁细胞的质子泵：减少胃酸分泌',
      '提高胃内酸碱度：促进溃疡愈合，缓解反酸烧心',
    ],
  },
  {
    name: '铝碳酸镁咀嚼片', code: '6999000101043', maker: '远山药业', pack: '0.5克×20片', count: 20, unit: '片', months: 36,
    dose: '1', takeTime: '10:00;15:00;21:00', category: '胃肠道',
    remark: '餐后1至2小时嚼服',
    effects: [
      '中和胃酸：快速缓解胃痛和烧心',
      '在胃黏膜表面形成保护层：减少胆汁和胃酸的刺激',
    ],
  },
  {
    name: '蒙脱石散', code: '6999000101111', maker: '青禾制药', pack: '3克×10袋', count: 10, unit: '袋', months: 36,
    dose: '1', childDose: '0.5', takeTime: '08:00;14:00;20:00', category: '胃肠道',
    remark: '每袋用50毫升温水冲服，与其他药间隔1小时',
    effects: [
      '覆盖肠道黏膜：增强黏膜屏障',
      '吸附病菌和毒素：减轻腹泻，药物本身不被吸收',
    ],
  },
  {
    name: '口服补液盐散', code: '6999000101180', maker: '和风医药', pack: '5.125克×6袋', count: 6, unit: '袋', months: 24,
    dose: '1', childDose: '1', takeTime: '08:00;14:00;20:00', category: '胃肠道',
    remark: '每袋溶于250毫升温水，随时少量饮用',
    effects: [
      '补充水分和电解质：预防和纠正腹泻引起的脱水',
      '葡萄糖帮助钠和水的吸收：恢复体液平衡',
    ],
  },
  {
    name: '布洛芬缓释胶囊', code: '6999000101258', maker: '青禾制药', pack: '0.3克×20粒', count: 20, unit: '粒', months: 36,
    dose: '1', takeTime: '08:00;20:00', category: '退烧止疼',
    remark: '餐后整粒吞服，止疼不超过5天，退烧不超过3天',
    effects: [
      '抑制前列腺素合成：减轻疼痛和炎症',
      '作用于体温调节中枢：帮助退烧，缓释剂型可维持约12小时',
    ],
  },
  {
    name: '对乙酰氨基酚片', code: '6999000101326', maker: '远山药业', pack: '0.5克×12片', count: 12, unit: '片', months: 36,
    dose: '1', childDose: '0.5', takeTime: '08:00;14:00;20:00', category: '退烧止疼',
    remark: '两次用药至少间隔4至6小时，服药期间不可饮酒',
    effects: [
      '提高疼痛阈值：缓解头痛、牙痛和关节痛',
      '作用于体温调节中枢：通过出汗散热退烧',
    ],
  },
  {
    name: '布洛芬混悬液', code: '6999000101395', maker: '和风医药', pack: '100毫升：2克', count: 100, unit: '毫升(ml)', months: 24,
    dose: '10', childDose: '5', takeTime: '08:00;14:00;20:00', category: '退烧止疼',
    remark: '摇匀后按体重取量，24小时不超过4次',
    effects: [
      '抑制前列腺素合成：为儿童退烧止痛',
      '混悬液便于按体重量取：剂量更准确',
    ],
  },
  {
    name: '氯雷他定片', code: '6999000101463', maker: '远山药业', pack: '10毫克×12片', count: 12, unit: '片', months: 36,
    dose: '1', childDose: '0.5', takeTime: '20:00', category: '抗过敏',
    remark: '做皮肤过敏试验前48小时停用',
    effects: [
      '阻断组胺受体：缓解打喷嚏、流涕和皮肤瘙痒',
      '较少进入大脑：嗜睡较轻',
    ],
  },
  {
    name: '盐酸西替利嗪片', code: '6999000101531', maker: '青禾制药', pack: '10毫克×12片', count: 12, unit: '片', months: 36,
    dose: '1', childDose: '0.5', takeTime: '21:00', category: '抗过敏',
    remark: '可能引起困倦，服药后不要驾车',
    effects: [
      '阻断组胺受体：缓解过敏性鼻炎和荨麻疹',
      '起效较快：约1小时见效，可维持一天',
    ],
  },
  {
    name: '氨溴索口服溶液', code: '6999000101609', maker: '和风医药', pack: '100毫升：0.6克', count: 100, unit: '毫升(ml)', months: 24,
    dose: '10', childDose: '5', takeTime: '08:00;20:00', category: '镇咳祛痰',
    remark: '餐后服用，避免与强力镇咳药同用',
    effects: [
      '稀释痰液：使痰容易咳出',
      '促进气道纤毛运动：帮助清除分泌物',
    ],
  },
  {
    name: '右美沙芬片', code: '6999000101678', maker: '远山药业', pack: '15毫克×24片', count: 24, unit: '片', months: 36,
    dose: '1', takeTime: '08:00;14:00;20:00', category: '镇咳祛痰',
    remark: '用于干咳，痰多时不宜使用',
    effects: [
      '抑制延髓的咳嗽中枢：减少干咳',
      '没有镇痛作用：过量会影响神志，可能被滥用',
    ],
  },
  {
    name: '布地奈德鼻喷雾剂', code: '6999000101746', maker: '青禾制药', pack: '64微克×120喷', count: 120, unit: '喷', months: 24,
    dose: '1', takeTime: '08:00;20:00', category: '鼻塞鼻涕',
    remark: '每侧鼻孔各一喷，喷后轻吸气，用完清洁喷嘴',
    effects: [
      '减轻鼻黏膜炎症：缓解鼻塞、流涕',
      '局部起效：规律使用数天后效果更好',
    ],
  },
  {
    name: '生理性海水鼻喷雾', code: '6999000101814', maker: '和风医药', pack: '60毫升', count: 60, unit: '喷', months: 36,
    dose: '2', childDose: '1', takeTime: '08:00;20:00', category: '鼻塞鼻涕',
    remark: '可每日多次使用',
    effects: [
      '冲洗鼻腔：清除分泌物和过敏原',
      '保持鼻黏膜湿润：缓解干燥和鼻塞',
    ],
  },
  {
    name: '硝酸甘油片', code: '6999000101883', maker: '远山药业', pack: '0.5毫克×24片', count: 24, unit: '片', months: 12,
    dose: '1', category: '急救药',
    remark: '舌下含服，坐下休息；5分钟不缓解再含一片，并拨打急救电话',
    effects: [
      '释放一氧化氮扩张血管：减轻心脏负担',
      '舌下含服1至3分钟起效：用于心绞痛急性发作',
    ],
  },
  {
    name: '碘伏消毒液', code: '6999000101951', maker: '青禾制药', pack: '100毫升', count: 100, unit: '毫升(ml)', months: 24,
    category: '外伤处理',
    remark: '仅供外用，开封后3个月内用完',
    effects: [
      '释放碘杀灭细菌和真菌：用于皮肤和伤口消毒',
      '刺激性小：一般不需脱碘',
    ],
  },
  {
    name: '莫匹罗星软膏', code: '6999000102026', maker: '和风医药', pack: '2%×10克', count: 10, unit: '克(g)', months: 24,
    dose: '0.5', takeTime: '08:00;14:00;20:00', category: '外伤处理',
    remark: '薄涂患处，连续使用不超过10天',
    effects: [
      '抑制细菌合成蛋白质：用于皮肤细菌感染',
      '局部用药：很少被全身吸收',
    ],
  },
  {
    name: '阿莫西林胶囊', code: '6999000102095', maker: '青禾制药', pack: '0.5克×24粒', count: 24, unit: '粒', months: 24,
    dose: '1', takeTime: '08:00;14:00;20:00', category: '抗感染',
    remark: '青霉素过敏者禁用，请按疗程服完',
    effects: [
      '抑制细菌细胞壁合成：杀灭敏感细菌',
      '对感冒病毒无效：须由医生判断后使用',
    ],
  },
  {
    name: '维生素D滴剂', code: '6999000102163', maker: '远山药业', pack: '400单位×30粒', count: 30, unit: '粒', months: 24,
    dose: '1', childDose: '1', takeTime: '09:00', category: '维生素营养',
    remark: '随餐服用吸收更好',
    effects: [
      '促进肠道吸收钙：维持骨骼健康',
      '预防维生素D缺乏：适合日照不足的人',
    ],
  },
  {
    name: '碳酸钙片', code: '6999000102231', maker: '和风医药', pack: '0.6克×60片', count: 60, unit: '片', months: 24,
    dose: '1', takeTime: '20:00', category: '维生素营养',
    remark: '与左甲状腺素、铁剂间隔4小时',
    effects: [
      '补充钙元素：预防骨质疏松',
      '餐后胃酸较多时服用：更易吸收',
    ],
  },
  {
    name: '叶酸片', code: '6999000102309', maker: '青禾制药', pack: '0.4毫克×31片', count: 31, unit: '片', months: 24,
    dose: '1', takeTime: '09:00', category: '维生素营养',
    remark: '备孕和孕早期每天一片',
    effects: [
      '参与细胞分裂和造血：预防胎儿神经管缺陷',
      '补充饮食中的不足：每天一次即可',
    ],
  },
  {
    name: '电子体温计', code: '6999000102378', maker: '和风医药', pack: '1支', count: 1, unit: '支', months: 60,
    category: '医疗工具',
    remark: '测量后擦拭探头，电量不足时更换电池',
    effects: [
      '用热敏元件测量体温：约1分钟显示结果',
      '不含水银：摔落后没有汞污染',
    ],
  },
]
