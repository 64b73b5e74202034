/*
 * Puts goods on the shelves by typing a product's new stock, writes the expense or supplier bill
 * that paid for them before or after that, and checks that the accounts count those goods once.
 * Every test opens its own business and runs steps against the real store, with setDay moving the
 * clock between them. At the end, standing() compares the worth of the products with the inventory
 * account and reads profit and equity. Many expectations compare two histories that must end
 * alike; the others give figures in thousandths, so 2_000 is a cost of 2. Steps that name goods
 * must look up their ids while those goods are still on offer, which is why most steps are
 * functions that run late.
 */
import { deleteProducts } from '@/books/catalogue/deleteProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { deleteExpense, restoreExpense } from '@/books/expenses/deleteExpense'
import { saveExpense, setExpenseStockPurchase } from '@/books/expenses/saveExpense'
import { closeBooks } from '@/books/frame/periodLock'
import { saveSettings } from '@/books/frame/settings'
import { deleteEntry, restoreEntry } from '@/books/parties/deleteEntry'
import { addSupplierBill } from '@/books/parties/entries'
import { deleteSupplier } from '@/books/parties/suppliers'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { nextMoment } from '@/books/testing/nextMoment'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { voidMoneyRecord } from '@/books/trash/voidMoneyRecord'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balanceSheet } from '@/core/accounting/statements/balanceSheet'
import { balancesOf } from '@/core/accounting/testing/laws'
import { isRaise, typedGoods } from '@/core/accounting/typedGoods'
import { ACCOUNT } from '@/core/money/chart'
import { withoutAbsent } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { foundBefore } from '@/core/stock/foundGoods'
import { aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { productsNow } from '@/store/views/kept/products'
import { costsOfGoods, nameTypedGoods } from './typedGoods'

/**
 * Taken before a test mocks the clock, so that the mock in setDay can call the real one without
 * calling itself. Time therefore keeps running within a mocked day. Day 10 is today, day 0 is ten
 * days ago and day 33 lies 23 days ahead.
 */
const clock = Date.now

/** From the day on which a business was opened. */
const setDay = (day: number) =>
  jest.spyOn(Date, 'now').mockImplementation(() => clock() + (day - 10) * DAY_MS)

// Without this, the day that one test had set would still hold in the next.
afterEach(() => jest.restoreAllMocks())

/** Five of rice are there on the first day, at 2 each. Without an opening figure, the products tell it. */
async function begin(opening?: number) {
  // The day is set before the business is opened, so that the first five of rice are dated day 0
  // and the later steps, mostly from day 2 on, come after them.
  setDay(0)
  await openTestBusiness()
  await type('أرز', 5)
  if (opening) await saveSettings({ opening: { date: '2024-01-01', cash: 50_000, bank: 0, stock: opening } })
}

/**
 * Stock is the new total, not what is added: typing 11 where 5 were there is a raise of 6. The id
 * is looked up by name, so a second call with the same name changes that product instead of adding
 * another, and withoutAbsent drops the id where there is none yet. boughtBy names the purchase
 * that the goods came with.
 */
function type(name: string, stock: number, boughtBy?: string) {
  const id = getData().catalog?.find((product) => product.name === name)?.id
  const product = withoutAbsent({ id, name, trackStock: true, stock, costPrice: 2_000 })
  return saveProduct(product, undefined, { boughtBy })
}

/**
 * Asks which typed goods a purchase written today could name. The id matters: with 'bought', goods
 * which that purchase has already named can be in the list too, while the default stands for a
 * purchase that is not saved yet.
 */
const offered = (id = 'new') => {
  const { settings = {}, ...books } = getData()
  return typedGoods({ id, date: isoDay() }, books, settings ?? {}, isoDay())
}

/**
 * Asks on behalf of 'bought', so goods stay findable when that purchase is edited. The ids come in
 * the order of the offer, not of the names, and a product that was typed twice can give more than
 * one.
 */
const idsOf = (...names: string[]) =>
  offered('bought').flatMap(({ move, product }) => (names.includes(product.name) ? move.id : []))

/**
 * The id is the same by default, so a second call edits the first expense. Leaving out goodsIds
 * keeps the goods it has already named, while an empty list lets them go. isAllTheirs says that
 * the whole amount was for the named goods, which lets it tell their cost.
 */
const spend = (amount: number, goodsIds?: readonly string[], id = 'bought', isAllTheirs = false) =>
  saveExpense(
    { id, categoryId: '', amount, date: isoDay(), method: 'cash', stockPurchase: true },
    { goodsIds, isAllTheirs },
  )

/**
 * The fixed id lets the same steps serve a bill and an expense: both are 'bought', so type() can
 * name either.
 */
const billFor = (amount: number, id = 'bought') =>
  addSupplierBill('ali', amount, isoDay(), '', { stockPurchase: true }, undefined, { givenId: id })

/**
 * With the default id this turns the expense 'bought' into a payment to the supplier, so that it
 * no longer pays for goods by itself. Another id makes a separate payment.
 */
const payAli = (amount: number, id = 'bought') =>
  saveExpense({ id, amount, date: isoDay(), method: 'cash', supplierId: 'ali', stockPurchase: true })

const journalNow = () => journalOfLedger({ ...getData(), settings: getData().settings ?? {} })

/**
 * Also a check in itself: each call fails if the balance sheet does not balance. shelves comes
 * from the products and books from the ledger, two separate ways to the same worth. They differ by
 * what was paid for goods that nobody has typed yet, or by typed goods that are counted twice.
 */
function standing() {
  const journal = journalNow()
  const sheet = balanceSheet(journal)
  expect(sheet.balanced).toBe(true)
  const shelves = stockValue(productsNow(getData()))
  const books = balancesOf(journal).get(ACCOUNT.inventory) ?? 0
  return { shelves, books, profit: sheet.retainedEarnings, equity: sheet.totalEquity }
}

/**
 * Five of rice at 2 are worth 10_000, so the second opening figure matches the products exactly
 * and the third leaves 3_000 that is in no product.
 */
const OPENINGS = [
  { opening: undefined, are: 'the products tell what was there' },
  { opening: 10_000, are: 'somebody wrote down what was there' },
  { opening: 13_000, are: 'some of what was there is in no product yet' },
]

/**
 * before is the stock ahead of the steps: 5 is the rice from begin(), 0 a product that is created
 * empty, and undefined one that does not exist yet. In each case six are added at 2 each, worth
 * 12_000.
 */
const TYPED = [
  { goods: 'more of a product', name: 'أرز', before: 5, stock: 11 },
  { goods: 'a new product', name: 'زيت', before: undefined, stock: 6 },
  { goods: 'the first of a product', name: 'زيت', before: 0, stock: 6 },
]

/**
 * Three openings by three kinds of goods by three amounts make 27 cases. Against goods worth
 * 12_000, the amounts are 4_000 short, exact, and 3_000 over.
 */
const CASES = OPENINGS.flatMap((opening) =>
  TYPED.flatMap((typed) => [8_000, 12_000, 15_000].map((paid) => ({ ...opening, ...typed, paid }))),
)

it.each(CASES)(
  'ends where the other order does: $goods for 12000, $paid paid, where $are',
  async ({ opening, name, before, stock, paid }) => {
    // Runs one whole history from a new business, so that the four below share nothing. The first
    // step falls on day 2 and each further one a day later.
    const live = async (...steps: (() => Promise<unknown>)[]) => {
      await begin(opening)
      if (before === 0) await type(name, 0)
      for (const [at, step] of steps.entries()) {
        setDay(2 + at)
        await step()
      }
      // Read before the sugar is typed and again after it. Two histories can agree at first and
      // still differ in how much of the purchase is left to spend, which only the second reading
      // shows.
      const then = standing()
      // What is left of the purchase pays for the next goods.
      await type('سكر', 1)
      return [then, standing()]
    }
    // Only the raise of rice has to name the purchase. The first goods of a product take from an
    // earlier purchase that has money left without being told.
    const paidFirst = await live(
      () => spend(paid),
      () => type(name, stock, before ? 'bought' : undefined),
    )
    // Where rice has no opening figure of its own, its first five may be on offer beside the
    // raise. The slice keeps a single lot, the first in the list, which is the one typed last.
    const typedFirst = await live(
      () => type(name, stock),
      () => spend(paid, idsOf(name).slice(0, 1)),
    )
    expect(typedFirst).toEqual(paidFirst)

    const never = await live(
      () => type(name, stock),
      () => spend(paid),
    )
    // The third step saves the same expense with an empty list. That must leave no trace of the
    // naming, so the outcome has to equal that of an expense which never named its goods.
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
    // Oil takes 12_000 and tea 4_000, in that order, and sugar would take another 10_000. An
    // expense of 30_000 covers the first two and leaves 14_000 for the sugar, while one of 5_000
    // does not even cover the oil.
    const live = async (first: number, ...later: number[]) => {
      await begin(10_000)
      setDay(2)
      await spend(first)
      await type('زيت', 6)
      await type('شاي', 2)
      setDay(3)
      // No goods are named here, so each save changes nothing but the amount.
      for (const amount of later) await spend(amount)
      const then = standing()
      await type('سكر', 5)
      return [then, standing()]
    }
    const [first = 0, ...later] = amounts
    // Only the last amount may count: 30_000, then 1_000, then 12_000 has to end like 12_000 from
    // the start, with nothing lost on the way through the low figure.
    expect(await live(first, ...later)).toEqual(await live(later.at(-1) ?? 0))
  },
)

it.each([
  {
    what: 'expense is deleted',
    // Each change returns its own undo, which closes over what the undo needs, such as the deleted
    // record.
    change: async () => {
      const expense = await deleteExpense('bought')
      return () => expense && restoreExpense(expense)
    },
  },
  {
    what: 'expense turns out to be for something else',
    change: async () => {
      await setExpenseStockPurchase('bought', false)
      return () => setExpenseStockPurchase('bought', true)
    },
  },
  {
    what: 'expense is voided with its voucher',
    change: async () => {
      await voidMoneyRecord({ kind: 'expense', expenseId: 'bought' })
      // The trash is read when the undo runs, not before, so it holds what this round has just
      // voided.
      return async () => restoreTrash(await storedTrash())
    },
  },
  {
    what: 'bill is deleted',
    buy: billFor,
    change: async () => {
      const bill = await deleteEntry('bought')
      return () => bill && restoreEntry(bill)
    },
  },
])(
  'gives new products to their owner when the $what that had paid for them',
  async ({ buy = spend, change }) => {
    // 13_000 pays for the oil in full (12_000) and for 1_000 of the tea, which is worth 4_000. The
    // tea is therefore still on offer for what is left, and the oil is not.
    await begin(10_000)
    setDay(2)
    await buy(13_000)
    await type('زيت', 6)
    await type('شاي', 2)
    const now = () => ({ ...standing(), offered: offered().map(({ product }) => product.name) })
    const before = now()
    expect(before.offered).toEqual(['شاي'])
    setDay(3)
    // Done twice, because an undo that leaves something behind may only show when the same change
    // is made again.
    for (const _time of ['once', 'again']) {
      const undo = await change()
      const { shelves, books } = standing()
      // With the purchase gone, both products belong to the owner in full. The books must equal
      // the shelves, 26_000, and not fall short by the 13_000 that is no longer paid.
      expect(books).toBe(shelves)
      await undo()
      expect(now()).toEqual(before)
    }
  },
)

it('gives new products to their owner once where two phones delete the bill that had paid for them', async () => {
  await begin(10_000)
  setDay(2)
  await billFor(12_000)
  await type('زيت', 6)
  // The state before the deletion is kept, so that a second phone can start from it and delete the
  // same bill without knowing of the first. The stock moves that the first deletion left are then
  // brought in on top. Rice for 10_000 and oil for 12_000 make 22_000; giving the oil to its owner
  // twice would put 34_000 in the books.
  const unseen = getData()
  await deleteEntry('bought')
  const { stockMoves } = getData()
  await openTestBusiness({ ...unseen, settings: unseen.settings ?? {} })
  await deleteEntry('bought')
  await seed({ stockMoves })
  expect(standing()).toMatchObject({ shelves: 22_000, books: 22_000, profit: 0 })
})

it.each([
  {
    what: 'an expense for one that was deleted',
    buy: () => spend(12_000),
    anew: [() => deleteExpense('bought'), () => spend(12_000, undefined, 'anew')],
  },
  {
    what: 'a bill for one that was deleted',
    buy: () => billFor(12_000),
    anew: [() => deleteEntry('bought'), () => billFor(12_000, 'anew')],
  },
  {
    what: 'a bill for the expense that turned out to have paid it',
    buy: () => spend(12_000),
    anew: [() => payAli(12_000), () => billFor(12_000, 'anew')],
  },
])('takes $what, though nobody names its goods', async ({ buy, anew }) => {
  await begin(10_000)
  setDay(2)
  // The oil takes the 12_000 of the first purchase by itself. Once that is gone the oil is its
  // owner's, and the new purchase of the same amount has to take its place; otherwise the books
  // would hold 12_000 for the oil and 12_000 for goods still to come.
  await buy()
  await type('زيت', 6)
  const before = standing()
  setDay(3)
  for (const step of anew) await step()
  expect(standing()).toMatchObject({ shelves: before.shelves, books: before.books, profit: before.profit })
})

it.each([
  {
    what: 'some of its money is for goods that had named the deleted one',
    buy: [() => billFor(12_000), () => type('زيت', 3), () => type('أرز', 8, 'bought')],
    anew: [() => deleteEntry('bought'), () => billFor(6_000, 'anew')],
    worth: 22_000,
  },
  {
    what: 'two are typed anew',
    buy: [
      () => billFor(8_000),
      () => type('زيت', 4),
      () => billFor(12_000, 'another'),
      () => type('أرز', 11, 'another'),
    ],
    anew: [
      () => deleteEntry('bought'),
      () => deleteEntry('another'),
      () => billFor(12_000, 'anew'),
      () => billFor(8_000, 'last'),
    ],
    worth: 30_000,
  },
  {
    what: 'it is saved twice',
    buy: [() => billFor(12_000), () => billFor(12_000, 'another'), () => type('زيت', 12)],
    anew: [
      () => deleteEntry('bought'),
      () => deleteEntry('another'),
      () => billFor(12_000, 'anew'),
      () => billFor(12_000, 'anew'),
    ],
    worth: 34_000,
  },
])('takes from the owner no more than a new bill has paid where $what', async ({ buy, anew, worth }) => {
  // worth is what the products come to in the end. In the last case it is ten for rice and 24 for
  // twelve of oil, or 34_000. The new bill is saved twice under one id and has paid 12_000, so it
  // may take that much from the owner once. Taking it twice would leave the books at 22_000.
  await begin(10_000)
  setDay(2)
  for (const step of buy) await step()
  setDay(3)
  for (const step of anew) await step()
  expect(standing()).toMatchObject({ shelves: worth, books: worth, profit: 0 })
})

it.each([0, 4_000, 18_000])(
  'gives new products to their owner with the bills of a deleted supplier, who was paid %d of 18000',
  async (paid) => {
    await begin(10_000)
    await seed({ suppliers: [aSupplier({ id: 'ali' })] })
    setDay(2)
    await billFor(12_000)
    await billFor(6_000, 'another')
    await type('زيت', 9)
    // Nothing is paid in the case of 0, so no payment is saved at all.
    if (paid) await payAli(paid, 'paid')
    setDay(3)
    await deleteSupplier('ali')
    // Nine of oil are worth 18_000, just what the two bills paid, and rice adds 10_000. How much
    // of the bills had been settled must not show in stock or profit.
    expect(standing()).toMatchObject({ shelves: 28_000, books: 28_000, profit: 0 })
  },
)

it.each(['before', 'after'])(
  'leaves a bill its own goods, typed %s a product is deleted that was there from the start',
  async (order) => {
    await begin()
    const productId = getData().catalog?.[0]?.id
    await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId, costAtSale: 2_000 })] }))
    // One of the five is sold first, so four are left, worth 8_000. Deleting the product takes
    // exactly that from the equity. The 3_000 of the bill names no goods and must stay in the
    // books, whichever comes first.
    const { equity } = standing()
    setDay(2)
    const steps = [() => billFor(3_000), () => deleteProducts([productId ?? ''])]
    for (const step of order === 'before' ? steps : steps.reverse()) await step()
    expect(standing()).toMatchObject({ shelves: 0, books: 3_000, equity: equity - 8_000 })
  },
)

