/*
 * Runs replies of the backend through `checkedData` and looks at what comes out. Two tables drive
 * it: the first feeds sparse but valid answers and expects each to come back whole and without a
 * console error, the second feeds odd spellings and expects one settled form. Both go through
 * `received`, which copies the data first, so fixtures can be shared between rows. The console spy
 * is shared as well and is cleared before each case.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { checkedData } from './replies.ts'

/**
 * The backend behind the application is not the sandbox: it sends what each screen reads, and nothing beside it. What is
 * not here (ids that nobody sends back, whole lists) may be missing from its answers.
 */

const error = vi.spyOn(console, 'error')
// Calls counted in one case would otherwise fail the later ones. `void` matters: `mockReset`
// returns the spy, and Vitest runs a function that `beforeEach` returns as cleanup.
beforeEach(() => void error.mockReset())

/**
 * Wider than the keys of `Endpoints`, so the compiler does not catch a misspelt path. An endpoint
 * without a check returns its data untouched, so a row says something only when `replies` has an
 * entry for it.
 */
type Path = `${'GET' | 'POST'} ${string}`
function received(endpoint: Path, data: unknown): unknown {
  const [method, path] = endpoint.split(' ') as ['GET' | 'POST', string]
  // The checks may write into what they are given: `idFrom` sets `id` on the record itself.
  // Without the copy a row would change its own expectation and the fixtures that later rows use.
  return checkedData(method, path, structuredClone(data))
}

const time = '2025-03-05 08:12:00'

/**
 * Has neither `id` nor `remindId`, which a clock-in may lack. The dose was due at 08:00 and taken
 * at 08:12, so `clockTime` and `createTime` differ on purpose.
 */
const clock = { clockDate: '2025-03-05', clockTime: '08:00', createTime: time }
/**
 * `takeUser` and the feedback's `effectStatus` have no check of their own, yet must survive: a
 * record keeps fields that its check does not name. The pause has no `endTime`, which means still
 * paused.
 */
const remind = {
  id: 7,
  medicineName: '二甲双胍',
  takeTime: '08:00;20:00',
  dose: '1;2',
  takeUser: 5,
  createTime: time,
  clockList: [clock],
  remindTakeTimeList: [{ takeTime: '08:00', createTime: time }],
  remindPauseRecordList: [{ createTime: time }],
  remindFeedbackList: [{ effectStatus: 1, takePeriodEnd: time }],
}
/**
 * Known by `userId` alone, without an `id`.
 */
const member = { userId: 11, userRuler: 1, userNickName: '妈妈' }
/**
 * The template inside has no `id`; `qualitativeId` beside it names it. Its field and the value in
 * it come without one too.
 */
const flag = {
  id: 3,
  qualitativeId: 1,
  qualitative: {
    name: '血压',
    fieldList: [{ fieldName: '收缩压', unit: 'mmHg', fieldValList: [{ fieldVal: '120', createTime: time }] }],
  },
}
/**
 * Not a number, so it shows that account ids pass as text where a reminder's "7" becomes 7.
 */
const account = 'a7c3e9f1b2d44c0e8f6a5b3c2d1e0f9a'

// Each row is input and expectation in one. Among them are stages with `remindId`, with `id` and
// with neither, and drink times such as "08:12:40", whose seconds must stay although those of a
// reminder's dose are cut.
it.each<[Path, unknown]>([
  ['GET /remind/getRemindClockList', [remind, { id: 8, takeTime: '08:00' }]],
  ['GET /remind/getCourseRemindClockList', [{ medicineName: '疗程', childRemindList: [{ remindId: 7 }, { id: 8 }] }]],
  [
    'GET /remind/getCourseRemindClockList',
    [{ medicineName: '疗程', childRemindList: [{ remindTime: '2025-03-01', dose: '1', unit: '片' }] }],
  ],
  [
    'POST /remindFeedback/getRemindDetails',
    { remind, remindShare: [{ id: account, shareType: 0 }], clockList: [clock] },
  ],
  [
    'GET /remind/share/user/get',
    [
      { id: 11, shareType: 1 },
      { userId: account, shareType: 2 },
    ],
  ],
  [
    'GET /remind/takeUserList',
    [
      { id: 5, isOneself: '1' },
      { id: 6, userId: account, remindAllowList: [{ allow: '0' }] },
    ],
  ],
  ['GET /case/caseList', [{ id: 2, caseName: '高血压', userList: [member] }]],
  [
    'GET /case/caseDetail',
    {
      id: 2,
      userList: [member, { userId: account, userRuler: 2 }],
      flagList: [flag],
      medicineList: [{ id: 4, medicineName: '阿司匹林' }],
      caseRecordList: [{ id: 9, caseContent: '<p>头晕</p>', createTime: time }],
      shareCaseRecordList: [{ operatorName: 11, operatorType: '{"type":1}', createTime: time }],
    },
  ],
  ['GET /qualitative/getFlagList', [flag]],
  ['GET /qualitative/getQualitativeList', [{ id: 1, name: '血压', fieldList: [{ id: 1 }], tagList: [{ id: 1 }] }]],
  ['GET /drink/getDrinkInfo', { id: 1, drinkTimeCheckList: '1;0', clockList: [{ clockTime: '08:12:40' }] }],
  ['GET /drink/getClockListByDate', [{ createTime: time, drinkTarget: 8, clockList: [{ clockTime: '08:12:40' }] }]],
  [
    'GET /medicine/getShareMedicineChestInfo',
    { userList: [{ userId: 11 }], categoryList: [{ id: 1 }], medicineList: [{ id: 4 }], medicineChestRecordList: [{}] },
  ],
  ['GET /medicine/findById', { id: 4, medicineCountList: [{ createTime: time, count: -1, medicineCount: 9 }] }],
  ['GET /medicine/searchByNameDistinct', { searchList: [{ id: 4 }], drugList: [{ drugName: '阿司匹林' }] }],
  ['GET /recycle/list', { medicineList: [{ id: 4 }], remindList: [{ id: 7, remindType: 'COURSE_PARENT' }] }],
  ['GET /consultation/getConsultationListByDate', [{ id: 1, consultationTime: time, cases: null }]],
  ['GET /ticket/user/msg/list', { data: [{ role: 'admin', content: '您好', createTime: time }] }],
  ['GET /explore/findById', { name: '甘草' }],
  ['GET /pushMessage/findMessage', [{ id: 1, message: '邀请您', pushLevel: '1' }]],
])('loses nothing of what %s answers with', (endpoint, data) => {
  // Fields that a check adds are allowed here, but a changed value fails, and so does a dropped
  // record, since arrays must agree in length.
  expect(received(endpoint, data)).toMatchObject(data as object)
  expect(error).not.toHaveBeenCalled()
})

