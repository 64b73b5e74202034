/*
 * Holds figures that are mended from version to version against the same figures built from
 * nothing. Random writes grow a chain of lists, and any earlier version may be asked for again, so
 * mending has to work backwards too. The figure functions are shared by all the tests, and each
 * keeps its state per history of a list. Fixed cases then cover an overlong history, two lists
 * from one parent and the identity of groups.
 */
import fc from 'fast-check'

import { datedLists } from './dated'
import { byId, groupedBy, groupedByEach, perList, summedBy } from './lists'
import { newestFirst } from './record'
import { rewritten } from './testing/rewritten'

type Row = { readonly id: string; readonly date: string; readonly owner?: string; readonly amount: number }

const DAYS = ['2024-05-01', '2024-05-02', '2024-05-03'] as const

/**
 * So few ids make later writes often hit a record that is already there.
 */
const anyId = fc.constantFrom(...'abcdefgh')

/**
 * Amounts are whole and at least 1, so a sum is 0 only when no record is left under its key.
 */
const anyRow = fc.record<Row>({
  id: anyId,
  date: fc.constantFrom(...DAYS),
  owner: fc.constantFrom(undefined, 'ali', 'huda'),
  amount: fc.integer({ min: 1, max: 5 }),
})

const anyWrites = fc.record({
  put: fc.array(anyRow, { maxLength: 4 }),
  removed: fc.array(anyId, { maxLength: 2 }),
})

const rowsOf = groupedBy(({ owner }: Row) => owner)
const newestOf = groupedBy(({ owner }: Row) => owner, newestFirst)
const owedBy = summedBy(
  ({ owner }: Row) => owner,
  ({ amount }: Row) => amount,
)
const rowsOfEach = groupedByEach(({ owner = 'nobody', date, amount }: Row) => [owner, date, amount])
const dated = datedLists<Row>()

/**
 * Mending takes 3 from 3 and keeps the key at 0, where a fresh build has no such key.
 */
const withoutZeros = (sums: ReadonlyMap<unknown, number>) => new Map([...sums].filter(([, sum]) => sum !== 0))

/** All that is kept of a list, copied, because the maps go on changing. */
const figuresOf = (rows: readonly Row[]) => ({
  index: [...'abcdefgh'].map((id) => byId(rows).get(id)),
  groups: new Map(rowsOf(rows)),
  newest: new Map(newestOf(rows)),
  ofEach: new Map(rowsOfEach(rows)),
  sums: withoutZeros(owedBy(rows)),
  days: [dated.newest(rows, 3), dated.between(rows, DAYS[1]), dated.between(rows, undefined, DAYS[1])],
})

describe('what is kept of a list', () => {
  it('is what would be worked out from nothing, whichever of its versions is asked for', () => {
    // Without `asked` nothing is read, so several steps pile up before the next mending. Otherwise
    // it wraps around: 7 among 3 versions gives index 1.
    const anyStep = fc.record({ writes: anyWrites, asked: fc.option(fc.nat(12), { nil: undefined }) })
    fc.assert(
      fc.property(fc.array(anyStep, { maxLength: 12 }), (steps) => {
        const versions: (readonly Row[])[] = [[]]
        for (const { writes, asked } of steps) {
          versions.push(rewritten(versions.at(-1) ?? [], writes))
          const rows = asked === undefined ? undefined : versions[asked % versions.length]
          // The copy has no history, so all is worked out anew.
          if (rows) expect(figuresOf(rows)).toEqual(figuresOf([...rows]))
        }
      }),
      { numRuns: 300 },
    )
  })

  it('starts anew after very many changes', () => {
    // An edited record counts as gone and as come, so editing all 1,500 makes 3,000 changes, more
    // than the 1,000 that a history holds.
    const many = (amount: number) =>
      Array.from(
        { length: 1_500 },
        (_, at): Row => ({ id: `${1_000 + at}`, date: DAYS[0], owner: 'ali', amount }),
      )
    const first = many(1)
    // This first reading leaves a sum behind, which the next one must not mistake for current.
    expect(owedBy(first).get('ali')).toBe(1_500)
    expect(owedBy(rewritten(first, { put: many(2) })).get('ali')).toBe(3_000)
  })

  it('tells two lists that grew out of the same one apart', () => {
    const [old, other] = [
      { id: 'a', date: DAYS[0], amount: 1 },
      { id: 'b', date: DAYS[0], amount: 2 },
    ]
    const rows = [old]
    // Only one of the two can continue the history of `rows`; the other has to begin its own.
    const versions = [rewritten(rows, { put: [other] }), rewritten(rows, { removed: ['a'] })]
    const indexes = versions.map((version) => byId(version))
    expect(indexes.map((index) => ['a', 'b'].filter((id) => index.has(id)))).toEqual([['a', 'b'], []])
  })

  it('leaves a group the same list until one of its own records changes', () => {
    // Gives a new object at each run, so identity shows whether a group was counted again. Plain
    // numbers would be equal either way.
    const countOf = perList((group: readonly Row[]) => ({ count: group.length }))
    const rows = ['ali', 'huda'].map((owner) => ({ id: owner, date: DAYS[0], owner, amount: 1 }))
    const countsOf = (version: readonly Row[]) =>
      ['ali', 'huda'].map((owner) => countOf(rowsOf(version).get(owner)))
    const before = countsOf(rows)
    const after = countsOf(rewritten(rows, { put: [{ id: 'new', date: DAYS[0], owner: 'ali', amount: 1 }] }))
    expect(after.map((count, at) => count === before[at])).toEqual([false, true])
  })
})
