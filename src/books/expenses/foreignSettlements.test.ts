import { together } from '@/books/frame/together'
import type { Expense } from '@/core/expenses/expense'
import { anExpense } from '@/core/money/testing/fixtures'
import { foreignPayables } from '@/core/parties/foreignPayables'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteExpense, restoreExpense } from './deleteExpense'
import { rederiveForeignSettlements } from './foreignSettlements'
import { saveExpense } from './saveExpense'

const thousandDollarsAt = (rate: number) =>
  aPurchase({ currency: 'USD', rate, owedForeign: 1_000_000, goodsTotal: 1_000_000 * rate })

const dollars = (amountForeign: number, rate: number, fields: Partial<Expense> = {}) =>
  anExpense({
    supplierId: 'supplier',
    currency: 'USD',
    rate,
    amountForeign,
    amount: amountForeign * rate,
    ...fields,
  })

const differences = () => Object.fromEntries(getData().entries?.map((row) => [row.batchId, row.amount]) ?? [])

const stillOwed = () =>
  foreignPayables(getData().purchases, getData().entries, getData().expenses).get('supplier')

beforeEach(() => openTestBusiness({ purchases: [thousandDollarsAt(5)] }))

describe('paying a supplier in his currency', () => {
  it('books what the payment cost beyond the debt, in one entry that edits rewrite', async () => {
    await saveExpense(dollars(1_000_000, 6))
    const [entry] = getData().entries ?? []
    expect(entry).toMatchObject({ kind: 'fx', partyId: 'supplier', amount: 1_000_000, batchId: 'expense-1' })
    expect(stillOwed()).toBeUndefined()

    await saveExpense(dollars(400_000, 4, { date: '2024-06-01' }))
    expect(getData().entries).toMatchObject([{ id: entry?.id, amount: -400_000, date: '2024-06-01' }])
    expect(stillOwed()).toEqual([{ currency: 'USD', owed: 600_000, booked: 3_000_000 }])
  })

  it.each([
    { edit: 'in the home currency', expense: anExpense({ supplierId: 'supplier' }) },
    { edit: 'at the booked rate', expense: dollars(400_000, 5) },
    { edit: 'off the account', expense: dollars(400_000, 6, { supplierId: undefined }) },
  ])('leaves no entry once it is $edit', async ({ expense }) => {
    await saveExpense(dollars(400_000, 6))
    await saveExpense(expense)
    expect(getData().entries).toEqual([])
  })

  it('takes the entry along when it is deleted, and back when it is restored', async () => {
    const payment = dollars(400_000, 6)
    await saveExpense(payment)
    await deleteExpense(payment.id)
    expect(differences()).toEqual({})
    await restoreExpense(payment)
    expect(differences()).toEqual({ 'expense-1': 400_000 })
  })
})

describe('rederiveForeignSettlements', () => {
  // Together they pay 200 dollars more than is owed, so their order decides who meets the debt.
  beforeEach(async () => {
    await saveExpense(dollars(600_000, 7, { id: 'june', date: '2024-06-01' }))
    await saveExpense(dollars(600_000, 6, { id: 'may', date: '2024-05-10' }))
  })

  it('settles by day, each payment against what the earlier ones left', async () => {
    await together((writes) => rederiveForeignSettlements(writes, 'supplier', [thousandDollarsAt(4)]))
    expect(differences()).toEqual({ may: 600_000 * 2, june: 400_000 * 3 })
  })

  it('writes nothing where nothing has changed', async () => {
    await together((writes) => rederiveForeignSettlements(writes, 'supplier', getData().purchases))
    const settled = getData().entries
    await together((writes) => rederiveForeignSettlements(writes, 'supplier', getData().purchases))
    expect(getData().entries).toBe(settled)
  })

  it('leaves the closed period as it is, and the later payment makes up for it', async () => {
    const { may } = differences()
    await seed({ settings: { booksClosedThrough: '2024-05-31' }, purchases: [thousandDollarsAt(4)] })
    await together((writes) => rederiveForeignSettlements(writes, 'supplier', getData().purchases))
    expect(differences().may).toBe(may)
    expect(stillOwed()).toEqual([{ currency: 'USD', owed: -200_000, booked: -200_000 * 7 }])
  })
})
