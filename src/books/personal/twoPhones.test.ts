/*
 * Pays the same rent on two phones while both are offline, on each of the networks, then sends
 * both queues and expects one record. It works because the id of a payment is built from the bill
 * and the due day, so the second write lands on the first.
 */
import { NETWORKS } from '@/books/testing/networks'
import { untilEqual } from '@/books/testing/sharedShop'
import { aPersonalAccount, aPersonalBill } from '@/core/personal/testing/fixtures'
import { settingsPath } from '@/platform/local/service/businesses'

const due = '2024-05-10'

it.each(NETWORKS)('pays on two phones without a line one rent once, on $database', async ({ start }) => {
  const network = await start()
  await network.documents.transact((documents) => {
    documents.set(settingsPath('owner'), { key: 'app', onboarded: true, businessType: 'personal' })
    documents.set('users/owner/pfAccounts/cash', aPersonalAccount({ opening: 2_000_000 }))
    documents.set('users/owner/pfBills/rent', aPersonalBill({ accountId: 'cash' }))
  })
  const phones = [network.addPhone('owner'), network.addPhone('owner')]
  for (const phone of phones) {
    await phone.open('owner')
    // The bill must have arrived before the phone goes offline, or there would be nothing to pay.
    await untilEqual(async () => (await phone.books()).pfBills?.length, 1)
    await phone.goOffline()
  }

  for (const phone of phones) await phone.payPfBill('rent', due)
  for (const phone of phones) await phone.sendAll()
  for (const phone of phones) {
    // Two separate records would give the due day twice.
    await untilEqual(async () => (await phone.books()).pfTxns?.map(({ billDue }) => billDue), [due])
    expect(await phone.refusedWrites()).toEqual([])
  }
  await network.stop()
})
