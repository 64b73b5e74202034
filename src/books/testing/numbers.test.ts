/*
 * Checks how sales made on several phones of one shop are numbered, on each kind of database in
 * turn. The network and the shop are opened once per database, and the books start over before
 * every test. Phones play sales at the same time, with or without a line, and `shop.sync()` then
 * gives the books on which numbers and stock are judged. The rice figures follow from an opening
 * stock of 20.
 */
import type { InvoiceImportGroup } from '@/core/imports/plannedRows'
import { duplicateNumbers } from '@/core/sales/documentNumbers'
import type { StoreSnapshot } from '@/store/state/snapshot'
import { PATIENCE_MS } from './handset'
import { expectSoundBooks, stockShown } from './laws'
import { NETWORKS, type Network } from './networks'
import { openSharedShop, type SharedShop } from './sharedShop'
import { aSaleOf } from './steps'

jest.setTimeout(3 * PATIENCE_MS)

const numbersIn = ({ invoices = [] }: StoreSnapshot) => invoices.map(({ number }) => number).sort()

/**
 * Sorted as text, as `numbersIn` does it, so 10 comes before 2 on both sides of a comparison.
 */
const countTo = (last: number, lead = '') =>
  Array.from({ length: last }, (_, at) => `${lead}${at + 1}`).sort()

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network
  let shop: SharedShop

  beforeAll(async () => {
    network = await start()
    shop = await openSharedShop(network)
  })
  beforeEach(() => shop.startOver())
  afterAll(() => network.stop())

  it.each(['owner', 'manager'] as const)(
    "shows each of the %s's saves at once, and numbers them in a row, also when they start together",
    async (who) => {
      // The owner's numbers stand bare, while the manager's carry the lead of his series.
      const phone = shop.phones[who]
      const lead = who === 'owner' ? '' : `${shop.managersSeries}-`

      await phone.play(aSaleOf(1))
      expect(numbersIn(await phone.books())).toEqual(countTo(1, lead))
      await Promise.all([phone.play(aSaleOf(2)), phone.play(aSaleOf(3))])
      // Read from the phone itself, before any sync: 20 - 1 - 2 - 3 leaves 14.
      const shown = await phone.books()
      expect([numbersIn(shown), stockShown(shown).rice]).toEqual([countTo(3, lead), 14])

      expect(numbersIn(await shop.sync())).toEqual(countTo(3, lead))
    },
  )

  it('never gives two series one number, with a line or without', async () => {
    const { owner, manager } = shop.phones
    const bothSell = () => Promise.all([owner.play(aSaleOf(1)), manager.play(aSaleOf(2))])
    await bothSell()
    // From here both phones sell without a line, so neither can learn of the other's numbers.
    await Promise.all([owner.goOffline(), manager.goOffline()])
    await bothSell()
    await bothSell()

    const books = await shop.sync()
    expect(numbersIn(books)).toEqual([...countTo(3), ...countTo(3, `${shop.managersSeries}-`)].sort())
    // Three rounds of 1 + 2 take 9 from 20.
    expect(stockShown(books).rice).toBe(11)
    expectSoundBooks(books)
  })

  it.each([
    { counter: 'that was never stored', earlier: 0, fresh: '2' },
    { counter: 'to which both have added', earlier: 1, fresh: '4' },
  ])(
    'reports the number that two phones of one person gave offline, and one renumbering settles it: a counter $counter',
    async ({ earlier, fresh }) => {
      const { owner, ownersOther } = shop.phones
      if (earlier) await owner.play(aSaleOf(earlier))
      await shop.sync()
      await Promise.all([owner.goOffline(), ownersOther.goOffline()])
      await owner.play(aSaleOf(2))
      await ownersOther.play(aSaleOf(3))

      const clashes = duplicateNumbers((await shop.sync()).invoices)
      // With one earlier sale both phones give number 2. Both also add one to the counter, which
      // goes from 2 to 4, so the renumbered sale gets 4 and not 3.
      expect(clashes).toMatchObject([{ number: `${earlier + 1}`, invoices: [{}, {}] }])
      const [kept = '', renumbered = ''] = clashes.flatMap(({ invoices }) => invoices.map(({ id }) => id))
      expect(await ownersOther.renumberInvoice(renumbered)).toBe(fresh)
      await shop.sync()
      // The other one has moved away by now, so the kept sale has its number to itself and gets
      // the same one back.
      expect(await owner.renumberInvoice(kept)).toBe(`${earlier + 1}`)
      await owner.play(aSaleOf(1))

      const books = await shop.sync()
      expect(duplicateNumbers(books.invoices)).toEqual([])
      expect(stockShown(books).rice).toBe(14 - earlier)
      expectSoundBooks(books)
    },
  )

  it('numbers an import of 1,000 rows without a gap or a double, while a colleague sells the same goods', async () => {
    const { owner, manager } = shop.phones
    const rows = countTo(1_000).map(
      (ref): InvoiceImportGroup => ({
        outcome: 'add',
        ref,
        date: '2024-05-07',
        customerName: '',
        items: [{ matchedProductId: 'rice', name: 'أرز', qty: 1, unitPrice: 3_000, costAtSale: 2_000 }],
        total: 3_000,
      }),
    )

    const [result] = await Promise.all([
      owner.applyInvoiceImport(rows, { adjustStock: true }),
      manager.play(aSaleOf(5)),
    ])
    expect(result).toEqual({ added: 1_000, skipped: 0, failed: [] })

    const books = await shop.sync()
    expect(numbersIn(books)).toEqual([...countTo(1_000), `${shop.managersSeries}-1`].sort())
    // The import takes 1,000 and the colleague 5, so 20 becomes -985. His sale counts in his own
    // series and leaves the owner's next number at 1,001.
    expect([books.settings?.nextNumber, stockShown(books).rice]).toEqual([1_001, -985])
    expectSoundBooks(books)
  })
})
