/*
 * Checks which kind and text colour a template's type and place resolve to.
 */
import { expect, it } from 'vitest'
import { indicatorKind } from './indicatorCatalogue.ts'

// Place 5 wraps to index 1 of four colours; an inherited name like "toString" is no catalogue key.
it.each([
  ['glucose', 3, 'glucose', '#ff959c'],
  ['custom', 5, 'custom', '#91bdf7'],
  [undefined, undefined, 'custom', '#db6a6f'],
  ['toString', 2, 'custom', '#263f79'],
])('a template of kind %s at place %s shows as %s in %s', (type, slot, kind, fontColor) =>
  expect(indicatorKind(type, slot)).toMatchObject({ type: kind, fontColor }),
)
