/*
 * Runs clearAllData against an opened test business and checks what goes, what stays, and that a
 * refused call deletes nothing. Documents are planted and read back through privilegedDb by their
 * full paths, so the checks reach places that getData doesn't show.
 */
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { aMembership } from '@/core/team/testing/fixtures'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { startViewAs } from '@/store/writes/viewAs'
import { clearAllData } from './clearAllData'

/**
 * The ids run from invoice-0 to invoice-500, so the partner's own invoice-1 below shares its id
 * with one of the shop's. A deletion sent to the wrong owner would hit it.
 */
const invoices = Array.from({ length: 501 }, (_, index) => anInvoice({ id: `invoice-${index}` }))

it("empties the open business, leftovers and settings too, and not the user's own", async () => {
  const { shop } = await openTestBusiness({ invoices, customers: [aCustomer()], settings: { decimals: 2 } })
  const partner = await continueAs('partner')
  // These hold a stock field and nothing else, so their ids can come from their paths alone.
  const wiped = [`users/${shop}/orders/order-1`, `users/${shop}/catalog/stub`]
  const kept = [`users/${partner.uid}/invoices/invoice-1`, `users/${shop}/trash/invoice-9`]
  await privilegedDb.transact((documents) => {
    for (const path of [...wiped, ...kept]) documents.set(path, { stock: 1 })
  })

  await clearAllData()
  await writesAnswered()

  // The decimals were set to 2, so 3 shows that the stored settings are gone.
  expect(getData()).toMatchObject({
    invoices: [],
    customers: [],
    settings: { decimals: 3, onboarded: false },
  })
  // The filter keeps the order of the paths, so one comparison proves both that the first two went
  // and that the last two stayed.
  const left = await privilegedDb.read((documents) =>
    [...wiped, ...kept].filter((path) => documents.get(path)),
  )
  expect(left).toEqual(kept)
})

it('leaves an empty wallet a wallet, which takes its own backup back', async () => {
  await openTestBusiness({ settings: { businessType: 'personal', merchantName: 'محفظتي' } })
  await clearAllData()
  await writesAnswered()
  expect(getData().settings).toMatchObject({ businessType: 'personal', onboarded: true, merchantName: '' })
})

// Each case fails at another step: viewing is refused at the very start, while the missing line
// stops the listing, which comes before the first deletion.
it.each([
  { when: 'without a line', prepare: () => setDatabaseLine({ state: 'unreachable' }) },
  { when: 'while a member is viewed', prepare: () => startViewAs(aMembership()) },
])('deletes nothing $when', async ({ prepare }) => {
  await openTestBusiness({ invoices: [anInvoice()] })
  await prepare()

  await expect(clearAllData()).rejects.toThrow()
  expect(getData().invoices).toHaveLength(1)
})
