/*
 * Checks the progress of a move from an older system and the undoing of its opening figures. Each
 * case builds small books by hand and asks migrationStatus for one step or for the whole summary.
 * The last test gives openingBefore the present figures and the record of the move, and expects
 * back the changes to write and the names of what was restored.
 */
import { aCustomer } from '@/core/sales/testing/fixtures'
import type { MigrationRecord } from '@/core/settings/areaSettings'
import { aProduct } from '@/core/stock/testing/fixtures'
import { type MigrationBooks, migrationStatus, openingStockFromProducts } from './migrationStatus'
import { openingBefore } from './openingBefore'

const opening = { date: '2024-01-01', cash: 0, bank: 0, stock: 0 }
const migration: MigrationRecord = {
  batch: 'move',
  startedAt: '2024-01-01T08:00:00.000Z',
  openingPrior: null,
  done: { customers: '' },
}
/**
 * Carries the batch of the migration above, which is how a record is recognized as part of this
 * move.
 */
const imported = { batch: 'move', at: migration.startedAt }

const stepIn = (books: MigrationBooks, asked: string) =>
  migrationStatus(books).steps.find(({ step }) => step === asked)

// Done and detail are judged apart: an imported customer completes the step though no opening
// balance exists. For products, a recorded stock of 0 is kept and reads as not recorded, while an
// undefined one falls back on the value of the catalogue.
it.each<[step: string, books: MigrationBooks, done: boolean, detail: string]>([
  ['start', { settings: { opening } }, false, 'تبدأ الدفاتر يوم 2024-01-01'],
  ['start', { settings: { opening, migration } }, true, 'تبدأ الدفاتر يوم 2024-01-01'],
  ['customers', { settings: { migration } }, false, 'لا أرصدة افتتاحية للزبائن'],
  // Its undo left somebody behind.
  [
    'customers',
    { settings: { migration }, customers: [aCustomer({ imported })] },
    true,
    'لا أرصدة افتتاحية للزبائن',
  ],
  [
    'products',
    { settings: { opening }, catalog: [aProduct()] },
    false,
    'صنف واحد، وقيمة البضاعة يوم البداية غير مسجّلة',
  ],
  [
    'products',
    { settings: { opening: { ...opening, stock: undefined } }, catalog: [aProduct()] },
    false,
    'صنف واحد، وقيمة البضاعة يوم البداية مسجّلة',
  ],
  [
    'money',
    { settings: { opening: { ...opening, wallets: { sadad: 5 } } } },
    true,
    'النقدية والمصارف مسجّلة يوم البداية',
  ],
  ['priorSales', {}, false, 'لا مبيعات مرحّلة (اختيارية)'],
])('tells of the step %s', (step, books, done, detail) => {
  expect(stepIn(books, step)).toMatchObject({ done, detail })
})

it('names the first step that is left, and the days that the earlier sales cover', () => {
  const priorSales = [1, 2, 12].map((month) => {
    const date = `2023-${String(month).padStart(2, '0')}-01`
    return { id: date, period: 'month', date, sales: 1 } as const
  })
  // The start is done, having both a date and a migration, so products come next. The last period
  // is the month of December, so the range ends on its last day and not on 2023-12-01.
  expect(migrationStatus({ settings: { opening, migration }, priorSales })).toMatchObject({
    next: 'products',
    flat: 0,
    priorSales: { count: 3, from: '2023-01-01', to: '2023-12-31' },
  })
  expect(stepIn({ priorSales }, 'priorSales')?.detail).toBe('3 فترات من 2023-01-01 إلى 2023-12-31')
})

it('values only the goods that are there and have a cost', () => {
  const shelves = [aProduct({ stock: 3 }), aProduct({ stock: -5 }), aProduct({ costPrice: 0 })]
  // The whole sum comes from the first product. The negative stock must not lower it, and goods
  // without a cost add nothing.
  expect(openingStockFromProducts(shelves)).toBe(6_000)
})

it('puts the opening figures back as they were, each step its own', () => {
  const now = { date: '2024-02-01', cash: 9, bank: 8, stock: 7, wallets: { sadad: 6, edfa: 5 } }
  const record = { stockSet: 7, openingPrior: { ...opening, cash: 1, wallets: { edfa: 2 } } }
  // The sadad wallet did not exist before the move, so it goes back to 0, while edfa returns to
  // its earlier 2.
  const money = { cash: 1, bank: 0, wallets: { sadad: 0, edfa: 2 } }
  expect(openingBefore(now, record)).toEqual({
    changes: { date: '2024-01-01', stock: 0, ...money },
    restored: ['يوم البداية', 'قيمة البضاعة', 'النقدية والمصارف'],
  })
  // Asked for one step, the undo leaves the date and the stock alone.
  expect(openingBefore(now, record, 'money').changes).toEqual(money)
  // Somebody has corrected it by hand since.
  expect(openingBefore({ ...now, stock: 70 }, record, 'products').restored).toEqual([])
  // With no earlier figures on record there is nothing to go back to.
  expect(openingBefore(now, { openingPrior: null }, 'start').restored).toEqual([])
})