it('leaves more goods of the first day to the next purchase, once theirs is used up', async () => {
  await begin(10_000)
  setDay(2)
  await type('شاي', 10)
  await nextMoment()
  // The first ten of tea use up this purchase entirely, 10 times 2_000. The five typed next are
  // worth 10_000 and have to be free for the second one, although they belong to the same product
  // and day.
  await spend(20_000, idsOf('شاي'))
  await type('شاي', 15)
  await spend(10_000, idsOf('شاي'), 'next')
  expect(standing()).toMatchObject({ shelves: 40_000, books: 40_000, profit: 0 })
})

describe('a raise whose cost was mistyped, and is put right on the same day', () => {
  // Returns a step instead of running it, so the product is looked up only when its turn comes.
  // Without a cost, the step changes the quantity alone.
  const rice = (stock: number, costPrice?: number, boughtBy?: string) => () => {
    const product = { id: getData().catalog?.[0]?.id, name: 'أرز', stock, costPrice }
    return saveProduct(withoutAbsent(product), undefined, { boughtBy })
  }
  // Names only raises, not the goods a product began with. It is also used as a step itself, where
  // it is called without an amount and pays 12_000, the worth of six at 2.
  const pay = (amount = 12_000) =>
    spend(
      amount,
      offered().flatMap(({ move }) => (isRaise(move) ? move.id : [])),
    )
  const live = async (steps: readonly (() => unknown)[]) => {
    await begin(10_000)
    setDay(2)
    for (const step of steps) {
      await nextMoment()
      await step()
    }
  }

  // Six more at 2 each are there in the end.
  it.each([
    { what: 'it was too high', steps: [rice(11, 20_000), rice(11, 2_000)] },
    { what: 'it was too low', steps: [rice(11, 200), rice(11, 2_000)] },
    { what: 'it is still wrong at first', steps: [rice(11, 20_000), rice(11, 200), rice(11, 2_000)] },
    { what: 'the same save puts the quantity right', steps: [rice(111, 20_000), rice(11, 2_000)] },
    { what: 'the quantity is put right before it', steps: [rice(111, 20_000), rice(11), rice(11, 2_000)] },
    { what: 'the quantity is put right after it', steps: [rice(111, 20_000), rice(111, 2_000), rice(11)] },
    { what: 'there were two', steps: [rice(8, 20_000), rice(11), rice(11, 2_000)] },
    {
      what: 'its purchase had been deleted',
      steps: [rice(11, 20_000), pay, () => deleteExpense('bought'), rice(11, 2_000)],
      profit: 0,
    },
  ])('is worth what it was, before and after it names its purchase: $what', async ({ steps, profit }) => {
    // A raise that names no purchase counts as profit, here 6 times 2_000. Naming the purchase
    // takes that back to 0. Where the purchase had been deleted, the goods are their owner's
    // already, so there is no profit even before paying.
    await live([...steps, () => expect(standing()).toMatchObject({ profit: profit ?? 12_000 }), pay])
    expect(standing()).toMatchObject({ shelves: 22_000, books: 22_000, profit: 0 })
  })

  // The cost of the sale is whatever the product shows at that moment, so a mistyped cost gets
  // into the invoice as well and has to be put right there later.
  const sell = (qty: number) => () => {
    const { id: productId, costPrice: costAtSale } = getData().catalog?.[0] ?? {}
    const items = [anInvoiceLine({ productId, qty, unitPrice: 3_000, costAtSale })]
    return saveInvoice(anInvoiceInput({ date: isoDay(), items }))
  }

  // The ten that are added to the first five are worth 20_000 at the right cost.
  const paid = () => pay(20_000)

  // Eight of fifteen are sold, at 3 each.
  it.each([
    { what: 'it was too high', steps: [rice(15, 20_000), sell(8), rice(7, 2_000), paid] },
    { what: 'it was too low', steps: [rice(15, 200), sell(8), rice(7, 2_000), paid] },
    {
      what: 'it is still wrong at first',
      steps: [rice(15, 20_000), sell(3), rice(12, 200), sell(5), rice(7, 2_000), paid],
    },
    { what: 'there were two', steps: [rice(10, 20_000), rice(15), sell(8), rice(7, 2_000), paid] },
    {
      what: 'its purchase was there',
      steps: [() => spend(20_000), rice(15, 20_000, 'bought'), sell(8), rice(7, 2_000)],
    },
  ])('leaves the profit what it was where some were sold meanwhile: $what', async ({ steps }) => {
    await live(steps)
    // Seven are left at 2 each, and eight were sold at a gain of 1 each. A wrong cost at the time
    // of a sale must not remain in the profit.
    expect(standing()).toMatchObject({ shelves: 14_000, books: 14_000, profit: 8_000 })
  })

  it.each([
    { what: 'typed before it', steps: [rice(15, 2_000), rice(15, 2_500), paid], profit: 0 },
    { what: 'with a sale between', steps: [rice(15, 2_000), sell(4), rice(11, 2_500), paid], profit: 4_000 },
    {
      what: 'typed after it',
      steps: [() => spend(20_000), rice(15, 2_000, 'bought'), sell(4), rice(11, 1_500)],
      profit: 4_000,
    },
  ])('had been right where its purchase paid for it: the other is a new price, $what', async (day) => {
    // 20_000 pays for ten at exactly 2 each, which shows that the first cost was right. The second
    // one is then a new price and must leave earlier sales alone: four sold at 3 still gain 4_000.
    await live(day.steps)
    expect(standing().profit).toBe(day.profit)
  })

  it('leaves the profit what it was where more were sold than had been typed', async () => {
    // Ten were typed and twelve are sold, so two of them come from the first five. Three remain at
    // 2 each, and the gain is 12 times 1.
    await live([rice(15, 20_000), sell(12), rice(3, 2_000), paid])
    expect(standing()).toMatchObject({ shelves: 6_000, books: 6_000, profit: 12_000 })
  })

  it('may be a new price once all of them are sold', async () => {
    // Twenty were typed and twenty are sold, so the later cost can hold for the remaining five
    // alone: 5 times 2_500 is 12_500, and the twenty sales keep their gain of 1 each.
    await live([rice(25, 2_000), sell(20), rice(5, 2_500), () => pay(40_000)])
    expect(standing()).toMatchObject({ shelves: 12_500, books: 12_500, profit: 20_000 })
  })

  it.each([{ day: 2 }, { day: 3 }])(
    'leaves others alone that its purchase had paid for: typed on day 2, and on day $day',
    async ({ day }) => {
      // One expense pays for two raises of six, 12_000 each. Only the second was mistyped, so
      // putting it right must not change what the first took, even when both were typed on the
      // same day.
      await live([
        () => spend(24_000),
        rice(11, 2_000, 'bought'),
        () => setDay(day),
        rice(17, 20_000, 'bought'),
        rice(17, 2_000),
      ])
      expect(standing()).toMatchObject({ shelves: 34_000, books: 34_000, profit: 0 })
    },
  )
})

