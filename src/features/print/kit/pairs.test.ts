/*
 * Checks how packPairs breaks and widens rows of cells, and how many pairs pairsThatFit allows for
 * a width.
 */
import { packPairs, pairsThatFit } from './pairs'
import { ruledGeometryOf } from './ruled'
import { sheetType } from './sheetType'

const cell = (label: string, span = 1) => ({ label, value: label, span })
const spans = (rows: ReturnType<typeof packPairs>) =>
  rows.map((row) => row.map(({ label, span }) => `${label}${span}`))

describe('the pairs of a ruled form', () => {
  it('fill every row to its end, and never share a row with those of another', () => {
    const rows = [[cell('a'), cell('b')], [cell('c', 3)], [cell('d'), cell('e'), cell('f')], [cell('g')]]
    // The span of c is capped from 3 to 2. Beside d and e no room is left, so f opens a row and is
    // widened to fill it.
    expect(spans(packPairs(rows, 2))).toEqual([['a1', 'b1'], ['c2'], ['d1', 'e1'], ['f2'], ['g2']])
    expect(spans(packPairs([[cell('a'), cell('b')]], 3))).toEqual([['a1', 'b2']])
  })

  it('are as many to a row as the paper holds', () => {
    const a4 = ruledGeometryOf('a4')
    const type = sheetType('a4', 'normal')
    // One pair takes 20 + 24.5 = 44.5 mm here: 174 holds 3, 180 holds 4, and 60 holds one but is
    // raised to 2.
    expect(a4 && [174, 180, 60].map((width) => pairsThatFit(a4, type, width, 0))).toEqual([3, 4, 2])
  })
})
