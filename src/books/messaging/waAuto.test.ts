/*
 * Checks how the messaging choices of one customer or one project are stored. Each test opens a
 * small business, saves through the function under test and then reads the snapshot, looking both
 * at what was written and at what had to survive beside it. An override is kept only as far as it
 * says something, and a partial customer edit leaves the rest of his record alone.
 */
import { upsertCustomer } from '@/books/parties/customers'
import { aProject } from '@/core/projects/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { saveCustomerWaAuto, saveProjectWaAuto } from './waAuto'

const OWN = { before: 5, onDue: true, overdueEvery: 7, overdueMax: 4 }

const customer = aCustomer({ id: 'salem', name: 'سالم', phone: '091' })

it('writes what departs from the business, and forgets it whole with the last of it', async () => {
  await openTestBusiness({ customers: [customer], projects: [aProject({ id: 'villa' })] })
  const stored = () => getData().customers?.[0]

  await saveCustomerWaAuto(customer, { off: true, reminders: OWN })
  expect(stored()).toMatchObject({ phone: '091', waAuto: { off: true, reminders: OWN } })
  // `off: false` is dropped, while `onDue: false` and `before: 0` are kept: falsy values count as
  // choices among the reminders.
  await saveCustomerWaAuto(customer, { off: false, reminders: { onDue: false, before: 0 } })
  expect(stored()?.waAuto).toEqual({ reminders: { onDue: false, before: 0 } })
  // With nothing left to say, the whole field goes, not just its contents.
  await saveCustomerWaAuto(customer, { off: false })
  expect(stored()).not.toHaveProperty('waAuto')

  await saveProjectWaAuto({ id: 'villa' }, { off: true })
  expect(getData().projects?.[0]?.waAuto).toEqual({ off: true })
})

it('lets a customer who had stopped the messages have them again', async () => {
  await openTestBusiness({ customers: [{ ...customer, whatsappOptOut: true, waAuto: { off: true } }] })
  // The edit passes neither the phone nor `waAuto`, so both must come through from the stored
  // customer.
  await upsertCustomer({ id: 'salem', name: 'سالم', whatsappOptOut: false })
  expect(getData().customers?.[0]).not.toHaveProperty('whatsappOptOut')
  expect(getData().customers?.[0]).toMatchObject({ phone: '091', waAuto: { off: true } })
})
