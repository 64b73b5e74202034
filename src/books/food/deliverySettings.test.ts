/*
 * Follows a delivery app from its setup through a sale to the arrival of its money, then checks
 * how its id, rates and removal behave. The id that `saveDeliveryApp` returns ties this together:
 * it is the method of the payment, the key of the terms and the name of the clearing account. Each
 * test opens its own business, as nothing is shared between them but the sale helper. The last
 * test covers the zones, which are saved beside the kitchen's settings.
 */
import { INVOICES_STILL_LOADING } from '@/books/frame/stillLoading'
import { saveCardSettlement } from '@/books/money/cardSettlements'
import { sellAtTill } from '@/books/till/sellAtTill'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { clearingOf } from '@/core/money/rails'
import { EMPTY_CART } from '@/core/till/cart'
import { addDays, isoDay } from '@/core/values/days'
import { getData, publishRows } from '@/store/state/snapshot'
import { beginFirstLoad } from '@/store/sync/progress'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { useDeliveryApps } from '@/store/views/food'
import { useRailMoney } from '@/store/views/takings'
import { removeDeliveryApp, saveDeliveryApp, saveZones } from './deliverySettings'

const line = { key: 'a', name: 'بيتزا', qty: 1, unitPrice: 40_000, cost: 0 }

/**
 * The app pays the whole bill of 40,000 as the only tender, and `appRef` is its own number for the
 * order, which the notes of the invoice repeat.
 */
const sellThrough = (app: string) =>
  sellAtTill({
    cart: { ...EMPTY_CART, lines: [line] },
    tenders: [{ method: app, amount: 40_000 }],
    taxRate: 0,
    order: { channel: 'app', app, appRef: '88' },
  })

it("brings in an app's money less its commission, and then nothing is on the way", async () => {
  await openTestBusiness()
  const app = await saveDeliveryApp({ name: 'بريستو', ratePct: 12.5 })
  await continueAs('cashier')
  await sellThrough(app)
  const { pending = [], summary, usual } = useRailMoney.read(app) ?? {}
  // 12.5 per cent is kept as the fraction 0.125: 1,250 divided by 10,000.
  expect([summary?.total, usual]).toEqual([40_000, { rate: 0.125, source: 'stated' }])
  // The order's number is the series of the cashier who sells, followed by the device's count for
  // the day. The app's label is looked up by its id.
  expect(getData().invoices).toMatchObject([{ channel: 'app', notes: 'طلب رقم أ1 · بريستو 88' }])

  // The commission is 12.5 per cent of 40,000, which is 5,000, so 35,000 arrives in cash.
  const arrived = { gross: 40_000, fee: 5_000, net: 35_000, date: isoDay(), method: 'cash', rail: app }
  await saveCardSettlement({ ...arrived, paymentIds: pending.map(({ paymentId }) => paymentId) })
  expect(useRailMoney.read(app)?.summary).toMatchObject({ total: 0, count: 0 })
  const balances = balancesOf(journalOfLedger(getData()))
  // An account that is settled may be missing from the balances, so absent is read as 0.
  expect([balances.get('cash'), balances.get(clearingOf(app)) ?? 0]).toEqual([35_000, 0])
})

