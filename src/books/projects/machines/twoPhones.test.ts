/** Two people tick the same machine, each on a phone without a line. */
import { PATIENCE_MS, type Phone } from '@/books/testing/handset'
import { NETWORKS, type Network } from '@/books/testing/networks'
import type { Books } from '@/core/books'
import { projectFigures, projectInputsOf } from '@/core/projects/projectFigures'
import { aMachine, aProject } from '@/core/projects/testing/fixtures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { addToRoster } from '@/platform/local/service/businesses'

// Phones wait on a network here, which can outlast Jest's usual limit for a test.
jest.setTimeout(PATIENCE_MS)

const villa = aProject({ id: 'villa' })
const machine = aMachine({ supplierId: 'supplier-1' })
const date = '2024-05-07'
/**
 * Both phones mark with the same machine and date, so they write to one and the same day.
 */
const onVilla = { machine, projectId: 'villa', date, rate: 300_000 }
/**
 * The id is made of date and machine, which lets a test name the day without reading it first.
 */
const days = [{ id: `${date}_${machine.id}` }]

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network
  let owner: Phone
  let manager: Phone

  // Reads what has reached the shared documents, not what a phone believes.
  const stored = (name: string) =>
    network.documents.read((reader) => reader.list(`users/owner/${name}`).map(({ data }) => data))

  beforeEach(async () => {
    network = await start()
    // Everything is in place before a phone opens the books, including the roster entry for the
    // manager, who works in the owner's books and not in his own.
    await network.documents.transact((writer) => {
      writer.set('users/owner/meta/settings', { key: 'app', onboarded: true })
      writer.set('users/owner/equipment/machine-1', machine)
      writer.set('users/owner/suppliers/supplier-1', aSupplier())
      for (const id of ['villa', 'school']) writer.set(`users/owner/projects/${id}`, aProject({ id }))
      addToRoster(writer, 'owner', { uid: 'manager', name: 'سالم', role: 'manager' })
    })
    owner = network.addPhone('owner')
    manager = network.addPhone('manager')
    await Promise.all([owner.open('owner'), manager.open('owner')])
  })
  afterEach(() => network.stop())

  it('charges the day to one project, whoever marked it last', async () => {
    // Offline, neither sees the other's mark, so each writes as if the day were free.
    await Promise.all([owner.goOffline(), manager.goOffline()])
    await owner.markEquipmentDay(onVilla)
    await manager.markEquipmentDay({ ...onVilla, projectId: 'school', share: 0.5 })
    await owner.sendAll()
    await manager.sendAll()
    // The manager sends last and his project and share stand. A single row shows that the day was
    // replaced, not added beside the first.
    expect(await stored('equipmentDays')).toMatchObject([{ projectId: 'school', share: 0.5 }])
    expect(await owner.refusedWrites()).toEqual([])
  })

  it('bills the day once, though both bill it and one changes it meanwhile', async () => {
    await owner.markEquipmentDay(onVilla)
    await owner.sendAll()
    // The manager's phone must hold the day before it goes offline, since billing looks the day up
    // on the phone and passes over what it does not find. The loop ends when the day arrives or
    // the test times out.
    const isThere = async () => (await manager.books()).equipmentDays?.length
    while (!(await isThere())) await new Promise((resolve) => setTimeout(resolve, 10))

    await Promise.all([owner.goOffline(), manager.goOffline()])
    const entryId = await owner.billEquipment({ machine, days })
    // His phone does not know of the owner's bill yet, so this write must not wipe the bill's mark
    // from the day.
    await manager.markEquipmentDay({ ...onVilla, note: 'حتى الظهر' })
    await owner.sendAll()
    await manager.billEquipment({ machine, days })
    await manager.sendAll()
    // The id of a bill is derived from its days, so both phones arrive at the same one and the
    // second bill lands on the first: one entry of 300,000, not two.
    expect(await stored('entries')).toMatchObject([{ id: entryId, amount: 300_000 }])
    expect(await stored('equipmentDays')).toMatchObject([{ note: 'حتى الظهر', entryId }])
    expect(await manager.refusedWrites()).toEqual([])
  })

  // A bill and a payment are stored in different lists, so here both remain. The two orders of
  // sending are tried because the later write must keep the mark that the earlier one left.
  it.each(['bill', 'payment'])(
    'charges the project with both, bill and payment, where the %s comes last',
    async (last) => {
      await owner.markEquipmentDay(onVilla)
      await owner.sendAll()
      const isThere = async () => (await manager.books()).equipmentDays?.length
      while (!(await isThere())) await new Promise((resolve) => setTimeout(resolve, 10))

      await Promise.all([owner.goOffline(), manager.goOffline()])
      await owner.billEquipment({ machine, days })
      await manager.payEquipment({ machine, days, project: villa, method: 'cash' })
      // The phone named by `last` sends second: the owner holds the bill, the manager the payment.
      const phones = last === 'bill' ? [manager, owner] : [owner, manager]
      for (const phone of phones) await phone.sendAll()

      const books: object = {
        equipmentDays: await stored('equipmentDays'),
        entries: await stored('entries'),
        expenses: await stored('expenses'),
      }
      // `left` replaces a list in the books that were read, which tries out a deletion without
      // writing one.
      const costs = (left: Books) => projectFigures(villa, projectInputsOf({ ...books, ...left }, villa.id))
      expect(books).toMatchObject({ entries: [{ amount: 300_000 }], expenses: [{ amount: 300_000 }] })
      // 300,000 billed and 300,000 paid are both charged until one of them is deleted.
      expect(costs({})).toMatchObject({ costs: 600_000, equipmentUnbilled: 0 })
      // He deletes the one that was too much, and the day is not billed again.
      expect(costs({ entries: [] })).toMatchObject({ costs: 300_000, equipmentUnbilled: 0 })
      // The day names both documents, so whichever is left still settles it and nothing becomes
      // open again.
      expect(costs({ expenses: [] })).toMatchObject({ costs: 300_000, equipmentUnbilled: 0 })
    },
  )
})
