/** The rep sells where there is no line, while the office settles his day. */
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { PATIENCE_MS, type Phone } from '@/books/testing/handset'
import { NETWORKS, type Network } from '@/books/testing/networks'
import { untilEqual } from '@/books/testing/sharedShop'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { vanSheet } from '@/core/wholesale/vanLoads'
import { addToRoster } from '@/platform/local/service/businesses'

// Plays out, on the networks listed in NETWORKS, how the cash and goods of a rep are settled while
// some phones are offline. The tests share one business with an owner's phone and a rep's phone,
// set up afresh before each test. A write made offline has to be sent with sendAll, and the tests
// then wait with untilEqual until another phone shows the result.
jest.setTimeout(PATIENCE_MS)

const REP = { uid: 'rep', name: 'علي' }
const today = isoDay()

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network
  let office: Phone
  let van: Phone

  // Paid in full at 10,000 a piece, so the cash due tells which sales were counted: three pieces
  // make 30,000 and two make 20,000.
  const sell = (qty: number) =>
    van.saveInvoice(
      anInvoiceInput({
        date: today,
        items: [anInvoiceLine({ productId: 'rice', qty })],
        paymentType: 'cash',
        initialPaid: qty * 10_000,
        initialMethod: 'cash',
      }),
    )

  const dueIs = (expected: number) =>
    untilEqual(async () => (await office.repCashDue(REP.uid))?.expected, expected)

  // Counts precisely what is due, so the shift closes with a variance of 0. The id is the
  // handoverId of what was due.
  async function takeCash(): Promise<void> {
    const due = await office.repCashDue(REP.uid)
    if (!due) throw new Error('His cash has not loaded')
    const id = due.handoverId
    await office.handOverRepCash({ ...due, id, repUid: REP.uid, repName: REP.name, counted: due.expected })
  }

  beforeEach(async () => {
    network = await start()
    await network.documents.transact((writer) => {
      addToRoster(writer, 'owner', { ...REP, role: 'cashier' })
      writer.set('users/owner/meta/settings', { key: 'app', onboarded: true })
      writer.set('users/owner/catalog/rice', aProduct({ id: 'rice', stock: 100 }))
    })
    office = network.addPhone('owner')
    van = network.addPhone(REP.uid)
    await Promise.all([office.open('owner'), van.open('owner')])
  })
  afterEach(() => network.stop())

  it('counts what he sold before a handover, and sent after it, in the next one', async () => {
    await sell(3)
    await van.sendAll()
    await dueIs(30_000)
    await van.goOffline()
    await sell(2)

    // The office has not seen the second sale yet, so it takes 30,000 and not 50,000. The shift
    // remembers the entries it counted, and the sale that arrives later is not among them, though
    // it was made before the handover. It therefore falls due as 20,000.
    await takeCash()
    await dueIs(0)
    await van.sendAll()
    await dueIs(20_000)
    await takeCash()
    await dueIs(0)
    expect(await van.refusedWrites()).toEqual([])
  })

  it('takes missing goods out once, though two phones book them unseen by each other', async () => {
    const home = network.addPhone('owner')
    await home.open('owner')
    await van.saveVanLoad({ repUid: REP.uid, load: { rice: 10 }, back: { rice: 8 } })
    await van.sendAll()
    // Both phones must hold the van load before they lose the line, or there would be nothing to
    // book from.
    for (const phone of [office, home]) {
      await untilEqual(async () => (await phone.books()).vanLoads?.length, 1)
      await phone.goOffline()
    }
    // Ten went out and eight came back with no sale between, so two are missing. Both phones book
    // from these same rows.
    const { vanLoads, invoices, catalog } = await office.books()
    const { rows } = vanSheet(vanLoads?.[0], invoices, catalog, REP.uid, today)
    for (const phone of [office, home])
      await phone.bookVanShortfall({ repUid: REP.uid, repName: REP.name, date: today, rows })
    for (const phone of [office, home]) await phone.sendAll()
    // Had both bookings counted, the list would be [-2, -2] and the stock four short.
    await untilEqual(async () => (await van.books()).stockMoves?.map(({ qty }) => qty), [-2])
  })
})
