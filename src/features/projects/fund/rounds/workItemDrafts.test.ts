/*
 * Checks how typed rows become work items and back, with money at 3 decimals.
 */
import { emptyWorkItem, workItemDrafts, workItemInputs, workItemsDraftProblem } from './workItemDrafts'

/**
 * The spaces around the name are there to be trimmed.
 */
const typed = { ...emptyWorkItem(), id: 'base', name: ' القواعد ' }

it('gives back the items that it was filled with', () => {
  const items = [
    { id: 'base', name: 'القواعد', qty: 12.5, unit: 'م³', planned: 1_234_500 },
    { id: 'move', name: 'نقل' },
  ]
  expect(workItemInputs(workItemDrafts(items, 3), 3)).toEqual(items)
})

// The unnamed row in front has to vanish. 3000 typed at 3 decimals is stored as 3,000,000, while a
// quantity of 0 and a blank unit leave no key behind.
it.each([
  { row: { qty: '٢٫٥', planned: '٣٠٠٠' }, item: { qty: 2.5, planned: 3_000_000 } },
  { row: { qty: '0', unit: ' ' }, item: {} },
])('reads $row', ({ row, item }) => {
  expect(workItemInputs([emptyWorkItem(), { ...typed, ...row }], 3)).toEqual([
    { id: 'base', name: 'القواعد', ...item },
  ])
})

// The names differ only in their outer spaces, so they clash once trimmed.
it('refuses two items of one name', () => {
  expect(workItemsDraftProblem([typed, { ...typed, name: 'القواعد' }], 3)).toBe(
    'اسم البند مكرر في هذه العهدة.',
  )
})