it('keeps what two apps were told apart, an old rate for the days before, and an app that was used', async () => {
  await openTestBusiness()
  // The names differ only by a leading space. Saved in turn, the second finds the app of the first
  // and gets its id, not a new one.
  const [first, same] = await Promise.all([
    saveDeliveryApp({ name: 'بريستو', ratePct: 10, lateDays: 3 }),
    saveDeliveryApp({ name: ' بريستو', ratePct: 10 }),
  ])
  const second = await saveDeliveryApp({ name: 'Speedy Food', ratePct: 0 })
  expect([first, same, second]).toEqual(['app-app-1', 'app-app-1', 'app-speedy-food'])
  expect(getData().settings?.paymentMethods.map(({ id }) => id)).toEqual([
    ...['cash', 'bank', 'card', 'cheque'],
    ...[first, second],
  ])

  // Puts an older rate into the history, so that the next change must add to the list and not
  // replace it.
  await seed({
    settings: { railTerms: { [first]: { history: [{ until: addDays(isoDay(), -9), rate: 0.2 }] } } },
  })
  // The id finds the app although the name is new. Its 3 days stay because none are given, 8.25
  // becomes 0.0825, and the old 0.1 joins the history up to today.
  await saveDeliveryApp({ id: first, name: 'بريستو الجديد', ratePct: 8.25 })
  expect(getData().settings?.railTerms?.[first]).toEqual({
    rate: 0.0825,
    lateDays: 3,
    history: [
      { until: addDays(isoDay(), -9), rate: 0.2 },
      { until: isoDay(), rate: 0.1 },
    ],
  })
  await sellThrough(second)
  // A payment was made through this app, so it has to stay; the other has none and can go.
  await expect(removeDeliveryApp(second)).rejects.toThrow('على هذا التطبيق طلبات مسجّلة')
  await removeDeliveryApp(first)
  // Not an app, so the call does nothing and raises no error, and cash is still there below.
  await removeDeliveryApp('cash')
  expect(useDeliveryApps.read()).toEqual([{ id: second, name: 'Speedy Food', rate: 0 }])
  expect(getData().settings?.paymentMethods.map(({ id }) => id)).toContain('cash')
})

it('gives a new app neither the id nor the rates of one that was removed', async () => {
  await openTestBusiness()
  const removed = await saveDeliveryApp({ name: 'بريستو', ratePct: 20, lateDays: 3 })
  await removeDeliveryApp(removed)
  const id = await saveDeliveryApp({ name: 'سريع', ratePct: 10 })
  // The removed app's terms are still stored under its id. Their keys count as taken, or the new
  // app would start with a rate of 0.2 in its history and 3 days it was never given.
  expect(id).not.toBe(removed)
  expect(getData().settings?.railTerms?.[id]).toEqual({ rate: 0.1 })
})

it('removes no app while a new phone still loads what it has paid', async () => {
  await openTestBusiness()
  const id = await saveDeliveryApp({ name: 'بريستو', ratePct: 10 })
  beginFirstLoad(['payments'])
  // With no payments loaded, the search for one made through the app would find nothing. The check
  // on loading has to refuse before that search is relied upon.
  publishRows('payments', undefined)
  await expect(removeDeliveryApp(id)).rejects.toThrow(INVOICES_STILL_LOADING)
  expect(useDeliveryApps.read()).toHaveLength(1)
})

// The upper bound itself is refused. `NaN` is neither below 0 nor at least 50, so it needs the
// check for a finite number.
it.each([-1, 50, Number.NaN])('refuses a commission of %d per cent', async (ratePct) => {
  await openTestBusiness()
  await expect(saveDeliveryApp({ name: 'بريستو', ratePct })).rejects.toThrow('نسبة العمولة بين 0 و50%.')
})

it('saves the zones that have a name, and leaves the kitchen alone', async () => {
  const stations = [{ id: 'grill', name: 'الشواية', categoryIds: [] }]
  await openTestBusiness({ settings: { restaurant: { stations } } })
  // 4,999.6 is rounded to 5,000, the zone with a blank name is dropped, and a fee of -1 becomes 0.
  // The first zone has no id and gets a new one.
  await saveZones([
    { name: ' الأندلس ', fee: 4_999.6 },
    { id: 'b', name: ' ' },
    { id: 'c', name: 'السراج', fee: -1 },
  ])
  expect(getData().settings?.restaurant).toEqual({
    stations,
    zones: [
      { id: expect.any(String), name: 'الأندلس', fee: 5_000 },
      { id: 'c', name: 'السراج', fee: 0 },
    ],
  })
})