describe('goods that name the purchase which is written after them', () => {
  const bill = (amount: number, ...names: string[]) => {
    // Looked up before the bill is written, while the goods are still on offer. The naming then
    // goes into the same writes as the bill. With no names there is no callback, and the bill
    // stands for goods still to come. No id is given here, so the tests find the bill among the
    // entries.
    const goodsIds = idsOf(...names)
    return addSupplierBill('ali', amount, isoDay(), '', { stockPurchase: true }, undefined, {
      nameGoods: goodsIds.length > 0 ? (writes, row) => nameTypedGoods(writes, row, { goodsIds }) : undefined,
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
    // untyped is what the books hold beyond the shelves, and more is what the steps add to the
    // 30_000. Of the unnamed goods only the raise of rice counts as profit, four at 2 or 8_000;
    // the oil is new and belongs to its owner. In the mistyped cases 509 and then 14 come to a
    // single raise of five, worth 10_000.
    for (const step of live) {
      await nextMoment()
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
    // The oil was typed on day 2 and is paid for on day 4. The assets as of day 2 must stay what
    // they were, since that day may be closed by then.
    const before = assetsOn(typedOn)
    await spend(12_000, idsOf('زيت'))
    expect(assetsOn(typedOn)).toBe(before)
    await closeBooks(typedOn, [])
    // Deleting is still allowed although the oil lies in the closed period. The oil goes back to
    // its owner, and the 8_000 of profit is the raise of rice, which nothing has named.
    await deleteExpense('bought')
    expect(standing()).toMatchObject({ shelves: 30_000, books: 30_000, profit: 8_000 })
  })

  it('are none whose bill has come since, until that is deleted', async () => {
    const names = () => offered().map(({ product }) => product.name)
    // Dated day 1, before both products were typed, so its goods are the ones found on the shelves
    // later. Each line carries the moment of that find in foundAt, which keeps six of oil and four
    // of rice from being counted again.
    const bill = { id: 'delivery', date: addDays(isoDay(), -3) }
    const lineOf = (name: string, qty: number) => {
      const { catalog, stockMoves } = getData()
      const product = catalog?.find((each) => each.name === name)
      const found = product && foundBefore(bill, { product, qty }, stockMoves, isoDay())
      return aPurchaseItem({ productId: product?.id, qty, unitCost: 2_000, foundAt: found?.at })
    }
    const items = [lineOf('زيت', 6), lineOf('أرز', 4)]
    await savePurchase(aPurchase({ ...bill, items, goodsTotal: 20_000, createdAt: undefined }))
    expect(standing()).toMatchObject({ shelves: 30_000, books: 30_000 })
    // A bill that accounts for these goods takes them off the offer. Deleting it leaves them
    // unexplained, so they come back, the latest first.
    expect(names()).toEqual([])
    await deletePurchase('delivery')
    expect(names()).toEqual(['أرز', 'زيت'])
  })

  it('are those of the last thirty days that are in an open period, and that nothing has paid for', async () => {
    const names = () => offered().map(({ product }) => product.name)
    expect(names()).toEqual(['أرز', 'زيت'])
    await spend(8_000, idsOf('أرز'), 'other')
    expect(names()).toEqual(['زيت'])
    // The oil was typed on day 2, so it is 31 days old here and just past the limit. The rice is
    // missing because it has been paid for.
    setDay(33)
    expect(names()).toEqual([])
    setDay(4)
    await closeBooks(isoDay(), [])
    expect(names()).toEqual([])
  })
})

describe('a purchase that was for these goods alone, at another cost than theirs,', () => {
  // Takes the place of the outer begin() within this block: it creates tea at a cost of 1 and a
  // price of 2, and opens no business.
  const begin = (stock: number) =>
    saveProduct({ id: 'tea', name: 'شاي', trackStock: true, stock, costPrice: 1_000, salePrice: 2_000 })
  const buy = async (qty: number) => {
    await begin(0)
    const items = [aPurchaseItem({ productId: 'tea', qty, unitCost: 1_000 })]
    await savePurchase(aPurchase({ items, goodsTotal: qty * 1_000, date: isoDay() }))
  }
  const sell = (qty: number) => {
    const items = [anInvoiceLine({ productId: 'tea', qty, unitPrice: 2_000 })]
    return saveInvoice(anInvoiceInput({ items, date: isoDay() }))
  }
  const buyAndSell = async (qty: number) => {
    await buy(10)
    await sell(qty)
  }
  const tea = () => productsNow(getData())?.find(({ id }) => id === 'tea')

  // Thirty more are bought for 60_000. With ten on the shelf at 1, the average is (10_000 +
  // 60_000) / 40 = 1_750. With none or fewer on the shelf there is nothing to average with, and
  // the cost is 60_000 / 30 = 2_000.
  const SHELVES = [
    { had: 'some were bought', start: () => buy(10), cost: 1_750 },
    { had: 'some came with the product', start: () => begin(10), cost: 1_750 },
    { had: 'there were none yet', start: () => begin(0), cost: 2_000 },
    { had: 'all had been sold', start: () => buyAndSell(10), cost: 2_000 },
    { had: 'more had been sold', start: () => buyAndSell(15), cost: 2_000 },
  ]

  it.each(
    SHELVES.flatMap((shelf) =>
      OPENINGS.slice(0, 2).flatMap((opening) => [0, 2].map((day) => ({ ...shelf, ...opening, day }))),
    ),
  )('is their cost where $had, $day days later, and $are', async ({ start, cost, opening, day }) => {
    setDay(0)
    await openTestBusiness()
    if (opening)
      await saveSettings({ opening: { date: '2024-01-01', cash: 50_000, bank: 0, stock: opening } })
    await start()
    const before = standing()
    setDay(day)
    await billFor(60_000)
    await saveProduct({ id: 'tea', name: 'شاي', stock: (tea()?.stock ?? 0) + 30 }, undefined, {
      boughtBy: 'bought',
      boughtAt: 2_000,
    })
    const after = standing()
    expect(tea()?.costPrice).toBe(cost)
    // The gap between books and shelves may have been there before, so only its change is checked.
    // The margin of 10 leaves room for rounding.
    const beside = ({ books, shelves }: typeof after) => books - shelves
    expect(Math.abs(beside(after) - beside(before))).toBeLessThan(10)
    // What had been missing was taken for as cheap as the rest.
    const missing = Math.max(0, -before.shelves)
    expect(Math.abs(after.profit - before.profit + missing)).toBeLessThan(10)
  })

  it.each([0, 2])('is their cost where it is written after them, %d days later', async (day) => {
    setDay(0)
    await openTestBusiness()
    await buy(10)
    await nextMoment()
    setDay(day)
    await saveProduct({ id: 'tea', name: 'شاي', stock: 40 })
    await nextMoment()
    await sell(20)
    await addSupplierBill('ali', 60_000, isoDay(), '', { stockPurchase: true }, undefined, {
      givenId: 'bought',
      nameGoods: (writes, bill) =>
        nameTypedGoods(writes, bill, { goodsIds: idsOf('شاي'), isAllTheirs: true }),
    })
    expect(tea()?.costPrice).toBe(1_750)
    // The twenty were sold before the bill was written, yet their cost is told anew too: the gain
    // is 20 times 250, or 5_000, and the twenty that are left are worth 35_000.
    expect(standing()).toMatchObject({ shelves: 35_000, books: 35_000, profit: 5_000 })
    await sell(20)
    expect(standing()).toMatchObject({ shelves: 0, books: 0, profit: 10_000 })
  })

  // Ten of each had been bought at 1 each. Then thirty of tea and ten of the others were typed, and 80 paid for tea and oil.
  it.each([
    { what: 'it had paid more', paid: 88_000, forTea: 66_000 },
    { what: 'it had paid less', paid: 72_000, forTea: 54_000 },
    { what: 'it had been mistyped by far', paid: 8_000, forTea: 6_000 },
    { what: 'some of it had been left for others', first: 95_000, paid: 100_000, forTea: 75_000 },
    { what: 'it was for fewer', paid: 66_000, goods: ['tea'], forTea: 66_000 },
    { what: 'it was for more, and cheaper', paid: 60_000, goods: ['tea', 'oil', 'salt'], forTea: 40_000 },
    { what: 'it was for others', paid: 20_000, goods: ['salt'], forTea: 60_000 },
  ])('tells it anew where somebody says so as it is put right, until that is undone: $what', async (edit) => {
    // forTea is the tea's part of the new amount, shared by what the goods are worth at that
    // point. After the first 80_000, thirty of tea stand at 60_000 and ten of oil at 20_000, while
    // ten of salt are still worth 10_000. A purchase of 88_000 for tea and oil thus gives tea
    // three quarters, 66_000; one of 60_000 for all three gives it six ninths, 40_000.
    const { paid, forTea, first = 80_000, goods } = edit
    setDay(0)
    await openTestBusiness()
    await saveSettings({ opening: { date: '2024-01-01', cash: 500_000, bank: 0, stock: 0 } })
    const ids = ['tea', 'oil', 'salt']
    for (const id of ids)
      await saveProduct({ id, name: id, trackStock: true, stock: 0, costPrice: 1_000, salePrice: 2_000 })
    const items = ids.map((productId) => aPurchaseItem({ productId, qty: 10, unitCost: 1_000 }))
    await savePurchase(aPurchase({ items, goodsTotal: 30_000, date: isoDay() }))
    setDay(2)
    for (const id of ids) await saveProduct({ id, name: id, stock: id === 'tea' ? 40 : 20 })
    await spend(80_000, idsOf('tea', 'oil'), 'bought', true)
    // Saved again without saying that all of it is for these goods. A higher amount then leaves
    // its surplus for others and does not change their cost: of 95_000, 15_000 is left over.
    await spend(first)
    await nextMoment()
    await sell(5)
    setDay(3)
    const now = () => ({ ...standing(), costs: getData().stockMoves?.map(({ unitCost }) => unitCost) })
    const before = now()
    const expense = getData().expenses?.[0]
    // Taken before the edit, because the undo needs both the goods that were named and what each
    // had cost. The expense alone would not bring those costs back.
    const goodsBefore = { goodsIds: idsOf('tea', 'oil'), costsBefore: costsOfGoods(offered('bought')) }

    await spend(paid, goods && idsOf(...goods), 'bought', true)
    const cost = (10_000 + forTea) / 40
    expect(tea()?.costPrice).toBeCloseTo(cost, 0)
    const { shelves, books, profit } = standing()
    const unpaid = offered('bought').flatMap(({ isNamed, worth }) => (isNamed ? [] : worth))
    expect(Math.abs(books - shelves)).toBeLessThan(10)
    // The profit has two parts: the gain on the five of tea, and the raises that the purchase does
    // not name. With 88_000, tea costs 1_900 and gains 500, and the salt adds 10_000.
    expect(Math.abs(profit - 5 * (2_000 - cost) - sumOf(unpaid, Number))).toBeLessThan(10)
    if (expense) await restoreExpense(expense, goodsBefore)
    expect(now()).toEqual(before)
  })

  it('does not tell it anew where some of them are in a closed period', async () => {
    setDay(0)
    await openTestBusiness()
    await buy(10)
    setDay(2)
    await saveProduct({ id: 'tea', name: 'شاي', stock: 20 })
    const typedOn = isoDay()
    setDay(3)
    await spend(30_000, idsOf('شاي'))
    await saveProduct({ id: 'tea', name: 'شاي', stock: 30 }, undefined, { boughtBy: 'bought' })
    await closeBooks(typedOn, [])
    // Telling the cost anew would change the goods typed on day 2, which is closed now, so this
    // save is refused as a whole. The same expense saved without that claim goes through, and the
    // cost stays at 1.
    await expect(spend(30_000, undefined, 'bought', true)).rejects.toThrow()
    await spend(30_000)
    expect(tea()?.costPrice).toBe(1_000)
  })

  // The id is fixed, so a second call puts the first bill right instead of adding another.
  const deliver = (unitCost: number) => {
    const items = [aPurchaseItem({ productId: 'tea', qty: 10, unitCost })]
    return savePurchase(aPurchase({ id: 'delivery', items, goodsTotal: 10 * unitCost, date: isoDay() }))
  }

  it('is still their cost once an earlier bill is put right, also where that of one is rounded', async () => {
    setDay(0)
    await openTestBusiness()
    await begin(0)
    await deliver(2_609)
    await billFor(60_000)
    // Twenty-three for 60_000 cost 2_608.7 each, which rounds to 2_609. The expected average
    // divides the whole amount, so the result may not drift by what rounding adds over the pieces.
    await saveProduct({ id: 'tea', name: 'شاي', stock: 33 }, undefined, { boughtBy: 'bought' })
    await deliver(1_000)
    expect(tea()?.costPrice).toBeCloseTo((10_000 + 60_000) / 33, 0)
  })

  it.each([
    { what: 'it told another', boughtAt: 2_000, meanwhile: undefined },
    { what: 'it told the average', boughtAt: undefined, meanwhile: undefined },
    { what: 'it was deleted by then', boughtAt: 2_000, meanwhile: () => deleteEntry('bought') },
  ])('is still their cost once an earlier bill is put right: $what', async ({ boughtAt, meanwhile }) => {
    setDay(0)
    await openTestBusiness()
    await begin(0)
    // Without boughtAt the goods take the average, so the delivery is at 2 here and the average
    // equals 60_000 / 30. Otherwise it is at 1_800 and differs from it. Once the delivery is put
    // right to 1 each, both come to 70_000 / 40.
    await deliver(boughtAt ? 1_800 : 2_000)
    await billFor(60_000)
    await saveProduct({ id: 'tea', name: 'شاي', stock: 40 }, undefined, { boughtBy: 'bought', boughtAt })
    const deleted = await meanwhile?.()
    await deliver(1_000)
    if (deleted) await restoreEntry(deleted)
    expect(tea()?.costPrice).toBe(1_750)
    expect(standing()).toMatchObject({ shelves: 70_000, books: 70_000, profit: 0 })
  })

  it('is their cost where two lots of a product had been typed before it', async () => {
    setDay(0)
    await openTestBusiness()
    await buy(10)
    setDay(2)
    await saveProduct({ id: 'tea', name: 'شاي', stock: 40 })
    await nextMoment()
    await sell(20)
    await nextMoment()
    await saveProduct({ id: 'tea', name: 'شاي', stock: 40 })
    await addSupplierBill('ali', 100_000, isoDay(), '', { stockPurchase: true }, undefined, {
      givenId: 'bought',
      nameGoods: (writes, bill) =>
        nameTypedGoods(writes, bill, { goodsIds: idsOf('شاي'), isAllTheirs: true }),
    })
    // Fifty were typed for 100_000, 2 each. Ten at 1 and thirty at 2 average 1_750, so the twenty
    // sold gain 5_000 and the twenty left are worth 35_000. The second lot adds 40_000.
    expect(standing()).toMatchObject({ shelves: 75_000, books: 75_000, profit: 5_000 })
  })
})

// Everything happens on day 0, where typed goods could be taken for part of the opening stock.
// Five were there, the delivery brings five, and the last step adds ten for the 20_000 of the
// bill: twenty at 2, with no profit.
it('has more goods in the books that a purchase has paid for on the first day of their product', async () => {
  await begin(10_000)
  const productId = getData().catalog?.[0]?.id
  const items = [aPurchaseItem({ productId, qty: 5, unitCost: 2_000 })]
  await savePurchase(aPurchase({ items, goodsTotal: 10_000, date: isoDay() }))
  await billFor(20_000)
  await type('أرز', 20, 'bought')
  expect(standing()).toMatchObject({ shelves: 40_000, books: 40_000, profit: 0 })
})
