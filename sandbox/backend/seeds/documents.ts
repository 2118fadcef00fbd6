/*
 * Draws the papers of a case as pictures, puts them into the object store and returns their keys
 * and names in the form a case row keeps. The sheets are plain data; their days count from today.
 */
import { settings } from '../../../src/settings.ts'
import { addDays, serverDay } from '../dates.ts'
import type { Db } from '../db.ts'
import { storePicture } from '../objectStore.ts'

interface Sheet {
  key: string
  /** from today: a photo's key tells when it was stored */
  days: number
  name: string
  title: string
  lines: string[]
}

const sheets: Sheet[] = [
  {
    key: 'blood-test',
    days: -13,
    name: '血脂四项化验单',
    title: '检验报告单',
    lines: [
      '总胆固醇　　　　5.9 mmol/L　↑',
      '甘油三酯　　　　1.6 mmol/L',
      '高密度脂蛋白　　1.2 mmol/L',
      '低密度脂蛋白　　3.7 mmol/L　↑',
    ],
  },
  {
    key: 'visit',
    days: -14,
    name: '门诊病历',
    title: '门诊病历',
    lines: ['主诉：头晕两周', '血压：152 / 92 mmHg', '处理：调整用药，每日早晚测量血压', '复诊：三周后'],
  },
]

/**
 * Lines stand 90 apart from 340 on, and the closing rule moves down with them: four lines end at
 * 610, the rule is at 700.
 */
const draw = ({
  title,
  lines,
}: Sheet) => `<svg xmlns="http://www.w3.org/2000/svg" width="900" height="1200" font-family="sans-serif">
  <rect width="900" height="1200" fill="#fbfaf6"/>
  <text x="450" y="120" font-size="44" text-anchor="middle" fill="#333">市第一医院</text>
  <text x="450" y="190" font-size="36" text-anchor="middle" fill="#333">${title}</text>
  <path d="M80 240H820M80 ${340 + lines.length * 90}H820" stroke="#999" stroke-width="2"/>
  ${lines.map((line, index) => `<text x="100" y="${340 + index * 90}" font-size="32" fill="#444">${line}</text>`).join('\n  ')}
</svg>`

/** Photos of papers, as a case keeps them. */
export function addDocuments(db: Db): { casePhoto: string; casePhotoName: string } {
  const keys = sheets.map((sheet) => {
    // The time of day is fixed, so seeding again on the same day gives the same key.
    const key = `documents/${sheet.key}-${Date.parse(`${addDays(serverDay(), sheet.days)}T11:00:00+08:00`)}.png`
    storePicture(db, settings.userBucket, key, draw(sheet))
    return key
  })
  // Both lists keep the order of `sheets`: the nth name belongs to the nth key. Neither may
  // contain a semicolon.
  return { casePhoto: keys.join(';'), casePhotoName: sheets.map(({ name }) => name).join(';') }
}
