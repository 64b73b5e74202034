/*
 * Takes a business through a move from an older system and back again, checking the figures after
 * the imports, after the repair of old invoices and after either is undone. Every test opens a
 * business of its own and reads the outcome from the snapshot, directly or through small helpers.
 * A mark ties imported records to the move's batch, and undoMigration finds them by that batch.
 * Goods are compared through the journal and debts through the customer's balance, so a step that
 * moves either one fails here even when the single records look right.
 */
import { saveSettings } from '@/books/frame/settings'
import { importParties } from '@/books/imports/importParties'
import { importProducts } from '@/books/imports/importProducts'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { purgeTrash } from '@/books/trash/purgeTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { planPriorSalesImport } from '@/core/imports/migration/priorSheet'
import { customerBalances } from '@/core/imports/migration/repairPlan'
import { ACCOUNT } from '@/core/money/chart'
import { IMPORTED_PREFIX } from '@/core/records/marks'
import { stockValue } from '@/core/reports/stockFigures'
import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { capabilitiesFor } from '@/core/team/capabilities'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { finishMoveImport, moveImportOptions } from './moveImport'
import { currentMigration, migrationMark } from './moveRecord'
import { priorSalesNow, writePriorSales } from './priorSales'
import { runRepair } from './repair'
import { saveMigrationMoney, setMigrationStart, setMigrationStock } from './startOfBooks'
import { undoMigration } from './undoMigration'
import { undoRepair } from './undoRepair'

const OWNER = capabilitiesFor('owner')
const START = '2024-01-01'

const openings = () =>
  (getData().entries ?? []).filter(({ kind }) => kind === 'opening').map(({ amount, date }) => [amount, date])

/**
 * The first call creates the move's record with a copy of the opening figures of that moment. The
 * later calls find that record and leave the copy alone, which is what lets the undo return to the
 * figures from before all of them.
 */
async function moveIn() {
  await setMigrationStart(START)
  await saveMigrationMoney({ cash: 500_000, bank: 200_000, wallets: { sadad: 7_000 } })
  // Rounded to a whole amount on the way in: 1,234.6 is stored as 1,235.
  await setMigrationStock(1_234.6)
  const people = [{ outcome: 'add', name: 'منى', opening: 40_000 }] as const
  const mark = await migrationMark('زبائن.xlsx')
  await importParties('customers', people, undefined, { mark, openingDate: START })
  const { rows } = planPriorSalesImport([['month', 'sales'], ...months()], [])
  expect(await writePriorSales(rows, { mark, source: 'تقرير' })).toEqual({ added: rows.length, updated: 0 })
}

/**
 * The index starts at 0, so the months run from 2023-1 to 2023-12 without a leading zero.
 */
const months = () => Array.from({ length: 12 }, (_, at) => [`2023-${at + 1}`, '9'])

it('moves a business in, and takes one step or the whole of it back', async () => {
  await openTestBusiness({ settings: { opening: { date: '2024-03-01', cash: 1_000, bank: 0, stock: 0 } } })
  await moveIn()
  expect(getData().settings?.opening).toEqual({
    date: START,
    cash: 500_000,
    bank: 200_000,
    stock: 1_235,
    wallets: { sadad: 7_000 },
  })
  expect(openings()).toEqual([[40_000, START]])
  expect(priorSalesNow()[0]).toMatchObject({ id: 'm-2023-12', source: 'تقرير' })

  // One customer counts as one undone record, although his opening entry goes with him. The twelve
  // monthly totals stay, and so does the record of the move.
  expect(await undoMigration('customers')).toMatchObject({ done: 1, failed: [], restored: [] })
  expect(getData()).toMatchObject({ customers: [], entries: [], priorSales: { length: 12 } })
  // An undone step keeps its key with an empty text. A finished one holds an ISO time, which
  // begins with the 2 of the year.
  expect(currentMigration()?.done).toMatchObject({ customers: '', money: expect.stringMatching(/^2/) })

  // The customer has gone already, so the twelve monthly totals are what is left to count.
  expect(await undoMigration()).toMatchObject({
    done: 12,
    restored: ['يوم البداية', 'قيمة البضاعة', 'النقدية والمصارف'],
  })
  await writesAnswered()
  expect(currentMigration()).toBeUndefined()
  // The wallet was not in the earlier figures. It comes back as 0 and its key remains.
  expect(getData().settings?.opening).toEqual({
    date: '2024-03-01',
    cash: 1_000,
    bank: 0,
    stock: 0,
    wallets: { sadad: 0 },
  })
  await expect(undoMigration()).rejects.toThrow('لا يوجد انتقال من نظام قديم للتراجع عنه.')
})

