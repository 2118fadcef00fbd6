import type { Browser, Page } from 'playwright-core'
import type { CaseDetail, CaseRecord } from '../../src/contract/case.ts'
import type { Flag } from '../../src/contract/qualitative.ts'
import type { Remind } from '../../src/contract/remind.ts'
import { addDays, dayOfDate } from '../../src/domain/days.ts'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { serve } from './serve.ts'

const today = dayOfDate(new Date())
const days = (count: number) => Array.from({ length: count }, (_, back) => addDays(today, back - count))
const medicines = ['氨氯地平片', '二甲双胍片', '阿托伐他汀钙片', '阿司匹林肠溶片', '美托洛尔缓释片']
const takeTimes = ['08:00', '12:00', '18:00']

/** Three years of a case: how soon its timeline stands after the last answer, and how soon a long run opens. */
export async function caseTimeline(browser: Browser): Promise<Result[]> {
  const app = await serve()
  const shown: number[] = []
  const opened: number[] = []
  for (let round = 0; round < 3; round++) {
    const page = await slowPhone(browser)
    await page.addInitScript(() => Object.assign(localStorage, { token: 'measured', isGuide: 'true' }))
    await answer(page)
    // The screen's own scripts are there: what counts is the work with the answers.
    await page.goto(`${app.url}#/caseCourse?id=1`)
    await page.locator('.timeline-list .entry').first().waitFor({ timeout: 60_000 })
    await page.reload()
    shown.push(await page.evaluate(untilItStands))
    opened.push(await page.evaluate(untilRunOpens))
    await page.context().close()
  }
  await app.close()
  return [
    {
      what: 'the timeline of a case with 7,600 events, from the last answer',
      value: Math.min(...shown),
      limit: 300,
      unit: 'ms',
    },
    { what: 'a folded run on it opens', value: Math.min(...opened), limit: 200, unit: 'ms' },
  ]
}

async function answer(page: Page): Promise<void> {
  const answers: Record<string, unknown> = {
    'case/caseDetail': detail(),
    'case/record/list': { data: records().slice(-50), pages: 6, total: 300 },
    'consultation/getShareConsultationList': [],
    'remind/getRemindClockList': reminds(),
  }
  for (const [path, data] of Object.entries(answers)) {
    const body = JSON.stringify({ code: 200, msg: '', data })
    await page.route(`**/api/${path}?*`, (route) => route.fulfill({ contentType: 'application/json', body }))
  }
}

const records = (): CaseRecord[] =>
  days(1095).flatMap((day, place) => {
    if ((place % 11) % 4) return []
    const recordTime = `${day} 20:15:00`
    return [
      {
        id: place + 1,
        caseId: 1,
        caseContent: `<p>第${place}天，头晕比上周少，血压慢慢降下来了。</p>`,
        recordPhoto: '',
        recordTime,
        createTime: recordTime,
        createBy: 1,
        noteId: '',
      },
    ]
  })

function detail(): CaseDetail {
  const fieldList = ['收缩压', '舒张压'].map((fieldName, place) => ({
    fieldName,
    unit: 'mmHg',
    fieldValList: days(1095).flatMap((day, at) =>
      ['07:30', '19:30'].map((time) => ({
        fieldVal: 130 - place * 50 + (at % 20),
        valCreateTime: `${day} ${time}:00`,
      })),
    ),
  }))
  const photos = days(200).map((day) => `case${Date.parse(`${day}T10:00:00`)}.png`)
  return {
    id: 1,
    caseName: '高血压随访',
    caseTime: `${addDays(today, -1095)} 10:00:00`,
    createTime: `${addDays(today, -1095)} 10:00:00`,
    updateTime: today,
    createBy: 1,
    caseUser: 7,
    nickName: '妈妈',
    modelId: 5,
    userList: [],
    shareCaseRecordList: [],
    isCaseUser: true,
    casePhoto: photos.join(';'),
    casePhotoName: photos.map((_, at) => `照片${at + 1}`).join(';'),
    caseRecordList: records(),
    medicineList: medicines.map(
      (medicineName, at) => ({ id: at + 1, medicineName }) as CaseDetail['medicineList'][number],
    ),
    flagList: [
      {
        id: 1,
        qualitativeId: 1,
        name: '血压',
        target: '90-139/60-89',
        qualitative: { id: 1, name: '血压', type: 'blood_pressure', fieldList },
      } as unknown as Flag,
    ],
  }
}

const reminds = (): Remind[] =>
  medicines.map((medicineName, at) => {
    const clockList = days(180).flatMap((clockDate) =>
      takeTimes.map((clockTime) => ({ clockDate, clockTime, createTime: `${clockDate} ${clockTime}:20` })),
    )
    return {
      id: at + 1,
      medicineName,
      medicineId: at + 1,
      caseId: 1,
      takeUser: 7,
      takeTime: takeTimes.join(';'),
      dose: '1',
      unit: '片',
      clockList,
    } as unknown as Remind
  })

/** Runs in the page: waits until a second has changed nothing more, and tells how long after the last answer the last change showed. */
function untilItStands(): Promise<number> {
  let [text, changedAt] = ['', 0]
  return new Promise((resolve) => {
    const look = () => {
      const now = document.querySelector('.timeline-list')?.textContent ?? ''
      if (now !== text) {
        text = now
        setTimeout(() => (changedAt = performance.now()))
      }
      if (changedAt && performance.now() - changedAt > 1000) {
        const answers = performance
          .getEntriesByType('resource')
          .filter(({ name }) => /caseDetail|record\/list|ConsultationList|getRemindClockList/.test(name))
        resolve(changedAt - Math.max(...(answers as PerformanceResourceTiming[]).map(({ responseEnd }) => responseEnd)))
      } else requestAnimationFrame(look)
    }
    requestAnimationFrame(look)
  })
}

/** Runs in the page: from a tap on a run in view to the end of the frame that shows it open. */
function untilRunOpens(): Promise<number> {
  const edge = document.querySelector('.timeline-list')!.getBoundingClientRect().top
  const run = [...document.querySelectorAll<HTMLElement>('.timeline-list .fold')].find(
    (fold) => fold.getBoundingClientRect().top > edge,
  )!
  const start = performance.now()
  run.click()
  return new Promise((resolve) =>
    requestAnimationFrame(() =>
      setTimeout(() => resolve(run.ariaExpanded === 'true' ? performance.now() - start : NaN)),
    ),
  )
}
