/*
 * Closes and reopens the books of a test business and checks what is refused, which closings are
 * kept and what becomes of the opening figures. Each test starts from an empty business, and those
 * that need settings or products open another or seed more.
 */
import { aProduct } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { beginFirstLoad, finishFirstLoad } from '@/store/sync/progress'
import { auditEvents, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { assertPeriodOpen, closeBooks, reopenBooks } from './periodLock'

const rows = [{ accountId: 'cash', accountName: 'الخزينة', closing: 5_000 }]

beforeEach(() => openTestBusiness())

it('refuses any day up to the one through which the books are closed', async () => {
  await closeBooks('2024-03-31', rows)

  await expect(assertPeriodOpen('2024-04-01', undefined)).resolves.toBeUndefined()
  // The first day is open, but one closed day among those passed refuses the operation. An
  // undefined day, as above, is no obstacle.
  await expect(assertPeriodOpen('2024-04-01', '2024-03-31')).rejects.toThrow(
    'الدفاتر مقفلة حتى 31/03/2024، ولا يمكن تغيير حركة داخل فترة مقفلة.',
  )
})

it('reopens the books, stamps the last closing alone, and audits each step', async () => {
  await closeBooks('2024-03-31', rows)
  await closeBooks('2024-06-30', [])
  await reopenBooks()

  // The field must be gone, not merely hold undefined.
  expect(getData().settings).not.toHaveProperty('booksClosedThrough')
  expect(getData().settings?.bookClosings).toEqual([
    { through: '2024-03-31', rows },
    { through: '2024-06-30', rows: [], reopenedAt: expect.any(String) },
  ])
  // Sets leave the order of the events and any repeats out of account. The null stands for the
  // reopening, which clears the day.
  const audited = (await auditEvents()).map(({ after }) => after?.booksClosedThrough)
  expect(new Set(audited)).toEqual(new Set(['2024-03-31', '2024-06-30', null]))
})

it('writes down what the products say before their days are closed, once all of them are there', async () => {
  await closeBooks('2024-01-31', [])
  expect(getData().settings?.opening).toBeUndefined()

  await seed({ catalog: [aProduct({ createdAt: '2024-02-05T08:00:00.000Z' })] })
  // While stock moves are still loading, the goods cannot be reckoned, so the closing fails before
  // it saves anything.
  beginFirstLoad(['stockMoves'])
  await expect(closeBooks('2024-02-29', [])).rejects.toThrow('لم تكتمل قراءة')
  finishFirstLoad()
  // The figures would begin on 2024-02-05, the product's first day, which this closing does not
  // reach. The one through 2024-02-29 does, and writes them.
  await closeBooks('2024-02-04', [])
  expect(getData().settings?.opening).toBeUndefined()
  await closeBooks('2024-02-29', [])
  expect(getData().settings?.opening).toEqual({ date: '2024-02-05', cash: 0, bank: 0, stock: 20_000 })
})

// Figures without `stock` do not tell of goods, so the closing adds it and keeps the typed date
// and cash.
it('writes down the goods too where only money had been typed', async () => {
  const typed = { date: '2024-02-01', cash: 50_000, bank: 0 }
  await openTestBusiness({ settings: { opening: typed }, catalog: [aProduct()] })
  await closeBooks('2024-02-29', [])
  expect(getData().settings?.opening).toEqual({ ...typed, stock: 20_000 })
})

// Reopening drops the stored goods only if they equal what the products give, here 20,000. A
// figure of 30,000 differs, so it stays. One reopening is enough after two closings, as it clears
// the closed day altogether.
it.each([
  { where: 'the products tell as much', stock: 20_000, closings: ['2024-02-29'], left: undefined },
  { where: 'so they did twice', stock: 20_000, closings: ['2024-02-29', '2024-03-31'], left: undefined },
  { where: 'somebody had written down others', stock: 30_000, closings: ['2024-02-29'], left: 30_000 },
])('has $left as the goods of the opening figures once the books are open again and $where', async (row) => {
  const opening = { date: '2024-02-01', cash: 0, bank: 0, stock: row.stock }
  await openTestBusiness({ settings: { opening }, catalog: [aProduct()] })
  for (const day of row.closings) await closeBooks(day, [])
  await reopenBooks()
  expect(getData().settings?.opening?.stock).toBe(row.left)
})
