/*
 * Checks how fund holds and credit entries become numbered batches, and what is read from these:
 * work choices, the round of a day, and money returned. The batches are built once and shared, so
 * no function may reorder them in place.
 */
import { fundedWith } from '@/core/projects/testing/fixtures'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { fundBatches, fundReturns, roundOfDate, workItemChoices, workItemsProblem } from './fundBatches'

const projectId = 'project-1'
/**
 * Listed newest first, so the numbers depend on sorting by date. The hold of 1 May has no credit
 * entry below and takes no number, though it is the earliest.
 */
const { holds } = fundedWith(
  {
    id: 'second',
    date: '2024-05-20',
    amount: 5_000,
    workItems: [
      { id: 'roof', name: 'السقف' },
      { id: 'blank', name: ' ' },
    ],
  },
  { id: 'first', date: '2024-05-10', amount: 1_000, workItems: [{ id: 'base', name: 'القواعد' }] },
  { id: 'credit-deleted', date: '2024-05-01' },
)
/**
 * Credits are negative, and their size is the ceiling: 9,000 leaves the first batch at 1,000,
 * while 4,000 cuts the second from 5,000.
 */
const entries = [
  aPartyEntry({ id: 'credit-first', amount: -9_000 }),
  aPartyEntry({ id: 'credit-second', amount: -4_000 }),
]
const batches = fundBatches(projectId, holds, entries)

it('numbers the batches whose credit stands, each for no more than that credit', () => {
  expect(batches).toMatchObject([
    { id: 'first', number: 1, amount: 1_000 },
    { id: 'second', number: 2, amount: 4_000 },
  ])
})

it('offers the work of the newest batch first', () => {
  expect(workItemChoices(batches).map(({ label }) => label)).toEqual([
    'السقف · عهدة رقم 2',
    'القواعد · عهدة رقم 1',
  ])
})

it('puts a day into the round that was open', () => {
  // A batch opens on its own day, and a day before the first batch still falls into round 1.
  expect(['2024-01-01', '2024-05-19', '2024-05-20'].map((day) => roundOfDate(batches, day))).toEqual([
    1, 1, 2,
  ])
  expect(roundOfDate([], '2024-05-20')).toBe(0)
})

it('does not take credit that paid an invoice for money given back', () => {
  const taken = [
    aPartyEntry({ id: 'back', projectId, amount: 300 }),
    aPartyEntry({ projectId, amount: 700, batchId: 'paid' }),
  ]
  // Strict equality also rejects a note key that holds undefined.
  expect(fundReturns(projectId, taken)).toStrictEqual([{ id: 'back', date: '2024-05-07', amount: 300 }])
})

// Each item follows one already named السقف. The quantity of 0 is answered before the repeated
// name, because names are compared only after every item passes alone.
it.each([
  { item: { name: 'اللياسة', planned: 0 }, problem: null },
  { item: { name: ' ' }, problem: 'اكتب اسم كل بند.' },
  { item: { name: 'اللياسة', planned: -1 }, problem: 'المبلغ المخطط لا يكون أقل من صفر.' },
  { item: { name: 'السقف', qty: 0 }, problem: 'الكمية تكون أكبر من صفر.' },
  { item: { name: ' السقف ' }, problem: 'اسم البند مكرر في هذه العهدة.' },
])('answers the item $item with $problem', ({ item, problem }) => {
  expect(workItemsProblem([{ name: 'السقف' }, item])).toBe(problem)
})
