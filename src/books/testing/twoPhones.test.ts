/*
 * Runs one shop on three phones against each of the NETWORKS, and checks what its books come to
 * when owner and manager work without hearing of each other. The usual path is startOver, a common
 * past, sync, goOffline, changes on both phones, sync, then the repairs a phone makes once it
 * notices, and a last sync. The shop is opened once per network and shared by its tests, so
 * startOver has to come before a test writes anything. As sync sends for the owner first, the
 * manager's write is the later one unless a test calls sendAll itself.
 */
import fc from 'fast-check'

import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import type { Books } from '@/core/books'
import { styleCells } from '@/core/catalogue/styleStock'
import { styleIndex } from '@/core/catalogue/styles'
import { aStyle } from '@/core/catalogue/testing/fixtures'
import { aCheque } from '@/core/money/testing/fixtures'
import { accountBalanceOf } from '@/core/parties/remaining'
import { billedGoods } from '@/core/purchases/billedGoods'
import type { RecordId } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import { duplicateNumbers } from '@/core/sales/documentNumbers'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { stockDrift } from '@/core/stock/stockNow'
import {
  aBatch,
  aProduct,
  aPurchase,
  aPurchaseItem,
  aRecipe,
  aStockMove,
} from '@/core/stock/testing/fixtures'
import type { DeletedInvoice } from '@/core/trash/trashItem'
import { addDays, isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import type { StoreSnapshot } from '@/store/state/snapshot'
import { productsNow } from '@/store/views/kept/products'
import { PATIENCE_MS, type Phone } from './handset'
import { expectSoundBooks, stockShown } from './laws'
import { NETWORKS, type Network } from './networks'
import { nextMoment } from './nextMoment'
import { openSharedShop, type SharedShop, untilEqual } from './sharedShop'
import {
  aHistoryOf,
  aSaleOf,
  aStep,
  fields,
  OPENING_BOOKS,
  OPENING_STOCK,
  type Step,
  type StepOf,
} from './steps'

// A single untilEqual may look for PATIENCE_MS before it throws. With less time than that, Jest
// would end the test first and the mismatch would never be printed.
jest.setTimeout(3 * PATIENCE_MS)

const who = fc.constantFrom('owner', 'manager')

/**
 * An entry without a weight counts as 1, so about 8 events in 11 are steps. There is no event for
 * finding the line: a phone that has lost it stays offline until the next sync.
 */
const anEvent = fc.oneof(
  { arbitrary: fields({ who, step: aStep }), weight: 8 },
  fields({ who, step: fc.constant('loses the line') }),
  fields({ who, step: fc.constant('syncs') }),
  fields({ who, step: fc.constant('settles counts') }),
)

/**
 * From two hours ahead to two hours behind, in half hours: 2 gives 3,600,000, and a negative
 * number is a clock that runs ahead.
 */
const aClock = fc.integer({ min: -4, max: 4 }).map((halfHours) => halfHours * 1_800_000)

/** How far the phones' clocks are behind, in milliseconds. */
const clocks = fields({ owner: aClock, manager: aClock })

/**
 * These events carry no quantity. A sale, an addition or a theft moves one piece, so the test can
 * keep its own tally of the shelf beside the books.
 */
const aShelfEvent = fields({
  who,
  does: fc.constantFrom(
    ...(['sells', 'adds to its sale', 'deletes its sale', 'restores it', 'counts', 'steals'] as const),
    ...(['loses the line', 'finds the line', 'settles counts'] as const),
  ),
})

/**
 * Every event draws a quantity and a cost, though not every kind uses both: a sale takes the
 * quantity alone, and a typed cost or a corrected bill the cost alone.
 */
const aCostEvent = fields({
  who,
  does: fc.constantFrom(
    ...(['sells', 'bills', 'corrects its bill', 'types a cost', 'writes off', 'bakes'] as const),
    ...(['loses the line', 'finds the line'] as const),
  ),
  qty: fc.integer({ min: 1, max: 4 }),
  cost: fc.integer({ min: 1, max: 20 }).map((dinars) => dinars * 1_000_000),
})

/** The manager's phone costs the cake by its recipe, which nobody had baked yet when it lost its line. */
const BILLED_UNSEEN = [
  { who: 'manager', does: 'loses the line', qty: 1, cost: 0 } as const,
  { who: 'owner', does: 'bakes', qty: 4, cost: 0 } as const,
  { who: 'manager', does: 'bills', qty: 4, cost: 20_000_000 } as const,
]

/**
 * Both phones make their first cakes without knowing of the other's, so each has worked out a cost
 * for the cake by itself when the two runs meet.
 */
const BAKED_UNSEEN = [
  { who: 'manager', does: 'loses the line', qty: 1, cost: 0 } as const,
  { who: 'manager', does: 'bakes', qty: 4, cost: 0 } as const,
  { who: 'owner', does: 'bakes', qty: 4, cost: 0 } as const,
]

/**
 * The owner corrects the bill that the rice came in with while the manager sells 4 at the cost
 * before that correction. The sale has to take on the new cost later.
 */
const CORRECTED_UNSEEN = [
  { who: 'owner', does: 'loses the line', qty: 1, cost: 0 } as const,
  { who: 'owner', does: 'corrects its bill', qty: 1, cost: 16_000_000 } as const,
  { who: 'manager', does: 'sells', qty: 4, cost: 0 } as const,
]

/** The later count is that of the phone which has counted less often. */
const COUNTED_UNSEEN = [
  ...(['owner', 'manager'] as const).map((who) => ({ who, does: 'loses the line' }) as const),
  ...(['steals', 'counts', 'steals', 'counts', 'steals'] as const).map(
    (does) => ({ who: 'owner', does }) as const,
  ),
  { who: 'manager', does: 'counts' } as const,
]

/**
 * Run with the manager's clock an hour behind, so that his sale bears an earlier time than the
 * count it came after. One piece is stolen and one sold: 18 of 20 have to remain, though by the
 * clocks the count of 19 came last.
 */
const SOLD_AFTER_COUNT = [
  ...(['owner', 'manager'] as const).map((who) => ({ who, does: 'loses the line' }) as const),
  { who: 'owner', does: 'steals' } as const,
  { who: 'owner', does: 'counts' } as const,
  { who: 'manager', does: 'sells' } as const,
]

/**
 * Replaces the lines of the sale instead of adding to them: on a sale of 2, editTo(5) takes three
 * more off the shelf, and editTo(2, 'oil') puts the two of rice back.
 */
const editTo = (qty: number, productId: 'rice' | 'oil' = 'rice'): Step => ({
  does: 'editSale',
  pick: 0,
  lines: [{ productId, qty, price: 3_000 }],
  lowersPayments: false,
})
const riceBought = (qty: number) => [{ productId: 'rice' as const, qty, price: 2_500 }]

const SALE = aSaleOf(2)
/**
 * Dated after PURCHASE, so what it costs depends on that purchase and has to follow when the
 * purchase is corrected.
 */
const SOLD_LATER = aSaleOf(2, { date: '2024-06-20' })
const DELETE: Step = { does: 'deleteDocument', pick: 0 }
const RESTORE: Step = { does: 'restore', pick: 0 }
const PAY: Step = { does: 'pay', pick: 0, amount: 180, method: 'cash', date: '2024-06-20' }
const UNPAY: Step = { does: 'deletePayment', pick: 0 }
const PURCHASE: StepOf<'buy'> = { does: 'buy', lines: riceBought(10), date: '2024-05-07', isPaid: false }
/** Drift shows only on a product that has its anchor, which its first purchase gives it. */
const OIL_BOUGHT: Step = { ...PURCHASE, lines: [{ productId: 'oil', qty: 1, price: 7_000 }] }
/**
 * The price stays at 2,500 and only the quantity changes, which still moves the average. With 20
 * at 2,000 on the shelf, 10 more give 65,000 / 30, about 2,167; 30 more give 115,000 / 50 = 2,300.
 */
const rebuy = (qty: number): Step => ({ does: 'editPurchase', pick: 0, lines: riceBought(qty) })

const count = (phone: Phone, counted: number) => phone.saveCount([{ productId: 'rice', counted }])
/** A sack is ten kilos from then on. */
const recount = (phone: Phone, unitsInOne = 10, unit = 'كيلو') =>
  phone.saveProduct({ id: 'rice', name: 'أرز', unit }, undefined, { unitsInOne })

/**
 * Steps are functions of the phones and not plain data, since the tables below are built before
 * any shop has been opened.
 */
type Steps = readonly ((phones: SharedShop['phones']) => Promise<unknown>)[]

const BOTH_RECOUNT: Steps = [({ owner }) => recount(owner), ({ manager }) => recount(manager)]

/**
 * Half a bag to the kilo makes a bag of two: the quantity is halved and the cost doubled, so 180
 * kilos at 200 become 90 bags at 400.
 */
const BOTH_BAG: Steps = [
  ({ owner }) => recount(owner, 0.5, 'كيس'),
  ({ manager }) => recount(manager, 0.5, 'كيس'),
]

/** Both notice at once. Where each was first with a part, the rest follows once they have heard of each other. */
async function settleAtOnce({ phones: { owner, manager }, sync }: SharedShop): Promise<void> {
  await Promise.all([owner.settleCounts(), manager.settleCounts()])
  await sync()
  // One more round by a single phone is enough here, as both have the same books after the sync.
  await owner.settleCounts()
}

/**
 * Each change is to a sale of 2 out of 20. What is left follows from the changed sale alone: with
 * 5 it is 15, with other goods 20, and with 4 after a detour through oil 16. Every change runs
 * twice, once with each phone offline, which makes twelve cases.
 */
const CHANGED_UNSEEN = [
  { change: 'more goods', steps: [editTo(5)], left: 15 },
  { change: 'fewer goods', steps: [editTo(1)], left: 19 },
  { change: 'other goods', steps: [editTo(2, 'oil')], left: 20 },
  { change: 'its goods back', steps: [editTo(2, 'oil'), editTo(4)], left: 16 },
  { change: 'a deletion', steps: [DELETE], left: 20 },
  { change: 'a deletion that was undone', steps: [DELETE, RESTORE], left: 18 },
].flatMap((late) => (['manager', 'owner'] as const).map((whoIsOffline) => ({ ...late, whoIsOffline })))

/**
 * Worth 10 × 12,500 = 125,000, the sum on which the balances in the money tests are built. The
 * given fields come last, so that a test can hand the same sale to another customer.
 */
const soldTen = (fields: Pick<InvoiceInput, 'id' | 'customerId'>) =>
  anInvoiceInput({
    customerId: 'salem',
    items: [anInvoiceLine({ productId: 'rice', qty: 10, unitPrice: 12_500 })],
    ...fields,
  })

const piecesOf = ({ items }: InvoiceRecord) => sumOf(items, ({ qty }) => qty)

/**
 * Returns are kept among the invoices too, so a return of rice gives a line here as well as its
 * sale.
 */
const riceSold = ({ invoices = [] }: Books) =>
  invoices.flatMap(({ items }) => items.filter(({ productId }) => productId === 'rice'))

/** Twenty of oil, billed in dollars. */
const oilBilled = (unitCost: number, { rate = 5, supplierId = 'supplier' } = {}) => {
  // The unit cost is in the foreign currency and the landed one in the shop's own: 2,000 at a rate
  // of 5 lands at 10,000, 200 at 5 lands at 1,000, and 2,000 at 4 lands at 8,000.
  const item = aPurchaseItem({ productId: 'oil', qty: 20, unitCost })
  const items = [{ ...item, landedUnitCost: unitCost * rate }]
  const owed = { goodsTotal: 20 * unitCost * rate, owedForeign: 20 * unitCost }
  return aPurchase({ id: 'bill', date: isoDay(), currency: 'USD', rate, supplierId, items, ...owed })
}
/**
 * The price is that of the bill as it was first typed, 2,000 × 5. Once the bill is corrected, the
 * credit for these two has to move with it.
 */
const OIL_SENT_BACK = {
  id: 'back',
  supplierId: 'supplier',
  date: isoDay(),
  items: [{ productId: 'oil', name: 'زيت', qty: 2, unitCost: 10_000 }],
}

const RICE_LINE = aPurchaseItem({ productId: 'rice', qty: 3, unitCost: 4_000 })
/**
 * The same goods stand on one bill at two prices, so neither the product nor the place of a line
 * is enough to tell which of them was sent back.
 */
const CHEAP_OIL = aPurchaseItem({ productId: 'oil', qty: 10, unitCost: 7_000 })
const DEAR_OIL = aPurchaseItem({ productId: 'oil', qty: 10, unitCost: 9_000 })

const costOfRice = ({ catalog }: Books) => catalog?.find(({ id }) => id === 'rice')?.costPrice

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network
  let shop: SharedShop

  // Starting phones takes longer than a test, so it is done once per network and the tests only
  // put the books back.
  beforeAll(async () => {
    network = await start()
    shop = await openSharedShop(network)
  })
  afterAll(() => network.stop())

  // Changes to the same document are kept out of this property, as there one of them has to lose;
  // the tables further down say which.
  it('keeps the books sound at every sync, whatever two people do to different documents meanwhile', () =>
    fc.assert(
      fc.asyncProperty(aHistoryOf(anEvent, 30), async (history) => {
        await shop.startOver()
        // Which phone last changed a record since the last sync. Only those count, because after a
        // sync both phones know of the change.
        const changedBy = new Map<RecordId, string>()
        for (const { who, step } of history) {
          if (step === 'loses the line') {
            await shop.phones[who].goOffline()
          } else if (step === 'syncs') {
            expectSoundBooks(await shop.sync())
            changedBy.clear()
          } else if (step === 'settles counts') {
            await shop.phones[who].settleCounts()
          } else {
            // The records that the other phone has touched are handed to play as ones to leave
            // alone, and what play then changes is noted under this phone.
            const spared = [...changedBy].flatMap(([id, other]) => (other === who ? [] : id))
            for (const id of await shop.phones[who].play(step, spared)) changedBy.set(id, who)
          }
        }

        const books = await shop.sync()
        expectSoundBooks(books)
        expect(duplicateNumbers(books.invoices)).toEqual([])

        await shop.phones.owner.settleCounts()
        expectSoundBooks(await shop.sync())
        // Once the owner's phone has settled the counts and the books are in step, the manager's
        // must find nothing left. Otherwise two phones would go on correcting each other.
        expect(await shop.phones.manager.settleCounts()).toBe(0)
      }),
      { numRuns: 15 },
    ))

  it('keeps the sale of a product that another phone has deleted meanwhile', async () => {
    const { owner } = shop.phones
    await shop.startOver()
    await owner.goOffline()
    // Deleted on the server itself, so that the owner's phone, which is offline, still has the
    // rice when it sells it.
    await network.documents.transact((writer) => writer.delete('users/owner/catalog/rice'))
    await owner.play(SALE)

    // The sale stays, but it must not bring the product back: a write of stock for a missing
    // record could leave a stub of rice in the catalogue.
    expect(await shop.sync()).toMatchObject({ invoices: [{ number: '1' }], catalog: [{ id: 'oil' }] })
  })

  // Both shelves together hold 40. A sale of 2 leaves 38. An edit from 2 to 5 leaves 35, since the
  // 5 replace the 2. A dead line is one the phone has noticed, a dying one is not.
  it.each([
    { what: 'sells', whose: 'manager', is: 'dead', before: [], meanwhile: SALE, left: 38 },
    { what: 'edits a sale', whose: 'owner', is: 'dead', before: [SALE], meanwhile: editTo(5), left: 35 },
    { what: 'edits a sale', whose: 'owner', is: 'dying', before: [SALE], meanwhile: editTo(5), left: 35 },
  ] as const)(
    'merges the rice into the oil while another $what of it, and the line of the $whose is $is',
    async ({ whose, is, before, meanwhile, left }) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      for (const step of before) await owner.play(step)
      await shop.sync()
      await shop.phones[whose].goOffline()
      await manager.play(meanwhile)
      // From here the phone acts as if its line still worked, though it went offline above. This
      // takes it the way of a merge made online.
      if (is === 'dying') await owner.trustsItsBooks()
      await owner.mergeProducts('oil', 'rice')

      const synced = await shop.sync()
      // The stock is checked twice. Here it is worked out by productsNow from what has been
      // synced; after the repair below, the stored number itself has to be right.
      expect(stockShown({ catalog: productsNow(synced) })).toEqual({ oil: left })
      await owner.pointLateReferences()
      await shop.sync()
      await owner.repairStockFromMoves()
      const books = await shop.sync()
      expect(stockShown(books)).toEqual({ oil: left })
      // The late line names the oil although it was typed for rice, and keeps its quantity: 40 -
      // 38 = 2, or 40 - 35 = 5.
      expect(books.invoices).toMatchObject([{ items: [{ productId: 'oil', qty: 40 - left }] }])
    },
  )

  // The corrected total has to win, but the money has to follow what the manager did: 180 that he
  // collected stay 180 on a sale of 160, and a payment that he deleted does not come back at 160.
  it.each([
    { does: 'collects on it', before: [], meanwhile: PAY, money: [180] },
    { does: 'deletes its payment', before: [PAY], meanwhile: UNPAY, money: [] },
  ])('corrects a sale from 180 to 160 while another phone $does', async ({ before, meanwhile, money }) => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    const sale = (unitPrice: number, paidInAll?: number) =>
      owner.saveInvoice(
        anInvoiceInput({ id: 'sale', customerId: 'salem', items: [anInvoiceLine({ unitPrice })], paidInAll }),
      )
    await sale(180)
    for (const step of before) await owner.play(step)
    await shop.sync()

    await Promise.all([owner.goOffline(), manager.goOffline()])
    // Paid in all is 160 where the sale had been paid, and 0 where it had not, so the owner's
    // correction agrees with the books his phone has.
    await sale(160, before.length * 160)
    await manager.play(meanwhile)
    const { invoices, payments, entries } = await shop.sync()
    expect(invoices).toMatchObject([{ total: 160 }])
    // No entry may appear beside the payments: a difference between 180 and 160 booked by either
    // phone would count the same money twice.
    expect([payments?.map(({ amount }) => amount), entries]).toEqual([money, []])
  })

  // Three acts are done on both phones: a sale is voided, a cheque cleared and a quote converted.
  // Done twice, they would leave two returns, three sales and the cheque's 4,000 two times over.
  it('does once what two phones do offline', async () => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    const cheque = aCheque({ id: 'cheque' })
    await network.documents.transact((writer) => writer.set('users/owner/cheques/cheque', cheque))
    const terms = { customerId: 'salem', items: [anInvoiceLine({ productId: 'rice' })] }
    const saleId = await owner.saveInvoice(anInvoiceInput({ ...terms, initialPaid: 10_000 }))
    const quoteId = await owner.saveInvoice(anInvoiceInput({ ...terms, type: 'quote' }))
    await shop.sync()

    await Promise.all([owner.goOffline(), manager.goOffline()])
    // The cheque comes before the quote on both phones. The converted sale uses the money it
    // brought in, so the order decides which payments are made.
    for (const phone of [owner, manager]) {
      await phone.voidSale(saleId, 'خطأ')
      await phone.clearReceivedCheque(cheque, { partyId: 'salem', amount: 4_000, method: 'cash' })
      await phone.convertQuote(quoteId)
    }
    const { invoices = [], payments = [], entries = [] } = await shop.sync()
    expect(invoices.map(({ type }) => type).sort()).toEqual(['quote', 'return', 'sale', 'sale'])
    // The converted sale spends the credit that the cheque brought in.
    expect(payments.map(({ amount }) => amount).sort((a, b) => a - b)).toEqual([4_000, 10_000, 10_000])
    // The pair cancels out: 4,000 come in as credit, and the same 4,000 leave it for the converted
    // sale.
    expect(entries.map(({ amount }) => amount).sort((a, b) => a - b)).toEqual([-4_000, 4_000])
  })

  // Voiding or taking back undoes a sale, and so does deleting it. Where both happen, the goods
  // must come back once, giving 20 and not more, and the customer must end at nothing owed.
  it.each([
    { what: 'voids', paid: 10_000, undo: (phone: Phone) => phone.voidSale('sale', 'خطأ') },
    {
      what: 'takes its goods back, unpaid,',
      paid: 0,
      undo: (phone: Phone) =>
        phone.createCustomerReturn(
          { customerId: 'salem', customerName: 'سالم' },
          { allocations: [{ invoiceId: 'sale', lineIndex: 0, qty: 1 }] },
        ),
    },
  ])('undoes a sale once that the manager $what while the owner deletes it', async ({ paid, undo }) => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    const items = [anInvoiceLine({ productId: 'rice', unitPrice: 10_000 })]
    await owner.saveInvoice(anInvoiceInput({ id: 'sale', customerId: 'salem', items, initialPaid: paid }))
    await shop.sync()
    await manager.goOffline()
    await owner.deleteInvoice('sale')
    await undo(manager)
    await shop.sync()
    // Run by the owner's phone only after the sync, because it deleted the sale before it could
    // know that the manager's return was under way.
    await owner.bringBackReturned()

    const books = await shop.sync()
    expect(stockShown(books).rice).toBe(20)
    expect(accountBalanceOf(books, 'salem')).toBe(0)
    // An account without a balance is expected to be missing here, not to stand at zero.
    expect(balancesOf(journalOfLedger(books)).get('cash')).toBeUndefined()
    expectSoundBooks(books)
  })

  // The edit arrives after the deletion and wins. Whole means that the money comes back with the
  // sale: 12,000 owed, 12,000 paid, and the 10,000 of the first version not counted beside them.
  it('brings a paid sale back whole that the manager edits while the owner deletes it', async () => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    const sale = (unitPrice: number) =>
      anInvoiceInput({
        id: 'sale',
        customerId: 'salem',
        items: [anInvoiceLine({ productId: 'rice', unitPrice })],
        paymentType: 'cash',
      })
    await owner.saveInvoice({ ...sale(10_000), initialPaid: 10_000 })
    await shop.sync()
    await manager.goOffline()
    await owner.deleteInvoice('sale')
    await manager.saveInvoice({ ...sale(12_000), paidInAll: 12_000 })
    await shop.sync()
    // First the sale is brought back with what belongs to it, then the stock is worked out again
    // from the moves that are there by then.
    await owner.bringBackReturned()
    await owner.repairStockFromMoves()

    const books = await shop.sync()
    expect(accountBalanceOf(books, 'salem')).toBe(0)
    expect(balancesOf(journalOfLedger(books)).get('cash')).toBe(12_000)
    expectSoundBooks(books)
    // Its number is no longer void, so that he may delete it.
    await manager.deleteInvoice('sale')
    expect(await shop.sync()).toMatchObject({ invoices: [], payments: [] })
  })

  // Two sales of 125,000 and a credit of 25,000 leave 225,000 to pay, of which the manager takes
  // 200,000. Meanwhile one sale goes to another customer. The payer is left with 125,000 - 25,000
  // - 200,000 = -100,000, and the other owes 125,000.
  it('leaves money to its payer whose sale is given to another while a manager is offline', async () => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    await owner.upsertCustomer({ id: 'ali', name: 'علي' })
    for (const id of ['sale', 'older']) await owner.saveInvoice(soldTen({ id }))
    // A negative opening balance is money that the shop owes to the customer.
    await owner.setOpeningBalance('customer', 'salem', -25_000)
    await shop.sync()
    await manager.goOffline()
    await owner.saveInvoice(soldTen({ id: 'sale', customerId: 'ali' }))
    // The first 25 of both sales come out of his credit.
    await manager.payCustomerAccount('salem', 200_000)
    await shop.sync()
    // The manager shared the money out over a sale that was no longer the payer's. Only a phone
    // that has both changes can put that share back to the payer's credit.
    await owner.settleUnseenMoney()

    const books = await shop.sync()
    expect(['salem', 'ali'].map((id) => accountBalanceOf(books, id))).toEqual([-100_000, 125_000])
    expect(balancesOf(journalOfLedger(books)).get('cash')).toBe(200_000)
    expectSoundBooks(books)
  })

  // One receipt of 250,000 pays two sales of 125,000. With one sale deleted and the receipt
  // voided, the other sale is owed in full and no cash is left. A share freed by the deletion must
  // not outlive the receipt.
  it.each(['owner', 'manager'] as const)(
    'keeps nothing of a receipt that is voided while one of its sales is deleted, and the %s is offline',
    async (whoIsOffline) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      for (const id of ['sale', 'other']) await owner.saveInvoice(soldTen({ id }))
      const { groupId = '' } = await owner.payCustomerAccount('salem', 250_000)
      await shop.sync()
      await shop.phones[whoIsOffline].goOffline()
      await owner.deleteInvoice('sale')
      await manager.voidMoneyRecord({ kind: 'group', groupId })
      await shop.sync()
      await owner.settleUnseenMoney()

      const books = await shop.sync()
      expect(accountBalanceOf(books, 'salem')).toBe(125_000)
      expect(balancesOf(journalOfLedger(books)).get('cash')).toBeUndefined()
      expectSoundBooks(books)
    },
  )

  // In the first case the money pays the sale exactly. Moved to the other customer, it leaves
  // 125,000 owed by one and -125,000 with the other. In the second it is voided as well, so the
  // other ends at 0 and the sale is still owed.
  it.each([
    {
      does: 'deletes its sale and takes that back',
      whoIsOffline: 'manager',
      paid: 125_000,
      // Restoring needs what the deletion gave back, and nothing is restored where it gave
      // nothing.
      act: async ({ manager }: SharedShop['phones']) => {
        const deleted = await manager.deleteInvoice('sale')
        if (deleted) await manager.restoreInvoice(deleted)
      },
      left: [125_000, -125_000],
    },
    {
      does: 'voids it',
      whoIsOffline: 'owner',
      paid: 200_000,
      act: ({ manager }: SharedShop['phones'], groupId: string) =>
        manager.voidMoneyRecord({ kind: 'group', groupId }),
      left: [125_000, 0],
    },
  ] as const)(
    'counts money once, or not at all, that the owner moves to its payer while the manager $does',
    async ({ whoIsOffline, paid, act, left }) => {
      const { owner } = shop.phones
      await shop.startOver()
      await owner.upsertCustomer({ id: 'ali', name: 'علي' })
      await owner.saveInvoice(soldTen({ id: 'sale' }))
      const { groupId = '' } = await owner.payCustomerAccount('salem', paid)
      await shop.sync()
      await shop.phones[whoIsOffline].goOffline()
      // The receipt is moved as a group, with the same groupId that the manager may be voiding, so
      // both phones act on the same money.
      await owner.movePayment({ kind: 'group', groupId }, 'ali')
      await act(shop.phones, groupId)
      await shop.sync()
      await owner.settleUnseenMoney()

      const books = await shop.sync()
      expect(['salem', 'ali'].map((id) => accountBalanceOf(books, id))).toEqual(left)
      expectSoundBooks(books)
    },
  )

  // The phone that sends last decides the status, and the money has to agree with it: none for a
  // cheque that bounced, one record for one that cleared. Both kinds are tried in both orders.
  it.each([
    { kind: 'received', order: ['owner', 'manager'], status: 'bounced', money: 0 },
    { kind: 'received', order: ['manager', 'owner'], status: 'cleared', money: 1 },
    { kind: 'issued', order: ['owner', 'manager'], status: 'bounced', money: 0 },
    { kind: 'issued', order: ['manager', 'owner'], status: 'cleared', money: 1 },
  ] as const)(
    'keeps a cheque ($kind) and its money in step that the owner clears while the manager has it returned: $order',
    async ({ kind, order, status, money }) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      const cheque = aCheque({ id: 'cheque', kind })
      await network.documents.transact((writer) => writer.set('users/owner/cheques/cheque', cheque))
      await shop.sync()
      await Promise.all([owner.goOffline(), manager.goOffline()])
      const tender = { amount: 4_000, method: 'bank' }
      if (kind === 'received') await owner.clearReceivedCheque(cheque, { ...tender, partyId: 'salem' })
      else await owner.clearIssuedCheque(cheque, { ...tender, partyId: 'supplier' })
      await manager.setChequeStatus('cheque', 'bounced')
      // Sent by hand in the order of the row, since sync by itself would always let the manager
      // come last.
      for (const who of order) await shop.phones[who].sendAll()
      await shop.sync()
      await owner.takeBackReturned()

      const { cheques, entries = [], expenses = [] } = await shop.sync()
      expect(cheques).toMatchObject([{ status }])
      // Entries and expenses are counted together, so one expected number serves for received and
      // issued cheques alike.
      expect([...entries, ...expenses]).toHaveLength(money)
    },
  )

  it('takes expired goods off the shelf once when two phones write them off offline', async () => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    const batch = aBatch({ id: 'old', productId: 'rice', opening: 4, expiresAt: '2024-06-01' })
    await network.documents.transact((writer) => writer.set('users/owner/batches/old', batch))
    await shop.sync()

    await Promise.all([owner.goOffline(), manager.goOffline()])
    // Each phone writes off the batch of 4 by itself. The result must be one move of -4, and not
    // two that would leave 12.
    for (const phone of [owner, manager]) await phone.writeOffExpired({ today: '2024-06-02' })
    const { stockMoves, catalog, ...books } = await shop.sync()
    expect(stockMoves).toMatchObject([{ qty: -4, batchId: 'old' }])
    // Worked out from the moves that were synced, without a repair first: 20 - 4 = 16.
    expect(stockShown({ catalog: productsNow({ ...books, catalog, stockMoves }) })).toEqual({
      rice: 16,
      oil: 20,
    })
  })

  // The manager's phone takes the batch of June off and knows of August as the next. It has not
  // heard of July, which the owner adds meanwhile, so the day it puts on the product is too late
  // by a month.
  it('shows the day of the goods that expire first, which one phone dates while another takes older ones off the shelf', async () => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    const ofRice = { productId: 'rice', opening: 4 }
    await owner.saveBatch({ ...ofRice, expiresAt: '2024-06-01' })
    await owner.saveBatch({ ...ofRice, expiresAt: '2024-08-01' })
    await shop.sync()
    await manager.goOffline()
    await manager.writeOffExpired({ today: '2024-06-02' })
    await owner.saveBatch({ ...ofRice, expiresAt: '2024-07-01' })
    await shop.sync()
    await owner.putLateSoldCosts()
    expect((await shop.sync()).catalog).toContainEqual(
      expect.objectContaining({ id: 'rice', expiresAt: '2024-07-01' }),
    )
  })

  // Both phones say that the shelf grew by 4. It has to become 24 and not 28, and the same goods
  // are then worth 20 × 2,000 / 24 = 1,666.666667 apiece.
  it('counts a shelf anew once when two phones correct the size of its packs offline', async () => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    await Promise.all([owner.goOffline(), manager.goOffline()])
    const boxes = { id: 'rice', name: 'أرز', packs: [{ unit: 'علبة', per: 12 }] }
    for (const phone of [owner, manager]) await phone.saveProduct(boxes, undefined, { growth: 4 })
    const books = await shop.sync()
    const rice = productsNow(books)?.find(({ id }) => id === 'rice')
    expect(rice).toMatchObject({ stock: 24, costPrice: 1_666.666667 })
    await owner.repairStockFromMoves()
    expect(stockShown(await shop.sync()).rice).toBe(24)
  })

  // The quantity in pieces is written as with boxes of 2, which is what a phone does that has not
  // heard of 3.
  const boxesSold = (id: string, boxes: number) => {
    const line = anInvoiceLine({ productId: 'rice', qty: boxes * 2, packUnit: 'علبة', packQty: boxes })
    return anInvoiceInput({ id, date: isoDay(), items: [line] })
  }

  // Three boxes of 2 were sold, which turn out to hold 3: 9 pieces and not 6, so 11 are left.
  // Deleting that sale brings 9 back, to 20. Two more boxes take 6, leaving 5. A count of pieces
  // stands as it was made, whatever boxes hold.
  it.each<{ does: string; counted?: number; act: (phone: Phone) => Promise<unknown>; left: number }>([
    { does: 'deletes their sale', act: (phone) => phone.deleteInvoice('sale'), left: OPENING_STOCK },
    { does: 'sells two', act: (phone) => phone.saveInvoice(boxesSold('late', 2)), left: OPENING_STOCK - 15 },
    { does: 'counts their pieces', act: (phone) => count(phone, 10), left: 10 },
    { does: 'counts their pieces once more', counted: 11, act: (phone) => count(phone, 10), left: 10 },
  ])(
    'has as many pieces on the shelf as there are where one who has not heard what boxes hold $does',
    async (row) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      const boxesOf = (per: number) => ({ id: 'rice', name: 'أرز', packs: [{ unit: 'علبة', per }] })
      await owner.saveProduct(boxesOf(2))
      await owner.saveInvoice(boxesSold('sale', 3))
      if (row.counted) await count(owner, row.counted)
      await shop.sync()
      await manager.goOffline()
      // The growth of -3 is the difference between 9 and 6 pieces. Where the owner has already
      // counted 11, the shelf is right as it is and the growth is 0.
      await owner.saveProduct(boxesOf(3), undefined, { growth: row.counted ? 0 : -3 })
      await row.act(manager)
      await shop.sync()
      await settleAtOnce(shop)
      await owner.putLateSoldCosts()
      const books = await shop.sync()
      expect(stockShown(books).rice).toBe(row.left)
      expect(stockDrift(books)).toEqual([])
      // To within half a unit, as toBeCloseTo with 0 digits allows, because the cost of a piece
      // may be rounded.
      expect(balancesOf(journalOfLedger(books)).get('inventory')).toBeCloseTo(stockValue(books.catalog), 0)
    },
  )

  // The manager sells 2 of each before the owner counts 17 and 18, but the owner's phone still
  // expects 20. Its count takes off 3 and 2, to which the sales are added on arrival: 15 and 16
  // until the counts are settled.
  it.each([
    { arrives: 'after the approval', order: ['owner', 'manager'] },
    { arrives: 'before the approval, which was made without it', order: ['manager', 'owner'] },
  ] as const)('leaves a shelf at what was counted when an older sale arrives $arrives', async ({ order }) => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    await Promise.all([owner.goOffline(), manager.goOffline()])
    for (const line of [{ productId: 'rice' as const }, { productId: 'oil' as const }]) {
      await manager.play(aSaleOf(2, { lines: [{ ...line, qty: 2, price: 3_000 }] }))
    }
    await owner.saveCount([
      { productId: 'rice', counted: 17 },
      { productId: 'oil', counted: 18 },
    ])
    for (const who of order) await shop.phones[who].sendAll()
    // The wrong shelf is expected at this point. It shows that sync alone corrects nothing and
    // that there is something to settle.
    expect(stockShown(await shop.sync())).toEqual({ rice: 15, oil: 16 })

    // Both notice, and one of them has no line yet when it does.
    await manager.goOffline()
    // Both phones correct both counts, and the two corrections must come to the same result
    // instead of adding up.
    expect(await Promise.all([owner.settleCounts(), manager.settleCounts()])).toEqual([2, 2])
    const books = await shop.sync()
    expect(stockShown(books)).toEqual({ rice: 17, oil: 18 })
    expectSoundBooks(books)
    const counted = books.stockMoves?.filter(({ reason }) => reason === 'count')
    // With the sales known, 18 were expected of each, so the count of 17 accounts for -1 and that
    // of 18 for 0. The move of 0 stays, as a count that found nothing missing.
    expect(counted?.map(({ qty }) => qty).sort()).toEqual([-1, 0])
    expect(await owner.settleCounts()).toBe(0)
  })

  it.each(CHANGED_UNSEEN)(
    'leaves a shelf at what the owner counted when the manager gives an older sale $change, and $whoIsOffline has no line',
    async ({ steps, left, whoIsOffline }) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      await owner.play(SALE)
      await shop.sync()
      await shop.phones[whoIsOffline].goOffline()
      for (const step of steps) await manager.play(step)
      // The owner counts what is really there after the manager's change, so the count and the
      // changed sale agree once each is known.
      await owner.saveCount([{ productId: 'rice', counted: left }])
      await shop.sync()
      await owner.settleCounts()
      const books = await shop.sync()
      expect(stockShown(books).rice).toBe(left)
      // A count that still moves goods would mean that the change to the sale had been taken off,
      // or put back, twice.
      expect(books.stockMoves?.filter(({ reason, qty }) => reason === 'count' && qty !== 0)).toEqual([])
      expectSoundBooks(books)

      // What is changed after the count has left the shelf, or come back to it, since.
      await shop.phones[whoIsOffline].goOffline()
      await manager.play(SOLD_LATER)
      await manager.play(editTo(7))
      const stock = stockShown(await shop.sync()).rice
      await owner.settleCounts()
      expect(stockShown(await shop.sync()).rice).toBe(stock)
    },
  )

  // The sale and the correction of the purchase both want to write the sale: one for its new
  // lines, the other for its cost. The quantity of 5 has to survive, and the cost has to be right
  // in the end.
  it.each([
    { sold: 'rice', first: 'sale', order: ['manager', 'owner'], corrects: 'without a line' },
    { sold: 'rice', first: 'purchase', order: ['owner', 'manager'], corrects: 'without a line' },
    { sold: 'rice', first: 'sale', order: ['manager', 'owner'], corrects: 'at the same moment' },
    { sold: 'rice', first: 'purchase', order: ['owner', 'manager'], corrects: 'at the same moment' },
    { sold: 'oil', first: 'purchase', order: ['owner', 'manager'], corrects: 'at the same moment' },
  ] as const)(
    'keeps the edit of a sale of $sold while another phone corrects what rice has cost $corrects, the $first arriving first',
    async ({ sold, order, corrects }) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      const lines = [{ productId: sold, qty: 2, price: 3_000 }]
      for (const step of [PURCHASE, { ...SOLD_LATER, lines }]) await owner.play(step)
      const costBefore = costOfRice(await shop.sync())
      await Promise.all([owner.goOffline(), manager.goOffline()])
      const rice = { productId: 'rice', qty: 5, price: 3_000 } as const
      // In the row for oil, rice is added beside the oil. The owner's phone then corrects the cost
      // of rice without knowing that this sale has any.
      const edited = sold === 'rice' ? [rice] : [...lines, rice]
      await manager.play({ does: 'editSale', pick: 0, lines: edited, lowersPayments: false })
      // Two corrections one after the other, so the second starts from what the first has left
      // behind on the same phone.
      for (const qty of [30, 20]) {
        if (corrects === 'at the same moment') await owner.trustsItsBooks()
        await owner.play(rebuy(qty))
      }
      for (const who of order) await shop.phones[who].sendAll()
      const synced = await shop.sync()
      // Right after the sync only the quantity is checked; the cost may still be the old one until
      // putLateSoldCosts has run.
      expect(riceSold(synced)).toMatchObject([{ qty: 5 }])
      expectSoundBooks(synced)

      await owner.putLateSoldCosts()
      const books = await shop.sync()
      const cost = costOfRice(books)
      expect(cost).not.toBe(costBefore)
      expect(riceSold(books)).toMatchObject([{ qty: 5, costAtSale: cost }])
      // The purchase may carry soldCosts until the late sales have been given their cost. Left
      // there, it would be worked through again.
      expect(books.purchases?.[0]).not.toHaveProperty('soldCosts')
      expectSoundBooks(books)
    },
  )

  // The sale was made at the average with 10 bought, about 2,167. The correction to 30 makes that
  // 2,300 without knowing of the sale, so the sale arrives with the mistaken cost.
  it('corrects the cost of a sale that comes in after its purchase was corrected, once', async () => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    await owner.play(PURCHASE)
    const mistaken = costOfRice(await shop.sync())
    await manager.goOffline()
    await manager.play(SOLD_LATER)
    await owner.play(rebuy(30))
    const synced = await shop.sync()
    expect(synced.invoices).toMatchObject([{ items: [{ costAtSale: mistaken }] }])

    // Both phones notice and correct at the same time. The cost is set and not added to, so the
    // sale must end at the same number either way.
    await Promise.all([owner.putLateSoldCosts(), manager.putLateSoldCosts()])
    const books = await shop.sync()
    expect(costOfRice(books)).not.toBe(mistaken)
    expect(books.invoices).toMatchObject([{ items: [{ costAtSale: costOfRice(books) }] }])
    expectSoundBooks(books)
    await owner.putLateSoldCosts()
    // Running it once more must change nothing, or every later start of a phone would rewrite the
    // sale.
    expect((await shop.sync()).invoices).toEqual(books.invoices)
  })

  // The manager makes the return from a sale that still has its old cost, while the owner has
  // already given the sale the new one. If the two differed, taking goods back would leave a gain
  // or a loss in the stock.
  it('gives what another takes back the cost of its sale, which one phone corrects without a line', async () => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    await owner.play(PURCHASE)
    await owner.play(SOLD_LATER)
    const { invoices = [] } = await shop.sync()
    await owner.goOffline()
    await owner.play(rebuy(30))
    const cost = costOfRice(await owner.books())
    expect(riceSold(await owner.books())).toMatchObject([{ costAtSale: cost }])
    for (const sale of invoices) {
      const allocations = [{ invoiceId: sale.id, lineIndex: 0, qty: 1 }]
      await manager.createCustomerReturn(sale, { allocations })
    }
    await shop.sync()
    await owner.putLateSoldCosts()
    const books = await shop.sync()
    expect(riceSold(books)).toMatchObject([{ costAtSale: cost }, { costAtSale: cost }])
    expectSoundBooks(books)
  })

  // The wrong cost is in the opening books too, so putting it right has to change the past and not
  // book a loss: 50 at 20,000 become 50 at 2,000.
  describe('goods that were typed at 20 and not at 2, which one phone puts right days later', () => {
    const tea = { id: 'tea', name: 'شاي', costPrice: 2_000 }
    const putRight = (phone: Phone) => phone.saveProduct(tea, undefined, { isCostMistyped: true })
    const sell = (phone: Phone, productId: RecordId, costAtSale: number) =>
      phone.saveInvoice(
        anInvoiceInput({ date: isoDay(), items: [anInvoiceLine({ productId, qty: 2, costAtSale })] }),
      )

    // Each row has the cost that the sales must end with. The iced tea takes 2 of tea, so it goes
    // from 40,000 to 4,000; where both phones only correct, nothing is sold and the list is empty.
    it.each<{ does: string; act: (phone: Phone) => Promise<unknown>; soldAt: readonly number[] }>([
      { does: 'has sold some', act: (phone) => sell(phone, 'tea', 20_000), soldAt: [2_000] },
      {
        does: 'has sold what it had made of them',
        act: async (phone) => {
          await phone.saveProduction({ productId: 'ice', qty: 5 })
          await sell(phone, 'ice', 40_000)
        },
        soldAt: [4_000],
      },
      { does: 'puts them right as well', act: putRight, soldAt: [] },
    ])('cost 2 where another $does without a line', async ({ act, soldAt }) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      // Three days back, so the goods were there well before the sale and the correction. The
      // opening is dated with the day they were entered.
      const createdAt = isoTime(Date.now() - 3 * 86_400_000)
      const costAnchor = { qty: 50, cost: 20_000 }
      const typed = aProduct({ ...tea, createdAt, stock: 50, costPrice: 20_000, costAnchor })
      // Counted at the wrong cost on purpose: the opening balance was taken from the books as they
      // stood, and has to come down with the goods.
      const stock = stockValue([...(OPENING_BOOKS.catalog ?? []), typed])
      const opening = { date: isoDay(Date.parse(createdAt)), cash: 0, bank: 0, stock }
      await network.documents.transact((writer) => {
        writer.set('users/owner/catalog/tea', typed)
        writer.set('users/owner/meta/settings', { key: 'app', onboarded: true, opening })
      })
      await shop.sync()
      await owner.saveProduct({ id: 'ice', name: 'شاي مثلج', trackStock: true, recipe: aRecipe({ tea: 2 }) })
      await shop.sync()
      await manager.goOffline()
      await act(manager)
      // Sets the correction apart in time from what the manager did, which it has to count as
      // later.
      await nextMoment()
      await putRight(owner)
      await shop.sync()
      // Both notice.
      await Promise.all([owner.putLateSoldCosts(), manager.putLateSoldCosts()])
      const books = await shop.sync()
      expect(books.catalog?.find(({ id }) => id === 'tea')?.costPrice).toBe(2_000)
      expect(books.invoices?.map(({ items }) => items[0]?.costAtSale)).toEqual(soldAt)
      expect(balancesOf(journalOfLedger(books)).get('inventory')).toBe(stockValue(books.catalog))
    })
  })

  // The bill lands at 1,000 or 8,000 apiece after the correction instead of 10,000. Two pieces
  // sent back must be credited at that price, -2,000 or -16,000, also where the manager saves the
  // whole bill again with other details changed.
  it.each([
    { corrects: 'price', right: oilBilled(200), does: 'sends goods back' },
    { corrects: 'exchange rate', right: oilBilled(2_000, { rate: 4 }), does: 'sends goods back' },
    {
      corrects: 'price',
      right: oilBilled(200),
      does: 'names its true supplier',
      typed: { supplierId: 'true' },
    },
    { corrects: 'price', right: oilBilled(200), does: 'types its number', typed: { supplierRef: '77' } },
  ])(
    'credits returned goods as their bill says, of which one phone corrects the $corrects while another $does',
    async ({ right, typed }) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      await owner.savePurchase(oilBilled(2_000))
      // In the rows with typed fields the goods went back before anyone lost the line, and the
      // conflict is over the bill itself. In the others the return is what the manager makes
      // unheard.
      if (typed) await owner.savePurchaseReturn(OIL_SENT_BACK)
      await shop.sync()
      await manager.goOffline()
      await owner.savePurchase(right)
      // He saves the bill with its old price and his own correction, so the price of the owner and
      // the supplier or number of the manager both have to find their way into one bill.
      if (typed) await manager.savePurchase(oilBilled(2_000, typed))
      else await manager.savePurchaseReturn(OIL_SENT_BACK)
      await shop.sync()
      await owner.repriceReturnsLate()
      await owner.putLateSoldCosts()

      const books = await shop.sync()
      const [
        {
          supplierId,
          items: [oil],
        } = oilBilled(0),
      ] = books.purchases ?? []
      // The expected credit is read from the bill as it is after the sync, not from the row, so
      // return and bill have to agree on both the supplier and the price.
      expect(books.entries).toMatchObject([{ partyId: supplierId, amount: -2 * (oil?.landedUnitCost ?? 0) }])
      const account = balancesOf(journalOfLedger(books)).get('inventory') ?? 0
      // The average is rounded.
      expect(Math.abs(stockValue(books.catalog) - account)).toBeLessThan(20)
    },
  )

  // In both rows the place where the cheap oil stood is taken by the dear one. A return that was
  // priced by the place of its line would go from 7,000 to 9,000 apiece.
  it.each([
    { does: 'takes a line out of', before: [RICE_LINE, CHEAP_OIL, DEAR_OIL], after: [CHEAP_OIL, DEAR_OIL] },
    { does: 'turns the lines round on', before: [CHEAP_OIL, DEAR_OIL], after: [DEAR_OIL, CHEAP_OIL] },
  ])(
    'leaves returned goods at their price where another phone $does their bill',
    async ({ before, after }) => {
      const { owner, manager } = shop.phones
      const bill = aPurchase({ id: 'bill', date: isoDay(), supplierId: 'supplier', items: before })
      await shop.startOver()
      await owner.savePurchase(bill)
      await shop.sync()
      await manager.goOffline()
      await owner.savePurchase({ ...bill, items: after })
      const items = [{ productId: 'oil', name: 'زيت', qty: 2, unitCost: CHEAP_OIL.unitCost }]
      await manager.savePurchaseReturn({ ...OIL_SENT_BACK, items })
      await shop.sync()
      await owner.repriceReturnsLate()

      const books = await shop.sync()
      expect(books.entries).toMatchObject([{ amount: -2 * CHEAP_OIL.unitCost }])
      // Of the 20 billed, 18 are left. The 2 that went back must be missing from the cheap line,
      // which leaves 10 at 9,000 and 8 at 7,000.
      const left = billedGoods(books, { productId: 'oil', supplierId: 'supplier', qty: 18 })
      expect(left).toMatchObject([
        { qty: 10, unitCost: DEAR_OIL.unitCost },
        { qty: 8, unitCost: CHEAP_OIL.unitCost },
      ])
    },
  )

  // Each case starts from 20 at 2,000. Selling 10 before the bill of 20 at 4,000 gives 100,000 /
  // 30 = 3,333.333. After the bill it is 120,000 / 40 = 3,000, also for the sale. A count of 15
  // takes 5 off, also where the bill is unheard: 40 - 5 - 10 = 25.
  it.each([
    { does: ['sells', 'bills'], shelf: [30, 3_333.333], sold: 2_000 },
    { does: ['bills', 'sells'], shelf: [30, 3_000], sold: 3_000 },
    { does: ['types a cost', 'sells'], shelf: [10, 4_000], sold: 4_000 },
    { does: ['sells', 'types a cost', 'bills'], shelf: [30, 4_000], sold: 2_000 },
    { does: ['bills', 'counts', 'sells'], shelf: [25, 3_000], sold: 3_000 },
    { does: ['types a cost', 'counts', 'sells'], shelf: [5, 4_000], sold: 4_000 },
  ])('keeps the stock account at the shelf where one without a line $does', async ({ does, shelf, sold }) => {
    const { owner, manager } = shop.phones
    const today = isoDay()
    const lines = [{ productId: 'rice' as const, qty: 20, price: 4_000 }]
    // The same result is asked for in three ways: one phone offline, both offline, and both
    // offline without having noticed it.
    for (const { offline, hasNoticed } of [
      { offline: [manager], hasNoticed: true },
      { offline: [owner, manager], hasNoticed: true },
      { offline: [owner, manager], hasNoticed: false },
    ]) {
      await shop.startOver()
      // Twenty are bought and twenty sold at once. That leaves the shelf as it opened, but the
      // rice now has a purchase and a sale in its past.
      await owner.play({ ...PURCHASE, lines: [{ productId: 'rice', qty: 20, price: 2_000 }], date: today })
      await owner.play(aSaleOf(20, { date: today }))
      await shop.sync()
      for (const phone of offline) await phone.goOffline()
      for (const step of does) {
        // Repeated before every step, so that no step is made by a phone that has found out in the
        // meantime.
        if (!hasNoticed) for (const phone of offline) await phone.trustsItsBooks()
        if (step === 'sells') await manager.play(aSaleOf(10, { date: today }))
        else if (step === 'counts') await manager.saveCount([{ productId: 'rice', counted: 15 }])
        else if (step === 'bills') await owner.play({ ...PURCHASE, lines, date: today })
        else await owner.saveProduct({ id: 'rice', name: 'أرز', costPrice: 4_000 })
        // The outcome depends on which step came first, so two steps must not share a moment.
        await nextMoment()
      }
      await shop.sync()
      // Both notice.
      await Promise.all([owner.putLateSoldCosts(), manager.putLateSoldCosts()])
      const books = await shop.sync()
      const rice = books.catalog?.find(({ id }) => id === 'rice')
      expect([rice?.stock, rice?.costPrice]).toEqual(shelf)
      // The first sale was made before the conflict and must keep 2,000 in every case; only the
      // second may take another cost.
      expect(books.invoices?.map(({ items }) => items[0]?.costAtSale).sort()).toEqual([2_000, sold])
      const account = balancesOf(journalOfLedger(books)).get('inventory') ?? 0
      // The average is rounded.
      expect(Math.abs(stockValue(books.catalog) - account)).toBeLessThan(20)
    }
  })

  // The merge mixes the rice with dear oil and the unit becomes ten times smaller. The late sale
  // is still in the old unit and of unmixed rice, so its cost must stay that of one old unit, the
  // same as for the sale before.
  it('leaves a late sale in an older unit at the cost that its goods had before they were merged with others', async () => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    await owner.play(SALE)
    await shop.sync()
    await manager.goOffline()
    const costPrice = costOfRice(await owner.books()) ?? 0
    // One unit becomes ten, so the cost is divided by ten and the goods are worth what they were.
    const inCans = { id: 'rice', name: 'أرز', unit: 'علبة', costPrice: costPrice / 10 }
    await owner.saveProduct(inCans, undefined, { unitsInOne: 10 })
    // The first id is the one that remains: the oil goes into the rice.
    await owner.mergeProducts('rice', 'oil')
    await manager.play(aSaleOf(3, { date: isoDay() }))
    await shop.sync()
    await owner.putLateSoldCosts()
    const books = await shop.sync()
    expect(books.invoices?.map(({ items }) => items[0]?.costAtSale)).toEqual([costPrice, costPrice])
    const account = balancesOf(journalOfLedger(books)).get('inventory') ?? 0
    // The average of a can is rounded.
    expect(Math.abs(stockValue(books.catalog) - account)).toBeLessThan(100)
  })

  // A count of 15 sacks that comes last overrules what was sold or counted before it, in whatever
  // unit that was. At 10 kilos a sack it has to come out as 150, and neither as 15 kilos nor as 15
  // less than 200.
  it.each<{ unheard: string; steps: Steps }>([
    { unheard: 'anything else', steps: [({ owner }) => recount(owner), ({ manager }) => count(manager, 15)] },
    {
      unheard: 'sales in sacks and in kilos',
      steps: [
        ({ owner }) => owner.play(aSaleOf(3, { date: isoDay() })),
        ({ owner }) => recount(owner),
        ({ owner }) => owner.play(aSaleOf(5, { date: isoDay() })),
        ({ manager }) => count(manager, 15),
      ],
    },
    {
      unheard: 'counts in sacks and in kilos',
      steps: [
        ({ owner }) => count(owner, 19),
        ({ manager }) => count(manager, 17),
        ({ owner }) => recount(owner),
        ({ owner }) => count(owner, 160),
        ({ manager }) => count(manager, 15),
      ],
    },
    {
      unheard: 'a sale, and typed what he found',
      steps: [
        ({ owner }) => owner.play(aSaleOf(3, { date: isoDay() })),
        ({ owner }) => recount(owner),
        ({ manager }) => manager.saveProduct({ id: 'rice', name: 'أرز', stock: 15 }),
      ],
    },
  ])(
    'leaves 150 kilos where 15 sacks were found by one who had not heard of kilos, nor of $unheard',
    async ({ steps }) => {
      const { phones } = shop
      await shop.startOver()
      await Promise.all([phones.owner.goOffline(), phones.manager.goOffline()])
      for (const step of steps) await step(phones)
      await shop.sync()
      // One of them has no line yet when it notices.
      await phones.manager.goOffline()
      await settleAtOnce(shop)
      const books = await shop.sync()
      expect(stockShown(books).rice).toBe(150)
      expect(stockDrift(books)).toEqual([])
      const account = balancesOf(journalOfLedger(books)).get('inventory') ?? 0
      expect(stockValue(books.catalog)).toBeCloseTo(account)
    },
  )

  // All cases start with 18 sacks at 2,000, which are 180 kilos at 200. In the first, 3 sacks and
  // 5 kilos are sold and the older sale is corrected to 4 sacks, as it stays in its own unit: 200
  // - 40 - 30 - 5 = 125.
  it.each<{
    what: string
    steps: Steps
    /** Before either has noticed. */
    since?: Steps
    shelf: readonly number[]
    /**
     * What is left where the owner sends last. It is given only where the phones disagree on the
     * size of a sack, for then the later one is right: 18 sacks are 360 kilos by the manager and
     * 180 by the owner.
     */
    ofOwner?: readonly number[]
  }>([
    {
      what: 'both make sacks kilos, and sell and correct sacks and kilos',
      steps: [
        ({ owner }) => owner.play(aSaleOf(3, { date: isoDay() })),
        ({ owner }) => recount(owner),
        ({ manager }) => recount(manager),
        ({ owner }) => owner.play(aSaleOf(5, { date: isoDay() })),
        ({ manager }) => manager.play(editTo(4)),
      ],
      shelf: [125, 200],
    },
    {
      what: 'a sack is 10 kilos for one, and 20 for the other',
      steps: [({ owner }) => recount(owner), ({ manager }) => recount(manager, 20)],
      shelf: [360, 100],
      ofOwner: [180, 200],
    },
    {
      what: 'one makes sacks kilos, and another types what a sack costs',
      steps: [
        ({ owner }) => recount(owner),
        ({ manager }) => manager.saveProduct({ id: 'rice', name: 'أرز', costPrice: 3_000 }),
      ],
      shelf: [180, 300],
    },
    {
      what: 'one makes sacks kilos, and another types more sacks and what one costs',
      steps: [
        ({ owner }) => recount(owner),
        ({ manager }) => manager.saveProduct({ id: 'rice', name: 'أرز', stock: 25, costPrice: 3_000 }),
      ],
      shelf: [250, 300],
    },
    {
      what: 'both make sacks kilos of which one finds 150 and a few less the next time',
      steps: BOTH_RECOUNT,
      since: [({ owner }) => count(owner, 150), ({ manager }) => count(manager, 145)],
      shelf: [145, 200],
    },
    {
      what: 'both make sacks kilos, 150 of which one types before he sells 5',
      steps: BOTH_RECOUNT,
      since: [
        ({ owner }) => owner.saveProduct({ id: 'rice', name: 'أرز', stock: 150 }),
        ({ owner }) => owner.play(aSaleOf(5, { date: isoDay() })),
      ],
      shelf: [145, 200],
    },
    {
      what: 'both make sacks kilos, and one of them bags of two, of which he finds 75',
      steps: BOTH_RECOUNT,
      since: [({ owner }) => recount(owner, 0.5, 'كيس'), ({ owner }) => count(owner, 75)],
      shelf: [75, 400],
    },
    {
      what: 'both make sacks kilos, of which one finds 150 and makes them bags of two',
      steps: BOTH_RECOUNT,
      since: [({ owner }) => count(owner, 150), ({ owner }) => recount(owner, 0.5, 'كيس')],
      shelf: [75, 400],
    },
    {
      what: 'both make sacks kilos, and then bags of two',
      steps: [...BOTH_RECOUNT, ...BOTH_BAG],
      shelf: [90, 400],
    },
    {
      what: 'one after the other makes sacks kilos and then bags of two, and sells 5 bags',
      steps: (['owner', 'manager'] as const).flatMap(
        (who): Steps => [
          ({ [who]: phone }) => recount(phone),
          ({ [who]: phone }) => recount(phone, 0.5, 'كيس'),
          ({ [who]: phone }) => phone.play(aSaleOf(5, { date: isoDay() })),
        ],
      ),
      shelf: [80, 400],
    },
    {
      what: 'a sack is 10 kilos for one and 20 for the other, and both make them bags of two',
      steps: [({ owner }) => recount(owner), ({ manager }) => recount(manager, 20), ...BOTH_BAG],
      shelf: [180, 200],
      ofOwner: [90, 400],
    },
    {
      what: 'both sell sacks and make the others kilos, of which one finds 90',
      steps: [
        ({ manager }) => manager.play(aSaleOf(5, { date: isoDay() })),
        ({ owner }) => owner.play(aSaleOf(3, { date: isoDay() })),
        ...BOTH_RECOUNT,
        ({ owner }) => count(owner, 90),
        ({ manager }) => count(manager, 90),
      ],
      shelf: [90, 200],
    },
    {
      what: 'one makes sacks kilos and finds 150 as soon as he hears that another has sold 2 sacks',
      steps: [({ owner }) => recount(owner), ({ manager }) => manager.play(aSaleOf(2, { date: isoDay() }))],
      since: [({ owner }) => count(owner, 150)],
      shelf: [150, 200],
    },
  ])('has the same goods on the shelf where $what, unheard by each other', async (unheard) => {
    const { phones } = shop
    for (const last of ['owner', 'manager'] as const) {
      await shop.startOver()
      await phones.owner.play(SALE)
      await shop.sync()
      await Promise.all([phones.owner.goOffline(), phones.manager.goOffline()])
      for (const step of unheard.steps) await step(phones)
      // The other phone sends first, so that the one named by the loop arrives last with the sync.
      await phones[last === 'owner' ? 'manager' : 'owner'].sendAll()
      await shop.sync()
      // Here both have heard of each other but neither has settled anything yet. The sync after
      // every step keeps it that way for the next.
      for (const step of unheard.since ?? []) {
        await step(phones)
        await shop.sync()
      }
      await settleAtOnce(shop)
      const books = await shop.sync()
      const rice = books.catalog?.find(({ id }) => id === 'rice')
      const { shelf, ofOwner = shelf } = unheard
      expect([rice?.stock, rice?.costPrice]).toEqual(last === 'owner' ? ofOwner : shelf)
      // The stored stock also has to agree with its moves, or a later repair would change a shelf
      // that was right.
      expect(stockDrift(books)).toEqual([])
      const account = balancesOf(journalOfLedger(books)).get('inventory') ?? 0
      expect(stockValue(books.catalog)).toBeCloseTo(account)
    }
  })

  // Recipes tie the goods together: a new cost for rice changes the cake, and a cake that was sold
  // earlier changes with it. Merging rice and oil gives the recipe two parts that are the same
  // goods.
  it.each([false, true])(
    'keeps the stock account at the shelf, whatever two phones sell, bake, buy and correct (of merged goods: %s)',
    (isMerged) =>
      fc.assert(
        fc.asyncProperty(aHistoryOf(aCostEvent, 10), async (history) => {
          const { owner } = shop.phones
          await shop.startOver()
          // The id decides what happens. A phone has one id for its own bills, so its second bill
          // replaces its first; correcting goes to 'first', the bill that both phones know.
          const bill = (phone: Phone, id: string, { qty, cost }: Record<'qty' | 'cost', number>) => {
            const items = [aPurchaseItem({ productId: 'rice', qty, unitCost: cost })]
            return phone.billFirst(
              aPurchase({ id, serial: undefined, date: isoDay(), items, goodsTotal: qty * cost }),
            )
          }
          // Sixty are bought before anything else, beyond the opening 20, so there is plenty to
          // sell and bake within ten events.
          await bill(owner, 'first', { qty: 60, cost: 10_000_000 })
          const recipe = aRecipe({ rice: 0.5, oil: 0.25 }, { extra: 500_000 })
          await owner.saveProduct({ id: 'cake', name: 'كعك', recipe })
          if (isMerged) await owner.mergeProducts('rice', 'oil')
          await shop.sync()
          const offline = new Set<string>()
          for (const { who, does, qty, cost } of history) {
            const phone = shop.phones[who]
            if (does === 'sells') await phone.play(aSaleOf(qty, { date: isoDay() }))
            else if (does === 'bills') await bill(phone, `of the ${who}`, { qty, cost })
            else if (does === 'corrects its bill') await bill(phone, 'first', { qty: 60, cost })
            else if (does === 'types a cost')
              await phone.saveProduct({ id: 'rice', name: 'أرز', costPrice: cost })
            else if (does === 'writes off')
              await phone.writeOffStock({ productId: 'rice', qty, kind: 'damaged' })
            else if (does === 'bakes') {
              // A run of cakes is followed by the sale of one, so that the cost of baked goods
              // gets into the sales too.
              await phone.saveProduction({ productId: 'cake', qty })
              const items = [anInvoiceLine({ productId: 'cake', qty: 1 })]
              await phone.saveInvoice(anInvoiceInput({ date: isoDay(), items }))
            } else if (does === 'loses the line') {
              offline.add(who)
              await phone.goOffline()
            } else {
              offline.delete(who)
              // Sends what the phone has saved up and brings it back, but does not wait for the
              // other phone; the sync below does that once nobody is offline.
              await phone.sendAll()
            }
            // With a line, each hears of the other at once.
            if (offline.size === 0) await shop.sync()
          }
          await shop.sync()
          await owner.putLateSoldCosts()
          const books = await shop.sync()
          const account = balancesOf(journalOfLedger(books)).get('inventory') ?? 0
          // The average is rounded.
          expect(Math.abs(stockValue(books.catalog) - account)).toBeLessThan(1_000)
        }),
        { numRuns: 15, examples: [[CORRECTED_UNSEEN], [BILLED_UNSEEN], [BAKED_UNSEEN]] },
      ),
  )

  // The manager bakes with rice at 2,000, not knowing that 20 more came in at 4,000. His run is
  // the later one by its time, but it must not put his old cost over the average of 3,000.
  it('keeps what another phone paid for an ingredient that is baked without a line later', async () => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    await owner.saveProduct({ id: 'cake', name: 'كعك', recipe: aRecipe({ rice: 0.5 }) })
    await shop.sync()
    await manager.goOffline()
    await owner.play({ ...PURCHASE, lines: [{ productId: 'rice', qty: 20, price: 4_000 }] })
    // The real function is taken before the spy replaces it. If the mock called Date.now itself,
    // it would call itself without end.
    const { now } = Date
    const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() + 600_000)
    await manager.saveProduction({ productId: 'cake', qty: 4 })
    // Only the run is made ten minutes ahead. The clock is put back before sync, which measures
    // its own patience by it.
    clock.mockRestore()
    await shop.sync()
    await owner.putLateSoldCosts()
    expect(costOfRice(await shop.sync())).toBe(3_000)
  })

  // The sale of 10 went out at 2,000, and with the bill the rest costs 3,000. Since the sale is
  // closed it keeps its cost, although an open one would be corrected to 3,000.
  it.each(['sells', 'bills'] as const)(
    'leaves closed books as they are where a phone without a line %s by then, and the stock account at the shelf',
    async (does) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      await manager.goOffline()
      // The phone without a line is the manager's in both cases; what changes is whether he sells
      // or buys. The owner does the other and closes the year without knowing.
      const [seller, buyer] = does === 'sells' ? [manager, owner] : [owner, manager]
      await buyer.play({ ...PURCHASE, lines: [{ productId: 'rice', qty: 20, price: 4_000 }] })
      await seller.play(aSaleOf(10))
      await owner.closeBooks('2024-12-31', [])
      await shop.sync()
      // Both notice.
      await Promise.all([owner.putLateSoldCosts(), manager.putLateSoldCosts()])
      const books = await shop.sync()
      expect(costOfRice(books)).toBe(3_000)
      expect(books.invoices).toMatchObject([{ items: [{ costAtSale: 2_000 }] }])
      const account = balancesOf(journalOfLedger(books)).get('inventory') ?? 0
      // Of 120,000 in rice, the closed sale took 20,000, which leaves 100,000, while 30 at 3,000
      // are 90,000. The 10,000 between them must be booked without touching the sale.
      expect(account).toBe(stockValue(books.catalog))
    },
  )

  // A cake that is sold to order uses up its rice at once. If it turns out to come from a run, the
  // rice has been used twice, so the sale has to take a cake off the shelf and give the rice back.
  describe('cakes that are made in a run while another phone sells them to order', () => {
    const sell = (phone: Phone, qty: number, { productId = 'cake', id = 'sale' } = {}) => {
      const items = [anInvoiceLine({ productId, qty })]
      return phone.saveInvoice(anInvoiceInput({ id, customerId: 'salem', date: isoDay(), items }))
    }
    const takeBack = (phone: Phone, qty: number) =>
      phone.createCustomerReturn(
        { customerId: 'salem', customerName: '' },
        { allocations: [{ invoiceId: 'sale', lineIndex: 0, qty }] },
      )
    // A run may say how many of its cakes were sold already. An absent number is left out of the
    // record, while a 0 is passed on as a number.
    const bake = (phone: Phone, qty: number, sold?: number) =>
      phone.saveProduction({
        productId: 'cake',
        qty,
        ...(sold !== undefined && { soldBefore: { qty: sold } }),
      })
    const follow = (phone: Phone, trackStock: boolean) =>
      phone.saveProduct({ id: 'cake', name: 'كعك', trackStock })
    const countBoth = (phone: Phone, cake: number, rice: number) =>
      phone.saveCount([
        { productId: 'cake', counted: cake },
        { productId: 'rice', counted: rice },
      ])

    // From 20 of rice, a run of 10 leaves 10, and 3 sold leave 7 cakes. A tray takes 2 cakes: one
    // sold and two made take 6, which leaves 4. In slices, 10 cakes are 80, less 16 for a tray.
    // Counted, uncounted or closed shelves keep what was settled for them.
    it.each<{ when: string; steps: Steps; left: Readonly<Record<string, number>> }>([
      {
        when: 'before it',
        steps: [({ manager }) => sell(manager, 3), ({ owner }) => bake(owner, 10)],
        left: { cake: 7, rice: 10 },
      },
      {
        when: 'after it, and one comes back',
        steps: [
          ({ owner }) => bake(owner, 10),
          ({ manager }) => sell(manager, 3),
          ({ manager }) => takeBack(manager, 1),
        ],
        left: { cake: 8, rice: 10 },
      },
      {
        when: 'beside those that were known',
        steps: [
          ({ manager }) => sell(manager, 3),
          ({ owner }) => sell(owner, 2, { id: 'known' }),
          ({ owner }) => bake(owner, 10, 2),
        ],
        left: { cake: 5, rice: 10 },
      },
      {
        when: 'before it, and the next run has told of them',
        steps: [
          ({ manager }) => sell(manager, 3),
          ({ owner }) => bake(owner, 10),
          () => shop.sync(),
          ({ owner }) => bake(owner, 5, 3),
        ],
        left: { cake: 12, rice: 5 },
      },
      {
        when: 'in trays, sold or made',
        steps: [
          ({ manager }) => sell(manager, 1, { productId: 'tray' }),
          ({ manager }) => manager.saveProduction({ productId: 'tray', qty: 2 }),
          ({ owner }) => bake(owner, 10),
        ],
        left: { cake: 4, tray: 2, rice: 10 },
      },
      {
        when: 'in trays after they were counted by the slice',
        steps: [
          ({ owner }) => bake(owner, 10),
          ({ owner }) =>
            owner.saveProduct({ id: 'cake', name: 'كعك', unit: 'شريحة' }, undefined, { unitsInOne: 8 }),
          ({ manager }) => sell(manager, 1, { productId: 'tray' }),
        ],
        left: { cake: 64, rice: 10 },
      },
      {
        when: 'in trays, by a name that was merged into theirs',
        steps: [
          ({ manager }) => sell(manager, 1, { productId: 'tray' }),
          ({ owner }) => owner.saveProduct({ id: 'double', name: 'كعكة', recipe: aRecipe({ rice: 1 }) }),
          ({ owner }) => owner.mergeProducts('double', 'cake'),
          ({ owner }) => owner.saveProduction({ productId: 'double', qty: 10 }),
        ],
        left: { double: 8, rice: 10 },
      },
      {
        when: 'before the shelves were counted',
        steps: [
          ({ manager }) => sell(manager, 3),
          ({ owner }) => bake(owner, 10),
          ({ owner }) => countBoth(owner, 7, 10),
        ],
        left: { cake: 7, rice: 10 },
      },
      {
        when: 'after the shelves were counted',
        steps: [
          ({ owner }) => bake(owner, 10),
          ({ owner }) => countBoth(owner, 9, 8),
          ({ manager }) => sell(manager, 3),
        ],
        left: { cake: 6, rice: 8 },
      },
      {
        when: 'while nobody followed their quantity',
        steps: [
          ({ owner }) => bake(owner, 10),
          ({ owner }) => follow(owner, false),
          () => shop.sync(),
          ({ manager }) => sell(manager, 3),
          () => shop.sync(),
          ({ owner }) => follow(owner, true),
        ],
        left: { cake: 10, rice: 7 },
      },
      {
        when: 'on a day that is closed since',
        steps: [
          ({ manager }) => sell(manager, 3),
          ({ owner }) => bake(owner, 10),
          ({ owner }) => owner.closeBooks(isoDay(), []),
        ],
        left: { cake: 10, rice: 7 },
      },
    ])('are taken off once where some were sold $when', async ({ steps, left }) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      await owner.saveProduct({ id: 'cake', name: 'كعك', recipe: aRecipe({ rice: 1 }) })
      await owner.saveProduct({ id: 'tray', name: 'صينية', recipe: aRecipe({ cake: 2 }) })
      await shop.sync()
      await Promise.all([owner.goOffline(), manager.goOffline()])
      for (const step of steps) {
        await step(shop.phones)
        // Before and after are what the cases differ in, so every step needs a moment of its own.
        await nextMoment()
      }
      // Sales are told to their runs first and counts are settled afterwards, because a count can
      // only be judged once it is known what had left the shelf by then.
      async function settled(): Promise<StoreSnapshot> {
        await shop.sync()
        // Both notice.
        await Promise.all([owner.tellSoldLate(), manager.tellSoldLate()])
        await shop.sync()
        await Promise.all([owner.settleCounts(), manager.settleCounts()])
        return shop.sync()
      }
      const books = await settled()
      expect(stockShown(books)).toMatchObject(left)
      expect(stockDrift(books)).toEqual([])
      expect(balancesOf(journalOfLedger(books)).get('inventory')).toBe(stockValue(books.catalog))
      // Going through it all a second time must leave the books exactly as they were: sales that
      // have been told of may not be taken off again.
      expect(await settled()).toEqual(books)
    })
  })

  // Such goods have no quantity of their own until their first bill. From then on they are
  // counted, and the sales before it have to come off as well.
  describe('goods that were only typed on a sale', () => {
    const sale = (qty: number, productId = 'carrot', id?: RecordId) =>
      anInvoiceInput({ id, date: isoDay(), items: [anInvoiceLine({ productId, qty })] })
    // As each bill is 100 at 1,500, the cost is the same after a second one, and only the quantity
    // tells whether a sale was counted once.
    const bill = (phone: Phone, id: RecordId) => {
      const items = [aPurchaseItem({ productId: 'carrot', qty: 100, unitCost: 1_500 })]
      return phone.billFirst(aPurchase({ id, serial: undefined, date: isoDay(), items, goodsTotal: 150_000 }))
    }
    // Counts are settled before costs, and the stored stock must agree with its moves each time
    // this is used.
    async function settled(): Promise<StoreSnapshot> {
      const { owner } = shop.phones
      await shop.sync()
      await settleAtOnce(shop)
      await owner.putLateSoldCosts()
      const books = await shop.sync()
      expect(stockDrift(books)).toEqual([])
      return books
    }

    beforeEach(async () => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      // Written to the server as it would be after being typed on a sale: not counted, with no
      // stock and no cost.
      const uncounted = aProduct({ id: 'carrot', trackStock: false, stock: 0, costPrice: 0 })
      await network.documents.transact((writer) => writer.set('users/owner/catalog/carrot', uncounted))
      await shop.sync()
      await owner.saveInvoice(sale(5, 'carrot', 'sale'))
      await shop.sync()
      await Promise.all([owner.goOffline(), manager.goOffline()])
    })

    // The 5 sold before anyone lost the line and the manager's 15 both come off: 100 - 20 = 80, or
    // 200 - 20 = 180 with his own bill. Both sales also get the cost of 1,500, which neither had
    // when it was made.
    it.each([
      { when: 'before the first bill', does: ['sells', 'bills'], left: 80 },
      { when: 'after it', does: ['bills', 'sells'], left: 80 },
      { when: 'after a first bill of his own', does: ['bills', 'bills himself', 'sells'], left: 180 },
    ])('are counted once where the manager sells some without a line $when', async ({ does, left }) => {
      const { owner, manager } = shop.phones
      for (const step of does) {
        if (step === 'sells') await manager.saveInvoice(sale(15))
        else await bill(step === 'bills' ? owner : manager, step)
      }
      const books = await settled()
      expect(stockShown(books).carrot).toBe(left)
      expect(books.invoices?.map(({ items }) => items[0]?.costAtSale)).toEqual([1_500, 1_500])
    })

    // Twenty cakes take half a carrot each, 10 in all: 100 - 5 - 10 = 85. A cake costs half of
    // 1,500, which is 750, also when it was baked before there was any cost to go by.
    it.each([
      { when: 'before the first bill', does: ['bakes', 'bills'] },
      { when: 'after it', does: ['bills', 'bakes'] },
      { when: 'after a first bill of his own', does: ['bills', 'bills himself', 'bakes'], left: 185 },
    ])('are used up once by what the manager bakes without a line $when', async ({ does, left = 85 }) => {
      const { owner, manager } = shop.phones
      await owner.saveProduct({ id: 'cake', name: 'كعك', recipe: aRecipe({ carrot: 0.5 }) })
      await shop.sync()
      // The phones went offline before the cake existed. They are synced so that the manager has
      // its recipe, and then taken off the line again.
      await Promise.all([owner.goOffline(), manager.goOffline()])
      for (const step of does) {
        if (step === 'bakes') await manager.saveProduction({ productId: 'cake', qty: 20 })
        else await bill(step === 'bills' ? owner : manager, step)
        await nextMoment()
      }
      const books = await settled()
      expect(stockShown(books)).toMatchObject({ carrot: left, cake: 20 })
      expect(books.catalog?.find(({ id }) => id === 'cake')?.costPrice).toBe(750)
      expect(balancesOf(journalOfLedger(books)).get('inventory')).toBe(stockValue(books.catalog))
    })

    // The owner's first bill takes off the 5 that his phone knows of, while the manager's has
    // changed them. In the end 8 are off, or none, or 8 of rice in their place, and not the 5
    // besides.
    it.each([
      { what: 'has more of them', edit: sale(8, 'carrot', 'sale'), left: { carrot: 92, rice: 20 } },
      { what: 'has others instead', edit: sale(8, 'rice', 'sale'), left: { carrot: 100, rice: 12 } },
      { what: 'is deleted', edit: undefined, left: { carrot: 100, rice: 20 } },
    ])('are counted as their sale has them where it $what on a phone without the first bill', async (by) => {
      const { owner, manager } = shop.phones
      await bill(owner, 'bill')
      if (by.edit) await manager.saveInvoice(by.edit)
      else await manager.deleteInvoice('sale')
      const { stockMoves, ...books } = await settled()
      expect(stockShown(books)).toMatchObject(by.left)
      const moved = stockMoves?.filter(({ productId }) => productId === 'carrot')
      // The carrots began at nothing, so their moves alone have to add up to what is on the shelf.
      expect(sumOf(moved, ({ qty }) => qty)).toBe(by.left.carrot)
    })

    // The newer bill has taken off today's 5 but not the 7 of yesterday. With an older bill, dated
    // two days ago, those 7 came after the goods and have to come off too: 200 - 12 = 188.
    it('are counted once from an older bill on, whose phone was shut down before it could do so', async () => {
      const { owner } = shop.phones
      await owner.saveInvoice({ ...sale(7), date: addDays(isoDay(), -1) })
      await bill(owner, 'bill')
      const { catalog } = await shop.sync()
      const carrot = catalog?.find(({ id }) => id === 'carrot')
      const older = { date: addDays(isoDay(), -2), createdAt: isoTime() }
      const goods = { productId: 'carrot', qty: 100, unitCost: 1_500 }
      // Bill, move and stock are written directly, which leaves the books as they are when the
      // phone has saved its bill but has not yet gone back over the sales.
      await network.documents.transact((writer) => {
        const purchase = aPurchase({ ...older, id: 'older', items: [aPurchaseItem(goods)] })
        const move = aStockMove({
          ...older,
          ...goods,
          id: 'older-0',
          reason: 'purchase',
          purchaseId: 'older',
        })
        writer.set('users/owner/purchases/older', purchase)
        writer.set('users/owner/stockMoves/older-0', move)
        // The 195 are 200 less today's 5. The missing 7 are what the settling has to find.
        writer.set('users/owner/catalog/carrot', { ...carrot, stock: 195 })
      })
      expect(stockShown(await settled()).carrot).toBe(188)
    })
  })

  // There are 50 of tea with no cost at all. The first bill says what they are worth, and without
  // that bill they are worth nothing again.
  describe('goods that were entered without a cost', () => {
    const bill = (phone: Phone, id: RecordId, unitCost: number) => {
      const items = [aPurchaseItem({ productId: 'tea', qty: 10, unitCost })]
      return phone.savePurchase(
        aPurchase({ id, serial: undefined, date: isoDay(), items, goodsTotal: 10 * unitCost }),
      )
    }
    const sellTea = (phone: Phone) =>
      phone.saveInvoice(
        anInvoiceInput({ date: isoDay(), items: [anInvoiceLine({ productId: 'tea', qty: 10 })] }),
      )
    async function settled() {
      const { owner, manager } = shop.phones
      await shop.sync()
      // Both notice.
      await Promise.all([owner.putLateSoldCosts(), manager.putLateSoldCosts()])
      const books = await shop.sync()
      const account = balancesOf(journalOfLedger(books)).get('inventory') ?? 0
      // The average is rounded.
      expect(Math.abs(stockValue(books.catalog) - account)).toBeLessThan(20)
      const tea = books.catalog?.find(({ id }) => id === 'tea')
      // Gives three numbers to compare: the stock, the rounded cost, and the cost at which the
      // first sale went out, which is undefined where nothing was sold.
      return [tea?.stock, Math.round(tea?.costPrice ?? 0), books.invoices?.[0]?.items[0]?.costAtSale]
    }

    beforeEach(async () => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      await owner.saveProduct({ id: 'tea', name: 'شاي', trackStock: true, stock: 50 })
      await shop.sync()
      await Promise.all([owner.goOffline(), manager.goOffline()])
    })

    // Both bills take themselves for the first. The older one has to give its cost to the 50: 60 ×
    // 6,000 + 10 × 5,000 = 410,000, and over 70 that is 5,857. The order of arrival must not
    // matter, nor an opening balance with 100,000 more in stock.
    it.each([
      { order: ['owner', 'manager'] },
      { order: ['manager', 'owner'] },
      { order: ['owner', 'manager'], opening: 100_000 },
    ] as const)('learn it once where two phones type a first bill: $order', async ({ order, opening }) => {
      const { owner, manager } = shop.phones
      if (opening) {
        const stock = stockValue(OPENING_BOOKS.catalog) + opening
        const settings = { key: 'app', onboarded: true, opening: { date: isoDay(), cash: 0, bank: 0, stock } }
        await network.documents.transact((writer) => writer.set('users/owner/meta/settings', settings))
      }
      await bill(owner, 'older', 6_000)
      await bill(manager, 'newer', 5_000)
      for (const who of order) await shop.phones[who].sendAll()
      // 60 at 6 and 10 at 5.
      expect(await settled()).toEqual([70, 5_857, undefined])
    })

    // Fifty cartons and the ten that were billed become 600 boxes, and 6,000 a carton becomes 600
    // a box. The bill was typed by the carton and must not be read as ten boxes.
    it('learn it by the carton where another phone counts them by the box, unheard by the first bill', async () => {
      const { owner, manager } = shop.phones
      await owner.saveProduct({ id: 'tea', name: 'شاي', unit: 'علبة' }, undefined, { unitsInOne: 10 })
      await bill(manager, 'bill', 6_000)
      await shop.sync()
      await owner.settleCounts()
      expect(await settled()).toEqual([600, 600, undefined])
    })

    // The sale is made while the tea has no cost, and learns 6,000 from the bill: 50 + 10 - 10 are
    // left. Without the bill 40 are left, and both the shelf and the sale go back to 0.
    it('learn it for a sale of a phone that had not heard of the bill, and forget it with that', async () => {
      const { owner, manager } = shop.phones
      await bill(owner, 'bill', 6_000)
      await sellTea(manager)
      expect(await settled()).toEqual([50, 6_000, 6_000])
      await owner.goOffline()
      await owner.deletePurchase('bill')
      expect(await settled()).toEqual([40, 0, 0])
    })

    it('forget it with a bill that closed sales have followed, also where a phone sells others unheard', async () => {
      const { owner, manager } = shop.phones
      const opening = { date: isoDay(), cash: 0, bank: 0, stock: stockValue(OPENING_BOOKS.catalog) }
      const settings = { key: 'app', onboarded: true, opening }
      await network.documents.transact((writer) => writer.set('users/owner/meta/settings', settings))
      const { catalog } = await shop.sync()
      const foundAt = catalog?.find(({ id }) => id === 'tea')?.createdAt
      await sellTea(owner)
      // With foundAt the bill names goods that were on the shelf already, so it gives the 50 a
      // cost without adding 50 more: 40 are left after the sale of 10.
      const items = [aPurchaseItem({ productId: 'tea', qty: 50, unitCost: 6_000, foundAt })]
      const date = addDays(isoDay(), 1)
      await owner.savePurchase(aPurchase({ id: 'bill', serial: undefined, date, items, goodsTotal: 300_000 }))
      expect(await settled()).toEqual([40, 6_000, 6_000])
      await owner.closeBooks(isoDay(), [])
      await shop.sync()
      await manager.goOffline()
      await owner.deletePurchase('bill')
      await manager.saveInvoice(
        anInvoiceInput({ date, items: [anInvoiceLine({ productId: 'tea', qty: 1 })] }),
      )
      // Only the stock and the cost of what is left are compared here, 39 at 0. The sale's own
      // cost is left out, since that sale is closed.
      expect((await settled()).slice(0, 2)).toEqual([39, 0])
    })

    // Five iced teas take 10 of tea, and the bill brings 10, so 50 are left. The cost goes two
    // steps on: from the bill to the tea, and from there at 2 × 6,000 to the iced tea and its
    // sale.
    it.each([
      { order: ['owner', 'manager'], isBilledFirst: false },
      { order: ['manager', 'owner'], isBilledFirst: false },
      { order: ['owner', 'manager'], isBilledFirst: true },
    ] as const)(
      'learn it for what another phone has made of them, and sold: $order, billed first: $isBilledFirst',
      async ({ order, isBilledFirst }) => {
        const { owner, manager } = shop.phones
        await owner.saveProduct({ id: 'ice', name: 'شاي مثلج', recipe: aRecipe({ tea: 2 }) })
        if (isBilledFirst) await bill(manager, 'bill', 6_000)
        await owner.saveProduction({ productId: 'ice', qty: 5 })
        const items = [anInvoiceLine({ productId: 'ice', qty: 1 })]
        await owner.saveInvoice(anInvoiceInput({ date: isoDay(), items }))
        if (!isBilledFirst) await bill(manager, 'bill', 6_000)
        for (const who of order) await shop.phones[who].sendAll()
        expect(await settled()).toEqual([50, 6_000, 12_000])
      },
    )
  })

  it('leaves a shelf at what was on it, whoever sold and counted there without a line', () =>
    fc.assert(
      fc.asyncProperty(aHistoryOf(aShelfEvent, 16), clocks, async (history, behind) => {
        await shop.startOver()
        // What is really on the shelf, kept apart from the books. It goes down with a theft, which
        // no phone is told of, until somebody counts.
        let onShelf = OPENING_STOCK
        let isKnown = true
        const offline = new Set<string>()
        // The latest sale of each phone, so a phone edits or deletes what it sold itself and the
        // two never change the same sale.
        const sales = new Map<string, RecordId>()
        const deleted = new Map<string, DeletedInvoice>()
        // The ids of the moves joined in their order, as a cheap sign that both phones have heard
        // of the same changes.
        const movesOn = async (phone: Phone) => (await phone.books()).stockMoves?.map(({ id }) => id).join()
        const haveSameMoves = async () =>
          (await movesOn(shop.phones.owner)) === (await movesOn(shop.phones.manager))
        for (const { who, does } of history) {
          // Nobody counts at the very moment of a sale, and with a line a sale is there before the next step.
          await new Promise((resolve) => setTimeout(resolve, 5))
          if (offline.size === 0) await untilEqual(haveSameMoves, true)
          const phone = shop.phones[who]
          // Set before every event, so whatever the phone writes bears the time of its own wrong
          // clock. Counts and sales have to be put in order in spite of it.
          await phone.setClock(behind[who])
          if (does === 'loses the line') {
            offline.add(who)
            await phone.goOffline()
          } else if (does === 'finds the line') {
            offline.delete(who)
            await phone.sendAll()
          } else if (does === 'settles counts') await phone.settleCounts()
          else if (does === 'counts') {
            // One that agrees with the books of its phone leaves nothing behind: what they lacked then may hide a theft.
            const corrected = await phone.saveCount([{ productId: 'rice', counted: onShelf }])
            isKnown ||= corrected > 0
          } else if (does === 'steals') {
            onShelf--
            isKnown = false
          } else if (does === 'sells') {
            const [id = ''] = await phone.play(aSaleOf(1))
            sales.set(who, id)
            onShelf--
          } else if (does === 'restores it') {
            const gone = deleted.get(who)
            // An event with nothing to act on is passed over. History is drawn without regard to
            // what came before, so a phone may be asked to restore a sale it never deleted.
            if (!gone) continue
            await phone.restoreInvoice(gone)
            deleted.delete(who)
            // As many as the sale had when it was deleted, with those that were added to it, and
            // not just the one it began with.
            onShelf -= piecesOf(gone.invoice)
          } else {
            const { invoices } = await phone.books()
            const sale = invoices?.find(({ id }) => id === sales.get(who))
            if (!sale) continue
            if (does === 'adds to its sale') {
              const items = sale.items.map((line) => ({ ...line, qty: line.qty + 1 }))
              await phone.saveInvoice({ ...sale, items })
              onShelf--
            } else {
              const gone = await phone.deleteInvoice(sale.id)
              if (gone) deleted.set(who, gone)
              onShelf += piecesOf(sale)
            }
          }
        }
        // The clocks are put right before the last round, so that the settling itself is not done
        // at a wrong time.
        await Promise.all([shop.phones.owner.setClock(0), shop.phones.manager.setClock(0)])
        await shop.sync()
        await shop.phones.owner.settleCounts()
        const books = await shop.sync()
        // After a theft that no count has corrected, the books cannot know the shelf, and only
        // their soundness can be asked for.
        if (isKnown) expect(stockShown(books).rice).toBe(onShelf)
        expectSoundBooks(books)
      }),
      {
        numRuns: 15,
        examples: [
          [COUNTED_UNSEEN, { owner: 0, manager: 0 }],
          [SOLD_AFTER_COUNT, { owner: 0, manager: 3_600_000 }],
        ],
      },
    ))

  // The manager's correction writes a new cost to the rice and to the dish made of it, one of
  // which the owner deletes meanwhile. Neither the late write may be refused, nor may it bring the
  // deleted record back.
  it.each([
    { gone: 'goods', id: 'rice' },
    { gone: 'a dish of them', id: 'kabsa' },
  ])(
    'lets one phone delete $gone while another corrects what they have cost, without a line',
    async ({ id }) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      await owner.play(PURCHASE)
      await owner.saveProduct({ id: 'kabsa', name: 'كبسة', recipe: aRecipe({ rice: 2 }) })
      await shop.sync()
      await manager.goOffline()
      await manager.play({
        does: 'editPurchase',
        pick: 0,
        lines: [{ productId: 'rice', qty: 10, price: 4_000 }],
      })
      await owner.deleteProducts([id])
      // It fails where the server refuses one of their writes.
      const { catalog } = await shop.sync()
      expect(catalog?.map((product) => product.id)).not.toContain(id)
    },
  )

  // The manager clears away the 20 he knows of. The owner's 20 at 4,000 and his sale of one arrive
  // for goods that are gone, so what is left of them has to leave the stock account too.
  it('writes off at their cost what another buys and sells of goods before he hears that they are gone', async () => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    await manager.goOffline()
    await manager.deleteProducts(['rice'])
    const items = [aPurchaseItem({ productId: 'rice', qty: OPENING_STOCK, unitCost: 4_000 })]
    await owner.savePurchase(aPurchase({ date: isoDay(), items, goodsTotal: OPENING_STOCK * 4_000 }))
    const sold = [anInvoiceLine({ productId: 'rice', qty: 1, costAtSale: 3_000 })]
    await owner.saveInvoice(anInvoiceInput({ date: isoDay(), items: sold }))
    await shop.sync()
    await owner.writeOffLate()
    await owner.putLateSoldCosts()

    const books = await shop.sync()
    expect(balancesOf(journalOfLedger(books)).get('inventory')).toBe(stockValue(books.catalog))
  })

  // Both phones save the whole style, and still each change has to survive: the size of one, the
  // season of the other, and the removal of lowAt, which the manager leaves out.
  it('keeps the size that one phone adds to a style while another changes its season', async () => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    const shirt = { name: 'قميص', sizes: ['M'], colours: [], price: 50_000 }
    const { id } = await owner.saveStyle({ ...shirt, season: 'شتوي', lowAt: 1 })
    await shop.sync()
    await Promise.all([owner.goOffline(), manager.goOffline()])
    const { created } = await owner.saveStyle({ ...shirt, id, season: 'شتوي', lowAt: 1, sizes: ['M', 'L'] })
    await manager.saveStyle({ ...shirt, id, season: 'صيفي' })

    const { styles = [] } = await shop.sync()
    expect(styles).toMatchObject([{ season: 'صيفي', sizes: ['M', 'L'] }])
    expect(styles[0]).not.toHaveProperty('lowAt')
    // The product that was made for the new size must still belong to the style, or it would be in
    // the catalogue with no way to it from there.
    expect(styles[0]?.variants.map(({ productId }) => productId)).toContain(created[0])
  })

  // A size that both add is there once, and different ones are both there. In the last row the L
  // is kept as well, though it ends up in front of the sizes that the second phone put in order.
  it.each([
    {
      other: 'another',
      added: [
        ['M', 'L'],
        ['M', 'XL'],
      ],
      sizes: ['M', 'L', 'XL'],
    },
    {
      other: 'the same',
      added: [
        ['M', 'L'],
        ['M', 'L'],
      ],
      sizes: ['M', 'L'],
    },
    {
      other: 'before the others',
      added: [
        ['M', 'L'],
        ['S', 'M'],
      ],
      sizes: ['L', 'S', 'M'],
    },
  ])(
    'has all sizes in a style where two phones each add one, the second $other',
    async ({ added, sizes }) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      const shirt = { name: 'قميص', sizes: ['M'], colours: [], price: 50_000 }
      const { id } = await owner.saveStyle(shirt)
      await shop.sync()
      await Promise.all([owner.goOffline(), manager.goOffline()])
      for (const [at, phone] of [owner, manager].entries()) {
        await phone.saveStyle({ ...shirt, id, sizes: added[at] ?? [] })
      }

      const { styles = [], catalog = [] } = await shop.sync()
      const [style = aStyle()] = styles
      expect(style.sizes).toEqual(sizes)
      expect(styleCells(style, catalog)).toHaveLength(sizes.length)
      const shirts = catalog.filter(({ name }) => name.startsWith(shirt.name))
      // Counted through the index, as two phones that add the same size might each make a product
      // for it. No more products may belong to the style than it has sizes.
      expect(shirts.filter((product) => styleIndex(styles).has(product.id))).toHaveLength(sizes.length)
    },
  )

  // Renamed to the same colour, it is there once. Renamed to two, both names stay in the style,
  // but the goods exist only once and go to the name that came last.
  it.each([
    { names: ['أزرق', 'أزرق'], colours: ['أزرق'] },
    { names: ['أزرق', 'كحلي'], colours: ['أزرق', 'كحلي'] },
  ])('has the goods of a colour once where two phones rename it to $names', async ({ names, colours }) => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    const shirt = { name: 'قميص', sizes: [], price: 50_000 }
    const { id, created } = await owner.saveStyle({ ...shirt, colours: ['أرزق'] })
    await shop.sync()
    await Promise.all([owner.goOffline(), manager.goOffline()])
    for (const [at, phone] of [owner, manager].entries()) {
      // A slice gives each phone a list with its own one colour, and the old name is not in it.
      // That makes it a renaming and not an addition.
      await phone.saveStyle({ ...shirt, id, colours: names.slice(at, at + 1) })
    }

    const { styles = [], catalog = [] } = await shop.sync()
    const [style = aStyle()] = styles
    expect(style.colours).toEqual(colours)
    const product = { id: created[0], name: `قميص ${colours.at(-1)}` }
    expect(styleCells(style, catalog)).toMatchObject([{ colour: colours.at(-1), product }])
  })

  // The manager syncs last, so his version counts alone. From 20, his edit to 7 leaves 13 and not
  // 8, which it would be with the owner's 5 taken off too. A purchase corrected to 15 gives 35,
  // and a sale restored twice takes its 2 once.
  it.each([
    { both: 'edit a sale', before: [SALE], first: editTo(5), last: editTo(7), rice: 13 },
    {
      both: 'edit a sale, one to other goods',
      before: [OIL_BOUGHT, SALE],
      first: editTo(5, 'oil'),
      last: editTo(7),
      rice: 13,
      oil: 21,
    },
    { both: 'edit and delete a sale', before: [SALE], first: editTo(5), last: DELETE, rice: 20 },
    { both: 'delete and edit a sale', before: [SALE], first: DELETE, last: editTo(7), rice: 13 },
    { both: 'delete a sale', before: [SALE], first: DELETE, last: DELETE, rice: 20 },
    { both: 'restore a sale', before: [SALE, DELETE], first: RESTORE, last: RESTORE, rice: 18 },
    { both: 'edit a purchase', before: [PURCHASE], first: rebuy(12), last: rebuy(15), rice: 35 },
  ])(
    'lets the last to sync prevail when two phones $both offline, shows the stock of that, and one repair stores it',
    async ({ before, first, last, rice, oil = 20 }) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      for (const step of before) await owner.play(step)
      await shop.sync()
      await Promise.all([owner.goOffline(), manager.goOffline()])
      await owner.play(first)
      await manager.play(last)

      const synced = await shop.sync()
      // Before the repair the stored stock may have both phones' changes in it; productsNow has to
      // show the right one all the same.
      expect(stockShown({ catalog: productsNow(synced) })).toEqual({ rice, oil })
      await owner.repairStockFromMoves()

      const books = await shop.sync()
      // The same numbers again, but this time as they are stored, after a repair by one phone
      // only.
      expect(stockShown(books)).toEqual({ rice, oil })
      expectSoundBooks(books)
    },
  )
})
