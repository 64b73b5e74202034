/** The office and the holder of a custody, each with a phone that now and then has no line. */
import { PATIENCE_MS, type Phone } from '@/books/testing/handset'
import { NETWORKS, type Network } from '@/books/testing/networks'
import { untilEqual } from '@/books/testing/sharedShop'
import { DEFAULT_PAYMENT_METHODS } from '@/core/money/paymentMethods'
import { custodyFigures } from '@/core/projects/site/custody'
import { aProject } from '@/core/projects/testing/fixtures'
import { addToRoster } from '@/platform/local/service/businesses'

// The limit holds for each test of the file, since phones going on and off line take longer than
// plain calls.
jest.setTimeout(PATIENCE_MS)

const villa = aProject({ id: 'villa' })

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network

  // Opens the business of `owner` whoever holds the phone, so `khaled` works in the same books
  // under his own uid. A second call with the same uid adds another phone.
  async function phoneOf(uid: string): Promise<Phone> {
    const phone = network.addPhone(uid)
    await phone.open('owner')
    return phone
  }

  beforeEach(async () => {
    network = await start()
    await network.documents.transact((writer) => {
      writer.set('users/owner/meta/settings', { key: 'app', onboarded: true })
      writer.set('users/owner/projects/villa', villa)
      // The membership repeats the roster's row and adds the projects of the engineer, here the
      // villa that he later spends on.
      const row = addToRoster(writer, 'owner', { uid: 'khaled', name: 'خالد', role: 'engineer' })
      writer.set('memberships/owner/members/khaled', { ...row, projects: [villa.id] })
    })
  })
  afterEach(() => network.stop())

  it('keeps the payment methods of both custodies that two phones open offline', async () => {
    // Both phones belong to the owner. They lose the line before either saves, so each adds its
    // payment method without having heard of the other's.
    const phones = [await phoneOf('owner'), await phoneOf('owner')]
    for (const phone of phones) await phone.goOffline()
    for (const [at, phone] of phones.entries()) await phone.saveCustody({ id: `${at}`, holderName: `${at}` })
    for (const phone of phones) await phone.sendAll()

    const stored = await network.documents.read((reader) => reader.get('users/owner/meta/settings'))
    // Comparing the whole list also catches a default method that was lost or a custody's method
    // stored twice.
    expect(stored?.paymentMethods).toEqual([
      ...DEFAULT_PAYMENT_METHODS,
      { id: 'custody-0', label: 'عهدة 0', hidden: true },
      { id: 'custody-1', label: 'عهدة 1', hidden: true },
    ])
  })

  it('comes to one balance on both, whoever had no line', async () => {
    const [office, holder] = [await phoneOf('owner'), await phoneOf('khaled')]
    await office.saveCustody({ id: 'k', holderName: 'خالد', holderUid: 'khaled' })
    await office.feedCustody('k', { amount: 2_000_000 })
    await office.sendAll()
    // The holder's phone must know the custody before its line goes, because spending looks the
    // custody up on the phone itself.
    await holder.sendAll()
    await holder.goOffline()
    await holder.spendFromCustody('k', { amount: 350_255, projectId: villa.id })
    await office.feedCustody('k', { amount: 100_000 })
    await office.sendAll()
    await holder.sendAll()

    for (const phone of [office, holder]) {
      // 2,000,000 + 100,000 fed, less 350,255 spent, is 1,749,745. The books are read anew at each
      // call, as moves may still be arriving.
      const balance = async () => custodyFigures({ methodId: 'custody-k' }, await phone.books()).balance
      await untilEqual(balance, 1_749_745)
    }
  })
})
