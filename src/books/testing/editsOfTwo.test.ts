/** Two people change different things of one record, each on a phone without a line. The last to send keeps both. */
import type { Books, CollectionName } from '@/core/books'
import { aPromotion } from '@/core/catalogue/testing/fixtures'
import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { aCategory, aCheque, anExpense } from '@/core/money/testing/fixtures'
import { aMachine } from '@/core/projects/testing/fixtures'
import { aCustomer, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aSerialUnit } from '@/core/stock/testing/fixtures'
import { DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { PATIENCE_MS, type Phone } from './handset'
import { NETWORKS, type Network } from './networks'

// The hook below does the work of all cases at once, on two phones, which takes longer than Jest's
// usual few seconds.
jest.setTimeout(PATIENCE_MS)

/**
 * The phone is handed in, because the cases are listed before any network has started. What the
 * edit returns is ignored.
 */
type Edit = (phone: Phone) => Promise<unknown>

/**
 * `stored` is on the server before the phones open. `first` runs on the phone that sends first,
 * `last` on the other.
 */
type Case = {
  readonly name: CollectionName
  readonly stored: NonNullable<Books[CollectionName]>[number]
  readonly first: Edit
  readonly last: Edit
  /**
   * Matched as a part of the record: fields that are not named here may hold anything.
   */
  readonly left: object
}

const salem = aCustomer({ phone: '0911111111' })
const alwaha = aSupplier({ phone: '0911111111' })
const rent = aCategory({ id: 'rent', name: 'إيجار' })
const cheque = aCheque({ partyId: salem.id })
const digger = aMachine()
const monthly = aRecurringInvoice()
/**
 * Begins today and ends far off, so it is running on whatever day the test runs, and there is
 * something to stop.
 */
const sale = aPromotion({ from: isoDay(), to: '2999-12-31' })
const expense = anExpense()
const device = aSerialUnit()

const cases: readonly Case[] = [
  {
    name: 'customers',
    stored: salem,
    async first(phone) {
      await phone.upsertCustomer({
        id: salem.id,
        name: salem.name,
        whatsappOptOut: true,
        phone: '0922222222',
      })
      // A second command on the same record, so two separate writes of this phone must outlive the
      // other's edit.
      await phone.saveCustomerWaAuto(salem, { off: true })
    },
    // No `phone` is given. That must not count as a wish to clear it, nor bring back 0911111111:
    // the first phone's 0922222222 stays.
    last: (phone) => phone.upsertCustomer({ id: salem.id, name: salem.name, city: 'سرت' }),
    left: { whatsappOptOut: true, waAuto: { off: true }, phone: '0922222222', city: 'سرت' },
  },
  {
    name: 'suppliers',
    stored: alwaha,
    async first(phone) {
      await phone.saveSupplier({ ...alwaha, phone: '0922222222' })
      // `billKind` comes in with the bill, yet `left` looks for it on the supplier itself.
      await phone.addSupplierBill(alwaha.id, 5_000, isoDay(), '', {}, undefined, { billKind: 'goods' })
    },
    last: (phone) => phone.saveSupplier({ id: alwaha.id, name: alwaha.name, city: 'سرت' }),
    left: { phone: '0922222222', billKind: 'goods', city: 'سرت' },
  },
  {
    name: 'categories',
    stored: rent,
    first: (phone) => phone.saveCategory('إيجار المحل', 'expense', rent.id),
    last: (phone) => phone.archiveCategory(rent.id, true),
    left: { name: 'إيجار المحل', archived: true },
  },
  {
    name: 'cheques',
    stored: cheque,
    // Clearing makes a payment whose id cannot be known beforehand, hence `expect.any(String)`
    // below.
    first: (phone) =>
      phone.clearReceivedCheque(cheque, { partyId: salem.id, amount: 10_000, method: 'cash' }),
    // The whole cheque goes in as this phone knows it, before the clearing. Only the memo differs,
    // so the old status must not undo `cleared`.
    last: (phone) => phone.saveCheque({ ...cheque, memo: 'دفعة مارس' }),
    left: { status: 'cleared', paymentId: expect.any(String), memo: 'دفعة مارس' },
  },
  {
    name: 'equipment',
    stored: digger,
    first: (phone) => phone.setEquipmentStatus(digger.id, { status: 'maintenance', location: 'الورشة' }),
    last: (phone) => phone.saveEquipment({ id: digger.id, name: digger.name, dailyRate: 350_000 }),
    left: { status: 'maintenance', location: 'الورشة', dailyRate: 350_000 },
  },
  {
    name: 'recurring',
    stored: monthly,
    first: (phone) => phone.setRecurringActive(monthly.id, false),
    // With `active` undefined this edit says nothing about whether the invoice runs, so the
    // `false` of the first phone must stand.
    last: (phone) => phone.saveRecurring({ ...monthly, active: undefined, note: 'اشتراك' }),
    left: { active: false, note: 'اشتراك' },
  },
  {
    name: 'promotions',
    stored: sale,
    first: (phone) => phone.stopPromotion(sale.id),
    // Spreads the promotion as it was before the stop. Renaming it must not set it running again.
    last: (phone) => phone.savePromotion({ ...sale, name: 'تخفيضات الصيف' }),
    left: { stoppedAt: isoDay(), name: 'تخفيضات الصيف' },
  },
  {
    name: 'expenses',
    stored: expense,
    first: (phone) => phone.saveExpense({ ...expense, amount: 7_000 }),
    last: (phone) => phone.setExpenseStockPurchase(expense.id, true),
    left: { amount: 7_000, stockPurchase: true },
  },
  {
    name: 'serialUnits',
    stored: device,
    first: (phone) => phone.editUnit(device.id, { serial: 'SN2001' }),
    // Both edits go through the same function and differ only in the field they name.
    last: (phone) => phone.editUnit(device.id, { note: 'مستعمل' }),
    left: { serial: 'SN2001', note: 'مستعمل' },
  },
]

const bill = aPurchase()
/** Typed yesterday, where 20 were meant. */
const rice = aProduct({
  id: 'rice',
  stock: 200,
  costAnchor: { qty: 200, cost: 2_000 },
  createdAt: isoTime(Date.now() - DAY_MS),
})
/**
 * The extras come to 500 × 1 = 500, and the total of 10,500 is 10,000 for the goods plus these
 * 500. The three figures have to change together.
 */
const customs = { extras: [{ label: 'جمارك', amount: 500, rate: 1 }], extrasTotal: 500, total: 10_500 }

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network

  // All edits are made and sent once, here. The tests below only read what is left, so their order
  // does not matter, but an edit that throws here fails them all.
  beforeAll(async () => {
    network = await start()
    // Written on the server before a phone exists, so that both phones load the same records when
    // they open.
    await network.documents.transact((writer) => {
      writer.set('users/owner/meta/settings', { key: 'app', onboarded: true })
      const others = [
        { name: 'purchases', stored: bill },
        { name: 'catalog', stored: rice },
      ]
      for (const { name, stored } of [...cases, ...others])
        writer.set(`users/owner/${name}/${stored.id}`, stored)
    })
    const phones = [network.addPhone('owner'), network.addPhone('owner')] as const
    // Each phone has loaded everything before its line goes, so both edit from the same starting
    // point.
    for (const phone of phones) {
      await phone.open('owner')
      await phone.goOffline()
    }
    // Neither phone can see the other's edit, although these calls take turns. What decides is the
    // order of sending below.
    for (const { first, last } of cases) {
      await first(phones[0])
      await last(phones[1])
    }
    await phones[0].savePurchase({ ...bill, ...customs, paid: 5_000 })
    // Carries the bill's own figures, without the customs and the 5,000 paid. As it is sent last,
    // these are the figures that stay.
    await phones[1].savePurchase({ ...bill, supplierRef: '77' })
    for (const phone of phones) await phone.setOpeningBalance('supplier', alwaha.id, 100_000)
    // Each phone works out 20 − 200 = −180 for itself. Counted twice, that would leave the rice at
    // −160.
    for (const phone of phones)
      await phone.saveProduct({ id: rice.id, name: rice.name, stock: 20 }, '', { isMistyped: true })
    // One after the other: the first phone's writes have all been answered before the second
    // begins, which makes the second the last to send.
    for (const phone of phones) await phone.sendAll()
  })
  afterAll(() => network.stop())

  it.each(cases)('keeps both in $name', async ({ name, stored, left }) => {
    const path = `users/owner/${name}/${stored.id}`
    // Asked of the server, not of a phone, whose own copy could differ.
    expect(await network.documents.read((reader) => reader.get(path))).toMatchObject(left)
  })

  it('leaves nothing of the first in a bill, whose figures belong together', async () => {
    const left = await network.documents.read((reader) => reader.get('users/owner/purchases/purchase'))
    // Merging field by field could leave a payment or extras of one phone beside the total of the
    // other, and the bill would no longer add up.
    expect(left).toMatchObject({ supplierRef: '77', paid: 0, extrasTotal: 0 })
    // `toMatchObject` passes over fields that it was not given, so absence needs a check of its
    // own.
    expect(left).not.toHaveProperty('paidLater')
    expect(left).not.toHaveProperty('extras')
  })

  it('counts the previous balance once that both of them typed', async () => {
    const entries = await network.documents.read((reader) => reader.list('users/owner/entries'))
    const openings = entries.filter(({ data }) => data.kind === 'opening')
    // An array matches only at equal length, so a second opening entry would fail here.
    expect(openings).toMatchObject([{ data: { partyId: alwaha.id, amount: 100_000 } }])
  })
  it('takes the goods off once that were never there, as both of them noticed', async () => {
    const moves = await network.documents.read((reader) => reader.list('users/owner/stockMoves'))
    // Again one move exactly: the two corrections of −180 must have become one.
    expect(moves.filter(({ data }) => data.productId === rice.id)).toMatchObject([{ data: { qty: -180 } }])
  })
})