/**
 * Serves for input and expectation alike, so a row also asserts that the rest of `remind` comes
 * through unchanged.
 */
const withClocks = (...clockList: unknown[]) => [{ ...remind, clockList }]

// Here input and expectation differ. "08:00;20:00" with dose "1;2" becomes two clock-ins with "1"
// and "2"; a single dose 2 is given to both times, as the text "2" because it went through a
// split, while an unsplit 3 stays a number. The 19-digit id exceeds what a number holds exactly
// and stays text. In the rows on details, null means no clock-ins and a missing list means
// unknown, but a list found in either place wins over null in the other.
it.each<[what: string, endpoint: Path, data: unknown, expected: unknown]>([
  [
    'a clock-in that names several times, or seconds',
    'GET /remind/getRemindClockList',
    withClocks({ ...clock, clockTime: '08:00;20:00', dose: '1;2' }, { ...clock, clockTime: '12:00:30', dose: 3 }),
    withClocks({ clockTime: '08:00', dose: '1' }, { clockTime: '20:00', dose: '2' }, { clockTime: '12:00', dose: 3 }),
  ],
  [
    'a day that comes with a time, and take times that end in a semicolon',
    'GET /remind/getRemindClockList',
    [{ ...remind, takeTime: '08:00;20:00;', clockList: [{ ...clock, clockDate: '2025-03-05 00:00:00' }] }],
    [{ takeTime: '08:00;20:00', clockList: [{ clockDate: '2025-03-05' }] }],
  ],
  [
    'one amount for all of its times',
    'GET /remind/getRemindClockList',
    withClocks({ ...clock, clockTime: '08:00；20:00', dose: 2 }),
    withClocks({ dose: '2' }, { dose: '2' }),
  ],
  [
    'a list one level deeper',
    'GET /remind/getCourseRemindClockList',
    { code: '200', data: [{ id: '7' }] },
    [{ id: 7 }],
  ],
  [
    'a stage that is known by its reminder',
    'GET /remind/getCourseRemindDetail',
    { id: 1, childRemindList: [{ remindId: '7' }] },
    { childRemindList: [{ id: 7 }] },
  ],
  [
    'rights and kinds as digits, and an account under its other name',
    'GET /remind/share/user/get',
    [{ userId: account, shareType: '0', isEdit: '0', isPush: 1 }],
    [{ id: account, shareType: 0, isEdit: false, isPush: true }],
  ],
  [
    'an id that a number would round',
    'GET /remind/getRemindClockList',
    [{ id: '1892347561029384756' }],
    [{ id: '1892347561029384756' }],
  ],
  [
    'amounts in digits, and none where none was given',
    'GET /medicine/findByCategory',
    [
      { id: 4, medicineCount: '10.5', medicineThreshold: '9', remindCount: '1' },
      { id: 5, medicineCount: null },
    ],
    [{ medicineCount: 10.5, medicineThreshold: 9, remindCount: 1 }, { medicineCount: null }],
  ],
  [
    'a reminder in place of its details',
    'POST /remindFeedback/getRemindDetails',
    remind,
    { remind: { id: 7 }, clockList: [{ clockTime: '08:00' }], remindShare: [] },
  ],
  [
    'no clock-ins as none, and missing ones as unknown',
    'GET /remind/getRemindClockList',
    [
      { id: 7, clockList: null },
      { id: 8, clockList: undefined },
    ],
    [{ clockList: [] }, { clockList: undefined }],
  ],
  ...(
    [
      ['none', { remind: { id: 7 }, clockList: null }, []],
      ['none, in the reminder', { remind: { id: 7, clockList: null } }, []],
      ['unknown', { remind: { id: 7 } }, undefined],
      ['in the reminder', { remind: { id: 7, clockList: [clock] }, clockList: null }, [{ clockTime: '08:00' }]],
      ['beside it', { remind: { id: 7, clockList: null }, clockList: [clock] }, [{ clockTime: '08:00' }]],
    ] as const
  ).map(([where, data, clockList]): [string, Path, unknown, unknown] => [
    `the clock-ins of details: ${where}`,
    'POST /remindFeedback/getRemindDetails',
    data,
    { clockList },
  ]),
])('reads %s', (_, endpoint, data, expected) => expect(received(endpoint, data)).toMatchObject(expected as object))
