/** The office and a site engineer mark the same labourers, each on a phone that does not show all of the other's days. */
import { PATIENCE_MS, type Phone } from '@/books/testing/handset'
import { NETWORKS, type Network } from '@/books/testing/networks'
import { untilEqual } from '@/books/testing/sharedShop'
import { surplusSettlements } from '@/core/projects/settledDays'
import { aProject } from '@/core/projects/testing/fixtures'
import { addToRoster } from '@/platform/local/service/businesses'

jest.setTimeout(PATIENCE_MS)

const villa = aProject({ id: 'villa' })
const school = aProject({ id: 'school', name: 'المدرسة' })
const ali = { id: 'ali', name: 'علي' }
const date = '2024-05-07'
const onVilla = { worker: ali, projectId: villa.id, date, rate: 50_000 }

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network
  let office: Phone
  let engineer: Phone

  // Reads the shared documents and not a phone's own store, so it shows what the database
  // accepted.
  const storedDay = () =>
    network.documents.read((reader) => reader.get(`users/owner/labourDays/${date}_${ali.id}`))

  beforeEach(async () => {
    network = await start()
    // The member row gives the engineer the villa alone, which is why the days on the school do
    // not reach his phone.
    await network.documents.transact((writer) => {
      writer.set('users/owner/meta/settings', { key: 'app', onboarded: true })
      for (const project of [villa, school]) writer.set(`users/owner/projects/${project.id}`, project)
      const row = addToRoster(writer, 'owner', { uid: 'khaled', name: 'خالد', role: 'engineer' })
      writer.set('memberships/owner/members/khaled', { ...row, projects: [villa.id] })
    })
    office = network.addPhone('owner')
    engineer = network.addPhone('khaled')
    await Promise.all([office.open('owner'), engineer.open('owner')])
  })
  afterEach(() => network.stop())

  it('refuses an engineer the day that the office has paid on a project of which he sees nothing', async () => {
    await office.markLabourDay({ ...onVilla, projectId: school.id })
    const days = [{ id: `${date}_${ali.id}` }]
    const expenseId = await office.payLabour({ workerName: ali.name, days, project: school })
    await office.sendAll()
    // Without this the test would prove little: his phone has no row for that day, so his mark
    // passes the local check for a paid day and only the database can refuse it.
    expect((await engineer.books()).labourDays).toEqual([])

    await engineer.markLabourDay(onVilla)
    await engineer.sendAll()
    expect(await storedDay()).toMatchObject({ projectId: school.id, expenseId })
    expect(await engineer.refusedWrites()).toMatchObject([{ code: 'permission' }])
    // The client takes a refused write back a moment after it has told of it.
    await untilEqual(async () => (await engineer.books()).labourDays, [])
  })

  it('pays a day once, though two phones of the office pay it without a line', async () => {
    // Sent before the second phone opens, so that both hold the day as unpaid when they go
    // offline.
    await office.markLabourDay(onVilla)
    await office.sendAll()
    const other = network.addPhone('owner')
    await other.open('owner')
    for (const phone of [office, other]) await phone.goOffline()
    const wage = { workerName: ali.name, days: [{ id: `${date}_${ali.id}` }], project: villa }
    const expenseId = await office.payLabour(wage)
    // Neither phone knows of the other's payment. The expense id is made from the days that are
    // paid, so the same day gives the same id on both, and the second payment lands on the first
    // instead of standing beside it.
    await other.payLabour(wage)
    for (const phone of [office, other]) await phone.sendAll()

    const expenses = await network.documents.read((reader) => reader.list('users/owner/expenses'))
    expect(expenses.map(({ data }) => data)).toMatchObject([{ id: expenseId, amount: 50_000 }])
    expect(await storedDay()).toMatchObject({ expenseId })
  })

  it('tells what was paid twice where two phones pay partly the same days without a line', async () => {
    await office.markLabourDay(onVilla)
    await office.sendAll()
    const other = network.addPhone('owner')
    await other.open('owner')
    for (const phone of [office, other]) await phone.goOffline()
    const days = [{ id: `${date}_${ali.id}` }]
    await office.payLabour({ workerName: ali.name, days, project: villa })
    // The second phone pays two days where the first paid one, so the ids differ and both expenses
    // stand: 50,000 and 100,000. The 7th is in both, which makes 50,000 too much for days worth
    // 100,000.
    const later = await other.markLabourDay({ ...onVilla, date: '2024-05-08' })
    await other.payLabour({ workerName: ali.name, days: [...days, { id: later }], project: villa })
    for (const phone of [office, other]) await phone.sendAll()

    // Takes the rows from the shared documents, since the surplus shows only where the expenses of
    // both phones meet.
    const rows = (name: string) =>
      network.documents.read((reader) => reader.list(`users/owner/${name}`).map(({ data }) => data))
    const books: object = { expenses: await rows('expenses'), labourDays: await rows('labourDays') }
    expect(surplusSettlements('wage', villa.id, books)).toMatchObject([{ amount: 50_000 }])
  })

  it('leaves a day paid that he changes while he has no line', async () => {
    await office.markLabourDay(onVilla)
    await office.sendAll()
    // From here his phone does not hear of the payment, so his mark is made on a day that he takes
    // for unpaid.
    await engineer.goOffline()
    await office.payLabour({ workerName: ali.name, days: [{ id: `${date}_${ali.id}` }], project: villa })
    await office.sendAll()
    await engineer.markLabourDay({ ...onVilla, note: 'حتى الظهر' })
    await engineer.sendAll()
    // The mark keeps expenseId and paidOn as the database holds them at the time of writing. His
    // note arrives and the payment stays; had the mark cleared those fields, the day would be owed
    // again.
    expect(await storedDay()).toMatchObject({ note: 'حتى الظهر', expenseId: expect.any(String) })
    expect(await engineer.refusedWrites()).toEqual([])
  })
})
