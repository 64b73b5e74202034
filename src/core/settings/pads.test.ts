/*
 * Holds a pad's patch to the bare changes, the choice of sheet to pads that are switched on and
 * have a picture, and typed lengths to half millimetres within their limits.
 */
import { padPaperToShow, padPatch, readMm } from './pads'

const FIRST = { safe: { top: 14, right: 12, bottom: 14, left: 12 } }
const now = '2026-01-01T00:00:00.000Z'

it('changes one pad and keeps all else of it', () => {
  const patched = (stationery: object, changes: object) =>
    padPatch({ stationery }, 'a4', changes, { first: FIRST, now }).stationery.a4
  const changes = { imageAssetId: 'scan', enabled: true }
  expect(patched({}, { tableRules: false })).toEqual({
    ...FIRST,
    tableRules: false,
    enabled: false,
    updatedAt: now,
  })
  // This pad exists already, so `first` is left out: a `safe` in the patch would fail here.
  expect(patched({ a4: FIRST }, changes)).toEqual({ ...changes, updatedAt: now })
  // Without its picture it can't be in use.
  expect(patched({ a4: FIRST }, { imageAssetId: '', enabled: true })).toMatchObject({ enabled: false })
})

it('shows the pad that is in use, or that of the paper of the business', () => {
  const ready = { enabled: true, imageAssetId: 'scan' }
  expect(padPaperToShow({ paper: 'a4', stationery: { a5: ready } })).toBe('a5')
  expect(padPaperToShow({ paper: 'a5', stationery: { a4: { ...ready, enabled: false } } })).toBe('a5')
  expect(padPaperToShow({ paper: '80mm' })).toBe('a4')
})

// 7.3 doubles to 14.6, rounds to 15 and halves to 7.5. 200 is cut to the most, but -3 is refused
// rather than raised to 0.
it.each([
  ['١٢,٥', 12.5],
  ['12٫5', undefined],
  ['12,5', 12.5],
  ['7.3', 7.5],
  ['', 0],
  ['200', 150],
  ['-3', undefined],
  ['x', undefined],
])('reads the length "%s"', (text, mm) => {
  expect(readMm(text, { least: 0, most: 150 })).toBe(mm)
})

it('reads a correction to either side', () => {
  expect(['−2.5', '-45'].map((text) => readMm(text, { least: -30, most: 30 }))).toEqual([-2.5, -30])
})