/** As the shelves have it too. */
function goodsInJournal() {
  const { catalog, settings = {} } = getData()
  // An account without postings has no balance, and counts as 0 once the catalogue is empty.
  const value = balancesOf(journalOfLedger({ ...getData(), settings })).get(ACCOUNT.inventory) ?? 0
  expect(value).toBe(stockValue(catalog))
  return value
}

it('counts the goods of an ordinary import, before the opening figures are written down and after', async () => {
  await openTestBusiness()
  await importProducts([{ outcome: 'add', name: 'شاش', costPrice: 2_000, stock: 5 }])
  expect(goodsInJournal()).toBe(10_000)
  // The written 10,000 equals 5 × 2,000 from the first import. The second adds 3 × 1,000, and
  // 13,000 shows that the first goods are neither lost nor counted twice.
  await saveSettings({ opening: { date: START, cash: 0, bank: 0, stock: 10_000 } })
  await importProducts([{ outcome: 'add', name: 'قطن', costPrice: 1_000, stock: 3 }])
  expect(goodsInJournal()).toBe(13_000)
})

it('leaves the goods of a product that was sold from, when the products are taken back', async () => {
  await openTestBusiness()
  const { mark } = await moveImportOptions('أصناف.xlsx')
  const products = ['أرز', 'زيت'].map((name) => ({
    outcome: 'add' as const,
    name,
    costPrice: 2_000,
    stock: 5,
  }))
  await importProducts(products, undefined, { mark })
  await finishMoveImport('products')
  const productId = getData().catalog?.find(({ name }) => name === 'أرز')?.id
  await saveInvoice({
    type: 'sale',
    date: '2999-01-01',
    customerName: '',
    items: [{ productId, name: 'أرز', qty: 1, unitPrice: 3_000, costAtSale: 2_000 }],
    discount: { mode: 'amount', value: 0 },
    paymentType: 'cash',
  })
  // Two products of 5 × 2,000 make 20,000, less the one piece sold at a cost of 2,000.
  expect(goodsInJournal()).toBe(18_000)
  // The unsold product goes and the sold one keeps 4 × 2,000 = 8,000. Repeating the step, and then
  // undoing the whole move, must not take those goods away again.
  for (const step of ['products', 'products', undefined] as const) {
    expect(await undoMigration(step)).toMatchObject({ kept: [{ name: 'أرز' }] })
    expect(goodsInJournal()).toBe(8_000)
  }
})

it('takes the goods that come with the products for those on the shelves, until another value is typed', async () => {
  await openTestBusiness()
  // Runs the three calls in the order they need: the mark before the products are written, and the
  // finish after them, because it values the goods then in the books.
  const importRice = async (stock: number) => {
    const { mark } = await moveImportOptions('أصناف.xlsx')
    const rice = { outcome: 'add', name: 'أرز', costPrice: 2_000, stock } as const
    await importProducts([rice], undefined, { mark })
    await finishMoveImport('products')
    return [goodsInJournal(), getData().settings?.opening?.stock]
  }
  expect(await importRice(5)).toEqual([10_000, undefined])
  // A later file puts the first one right.
  expect(await importRice(6)).toEqual([12_000, undefined])
  expect(await undoMigration('products')).toMatchObject({ kept: [], restored: [] })
  expect(getData()).toMatchObject({ catalog: [], stockMoves: [] })
  expect(goodsInJournal()).toBe(0)

  // With goods to come, the closed period is refused while the options are made, before any
  // product is written.
  await saveSettings({ booksClosedThrough: '2999-01-01' })
  await expect(moveImportOptions('أصناف.xlsx', true)).rejects.toThrow('مقفلة')
  await saveSettings({ booksClosedThrough: undefined })

  // Now a stock value is written down, so finishing the import writes 5 × 2,000 = 10,000 over the
  // 0, and the undo has a figure to restore.
  await saveSettings({ opening: { date: START, cash: 0, bank: 0, stock: 0 } })
  expect(await importRice(5)).toEqual([10_000, 10_000])
  expect(await undoMigration('products')).toMatchObject({ restored: ['قيمة البضاعة'] })
  expect(goodsInJournal()).toBe(0)
  // The typed 77 survives the import, while the goods in the journal still come to 10,000.
  await saveSettings({ opening: { stock: 77 } })
  expect(await importRice(5)).toEqual([10_000, 77])
})

/**
 * The prefix in the notes is what sets these apart from an invoice typed in normally, such as
 * "new" below.
 */
const flat = (id: string, total: number) =>
  anInvoice({ id, number: id, total, date: '2023-06-01', notes: `${IMPORTED_PREFIX}${id}] ` })

