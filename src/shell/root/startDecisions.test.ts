/*
 * Checks the start's pure decisions on plain values, with no shell, router or storage set up.
 */
import { expect, test } from 'vitest'
import { isStandAlone, offersUpdate, updateVersionOf } from './startDecisions.ts'

// A listed address counts wherever the hash contains it, so longer paths and queries match too.
test.each([
  ['', false],
  ['#/', false],
  ['#/remindMeds?time=1', false],
  ['#/userAgreement', false],
  ['#/water', true],
  ['#/privacyPolicyOpen', true],
  ['#/guide?preview=1', true],
])('opened at "%s": stands alone %s', (hash, alone) => {
  expect(isStandAlone(hash)).toBe(alone)
})

// Parts compare as numbers: 1.10.0 is above 1.9.0. An empty installed version counts as older,
// which on Android also puts it below 1.2.4: "no".
test.each([
  ['HOM', '1.9.0', '1.10.0', 'yes'],
  ['HOM', '1.10.0', '1.9.0', 'no'],
  ['HOM', '', '1.10.0', 'yes'],
  ['Android', '1.2.3', '9.9.9', 'no'],
  ['Android', '1.2.4', '1.2.10', 'yes'],
  ['Android', '1.10.0', '1.10.0', 'no'],
  ['Android', '', '9.9.9', 'no'],
] as const)('%s with %s installed and %s published: %s', (shell, installed, published, update) => {
  expect(updateVersionOf(shell, installed, published)).toBe(update)
})

// An empty decision is neither "no" nor "yes", so it is offered.
test.each([
  ['no', 'false', false],
  ['yes', 'false', true],
  ['yes', 'true', false],
  ['', 'true', true],
])('update "%s", app "%s": offered %s', (updateVersion, isApp, offered) => {
  expect(offersUpdate(updateVersion, isApp)).toBe(offered)
})
