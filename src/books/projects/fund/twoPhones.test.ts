/** The office issues and receives for one client's fund on two phones, neither of which has a line. */
import { PATIENCE_MS, type Phone } from '@/books/testing/handset'
import { NETWORKS, type Network } from '@/books/testing/networks'
import { untilEqual } from '@/books/testing/sharedShop'
import { fundInputsOf } from '@/core/projects/fund/fundCostLines'
import { fundFigures } from '@/core/projects/fund/fundFigures'
import { aProject } from '@/core/projects/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'

jest.setTimeout(PATIENCE_MS)

const project = aProject({ funding: 'client' })

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network
  let phones: readonly Phone[]

  beforeEach(async () => {
    network = await start()
    // Seeds the shared documents before either phone opens, so both start from the same project
    // and client.
    await network.documents.transact((writer) => {
      writer.set('users/owner/meta/settings', { key: 'app', onboarded: true })
      writer.set(`users/owner/projects/${project.id}`, project)
      writer.set('users/owner/customers/customer-1', aCustomer())
    })
    phones = [network.addPhone('owner'), network.addPhone('owner')]
    for (const phone of phones) await phone.open('owner')
  })
  afterEach(() => network.stop())

  // The three loops must stay apart. Both phones are cut off before either works, and both finish
  // before either sends; in a single loop the second phone could already see the first one's work
  // and no conflict would arise.
  async function onBothOffline(work: (phone: Phone) => Promise<unknown>): Promise<void> {
    for (const phone of phones) await phone.goOffline()
    for (const phone of phones) await work(phone)
    for (const phone of phones) await phone.sendAll()
  }

  // Polls each phone until its own books give these figures, since changes arrive some time after
  // sending.
  async function expectOnBoth(expected: object): Promise<void> {
    for (const phone of phones) {
      const shown = async () => {
        const inputs = fundInputsOf(await phone.books(), project.id)
        const { left, unbilled, owedOnStatements, received } = fundFigures(project, inputs.contract, inputs)
        return { left, unbilled, owedOnStatements, received }
      }
      await untilEqual(shown, expected)
    }
  }

  it('takes a cost off the fund once that both of them billed', async () => {
    const [office] = phones
    await office?.recordFundBatch({ project, amount: 1_000 })
    await office?.spendFromFund({ project, amount: 800, method: 'cash' })
    await office?.sendAll()
    await expectOnBoth({ left: 200, unbilled: 800, owedOnStatements: 0, received: 1_000 })

    // Each phone bills the same 800, so 1,600 is billed for 800 spent and unbilled falls to -800,
    // to be given back by a later statement. What is left follows the real cost, so it stays at
    // 1,000 - 800 = 200.
    await onBothOffline((phone) => phone.issueFundStatement({ project }))
    await expectOnBoth({ left: 200, unbilled: -800, owedOnStatements: 0, received: 1_000 })
  })

  it('keeps in the fund what two batches paid twice on one statement', async () => {
    const [office] = phones
    await office?.spendFromFund({ project, amount: 300, method: 'cash' })
    await office?.issueFundStatement({ project })
    await office?.sendAll()
    await expectOnBoth({ left: -300, unbilled: 0, owedOnStatements: 300, received: 0 })

    // Each phone pays the open 300 out of its own 500, so the sale receives 600. The surplus 300
    // is still the client's: 1,000 received less 300 spent leaves 700, and the debt stops at 0.
    await onBothOffline((phone) => phone.recordFundBatch({ project, amount: 500 }))
    await expectOnBoth({ left: 700, unbilled: 0, owedOnStatements: 0, received: 1_000 })
  })
})
