/** The owner and his partner keep the same staff on two phones, neither of which has a line. */
import { PATIENCE_MS, type Phone } from '@/books/testing/handset'
import { NETWORKS, type Network } from '@/books/testing/networks'
import { anEmployee, anHrFile, aWorkSchedule } from '@/core/staff/testing/fixtures'

jest.setTimeout(PATIENCE_MS)

const khaled = anEmployee({ phone: '0911111111' })
const file = anHrFile({ pins: ['4'], notes: 'ملاحظة' })
const morning = aWorkSchedule({ graceLateMin: 10 })

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network
  let phones: readonly [Phone, Phone]

  // Reads what reached the shared documents, not what either phone shows.
  const stored = (name: string) =>
    network.documents.read((reader) => reader.list(`users/owner/${name}`).map(({ data }) => data))

  // One after the other in the order of `phones`, so the home phone's edits arrive last. Writing
  // whole rows would wipe out what the office had sent.
  async function sendAll(): Promise<void> {
    for (const phone of phones) await phone.sendAll()
  }

  beforeEach(async () => {
    network = await start()
    // Set in the shared documents before either phone exists, so both start from the same rows.
    await network.documents.transact((writer) => {
      writer.set('users/owner/meta/settings', { key: 'app', onboarded: true })
      writer.set(`users/owner/employees/${khaled.id}`, khaled)
      writer.set(`users/owner/hrFiles/${file.id}`, file)
      writer.set(`users/owner/schedules/${morning.id}`, morning)
    })
    phones = [network.addPhone('owner'), network.addPhone('owner')]
    // Opened first and only then cut off: each edit is made against a stored copy that lacks the
    // other phone's change.
    for (const phone of phones) {
      await phone.open('owner')
      await phone.goOffline()
    }
  })
  afterEach(() => network.stop())

  it('keeps a raise through an edit that knows nothing of it', async () => {
    const [office, home] = phones
    const { id, name, salary } = khaled
    await office.saveEmployee({ id, name, salary: 1_200_000 })
    // The form sends the salary it knows, which equals this phone's stored one. Being no change,
    // it must not undo the raise, while the emptied phone number is a change and removes the
    // field.
    await home.saveEmployee({ id, name, salary, phone: '', title: 'حارس' })
    await sendAll()
    const [row] = await stored('employees')
    expect(row).toMatchObject({ salary: 1_200_000, title: 'حارس' })
    expect(row).not.toHaveProperty('phone')
  })

  it('keeps the number in the attendance device, whatever else is written into the private file', async () => {
    const [office, home] = phones
    await office.saveHrFile(file.id, { pins: ['4', '7'] })
    // The pins are not named here, so the office's 7 has to survive a later write to the same
    // file.
    await home.saveHrFile(file.id, { notes: '', contractKind: 'open' })
    await sendAll()
    const [kept] = await stored('hrFiles')
    expect(kept).toMatchObject({ pins: ['4', '7'], contractKind: 'open' })
    expect(kept).not.toHaveProperty('notes')
  })

  it('keeps new hours beside a new name of the schedule', async () => {
    const [office, home] = phones
    const { id, name, week, graceLateMin } = morning
    const week2 = { '0': { periods: [{ start: '09:00', end: '15:00' }] } }
    await office.saveSchedule({ id, name, week: week2, graceLateMin })
    // The week is sent as this phone knows it and counts as unchanged, so the office's hours stay.
    // The grace minutes are left out, which for a schedule clears them, unlike a field left out of
    // saveHrFile.
    await home.saveSchedule({ id, name: 'الصباح', week })
    await sendAll()
    const [schedule] = await stored('schedules')
    expect(schedule).toMatchObject({ name: 'الصباح', week: week2 })
    expect(schedule).not.toHaveProperty('graceLateMin')
  })
})
