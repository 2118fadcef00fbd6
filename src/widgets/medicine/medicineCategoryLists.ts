const list = (texts: string): readonly string[] => texts.trim().split(/\s+/)

/** Fixed lists that screens offer, in the order shown. */
export const medicineCategoryLists = {
  /** the units that doses and stock are counted in; "单位" stands for none */
  unitArr: list('单位 片 克(g) 毫克(mg) 毫升(ml) 滴 瓶 袋 包 粒 喷 颗 盖 盒 涂 吸 剂 支 针 匙 贴 揿'),
  /** categories of traditional Chinese medicines */
  chinese: list(`
    解表药 清热药 安神药 止血药 消食药 泻下药 理气药 补虚药 化湿药 开窍药 温里药 收涩药 驱虫药 祛风湿药
    平肝息风药 利水渗湿药 活血化瘀药 化痰止咳平喘药 攻毒杀虫止痒药 拔毒化腐生肌药
  `),
  /** categories of prescriptions */
  recipet: list(`
    辛温解表剂 辛凉解表剂 扶正解表剂 寒下剂 温下剂 润下剂 逐水剂 补兼施剂 和解剂-和解少阳 和解剂-调和肝脾
    和解剂-调和寒热剂 清气分热剂 清营凉血剂 气血两清剂 清热解毒剂 清脏腑热剂 清虚热剂 祛暑解表剂 祛暑利湿剂
    祛暑益气剂 温中祛寒剂 回阳救逆剂 温经散寒剂 解表清里剂 解表温里剂 解表攻里剂 补气剂 补血剂 气血双补剂 补阴剂
    补阳剂 阴阳并补剂 气血阴阳并补剂 固表止汗剂 敛肺止咳剂 涩肠固脱剂 涩精止遗剂 固崩止带剂 重镇安神剂
    补养安神剂 凉开剂 温开剂 行气剂 降气剂 活血化瘀剂 止血剂 疏散外风剂 平息内风剂 轻宣外燥剂 滋润内燥剂
    化湿和胃剂 清热祛湿剂 利水渗湿剂 温化寒湿剂 祛湿化浊剂 祛风胜湿剂 燥湿化痰剂 清热化痰剂 润燥化痰剂
    温化寒痰剂 治风化痰剂 消食化滞剂 健脾消食剂 驱虫剂 涌吐剂
  `),
} as const
