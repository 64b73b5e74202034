/*
 * Plays out a sale that reaches the books after a production run its phone had not heard of. The
 * run is saved first, the watcher starts and finishes its first look, and only then does the sale
 * arrive, so the stock can be put right only by the watcher noticing the change.
 */
import { saveProduction } from '@/books/stock/production'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { getData, whenData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { followRuns } from './followRuns'
import { afterFirstLook } from './testing/afterFirstLook'

it('takes what a phone has sold to order off a run of which it had not heard, as soon as it comes in', async () => {
  const flour = aProduct({ id: 'flour', trackStock: false })
  const cake = aProduct({ id: 'cake', trackStock: false, stock: 0, recipe: aRecipe({ flour: 1 }) })
  // Whatever came into an empty list would be looked at.
  await openTestBusiness({ catalog: [flour, cake], invoices: [anInvoice({ id: 'earlier' })] })
  // The cake starts at 0, so this run brings it to 10, and the 3 sold late must leave 7.
  await saveProduction({ productId: 'cake', qty: 10 })
  const stop = await afterFirstLook(followRuns)
  const items = [anInvoiceLine({ productId: 'cake', qty: 3, recipe: { uses: [], absorbed: 0 } })]
  await seed({ invoices: [anInvoice({ id: 'late', date: isoDay(), createdAt: isoTime(), items })] })
  await whenData(({ catalog }) => catalog?.some(({ stock }) => stock === 7) === true, 20_000)
  stop()
  expect(getData().catalog?.find(({ id }) => id === 'cake')).toMatchObject({ stock: 7 })
})
