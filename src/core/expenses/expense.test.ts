/*
 * Checks which expenses are refused, and what an edit keeps of the stored record. Facts come from
 * the input alone, the origin falls back to what is stored, and links and lines change only where
 * the input names them.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { expenseProblem, expenseRecord } from './expense'

// An undefined `requirePositive` takes the default, true. The line with a blank name and no amount
// is cleaned away, so no sum is held against the 5.
it.each([
  { expense: { amount: 0 }, requirePositive: undefined, problem: 'المبلغ يجب أن يكون أكبر من صفر.' },
  { expense: { amount: Number.NaN }, requirePositive: true, problem: 'المبلغ يجب أن يكون أكبر من صفر.' },
  { expense: { amount: 0 }, requirePositive: false, problem: null },
  {
    expense: { amount: 0, lines: [{ amount: 5 }] },
    requirePositive: false,
    problem: 'مجموع البنود لا يساوي المبلغ.',
  },
  { expense: { amount: 5, lines: [{ name: ' ' }] }, requirePositive: true, problem: null },
  {
    expense: { amount: 5, supplierId: 'a', paidToSupplierId: 'a' },
    requirePositive: true,
    problem: 'الدفعة إما على حساب المورّد أو خارج حسابه، لا الاثنين.',
  },
])('answers $expense with $problem', ({ expense, requirePositive, problem }) => {
  expect(expenseProblem(expense, { requirePositive })).toBe(problem)
})

describe('an edit of an expense', () => {
  // These go into each edit, because a fact that the input leaves out is dropped from the record.
  const facts = { date: '2024-05-07', amount: 10_000, method: 'cash' }
  const stored = anExpense({
    ...facts,
    lines: [{ name: 'وقود', amount: 10_000 }],
    supplierId: 'supplier',
    scheduleId: 'schedule',
    projectId: 'project',
    workItemId: 'item',
    propertyId: 'property',
    unitId: 'unit',
    equipmentMeter: 0,
    createdAt: '2020-01-01T00:00:00.000Z',
    createdBy: 'owner',
  })

  // A key with an empty or undefined value clears its link, while a missing key keeps it. Another
  // project drops the old work item, unless the edit brings its own. The meter's 0 must outlive
  // each edit, as a reading and not an absence.
  it.each([
    { names: 'no link', edit: {}, loses: [] },
    { names: 'the same project', edit: { projectId: 'project' }, loses: [] },
    { names: 'another project', edit: { projectId: 'next' }, loses: ['workItemId'] },
    { names: 'another project and its item', edit: { projectId: 'next', workItemId: 'its' }, loses: [] },
    { names: 'an empty property', edit: { propertyId: '' }, loses: ['propertyId', 'unitId'] },
    {
      names: 'no supplier and no lines',
      edit: { supplierId: undefined, lines: [] },
      loses: ['lines', 'supplierId'],
    },
    { names: 'no schedule', edit: { scheduleId: undefined }, loses: [] },
  ])('that names $names loses $loses', ({ edit, loses }) => {
    const record = expenseRecord(stored.id, { ...facts, ...edit }, stored)
    expect(Object.keys(stored).filter((field) => !(field in record))).toEqual(loses)
  })

  // The strict comparison also fails on keys that hold undefined, so the dropped facts have to be
  // gone from the record altogether.
  it('states its note, its bank and its currency anew', () => {
    const abroad = { ...stored, note: 'قديمة', bankAccountId: 'bank', currency: 'USD', rate: 7 }
    expect(expenseRecord(stored.id, facts, abroad)).toStrictEqual(stored)
  })
})
