import type { AdviceEntry, MedicineCategory } from '../../../src/contract/medicine.ts'

/** What every household should keep: the chest score counts these. */
const mustHaves = ['退烧止疼', '镇咳祛痰', '抗过敏', '胃肠道', '急救药', '外伤处理', '医疗工具', '鼻塞鼻涕']
const others = ['心脑血管', '糖尿病', '内分泌', '抗感染', '维生素营养', '其他']

/** Ids from 1 on; those of the users' own categories begin far above. */
export const systemCategories: MedicineCategory[] = [...mustHaves, ...others].map((categoryName, index) => ({
  id: index + 1,
  categoryName,
  createBy: 'admin',
}))

export const mustHaveCategories = systemCategories.slice(0, mustHaves.length)

const advice: [category: string, remark: string, medicines: string][] = [
  ['退烧止疼', '大人用药', '布洛芬缓释胶囊/对乙酰氨基酚片'],
  ['退烧止疼', '小孩用药', '布洛芬混悬液'],
  ['镇咳祛痰', '痰多', '氨溴索口服溶液'],
  ['镇咳祛痰', '干咳', '右美沙芬片'],
  ['抗过敏', '鼻炎和荨麻疹', '氯雷他定（片/糖浆）'],
  ['胃肠道', '腹泻', '蒙脱石散/口服补液盐散'],
  ['胃肠道', '反酸', '铝碳酸镁咀嚼片'],
  ['急救药', '心绞痛', '硝酸甘油片'],
  ['外伤处理', '消毒', '碘伏消毒液'],
  ['外伤处理', '伤口感染', '莫匹罗星软膏'],
  ['医疗工具', '常备', '电子体温计'],
  ['鼻塞鼻涕', '冲洗', '生理性海水鼻喷雾'],
]

export const adviceEntries: AdviceEntry[] = advice.map(([categoryName, remark, adviseMedicine], index) => ({
  id: index + 1,
  categoryId: systemCategories.find((category) => category.categoryName === categoryName)!.id,
  categoryName,
  adviseMedicine,
  remark,
  // For some there is nothing to read.
  url: index % 5 === 4 ? '' : `https://advice.example/medicines/${index + 1}`,
}))
