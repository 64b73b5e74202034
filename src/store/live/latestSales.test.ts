/*
 * Runs the sign-in against an in-memory database holding 400 days of sales, and checks that the
 * home figures appear while the full lists are still unread. The database is filled first, then
 * opened again over the same home with one read held back. The test looks at the views in that
 * state, releases the read, and expects the same figures from the complete lists.
 */
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { addDays, isoDay, isoTime } from '@/core/values/days'
import { keepSession } from '@/platform/local/accounts/session'
import { openFreshDatabase } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import type { LogHome } from '@/platform/local/database/log/logHome'
import { memoryHome } from '@/platform/local/database/log/memoryHome'
import { getFirebaseAuth } from '@/platform/signIn/auth'
import { writeFlagKey } from '@/store/base/deviceKeys'
import { followUser } from '@/store/session/followUser'
import { migratedKey } from '@/store/session/migration'
import { getData, whenData } from '@/store/state/snapshot'
import { useWeekSales } from '@/store/views/home'
import { useInvoices } from '@/store/views/invoices'

const SALES_A_DAY = 40
const DAYS = 400

/** Every second sale is paid, the last few only in part. */
async function aYearOfSales(home: LogHome): Promise<void> {
  openFreshDatabase({ home })
  // Runs from -399 to 0, so the last of the 400 days is today.
  for (let day = 1 - DAYS; day <= 0; day++) {
    const date = addDays(isoDay(), day)
    await privilegedDb.transact((documents) => {
      for (let sale = 0; sale < SALES_A_DAY; sale++) {
        const id = `${date}-${sale}`
        // One millisecond apart, so the sales of a day have a definite order and the newest is
        // number 39.
        const createdAt = isoTime(Date.parse(date) + sale)
        documents.set(`users/amal/invoices/${id}`, anInvoice({ id, date, createdAt, total: 1_000 }))
        if (sale % 2 === 0) continue
        const payment = aPayment({ id, invoiceId: id, date, createdAt, amount: day < 0 ? 1_000 : 400 })
        documents.set(`users/amal/payments/${id}`, payment)
      }
    })
  }
}

it('shows the sales of the last week before those of a year have been read, and never others', async () => {
  const home = memoryHome()
  await aYearOfSales(home)
  let readAll = () => {}
  const allowed = new Promise<void>((resolve) => {
    readAll = resolve
  })
  const headings = await home.headingsAfter(0)
  // The first heading of an invoices collection marks the log position whose reading is held back
  // below.
  const oldest = headings.find(({ collection }) => collection?.endsWith('invoices'))?.position ?? 0
  openFreshDatabase({
    home: {
      ...home,
      async read(positions) {
        // Only reads that include this position wait; the others go through, so the recent sales
        // can arrive first.
        if (positions.includes(oldest)) await allowed
        return home.read(positions)
      },
    },
  })
  keepSession({ token: 'token', uid: 'amal', authTime: 0, claims: {} })
  writeFlagKey(migratedKey('amal'))
  const shown = () => ({ week: useWeekSales.read(), invoices: useInvoices.read(5) })

  // Not awaited, since the store is to be looked at while the load is still held up.
  void followUser(getFirebaseAuth().currentUser)
  expect(await whenData(({ latest }) => latest !== undefined, 5_000)).toBe(true)
  const early = shown()
  // Asking for 1,000 invoices reaches beyond the week's 280, so the view has to answer undefined
  // and not a short list.
  expect([getData().invoices, useInvoices.read(1_000)]).toEqual([undefined, undefined])
  expect(early.week).toEqual(Array(7).fill(SALES_A_DAY * 1_000))
  // Newest first: sale 39 has 400 of its 1,000 paid, which leaves 600, sale 38 has no payment, and
  // so on in turn.
  expect(early.invoices?.map(({ remaining }) => remaining)).toEqual([600, 1_000, 600, 1_000, 600])

  readAll()
  expect(await whenData(({ invoices, payments }) => Boolean(invoices && payments), 5_000)).toBe(true)
  expect(getData().invoices).toHaveLength(SALES_A_DAY * DAYS)
  expect(shown()).toEqual(early)
  await followUser(null)
})
