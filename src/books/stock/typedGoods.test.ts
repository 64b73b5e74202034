import { saveProduct } from '@/books/catalogue/saveProduct'
import { deleteExpense, restoreExpense } from '@/books/expenses/deleteExpense'
import { saveExpense, setExpenseStockPurchase } from '@/books/expenses/saveExpense'
import { closeBooks } from '@/books/frame/periodLock'
import { saveSettings } from '@/books/frame/settings'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { addSupplierBill } from '@/books/parties/entries'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balanceSheet } from '@/core/accounting/statements/balanceSheet'
import { balancesOf } from '@/core/accounting/testing/laws'
import { typedGoods } from '@/core/accounting/typedGoods'
import { ACCOUNT } from '@/core/money/chart'
import { withoutAbsent } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { DAY_MS, isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { productsNow } from '@/store/views/kept/products'
import { nameTypedGoods } from './firstGoods'

const clock = Date.now

/** From the day on which a business was opened. */
const setDay = (day: number) =>
  jest.spyOn(Date, 'now').mockImplementation(() => clock() + (day - 10) * DAY_MS)

afterEach(() => jest.restoreAllMocks())

/** Five of rice are there on the first day, at 2 each. Without an opening figure, the products tell it. */
async function begin(opening?: number) {
  setDay(0)
  await openTestBusiness()
  await type('أرز', 5)
  if (opening) await saveSettings({ opening: { date: '2024-01-01', cash: 50_000, bank: 0, stock: opening } })
}

function type(name: string, stock: number, boughtBy?: string) {
  const id = getData().catalog?.find((product) => product.name === name)?.id
  const product = withoutAbsent({ id, name, trackStock: true, stock, costPrice: 2_000 })
  return saveProduct(product, undefined, { boughtBy })
}

const offered = () => {
  const { settings = {}, ...books } = getData()
  return typedGoods({ id: 'new', date: isoDay() }, books, settings ?? {}, isoDay())
}

const idsOf = (...names: string[]) =>
  offered().flatMap(({ move, product }) => (names.includes(product.name) ? move.id : []))

const spend = (amount: number, goodsIds?: readonly string[], id = 'bought') =>
  saveExpense(
    { id, categoryId: '', amount, date: isoDay(), method: 'cash', stockPurchase: true },
    { goodsIds },
  )

const journalNow = () => journalOfLedger({ ...getData(), settings: getData().settings ?? {} })

function standing() {
  const journal = journalNow()
  const sheet = balanceSheet(journal)
  expect(sheet.balanced).toBe(true)
  const shelves = stockValue(productsNow(getData()))
  const books = balancesOf(journal).get(ACCOUNT.inventory) ?? 0
  return { shelves, books, profit: sheet.retainedEarnings, equity: sheet.totalEquity }
}

const OPENINGS = [
  { opening: undefined, are: 'the products tell what was there' },
  { opening: 10_000, are: 'somebody wrote down what was there' },
  { opening: 13_000, are: 'some of what was there is in no product yet' },
]

const TYPED = [
  { goods: 'more of a product', name: 'أرز', before: 5, stock: 11 },
  { goods: 'a new product', name: 'زيت', before: undefined, stock: 6 },
  { goods: 'the first of a product', name: 'زيت', before: 0, stock: 6 },
]

const CASES = OPENINGS.flatMap((opening) =>
  TYPED.flatMap((typed) => [8_000, 12_000, 15_000].map((paid) => ({ ...opening, ...typed, paid }))),
)

it.each(CASES)(
  'ends where the other order does: $goods for 12000, $paid paid, where $are',
  async ({ opening, name, before, stock, paid }) => {
    const live = async (...steps: (() => Promise<unknown>)[]) => {
      await begin(opening)
      if (before === 0) await type(name, 0)
      for (const [at, step] of steps.entries()) {
        setDay(2 + at)
        await step()
      }
      const then = standing()
      // What is left of the purchase pays for the next goods.
      await type('سكر', 1)
      return [then, standing()]
    }
    const paidFirst = await live(
      () => spend(paid),
      () => type(name, stock, before ? 'bought' : undefined),
    )
    const typedFirst = await live(
      () => type(name, stock),
      () => spend(paid, idsOf(name).slice(0, 1)),
    )
    expect(typedFirst).toEqual(paidFirst)

    const never = await live(
      () => type(name, stock),
      () => spend(paid),
    )
    const takenBack = await live(
      () => type(name, stock),
      () => spend(paid, idsOf(name).slice(0, 1)),
      () => spend(paid, []),
    )
    expect(takenBack).toEqual(never)
  },
)

it.each([
  [30_000, 5_000],
  [30_000, 25_000],
  [30_000, 1_000, 12_000],
  [12_000, 1_200, 12_000],
])(
  'keeps what new products had taken of an expense whose amount is put right: %d, %d, %d',
  async (...amounts) => {
    const live = async (first: number, ...later: number[]) => {
      await begin(10_000)
      setDay(2)
      await spend(first)
      await type('زيت', 6)
      await type('شاي', 2)
      setDay(3)
      for (const amount of later) await spend(amount)
      const then = standing()
      await type('سكر', 5)
      return [then, standing()]
    }
    const [first = 0, ...later] = amounts
    expect(await live(first, ...later)).toEqual(await live(later.at(-1) ?? 0))
  },
)

it.each([
  {
    what: 'is deleted',
    change: async () => {
      const expense = await deleteExpense('bought')
      return () => expense && restoreExpense(expense)
    },
  },
  {
    what: 'turns out to be for something else',
    change: async () => {
      await setExpenseStockPurchase('bought', false)
      return () => setExpenseStockPurchase('bought', true)
    },
  },
])('gives new products to their owner when the expense that had paid for them $what', async ({ change }) => {
  await begin(10_000)
  setDay(2)
  await spend(12_000)
  await type('زيت', 6)
  await type('شاي', 2)
  const before = standing()
  setDay(3)
  const undo = await change()
  const { shelves, books } = standing()
  expect(books).toBe(shelves)
  await undo()
  expect(standing()).toEqual(before)
})

it('takes an expense for the one that was deleted before it, though nobody names its goods', async () => {
  await begin(10_000)
  setDay(2)
  await spend(12_000)
  await type('زيت', 6)
  const before = standing()
  setDay(3)
  await deleteExpense('bought')
  await spend(12_000, undefined, 'anew')
  expect(standing()).toEqual(before)
})

describe('goods that name the purchase which is written after them', () => {
  const bill = (amount: number, ...names: string[]) => {
    const goodsIds = idsOf(...names)
    return addSupplierBill('ali', amount, isoDay(), '', { stockPurchase: true }, undefined, {
      nameGoods: goodsIds.length > 0 ? (writes, row) => nameTypedGoods(writes, row, goodsIds) : undefined,
    })
  }

  // Worth 12 and 8, beside 10 of rice.
  beforeEach(async () => {
    await begin(10_000)
    await seed({ suppliers: [aSupplier({ id: 'ali' })] })
    setDay(2)
    await type('زيت', 6)
    setDay(3)
    await type('أرز', 9)
    setDay(4)
  })

  it.each([
    {
      what: 'are counted twice where nobody says so',
      live: [() => spend(20_000)],
      untyped: 20_000,
      profit: 8_000,
    },
    { what: 'share what was paid for them', live: [() => spend(20_000, idsOf('زيت', 'أرز'))] },
    { what: 'may be on the bill of a supplier', live: [() => bill(20_000, 'زيت', 'أرز')] },
    {
      what: 'may have named the wrong bill, which is deleted and typed anew',
      live: [
        () => bill(12_000, 'أرز'),
        async () => deleteEntry(getData().entries?.[0]?.id ?? ''),
        () => bill(12_000, 'زيت'),
        async () => setDay(5),
        () => bill(8_000, 'أرز'),
      ],
    },
    {
      what: 'may have been mistyped, and put right before it',
      live: [
        () => type('أرز', 509),
        () => type('أرز', 14),
        async () => expect(offered()[0]).toMatchObject({ worth: 10_000 }),
        () => spend(30_000, idsOf('زيت', 'أرز')),
      ],
      more: 10_000,
    },
    {
      what: 'were no loss where they had been mistyped, once it is deleted',
      live: [
        () => type('أرز', 509),
        () => type('أرز', 14),
        () => spend(30_000, idsOf('زيت', 'أرز')),
        () => deleteExpense('bought'),
      ],
      more: 10_000,
    },
    {
      what: 'are their owner’s once it is deleted',
      live: [() => spend(20_000, idsOf('زيت', 'أرز')), () => deleteExpense('bought')],
    },
    {
      what: 'have it again once it is restored',
      live: [
        () => spend(20_000, idsOf('زيت', 'أرز')),
        async () => {
          const deleted = await deleteExpense('bought')
          if (deleted) await restoreExpense(deleted)
        },
      ],
    },
    {
      what: 'may name the one that is typed in the place of a deleted one',
      live: [
        () => spend(90_000, idsOf('زيت', 'أرز')),
        () => deleteExpense('bought'),
        () => spend(20_000, idsOf('زيت', 'أرز'), 'anew'),
      ],
    },
    {
      what: 'may be named later, and leave a new product what it had taken for its own',
      live: [() => spend(20_000), () => type('سكر', 5), () => spend(20_000, idsOf('زيت', 'أرز'))],
      more: 10_000,
    },
    {
      what: 'follow its amount',
      live: [() => spend(5_000, idsOf('زيت')), () => spend(12_000)],
      profit: 8_000,
    },
  ])('$what', async ({ live, untyped = 0, more = 0, profit = 0 }) => {
    for (const step of live) {
      // What happens within one millisecond has no order.
      await new Promise((resolve) => setTimeout(resolve, 2))
      await step()
    }
    const shelves = 30_000 + more
    expect(standing()).toMatchObject({ shelves, books: shelves + untyped, profit })
  })

  it('leave a closed period alone that ended between them and their new product', async () => {
    const assetsOn = (date: string) => balanceSheet(journalNow(), date).totalAssets
    setDay(2)
    const typedOn = isoDay()
    setDay(4)
    const before = assetsOn(typedOn)
    await spend(12_000, idsOf('زيت'))
    expect(assetsOn(typedOn)).toBe(before)
    await closeBooks(typedOn, [])
    await deleteExpense('bought')
    expect(standing()).toMatchObject({ shelves: 30_000, books: 30_000, profit: 8_000 })
  })

  it('are those of the last thirty days that are in an open period, and that nothing has paid for', async () => {
    const names = () => offered().map(({ product }) => product.name)
    expect(names()).toEqual(['أرز', 'زيت'])
    await spend(8_000, idsOf('أرز'), 'other')
    expect(names()).toEqual(['زيت'])
    setDay(33)
    expect(names()).toEqual([])
    setDay(4)
    await closeBooks(isoDay(), [])
    expect(names()).toEqual([])
  })
})
