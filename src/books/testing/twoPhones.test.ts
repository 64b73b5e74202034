import fc from 'fast-check'

import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { aCheque } from '@/core/money/testing/fixtures'
import type { RecordId } from '@/core/records/record'
import { duplicateNumbers } from '@/core/sales/documentNumbers'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aBatch } from '@/core/stock/testing/fixtures'
import { productsNow } from '@/store/views/kept/products'
import { PATIENCE_MS } from './handset'
import { expectSoundBooks, stockShown } from './laws'
import { NETWORKS, type Network } from './networks'
import { openSharedShop, type SharedShop } from './sharedShop'
import { aHistoryOf, aSaleOf, aStep, fields, type Step, type StepOf } from './steps'

jest.setTimeout(3 * PATIENCE_MS)

const who = fc.constantFrom('owner', 'manager')

const anEvent = fc.oneof(
  { arbitrary: fields({ who, step: aStep }), weight: 8 },
  fields({ who, step: fc.constant('loses the line') }),
  fields({ who, step: fc.constant('syncs') }),
)

const editTo = (qty: number, productId: 'rice' | 'oil' = 'rice'): Step => ({
  does: 'editSale',
  pick: 0,
  lines: [{ productId, qty, price: 3_000 }],
  lowersPayments: false,
})
const riceBought = (qty: number) => [{ productId: 'rice' as const, qty, price: 2_500 }]

const SALE = aSaleOf(2)
const DELETE: Step = { does: 'deleteDocument', pick: 0 }
const RESTORE: Step = { does: 'restore', pick: 0 }
const PURCHASE: StepOf<'buy'> = { does: 'buy', lines: riceBought(10), date: '2024-05-07', isPaid: false }
/** Drift shows only on a product that has its anchor, which its first purchase gives it. */
const OIL_BOUGHT: Step = { ...PURCHASE, lines: [{ productId: 'oil', qty: 1, price: 7_000 }] }
const rebuy = (qty: number): Step => ({ does: 'editPurchase', pick: 0, lines: riceBought(qty) })

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network
  let shop: SharedShop

  beforeAll(async () => {
    network = await start()
    shop = await openSharedShop(network)
  })
  afterAll(() => network.stop())

  it('keeps the books sound at every sync, whatever two people do to different documents meanwhile', () =>
    fc.assert(
      fc.asyncProperty(aHistoryOf(anEvent, 30), async (history) => {
        await shop.startOver()
        const changedBy = new Map<RecordId, string>()
        for (const { who, step } of history) {
          if (step === 'loses the line') {
            await shop.phones[who].goOffline()
          } else if (step === 'syncs') {
            expectSoundBooks(await shop.sync())
            changedBy.clear()
          } else {
            const spared = [...changedBy].flatMap(([id, other]) => (other === who ? [] : id))
            for (const id of await shop.phones[who].play(step, spared)) changedBy.set(id, who)
          }
        }

        const books = await shop.sync()
        expectSoundBooks(books)
        expect(duplicateNumbers(books.invoices)).toEqual([])
      }),
      { numRuns: 15 },
    ))

  it('keeps the sale of a product that another phone has deleted meanwhile', async () => {
    const { owner } = shop.phones
    await shop.startOver()
    await owner.goOffline()
    await network.documents.transact((writer) => writer.delete('users/owner/catalog/rice'))
    await owner.play(SALE)

    expect(await shop.sync()).toMatchObject({ invoices: [{ number: '1' }], catalog: [{ id: 'oil' }] })
  })

  it.each([
    { what: 'sells', whoIsOffline: 'manager', before: [], meanwhile: SALE, left: 38 },
    { what: 'edits a sale', whoIsOffline: 'owner', before: [SALE], meanwhile: editTo(5), left: 35 },
  ] as const)(
    'merges the rice into the oil while another $what of it, and $whoIsOffline has no line',
    async ({ whoIsOffline, before, meanwhile, left }) => {
      const { owner, manager } = shop.phones
      await shop.startOver()
      for (const step of before) await owner.play(step)
      await shop.sync()
      await shop.phones[whoIsOffline].goOffline()
      await manager.play(meanwhile)
      await owner.mergeProducts('oil', 'rice')

      const synced = await shop.sync()
      expect(stockShown({ catalog: productsNow(synced) })).toEqual({ oil: left })
      await owner.pointLateReferences()
      await owner.repairStockFromMoves()
      const books = await shop.sync()
      expect(stockShown(books)).toEqual({ oil: left })
      expect(books.invoices).toMatchObject([{ items: [{ productId: 'oil', qty: 40 - left }] }])
    },
  )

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
    for (const phone of [owner, manager]) {
      await phone.voidSale(saleId, 'خطأ')
      await phone.clearReceivedCheque(cheque, { partyId: 'salem', amount: 4_000, method: 'cash' })
      await phone.convertQuote(quoteId)
    }
    const { invoices = [], payments = [], entries = [] } = await shop.sync()
    expect(invoices.map(({ type }) => type).sort()).toEqual(['quote', 'return', 'sale', 'sale'])
    // The converted sale spends the credit that the cheque brought in.
    expect(payments.map(({ amount }) => amount).sort((a, b) => a - b)).toEqual([4_000, 10_000, 10_000])
    expect(entries.map(({ amount }) => amount).sort((a, b) => a - b)).toEqual([-4_000, 4_000])
  })

  it('takes expired goods off the shelf once when two phones write them off offline', async () => {
    const { owner, manager } = shop.phones
    await shop.startOver()
    const batch = aBatch({ id: 'old', productId: 'rice', opening: 4, expiresAt: '2024-06-01' })
    await network.documents.transact((writer) => writer.set('users/owner/batches/old', batch))
    await shop.sync()

    await Promise.all([owner.goOffline(), manager.goOffline()])
    for (const phone of [owner, manager]) await phone.writeOffExpired({ today: '2024-06-02' })
    const { stockMoves, catalog, ...books } = await shop.sync()
    expect(stockMoves).toMatchObject([{ qty: -4, batchId: 'old' }])
    expect(stockShown({ catalog: productsNow({ ...books, catalog, stockMoves }) })).toEqual({
      rice: 16,
      oil: 20,
    })
  })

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
    expect(styles[0]?.variants.map(({ productId }) => productId)).toContain(created[0])
  })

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
      expect(stockShown({ catalog: productsNow(synced) })).toEqual({ rice, oil })
      await owner.repairStockFromMoves()

      const books = await shop.sync()
      expect(stockShown(books)).toEqual({ rice, oil })
      expectSoundBooks(books)
    },
  )
})
