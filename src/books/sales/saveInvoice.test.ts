/*
 * Saves documents through saveInvoice into a test business and reads back what the store holds
 * afterwards: numbers, payments, stock, batches, credit and audit events. The business is opened
 * anew before each test with one customer and ten bags of rice, and the inner groups seed their
 * own rows on top of that. The groups go from new documents over batches and edits to sales whose
 * price is corrected after payment, and end with saves that are refused. Most expected figures
 * follow from those ten bags, a price of 10,000 and a cost of 2,000.
 */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveCardSettlement } from '@/books/money/cardSettlements'
import { applyCreditToInvoice, creditOf, refundCustomerCredit } from '@/books/parties/credit'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { adjustStock } from '@/books/stock/adjustments'
import { saveBatch } from '@/books/stock/batches'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { aSettlement } from '@/core/money/testing/fixtures'
import { accountBalanceOf } from '@/core/parties/remaining'
import { aHold } from '@/core/projects/testing/fixtures'
import { collectedTwice } from '@/core/sales/collectedTwice'
import type { InvoiceLine } from '@/core/sales/invoice'
import {
  aCustomer,
  anInvoice,
  anInvoiceLine,
  aPartyEntry,
  aPayment,
  aVoid,
} from '@/core/sales/testing/fixtures'
import { movesGoods } from '@/core/stock/stockMove'
import { aBatch, aProduct, aRecipe, aSerialUnit } from '@/core/stock/testing/fixtures'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { getData, publishRows, storedRow } from '@/store/state/snapshot'
import { beginFirstLoad } from '@/store/sync/progress'
import { auditEvents, continueAs, continueAsUser, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { batchesLeftNow } from '@/store/views/kept/batches'
import { addPayment, payCustomerAccount } from './collect'
import { duplicateInvoice } from './copyInvoice'
import { deleteInvoice, restoreInvoice } from './deleteInvoice'
import type { InvoiceInput } from './invoiceRecord'
import { saveInvoice } from './saveInvoice'

/**
 * The given fields come last, so a test can override the price, the cost or the links to a sale.
 */
const rice = (qty: number, fields: Partial<InvoiceLine> = {}) =>
  anInvoiceLine({ productId: 'rice', name: 'أرز', qty, unitPrice: 10_000, costAtSale: 2_000, ...fields })

/**
 * Returns the stored row and not the input, so that the expectations see what saveInvoice filled
 * in or left out.
 */
const save = async (fields: Partial<InvoiceInput> = {}) =>
  storedRow('invoices', await saveInvoice(anInvoiceInput(fields)))

const stockOf = (id: string) => storedRow('catalog', id)?.stock

/**
 * The numbers are sorted as text, where '10' would come before '2'. That does no harm as long as
 * the compared numbers have one digit.
 */
const numbers = () =>
  getData()
    .invoices?.map(({ number }) => number)
    .sort()

// The city, the unit and the month of warranty are there to be copied into a sale. The stock of 10
// is the start of the stock sums below.
beforeEach(() =>
  openTestBusiness({
    customers: [aCustomer({ city: 'مصراتة' })],
    catalog: [aProduct({ id: 'rice', stock: 10, unit: 'كيس', warrantyMonths: 1 })],
  }),
)

describe('a new document', () => {
  it('that a cashier saves without a line reaches the owner once, numbered, paid and out of the stock', async () => {
    await continueAs('cashier', { series: 'ب' })
    // Both sales are saved while the database cannot be reached, so the stock of 7 below is the
    // cashier's own count: 10 - 2 - 1.
    await setDatabaseLine({ state: 'unreachable' })
    await save({ items: [rice(2)], initialPaid: 20_000, customerId: undefined, customerName: 'علي' })
    await save({ items: [rice(1)] })
    expect(stockOf('rice')).toBe(7)

    // Seen by the owner, the stock is still 7. It would be 4 if the sales were counted a second
    // time on arrival.
    await continueAsUser()
    expect(numbers()).toEqual(['ب-1', 'ب-2'])
    expect(getData().payments).toMatchObject([{ amount: 20_000, method: 'cash', note: 'دفعة أولى' }])
    // The usage counts the two sales, not the three bags in them.
    expect(storedRow('catalog', 'rice')).toMatchObject({ stock: 7, usageCount: 2 })
  })

  it('shares no number, no new customer and no credit with one that is saved in the same instant', async () => {
    // A negative entry is credit of the customer, here 15,000 for two sales of 10,000 each.
    await seed({ entries: [aPartyEntry({ amount: -15_000 })] })
    const stranger = { customerId: undefined, customerName: 'علي' }
    // Two saves are for the known customer and two for the same new name. Run side by side without
    // a turn, they could read the same last number, the same credit and a list still without the
    // new customer.
    await Promise.all([save(), save(), save(stranger), save(stranger)])

    expect(numbers()).toEqual(['1', '2', '3', '4'])
    expect(getData().customers).toHaveLength(2)
    // The first sale uses 10,000 of the credit and the second the remaining 5,000. The amounts are
    // put in order because it does not matter which sale came first.
    expect(
      getData()
        .payments?.map(({ amount }) => amount)
        .sort((a, b) => a - b),
    ).toEqual([5_000, 10_000])
  })

  it('is written once when a double tap sends its id twice', async () => {
    const sale = { id: 'tapped', items: [rice(2)], initialPaid: 20_000 }
    // Written twice, the sale would leave 6 in the stock and two payments of 20,000.
    await Promise.all([save(sale), save(sale)])
    expect([numbers(), getData().payments?.length, stockOf('rice')]).toEqual([['1'], 1, 8])
  })

  it("steps over the numbers of documents and voids, but not over a receipt's", async () => {
    // The void numbered 2 uses up that number among the documents, while the 3 belongs to a
    // receipt and stays free for the next sale. The quote then gets Q-4, so it counts on in the
    // same row as the sales.
    const voids = [aVoid({ number: '2' }), aVoid({ id: 'void-2', number: '3', kind: 'receipt' })]
    await seed({ invoices: [anInvoice({ number: '1' })], voids })
    expect((await save())?.number).toBe('3')
    expect((await save({ type: 'quote' }))?.number).toBe('Q-4')
  })

  it("freezes the customer's details and balance, and completes its lines", async () => {
    // The balance before this sale is 4,000 owed less 9,000 of credit, hence -5,000.
    await seed({
      invoices: [anInvoice({ total: 4_000 })],
      entries: [aPartyEntry({ kind: 'adjustment', amount: -9_000 })],
    })
    // Two bags make 20,000, the discount of 10 percent leaves 18,000, and the tax of 5 percent is
    // added to that, which gives 18,900. Tax on the undiscounted sum would give 19,000.
    expect(
      await save({ items: [rice(2)], discount: { mode: 'percent', value: 10 }, taxRate: 5 }),
    ).toMatchObject({
      customerAddress: 'مصراتة',
      priorBalance: -5_000,
      subtotal: 20_000,
      total: 18_900,
      items: [{ unit: 'كيس', warrantyUntil: '2024-06-07' }],
    })
  })

  // Each row gives the payments that a document of 10,000 leads to when 5,000 is paid and 3,000 of
  // credit is waiting. In the first row the cash goes first and the credit second, and the payment
  // records 10,000 - 5,000 - 3,000 = 2,000 as still open. Paying 99,000 is cut to the total.
  it.each<[string, Partial<InvoiceInput>, object[]]>([
    [
      'credit after the cash',
      {},
      [
        { amount: 5_000, remainingAtIssue: 2_000 },
        { amount: 3_000, fromBalance: true },
      ],
    ],
    ['no credit when asked not to', { skipAutoCredit: true }, [{ amount: 5_000, remainingAtIssue: 5_000 }]],
    ['no more than the total', { initialPaid: 99_000 }, [{ amount: 10_000, remainingAtIssue: 0 }]],
    ['a refund and no credit on a return', { type: 'return' }, [{ amount: 5_000 }]],
    ['nothing on a quote', { type: 'quote' }, []],
    ['nothing on a total of 0', { items: [rice(1, { unitPrice: 0 })] }, []],
  ])('takes %s', async (_what, fields, payments) => {
    await seed({ entries: [aPartyEntry({ amount: -3_000 })] })
    await save({ initialPaid: 5_000, ...fields })
    const written = getData().payments?.map(({ amount, remainingAtIssue, fromBalance }) => ({
      amount,
      remainingAtIssue,
      fromBalance,
    }))
    // The order of writing is not part of the rule, so the payments are sorted from large to
    // small. An undefined field equals a missing one here, which lets the rows leave out what a
    // payment does not carry.
    expect(written?.sort((a, b) => b.amount - a.amount)).toEqual(payments)
  })

  it.each<[string, Partial<InvoiceInput>, string]>([
    ['as he is called now', { customerId: 'renamed' }, 'شركة النور'],
    ['who has no account as he was typed', { customerId: undefined }, 'النور'],
    ['of a sale from long ago as he was called then', { customerId: 'renamed', asWritten: true }, 'النور'],
  ])('names a customer %s, and an edit leaves that', async (_, fields, name) => {
    await seed({ customers: [aCustomer({ id: 'renamed', name: 'شركة النور' })] })
    const sale = await save({ ...fields, customerName: 'النور' })
    expect(sale?.customerName).toBe(name)
    // The id is read from the stored sale, because the customer typed without an account gets one
    // through the save itself.
    const customerId = sale?.customerId ?? ''
    // The customer is renamed after the sale. The edit has to keep the name that the sale already
    // bears, even though the account now has another.
    await seed({ customers: [aCustomer({ id: customerId, name: 'مجموعة النور' })] })
    const edited = await save({ id: sale?.id, customerId, customerName: name, notes: 'عُدّل' })
    expect(edited).toMatchObject({ customerName: name, notes: 'عُدّل' })
  })

  it('takes the ingredients of a dish out of the stock', async () => {
    await seed({
      catalog: [aProduct({ id: 'dish', trackStock: false, stock: 0, recipe: aRecipe({ rice: 0.25 }) })],
    })
    // Four dishes with 0.25 of a bag each take one bag, so the rice falls from 10 to 9, and a dish
    // costs 0.25 × 2,000 = 500. The dish keeps its 0, since its own stock is not tracked.
    const sale = await save({ items: [anInvoiceLine({ productId: 'dish', qty: 4 })] })
    expect([sale?.items[0]?.costAtSale, stockOf('rice'), stockOf('dish')]).toEqual([500, 9, 0])
  })

  it('moves the average cost when it brings goods back', async () => {
    // Ten bags at 2,000 and ten that come back at 4,000 average to 3,000.
    await save({ type: 'return', items: [rice(10, { costAtSale: 4_000 })] })
    expect(storedRow('catalog', 'rice')).toMatchObject({ stock: 20, costPrice: 3_000 })
  })
})

describe('batches', () => {
  const batch = (id: string, expiresAt: string, opening: number) =>
    aBatch({ id, productId: 'rice', expiresAt, opening })

  // The batches hold 8 of the 10 bags, so 2 bags have no expiry date. The batch called old has
  // expired by the day of these sales, which leaves 7 dated bags to sell.
  beforeEach(() =>
    seed({
      batches: [
        batch('old', '2024-05-01', 1),
        batch('june', '2024-06-01', 3),
        batch('july', '2024-07-01', 4),
      ],
    }),
  )

  it('are drawn on as chosen, then by expiry, never when expired, and once across lines', async () => {
    // The first line asks for 5 of july, which has 4, and takes the fifth from june. The second
    // line finds 2 left in june, and its other 2 come from the bags without a date, so they are
    // named in no batch.
    const sale = await save({ items: [rice(5, { batches: [{ batchId: 'july', qty: 5 }] }), rice(4)] })
    expect(sale?.items.map(({ batches }) => batches)).toEqual([
      [
        { batchId: 'july', qty: 4 },
        { batchId: 'june', qty: 1 },
      ],
      [{ batchId: 'june', qty: 2 }],
    ])
    // The one bag left is the expired one, and its day is what the product shows.
    expect(storedRow('catalog', 'rice')).toMatchObject({ stock: 1, expiresAt: '2024-05-01' })
  })

  it('that a sale emptied are its own again in an edit, and take its return back', async () => {
    await save({ id: 'sale', items: [rice(3)] })
    // An edit has to give back its own 3 of june before it draws again. Otherwise june would look
    // empty and the 2 bags would come from july.
    const edited = await save({ id: 'sale', items: [rice(2)] })
    const returned = await save({ type: 'return', items: [rice(1, { sourceId: 'sale', sourceLine: 0 })] })
    expect(edited?.items[0]?.batches).toEqual([{ batchId: 'june', qty: 2 }])
    expect(returned?.items[0]?.batches).toEqual([{ batchId: 'june', qty: 1 }])
  })

  // A batch that is not there yet counts as 0, so the last figure stays 0 until a test adds the
  // batch called new.
  const left = () => ['old', 'june', 'july', 'new'].map((id) => batchesLeftNow().get(id) ?? 0)

  // The same figures hold for both products, because a dish uses exactly one bag of rice.
  describe.each([
    { what: 'goods', productId: 'rice' },
    { what: 'the ingredients of a dish', productId: 'dish' },
  ])('of $what', ({ productId }) => {
    const line = (qty: number, fields = {}) => anInvoiceLine({ productId, qty, ...fields })

    beforeEach(() =>
      seed({ catalog: [aProduct({ id: 'dish', trackStock: false, recipe: aRecipe({ rice: 1 }) })] }),
    )

    it('are used up by sales, and take back what is deleted or returned in pieces', async () => {
      // Five bags take the 3 of june and 2 of july. Cut to four, the sale gives one back to july,
      // the batch it drew on last.
      await save({ id: 'sale', items: [line(5)] })
      expect([left(), stockOf('rice')]).toEqual([[1, 0, 2, 0], 5])
      await save({ id: 'sale', items: [line(4)] })
      expect(left()).toEqual([1, 0, 3, 0])

      // The deletion puts back what the sale held, and restoring it draws on the same batches
      // again.
      const deleted = await deleteInvoice('sale')
      expect(left()).toEqual([1, 3, 4, 0])
      if (deleted) await restoreInvoice(deleted)
      expect(left()).toEqual([1, 0, 3, 0])

      const back = { type: 'return', items: [line(2, { sourceId: 'sale', sourceLine: 0 })] } as const
      // The goods return in the order in which they were drawn: the first 2 go to june, and the
      // next 2 are split, one to june and one to july.
      await save(back)
      expect(left()).toEqual([1, 2, 3, 0])
      await save({ ...back, id: 'rest' })
      // Saving the same return again with a note must not bring its goods back a second time.
      await save({ ...back, id: 'rest', notes: 'باردة' })
      expect([left(), stockOf('rice')]).toEqual([[1, 3, 4, 0], 10])

      // When goods and a dish made of them stand in one sale, the two lines share the batches: 2 +
      // 3 bags empty june and take 2 of july.
      await save({ items: [line(2), rice(3)] })
      expect(left()).toEqual([1, 0, 2, 0])
      await expectStockToHold()
    })

    it('that came in later are left alone by the edit of a sale whose goods had no date', async () => {
      // Seven bags use up june and july, so the next sale can get nothing but the 2 bags without a
      // date.
      await save({ items: [line(7)] })
      await save({ id: 'sale', items: [line(2)] })
      // The adjustment adds 5 to the one bag left, and the new batch then gives those 5 a date.
      await adjustStock('rice', 5)
      await saveBatch({ id: 'new', productId: 'rice', expiresAt: '2024-08-01', opening: 5 })
      // A changed note alone must not move the 2 undated bags over to the batch that came in
      // since.
      await save({ id: 'sale', items: [line(2)], notes: 'بلا ملح' })
      expect(left()).toEqual([1, 0, 0, 5])
      // Just the one added bag is drawn from the new batch, which goes from 5 to 4 while the stock
      // goes from 6 to 5.
      await save({ id: 'sale', items: [line(3)] })
      expect([left(), stockOf('rice')]).toEqual([[1, 0, 0, 4], 5])
    })
  })
})

describe('an edit', () => {
  it('replaces the stock moves, moves no money, and is audited', async () => {
    await save({ id: 'sale', items: [rice(2)] })
    await seed({ entries: [aPartyEntry()] })
    // The 5 bags replace the earlier 2, which leaves 10 - 5 in the stock and not 10 - 2 - 5. The
    // initialPaid belongs to a new document, so on this edit it writes no payment.
    await save({ id: 'sale', items: [rice(5)], initialPaid: 1_000 })

    expect(getData()).toMatchObject({ payments: [], catalog: [{ stock: 5, usageCount: 1 }] })
    // There is one move of goods left, as the move of the first save does not stay beside the new
    // one.
    expect(getData().stockMoves?.filter(movesGoods)).toMatchObject([{ qty: -5 }])
    expect((await auditEvents()).filter(({ coll }) => coll === 'invoices')).toMatchObject([
      { action: 'edit', label: 'فاتورة #1', before: { total: 20_000 }, after: { total: 50_000 } },
    ])

    // A quote takes nothing out of the stock, so turning the sale into one puts all 5 bags back.
    await save({ id: 'sale', type: 'quote', items: [rice(5)] })
    expect(stockOf('rice')).toBe(10)
  })

  it('to another day takes along the money that came with it, and none that was collected later', async () => {
    const sale = { id: 'sale', items: [rice(1)] }
    await seed({ entries: [aPartyEntry({ amount: -500 })] })
    // The sale starts with 4,000 in cash, 1,000 by card and 500 out of the credit.
    await save({ ...sale, initialPaid: 4_000, alsoPaid: [{ amount: 1_000, method: 'card' }] })
    await addPayment('sale', 2_000, 'cash', '2024-05-07')
    // So far 4,000 + 1,000 + 500 + 2,000 = 7,500 has been paid, so a sum of 7,800 adds a payment
    // of 300. That one moves with the sale, as the expectation below shows.
    await save({ ...sale, paidInAll: 7_800 })
    await save({ ...sale, date: '2024-05-09' })

    // The payments are keyed by their amount, which works because no two of them are equal.
    const dayOf = getData().payments?.map(({ amount, date }) => [amount, date])
    expect(Object.fromEntries(dayOf ?? [])).toEqual({
      ...{ 4000: '2024-05-09', 1000: '2024-05-09', 300: '2024-05-09' },
      ...{ 2000: '2024-05-07', 500: '2024-05-07' },
    })
    // The credit that was used has an entry on the account as well, and its day has to stay equal
    // to that of its payment of 500.
    expect(getData().entries).toMatchObject([{}, { amount: 500, date: '2024-05-07' }])
  })

  it('keeps number, origin and marks, and drops what only the form gives', async () => {
    // None of these fields but the id is handed in by the edit below, so each must be taken over
    // from the stored sale. The due date is also missing from the input, but that one is dropped.
    const lasting = {
      id: 'sale',
      number: 'F7',
      priorBalance: 0,
      tags: ['vip'],
      notDuplicateOf: ['other'],
      paperRef: '114',
      workOrderId: 'ticket',
      imported: { batch: 'run', at: '2024-05-01T08:00:00.000Z' },
      createdAt: '2024-05-01T08:00:00.000Z',
      createdBy: 'somebody',
    }
    await seed({ invoices: [anInvoice({ ...lasting, dueDate: '2024-06-01' })], entries: [aPartyEntry()] })
    const edited = await save({ id: 'sale' })
    expect(edited).toMatchObject(lasting)
    expect(edited).not.toHaveProperty('dueDate')
  })

  it('calls goods by the name of their unit today where that had only been named wrongly', async () => {
    await save({ id: 'sale', items: [rice(2)] })
    // The base unit gets a new name, and the old name now means a pack of 12. The stored line
    // keeps its old word until it is copied or edited.
    await saveProduct({ id: 'rice', name: 'أرز', unit: 'علبة', packs: [{ unit: 'كيس', per: 12 }] })
    const { items = [] } = storedRow('invoices', 'sale') ?? {}
    expect(items).toMatchObject([{ unit: 'كيس' }])
    const copy = storedRow('invoices', (await duplicateInvoice('sale')) ?? '')
    const edited = await save({ id: 'sale', items: [...items, rice(1)] })
    const ofBoxes = { unit: 'علبة', unitPrice: 10_000 }
    // Both the copy and the edit call the goods by the new base unit and leave the price at
    // 10,000, as the old line never meant a pack.
    expect([copy?.items, edited?.items]).toMatchObject([[ofBoxes], [ofBoxes, ofBoxes]])
    // The copy takes 2 and the edited sale 3. Read as packs of 12, the same lines would take far
    // more than the stock.
    expect(stockOf('rice')).toBe(10 - 2 - 3)
  })

  it("keeps a claim's hold equal to its retention", async () => {
    await seed({
      invoices: [anInvoice({ id: 'claim' })],
      projectHolds: [aHold({ invoiceId: 'claim', amount: 500 })],
    })
    // The line with a negative price is the money held back, so its 800 replaces the 500 of the
    // stored hold.
    await save({
      id: 'claim',
      items: [anInvoiceLine(), anInvoiceLine({ unitPrice: -800, hold: 'retention' })],
    })
    expect(getData().projectHolds).toMatchObject([{ amount: 800 }])
  })

  it('waits, like a deletion and unlike a new sale, while a new phone still loads the stock moves', async () => {
    await save({ id: 'sale', items: [rice(2)] })
    beginFirstLoad(['stockMoves'])
    // The stock moves are unpublished, as on a phone that has not read them yet. An edit or a
    // deletion has to undo earlier moves and cannot know them here, while a new sale has none to
    // undo.
    publishRows('stockMoves', undefined)

    const sentence = 'لم تكتمل قراءة الفواتير على هذا الجهاز بعد. حاول بعد لحظة.'
    await expect(save({ id: 'sale', items: [rice(2)] })).rejects.toThrow(sentence)
    await expect(deleteInvoice('sale')).rejects.toThrow(sentence)
    expect((await save())?.number).toBe('2')
  })
})

describe('a sale of 180 that is corrected', () => {
  const sale = (price: number, fields: Partial<InvoiceInput> = {}) =>
    save({ id: 'sale', items: [anInvoiceLine({ unitPrice: price })], ...fields })
  // Paid on the account of the customer, not on a chosen sale.
  const transfer = (amount: number) => payCustomerAccount('customer-1', amount, 'bank')
  // Cash and bank come from the accounting journal built out of the ledger, so a payment that is
  // changed shows here as well. An account without any movement counts as 0.
  const money = () => {
    const { cash = 0, bank = 0 } = Object.fromEntries(balancesOf(journalOfLedger(getData())))
    return { cash, bank, credit: creditOf('customer-1') }
  }
  const walkIn = { customerId: undefined, customerName: '' }

  // A sale is saved at 180 with the sold fields, paid by pay and then saved again at the price in
  // to. Money that came later stays as collected: 180 by bank for a price of 160 leaves 20 of
  // credit. Where the whole 180 was paid with the sale, the payment itself falls to 160 and no
  // credit arises.
  type Case = {
    paid: string
    sold?: Partial<InvoiceInput>
    pay?: () => Promise<unknown>
    to: number
    /**
     * The sum that the user enters as paid. It corrects the payment itself: typing 90 after a
     * transfer of 180 leaves 90 in the bank and no credit.
     */
    typed?: number
    left: ReturnType<typeof money>
  }
  const cash = (amount: number) => ({ initialPaid: amount })
  // Saves the same price with a typed sum, so the difference to what was paid before goes to the
  // bank. After 100 in cash, typing 180 adds 80.
  const typeIn = (amount: number) =>
    sale(180, { paidInAll: amount, isPaidTyped: true, initialMethod: 'bank' })
  // biome-ignore format: a table reads better in rows
  const cases: Case[] = [
    { paid: 'later', pay: () => transfer(180), to: 160, left: { cash: 0, bank: 180, credit: 20 } },
    { paid: 'later, by one cheque with another', pay: async () => { await save({ items: [anInvoiceLine({ unitPrice: 320 })] }); await transfer(500) }, to: 160, left: { cash: 0, bank: 500, credit: 20 } },
    { paid: 'later by card, which the bank has paid out', pay: async () => { await addPayment('sale', 180, 'card', '2024-05-08', { id: 'swiped' }); await saveCardSettlement(aSettlement({ paymentIds: ['swiped'], gross: 180, fee: 0 })) }, to: 160, left: { cash: 0, bank: 180, credit: 20 } },
    { paid: 'later, as its form says', pay: () => typeIn(180), to: 160, left: { cash: 0, bank: 180, credit: 20 } },
    { paid: 'with it', sold: cash(180), to: 160, left: { cash: 160, bank: 0, credit: 0 } },
    { paid: 'with it, in a backup of an earlier version', pay: () => seed({ payments: [aPayment({ invoiceId: 'sale', amount: 180, note: 'دفعة أولى' })] }), to: 160, left: { cash: 160, bank: 0, credit: 0 } },
    { paid: 'with it, and had cost 200 for a moment', sold: cash(180), pay: () => sale(200, { paidInAll: 200 }), to: 160, left: { cash: 160, bank: 0, credit: 0 } },
    { paid: 'later, and had cost 200 for a moment', pay: async () => { await transfer(180); await sale(200, { paidInAll: 200 }) }, to: 180, left: { cash: 0, bank: 180, credit: 0 } },
    { paid: 'with it by 100 only', sold: cash(100), to: 90, left: { cash: 100, bank: 0, credit: 10 } },
    { paid: 'with it by 100, and by 80 later', sold: cash(100), pay: () => transfer(80), to: 90, left: { cash: 100, bank: 80, credit: 90 } },
    { paid: 'with it by 100, by 80 later, and had been corrected to 100', sold: cash(100), pay: async () => { await transfer(80); await sale(100, { paidInAll: 100 }) }, to: 90, left: { cash: 100, bank: 80, credit: 90 } },
    { paid: 'with it by 100, and by 80 as its form says', sold: cash(100), pay: () => typeIn(180), to: 160, left: { cash: 100, bank: 80, credit: 20 } },
    { paid: 'from his credit', pay: async () => { await seed({ entries: [aPartyEntry({ amount: -180, method: 'bank' })] }); await applyCreditToInvoice('customer-1', 'sale') }, to: 160, left: { cash: 0, bank: 180, credit: 20 } },
    { paid: 'later by somebody without an account', sold: walkIn, pay: () => addPayment('sale', 180), to: 160, left: { cash: 160, bank: 0, credit: 0 } },
    { paid: 'later by 100, which had been 80', pay: () => transfer(100), to: 180, typed: 80, left: { cash: 0, bank: 80, credit: 0 } },
    { paid: 'later, but only by 160', pay: () => transfer(180), to: 160, typed: 160, left: { cash: 0, bank: 160, credit: 0 } },
    { paid: 'later, but only by 90', pay: () => transfer(180), to: 160, typed: 90, left: { cash: 0, bank: 90, credit: 0 } },
  ]

  it.each(cases)('to $to, and was paid $paid, leaves $left', async ({ sold, pay, to, typed, left }) => {
    await sale(180, sold)
    await pay?.()
    // Without a typed sum the form follows the new price, and the flag tells saveInvoice that
    // nobody entered that figure.
    const paid = { paidInAll: typed ?? to, isPaidTyped: typed !== undefined }
    // The buyer without an account must be named again in the edit, or the default customer of the
    // input would take over the sale.
    await sale(to, { ...(sold === walkIn && walkIn), ...paid })
    expect(money()).toEqual(left)
  })

  it('was not collected twice, unless it was paid again since', async () => {
    await sale(180, cash(100))
    await transfer(80)
    await sale(160, { paidInAll: 160 })
    // Looks through all the invoices, so the list would also show a clash on one that is not the
    // corrected sale.
    const clashing = () => getData().invoices?.flatMap((each) => collectedTwice(each, getData().payments))
    expect(clashing()).toEqual([])
    // The 100 and the 80 were both kept through the correction, with 20 as credit. Another 80 on
    // top makes the sale look collected twice.
    await addPayment('sale', 80)
    expect(clashing()).toHaveLength(3)
  })

  // In the first two rows the credit of 20 already exists when the buyer changes. In the last, the
  // price falls and the buyer changes in the same save, so the credit would arise just then.
  it.each([
    { change: 'loses its name', to: 160, who: walkIn },
    { change: 'is given to another', to: 160, who: { customerId: 'other', customerName: 'علي' } },
    { change: 'is given to another with the price', to: 180, who: { customerId: 'other' } },
  ])('leaves his credit with the customer when it $change', async ({ to, who }) => {
    await sale(180)
    await addPayment('sale', 180, 'bank')
    await sale(to, { paidInAll: to })
    // At a price of 160 the edit claims 180 as paid. At 180 it lowers the price and claims 160.
    // Both are refused, because the surplus belongs to the customer who paid it.
    await expect(sale(160, { ...who, paidInAll: to === 160 ? 180 : 160 })).rejects.toThrow(
      'والزائد رصيد لزبونها',
    )
    // After the refusal the credit is what the correction before it had left: 20 in the first two
    // rows and 0 in the last.
    expect(money()).toEqual({ cash: 0, bank: 180, credit: 180 - to })
  })

  it('and then back has been paid by what the first correction left him, unless he took that with him', async () => {
    await sale(180)
    await transfer(180)
    await sale(160, { paidInAll: 160 })
    // Going back to 180 uses up the 20 of credit, so nothing is owed and no new money is booked.
    await sale(180, { paidInAll: 180 })
    expect([money(), accountBalanceOf(getData(), 'customer-1')]).toEqual([
      { cash: 0, bank: 180, credit: 0 },
      0,
    ])

    await sale(160, { paidInAll: 160 })
    // Once the 20 has been handed out in cash, no credit is left to cover the higher price. The
    // cash stands at -20 and the customer owes 20, although the form says that 180 is paid.
    await refundCustomerCredit('customer-1', 20)
    await sale(180, { paidInAll: 180 })
    expect([money().cash, accountBalanceOf(getData(), 'customer-1')]).toEqual([-20, 20])
  })
})

describe('a refusal', () => {
  const device = { id: 'phone', serial: '3567' }
  // Points at the first line of the stored sale, which is how a return names the goods it brings
  // back.
  const linked = (qty: number) => rice(qty, { sourceId: 'sale', sourceLine: 0 })
  const unnamed = { customerId: undefined, customerName: '' }

  // Of the 3 bags in the sale, 2 have come back, so one can still be returned. The closed document
  // lies on the very day through which the books are closed, which makes that day part of the
  // closed period.
  beforeEach(() =>
    seed({
      settings: { booksClosedThrough: '2024-04-30' },
      serialUnits: [aSerialUnit({ ...device, productId: 'rice' })],
      invoices: [
        anInvoice({ id: 'closed', number: '6', date: '2024-04-30' }),
        anInvoice({ id: 'sale', number: '7', items: [rice(3, { units: [device] })] }),
        anInvoice({ id: 'return', number: 'R-8', type: 'return', items: [linked(2)] }),
        anInvoice({ id: 'by-card', number: '9' }),
        anInvoice({ id: 'old', number: '4', items: [rice(3)] }),
        // It names none of the sale's lines.
        anInvoice({ id: 'old-return', number: 'R-5', type: 'return', items: [rice(2)], returnOfId: 'old' }),
        anInvoice({ id: 'unnamed', number: '10', items: [rice(3)], ...unnamed }),
        anInvoice({ number: 'R-11', type: 'return', items: [rice(1)], returnOfId: 'unnamed', ...unnamed }),
      ],
      payments: [aPayment({ id: 'by-card-first', invoiceId: 'by-card', method: 'card' })],
      settlements: [aSettlement({ paymentIds: ['by-card-first'] })],
    }),
  )

  // Each save is stopped by one rule. For example, the old sale of 30,000 had 20,000 of goods
  // returned, so it cannot be lowered to 3 × 1,000 = 3,000.
  it.each<[string, Partial<InvoiceInput>, string]>([
    ['a day in the closed period', { date: '2024-04-30' }, 'الدفاتر مقفلة حتى'],
    ['moving a document out of it', { id: 'closed' }, 'الدفاتر مقفلة حتى'],
    ['returning more than is left', { type: 'return', items: [linked(2)] }, 'تغيّرت الكميات المتاحة'],
    [
      "a walk-in returning a customer's goods",
      { type: 'return', customerId: undefined, items: [linked(1)] },
      'تغيّرت الكميات المتاحة',
    ],
    [
      'a return losing its sale',
      { id: 'return', type: 'return', items: [rice(2)] },
      'لم يعد أي صنف في هذا الراجع مرتبطًا ببيعه',
    ],
    [
      'a sale lowered below what came back of it',
      { id: 'old', items: [rice(3, { unitPrice: 1_000 })] },
      'رجعت من هذه الفاتورة بضاعة بأكثر من هذا الإجمالي (المرتجع R-5)',
    ],
    [
      'a new name for a sale of which goods came back',
      { id: 'unnamed', items: [rice(3)], ...unnamed, customerName: 'سالم' },
      'مرتجع (R-11)، فلا يتغيّر زبونها',
    ],
    [
      'another day for card money that the bank has paid out',
      { id: 'by-card', date: '2024-05-09' },
      'مستحقات بطاقات',
    ],
    ['a device sold twice', { items: [rice(1, { units: [device] })] }, 'الجهاز 3567 مباع في فاتورة رقم 7.'],
  ])('of %s leaves the books as they were', async (_what, fields, message) => {
    const before = getData()
    await expect(save(fields)).rejects.toThrow(message)
    // All the books are compared, so a save that failed after it had already written a payment or
    // a stock move would show up.
    expect(getData()).toEqual(before)
  })

  it('is none of a new note, where an old sale with a return names a customer without an account', async () => {
    const named = { customerId: undefined, customerName: 'سالم' }
    const back = { id: 'back', number: 'R-13', type: 'return', returnOfId: 'named' } as const
    await seed({
      invoices: [
        anInvoice({ id: 'named', number: '12', items: [rice(3)], ...named }),
        anInvoice({ ...back, items: [rice(1)], ...named }),
      ],
    })
    // The name is the same as before, so the rule against a new buyer does not apply. The
    // undefined id shows that this edit opens no account for him, unlike a new sale with a typed
    // name.
    const { customerId, notes } =
      (await save({ id: 'named', items: [rice(3)], ...named, notes: 'سُلّمت' })) ?? {}
    expect([customerId, notes]).toEqual([undefined, 'سُلّمت'])
  })

  it("does not count a return's own stored lines against it", async () => {
    // The stored return already holds 2 of the 3 bags. Counted against itself, it could bring back
    // one, and raising it to 3 would be refused.
    expect(await save({ id: 'return', type: 'return', items: [linked(3)] })).toMatchObject({
      returnOfId: 'sale',
    })
  })
})
