/*
 * Checks what the device remembers of a case, through real local storage: its template, its view,
 * and how a route's own template goes before the remembered one.
 */
import { beforeEach, expect, test } from 'vitest'
import { caseModelFromRoute, caseOpenRoute, readCaseModel, saveCaseModel, saveCaseView } from './caseViewPrefs.ts'

beforeEach(() => localStorage.clear())

test("the template last seen on this device goes before the backend's", () => {
  saveCaseModel(7, '5')
  // 'none' turns into NaN when saved and counts as no number when read, so the fallback 2 holds.
  saveCaseModel(8, 'none')
  expect([readCaseModel(7, 2), readCaseModel('8', 2), readCaseModel(9, undefined)]).toEqual([5, 2, undefined])
})

// '0' is a number and wins; 'abc' and '' are none, so case 7 gives its saved 5. Case 8 has nothing
// saved.
test.each([
  [{ modelId: '0', caseId: '7' }, 0],
  [{ modelId: 'abc', caseId: '7' }, 5],
  [{ modelId: '', id: '7' }, 5],
  [{ id: '8' }, -1],
  [{}, -1],
])('a route with %j shows template %s', (query, model) => {
  saveCaseModel(7, 5)
  expect(caseModelFromRoute({ query }, -1)).toBe(model)
})

test.each(['{', '3', '[1]', 'null'])('preferences that hold %s begin anew', (stored) => {
  localStorage.setItem('caseSkinModel', stored)
  expect(readCaseModel(0, 1)).toBe(1)
  saveCaseModel(7, 5)
  expect(localStorage.getItem('caseSkinModel')).toBe('{"7":5}')
})

test('a case opens in the view that was chosen for it', () => {
  saveCaseView(7, 'course')
  expect(caseOpenRoute('7')).toEqual({ path: '/caseCourse', query: { id: '7' } })
  // Any view other than 'course' is saved as 'detail'.
  saveCaseView(7, 'list')
  expect([caseOpenRoute(7).path, caseOpenRoute(8).path]).toEqual(['/medicalRecordDetails', '/medicalRecordDetails'])
})
