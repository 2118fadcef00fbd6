import { settings } from '../../../src/settings.ts'
import type { Db } from '../db.ts'
import { storePicture } from '../objectStore.ts'

interface Sheet {
  key: string
  name: string
  title: string
  lines: string[]
}

const sheets: Sheet[] = [
  {
    key: 'documents/blood-test.png',
    name: '血脂四项化验单',
    title: '检验报告单',
    lines: ['总胆固醇　　　　5.9 mmol/L　↑', '甘油三酯　　　　1.6 mmol/L', '高密度脂蛋白　　1.2 mmol/L', '低密度脂蛋白　　3.7 mmol/L　↑'],
  },
  {
    key: 'documents/visit.png',
    name: '门诊病历',
    title: '门诊病历',
    lines: ['主诉：头晕两周', '血压：152 / 92 mmHg', '处理：调整用药，每日早晚测量血压', '复诊：三周后'],
  },
]

const draw = ({ title, lines }: Sheet) => `<svg xmlns="http://www.w3.org/2000/svg" width="900" height="1200" font-family="sans-serif">
  <rect width="900" height="1200" fill="#fbfaf6"/>
  <text x="450" y="120" font-size="44" text-anchor="middle" fill="#333">市第一医院</text>
  <text x="450" y="190" font-size="36" text-anchor="middle" fill="#333">${title}</text>
  <path d="M80 240H820M80 ${340 + lines.length * 90}H820" stroke="#999" stroke-width="2"/>
  ${lines.map((line, index) => `<text x="100" y="${340 + index * 90}" font-size="32" fill="#444">${line}</text>`).join('\n  ')}
</svg>`

/** Photos of papers, as a case keeps them. */
export function addDocuments(db: Db): { casePhoto: string; casePhotoName: string } {
  for (const sheet of sheets) storePicture(db, settings.userBucket, sheet.key, draw(sheet))
  return { casePhoto: sheets.map(({ key }) => key).join(';'), casePhotoName: sheets.map(({ name }) => name).join(';') }
}