/**
 * Owed at first: 20,000 − 8,000 on "a", 5,000 on "b" and 1,000 on "new", together 18,000.
 */
const OLD_SALES = {
  customers: [aCustomer()],
  invoices: [flat('a', 20_000), flat('b', 5_000), anInvoice({ id: 'new', date: '2024-02-01', total: 1_000 })],
  payments: [aPayment({ invoiceId: 'a', amount: 8_000, date: '2023-06-01' })],
}

const REPAIR = { startDate: START, mode: 'flat' } as const

const balance = () => customerBalances(getData()).get('customer-1')

function lastRepair() {
  const repair = currentMigration()?.repairs?.at(-1)
  if (!repair) throw new Error('no repair')
  return repair
}

it('makes totals of old sales without changing what anybody owes, and takes that back', async () => {
  await openTestBusiness(OLD_SALES)
  await setMigrationStart(START)
  const row = { outcome: 'update', name: 'سالم', existingId: 'customer-1', opening: 100_000 } as const
  // The opening of 100,000 carries the move's batch and brings the balance to 118,000.
  await importParties('customers', [row], undefined, { mark: await migrationMark(), openingDate: START })
  expect(balance()).toBe(118_000)

  const progress = jest.fn()
  // The total is 20,000 + 5,000, while owed leaves out the 8,000 already paid: 12,000 + 5,000 =
  // 17,000.
  expect(await runRepair(REPAIR, OWNER, progress)).toEqual({
    converted: 2,
    total: 25_000,
    owed: 17_000,
    kept: [],
    failed: [],
  })
  expect(progress).toHaveBeenLastCalledWith(2, 2)
  expect(getData()).toMatchObject({
    invoices: [{ id: 'new' }],
    payments: [],
    priorSales: [{ id: 'd-2023-06-01', sales: 25_000, invoices: 2 }],
  })
  // The debt has moved from the invoices into the opening, 100,000 + 17,000, and the 1,000 of
  // "new" makes up the same 118,000.
  expect([balance(), openings()]).toEqual([118_000, [[117_000, START]]])
  expect(lastRepair()).toMatchObject({ invoices: 2 })

  const { records, invoices } = await undoRepair(lastRepair(), OWNER)
  expect([records.failed, invoices.refused]).toEqual([[], []])
  expect(getData()).toMatchObject({ invoices: { length: 3 }, payments: { length: 1 }, priorSales: [] })
  expect([balance(), openings()]).toEqual([118_000, [[100_000, START]]])
  expect(currentMigration()?.repairs).toEqual([])

  // The opening balance is the move's again.
  await undoMigration('customers')
  // The entry went back to the move's batch with the repair undone, so undoing the customers step
  // removes it and leaves the 18,000 of the invoices.
  expect([balance(), openings()]).toEqual([18_000, []])
})

it('does not undo a repair whose invoices have left the trash', async () => {
  await openTestBusiness(OLD_SALES)
  await continueAs('manager')
  const can = capabilitiesFor('manager')
  await runRepair(REPAIR, can)
  // One missing item is enough to refuse the whole undo. The day's total stays, and so does the
  // balance: 17,000 in the opening and 1,000 on "new".
  await purgeTrash((await storedTrash()).slice(0, 1), can)
  await expect(undoRepair(lastRepair(), can)).rejects.toThrow('سلة المحذوفات')
  await writesAnswered()
  expect([getData().priorSales?.length, balance()]).toEqual([1, 18_000])
})

it('refuses a repair before its first write', async () => {
  // The start date itself is open. It is this entry, dated on the last closed day, that the repair
  // would have to change.
  const opening = aPartyEntry({ kind: 'opening', amount: 1, date: '2022-12-31' })
  await openTestBusiness({ ...OLD_SALES, entries: [opening], settings: { booksClosedThrough: '2022-12-31' } })
  await expect(runRepair(REPAIR, OWNER)).rejects.toThrow('مقفلة')
  // Permission is checked before the period, so the cashier gets this message although the books
  // are closed too.
  await expect(runRepair(REPAIR, capabilitiesFor('cashier'))).rejects.toThrow('التصحيح لصاحب النشاط')
  expect(getData()).toMatchObject({ invoices: { length: 3 }, settings: { booksClosedThrough: '2022-12-31' } })
  // Even the record of the move is created only after these checks.
  expect(currentMigration()).toBeUndefined()

  // Both old invoices fall on this day, which now has a total from elsewhere, so nothing is left
  // to convert.
  await seed({ priorSales: [{ id: 'd-2023-06-01', period: 'day', date: '2023-06-01', sales: 1 }] })
  await expect(runRepair(REPAIR, OWNER)).rejects.toThrow('لا توجد فواتير يمكن تصحيحها.')
})
