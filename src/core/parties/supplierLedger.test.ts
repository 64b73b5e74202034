import { aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { billingCurrency } from './supplierLedger'

const supplierId = aSupplier().id
const inLira = aPurchase({ id: 'lira', supplierId, currency: 'TRY', date: '2024-05-02' })
const inDinars = aPurchase({ id: 'dinars', supplierId, date: '2024-05-01' })
const ofAnother = aPurchase({ id: 'another', supplierId: 'another', date: '2024-05-09' })
const entry = aPartyEntry({
  party: 'supplier',
  partyId: supplierId,
  kind: 'bill',
  amount: 5_000,
  date: '2024-05-08',
})

it.each([
  { case: 'his last bill', purchases: [inLira, inDinars, ofAnother], currency: 'TRY' },
  { case: 'a later bill of an amount', entries: [{ ...entry, currency: 'USD' }], currency: 'USD' },
  { case: 'no goods that went back', entries: [{ ...entry, amount: -5_000 }], currency: 'TRY' },
  { case: 'what was chosen for him', chosen: 'EUR', currency: 'EUR' },
  { case: 'the dinar, where he never billed', purchases: [ofAnother], currency: 'LYD' },
])('bills in the currency of $case', ({ chosen, purchases = [inLira], entries, currency }) => {
  expect(billingCurrency(aSupplier({ currency: chosen }), { purchases, entries })).toBe(currency)
})
