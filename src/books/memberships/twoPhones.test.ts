/** The desk and the owner work on the same members, each on a phone of his own. */
import { PATIENCE_MS, type Phone } from '@/books/testing/handset'
import { NETWORKS, type Network } from '@/books/testing/networks'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aMemberPlan } from '@/core/trade/testing/fixtures'
import { addMonths, isoDay } from '@/core/values/days'
import { addToRoster } from '@/platform/local/service/businesses'

jest.setTimeout(PATIENCE_MS)

/**
 * The seeded customer, the plan and the sale share these ids, so both phones work on the same
 * member.
 */
const member = aCustomer({ id: 'salem', name: 'سالم' })
const plan = aMemberPlan({ id: 'month' })
const sale = { customerId: member.id, customerName: member.name, planId: plan.id, paid: true }

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network
  let owner: Phone
  let desk: Phone

  // Reads the network's own documents rather than a phone's copy, so the checks see what has
  // arrived after sending.
  const listed = (name: string) =>
    network.documents.read((reader) => reader.list(`users/owner/${name}`).map(({ data }) => data))

  beforeEach(async () => {
    network = await start()
    // The settings, the member, the plan and the desk's place on the roster are written before
    // either phone opens the owner's books.
    await network.documents.transact((writer) => {
      writer.set('users/owner/meta/settings', { key: 'app', onboarded: true })
      writer.set(`users/owner/customers/${member.id}`, member)
      writer.set(`users/owner/memberPlans/${plan.id}`, plan)
      addToRoster(writer, 'owner', { uid: 'desk', name: 'هدى', role: 'cashier' })
    })
    owner = network.addPhone('owner')
    desk = network.addPhone('desk')
    await Promise.all([owner.open('owner'), desk.open('owner')])
  })
  afterEach(() => network.stop())

  it('bills each renewal once, though both phones run the schedule at the same moment', async () => {
    // Started a month ago and run two months ahead, the subscription has three renewals to bill:
    // one for today, one for next month and one for the month after.
    await owner.saveMemberSub({ ...sale, startOn: addMonths(isoDay(), -1), autoBill: true })
    await owner.sendAll()
    const inTwoMonths = addMonths(isoDay(), 2)
    // Neither run waits for the other, so both phones may find the same renewals due.
    await Promise.all([owner.runDueRecurring(inTwoMonths), desk.runDueRecurring(inTwoMonths)])
    for (const phone of [owner, desk]) await phone.sendAll()

    const renewals = (await listed('invoices')).filter(({ recurringId }) => recurringId)
    expect(renewals).toHaveLength(3)
    // The count alone would also pass with one date billed twice and another missed; three
    // different dates rule that out.
    expect(new Set(renewals.map(({ date }) => date)).size).toBe(3)
  })

  it('counts a visit once that both record without a line', async () => {
    await owner.saveMemberSub(sale)
    await owner.sendAll()
    // Both lose the line before either records, so neither can learn of the other's visit first.
    for (const phone of [owner, desk]) await phone.goOffline()
    for (const phone of [owner, desk]) await phone.checkIn({ customerId: member.id })
    for (const phone of [owner, desk]) await phone.sendAll()
    // The id is made of the day and the member, so the second phone's visit lands on the same
    // document.
    expect(await listed('checkIns')).toMatchObject([{ id: `${isoDay()}_${member.id}` }])
    expect(await desk.refusedWrites()).toEqual([])
  })
})
