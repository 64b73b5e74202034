/**
 * A season of buying abroad, as it goes through the editor. After every step the supplier's page, the list, the aging,
 * the journal and the stock say the same, and a purchase that is opened and saved again changes nothing.
 */
import fc from 'fast-check'

import { pointLateReferences } from '@/books/catalogue/merge/lateReferences'
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { deleteExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { addExchangeDifferences, addSupplierBill, setOpeningBalance } from '@/books/parties/entries'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { trashItems } from '@/books/testing/play'
import { aHistoryOf, fields } from '@/books/testing/steps'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { fxResidues, payablesOf } from '@/core/parties/foreignPayables'
import type { ForeignFigures } from '@/core/parties/partyEntry'
import type { Purchase } from '@/core/purchases/purchase'
import { payablesAgingFor } from '@/core/reports/aging'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { aProduct } from '@/core/stock/testing/fixtures'
import { type MoneyAmount, roundShare } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useSupplierBalances, useSupplierLedger } from '@/store/views/parties'
import { formOf, newForm, type PurchaseForm } from './purchaseForm'
import { saveForm } from './saveForm'
import { aFormLine } from './testing/fixtures'

/**
 * The latest day on which a bill is drawn. The other two lie 50 and 44 days before it, so the
 * aging gets debts of different ages.
 */
const TODAY = '2024-06-20'
const PRODUCTS = ['sugar', 'salt', 'tea']
const SUPPLIERS = ['izmir', 'misrata']

/**
 * Text as a user types it, from '0' to '999.99': 1250 hundredths become '12.5'. With two decimals
 * at most it fits a business of two decimals as well as one of three.
 */
const typed = fc.nat(99_999).map((hundredths) => String(hundredths / 100))
const pick = fc.nat(5)

/**
 * What is typed on a bill, without its supplier, currency and rate, which the step draws. A line
 * may have no product, and a `per` makes it a line of cartons.
 */
const aBill = fields({
  isEdit: fc.boolean(),
  date: fc.constantFrom('2024-05-01', '2024-05-07', TODAY),
  hasSupplier: fc.boolean(),
  lines: fc.array(
    fields({
      productId: fc.constantFrom(...PRODUCTS, undefined),
      qty: fc.constantFrom('1', '7', '0.25'),
      cost: typed,
      per: fc.constantFrom(undefined, 12, 7),
    }),
    { minLength: 1, maxLength: 3 },
  ),
  extras: fc.array(fields({ amount: typed, inHome: fc.boolean() }), { maxLength: 2 }),
  paidInFull: fc.boolean(),
  paid: fc.constantFrom('', '100.33'),
  paidInHome: fc.boolean(),
})

/**
 * A name that stands more than once is drawn more often: 3 of the 16 entries buy and 2 open again.
 * Each step draws all the fields, and its work reads just those it needs.
 */
const aStep = fields({
  does: fc.constantFrom(
    ...([
      'buy',
      'buy',
      'buy',
      'openAgain',
      'openAgain',
      'deletePurchase',
      'sendBack',
      'sell',
      'merge',
    ] as const),
    ...(['unmerge', 'pay', 'payAll', 'deletePayment', 'clearDifferences', 'bill', 'opening'] as const),
  ),
  pick,
  supplierId: fc.constantFrom(...SUPPLIERS),
  currency: fc.constantFrom('LYD', 'USD', 'TRY'),
  rate: fc.constantFrom(6.85, 0.1533),
  much: fc.integer({ min: 1, max: 50_000 }),
  bill: aBill,
})

type Step = typeof aStep extends fc.Arbitrary<infer Drawn> ? Drawn : never

/**
 * Wraps around, so that a number drawn beforehand fits a list of whatever length: 5 among three
 * rows takes the one at 2. An empty list gives undefined, as the index is then NaN.
 */
const picked = <Row>(rows: readonly Row[] | undefined, at: number): Row | undefined =>
  rows?.[at % rows.length]

const settings = () => getData().settings ?? DEFAULT_SETTINGS

/**
 * Lays the drawn bill over a stored purchase or a new form. What isn't drawn, such as the id,
 * comes from the form beneath, so an edit is saved as the same purchase.
 */
function filledForm({ pick, supplierId, currency, rate, bill }: Step): PurchaseForm {
  const { isEdit, hasSupplier, lines, extras, ...money } = bill
  // An edit drawn while nothing is stored yet becomes a new bill.
  const stored = isEdit ? picked(getData().purchases, pick) : undefined
  return {
    ...(stored ? formOf(stored, settings()) : newForm(TODAY, settings())),
    ...money,
    supplier: hasSupplier ? { id: supplierId, name: supplierId } : undefined,
    currency,
    rate: String(rate),
    lines: lines.map(({ per, ...line }, at) =>
      aFormLine({ ...line, key: `${at}`, pack: per && { unit: 'كرتونة', per }, expiresAt: '2030-01-01' }),
    ),
    extras: extras.map((extra, at) => ({ ...extra, key: `${at}`, label: 'شحن' })),
  }
}

/**
 * `amount` is in the home currency. `foreign` is absent for the dinar.
 */
type Figures = { readonly amount: MoneyAmount; readonly foreign?: ForeignFigures }

/** An amount on his account, in his currency where that is not the dinar. */
function figuresOf({ currency, rate, much }: Step): Figures {
  // With `much` at 100 this is 1000 dinar units. In dollars at 6.85 the same 1000 would be the
  // foreign amount, and 6850 the home one.
  if (currency === 'LYD') return { amount: much * 10 }
  const amountForeign = much * 10
  return { amount: roundShare(amountForeign * rate, 3), foreign: { currency, rate, amountForeign } }
}

/**
 * Reads the ledger afresh at each call, so it can be asked before and after a payment. A supplier
 * without a ledger has nothing open.
 */
const openIn = (supplierId: string) => {
  const ledger = useSupplierLedger.read(supplierId)
  return ledger ? payablesOf(ledger) : []
}

/**
 * Takes the drawn figures unless the caller brings its own, as `payAll` does. Spreading an absent
 * `foreign` adds no fields, which leaves a plain dinar payment.
 */
const pay = (step: Step, { amount, foreign }: Figures = figuresOf(step)) =>
  saveExpense({ date: TODAY, amount, method: 'cash', supplierId: step.supplierId, ...foreign })

/**
 * These three fields may differ after a purchase is saved again without counting as a change.
 */
const withoutStamps = ({ updatedAt, linesAsOf, paidForeign, ...purchase }: Purchase) => purchase

/**
 * Keyed by all the names that a step can draw, so a new name without its work doesn't compile.
 * Where a step finds no record it returns early or passes an empty id.
 */
const WORK: { readonly [Name in Step['does']]: (step: Step) => Promise<unknown> } = {
  buy: (step) => saveForm(filledForm(step)),
  async openAgain({ pick }) {
    const purchase = picked(getData().purchases, pick)
    if (!purchase) return
    // A function, as the catalog has to be read once before the save and once after it.
    const costs = () => getData().catalog?.map(({ id, stock, costPrice }) => [id, stock, costPrice])
    const before = costs()
    await saveForm(formOf(purchase, settings()))
    expect(costs()).toEqual(before)
    expect(withoutStamps(storedRow('purchases', purchase.id) ?? purchase)).toEqual(withoutStamps(purchase))
  },
  deletePurchase: async ({ pick }) => deletePurchase(picked(getData().purchases, pick)?.id ?? ''),
  // The supplier is drawn apart from the purchase, so goods may go back to somebody other than the
  // one who sold them. They go back at their landed cost.
  async sendBack({ pick, supplierId }) {
    const [item] = picked(getData().purchases, pick)?.items ?? []
    if (item)
      await savePurchaseReturn({
        date: TODAY,
        supplierId,
        items: [{ ...item, unitCost: item.landedUnitCost }],
      })
  },
  // Between 1 and 9 pieces, whatever the stock is: with `much` at 50, 50 % 9 + 1 gives 6.
  async sell({ pick, much }) {
    const productId = picked(getData().catalog, pick)?.id
    await saveInvoice(
      anInvoiceInput({ date: TODAY, items: [anInvoiceLine({ productId, qty: (much % 9) + 1 })] }),
    )
  },
  async merge({ pick }) {
    // Neighbours in the catalog, wrapping at its end: among three products a pick of 5 keeps the
    // one at 2 and drops the one at 0.
    const [kept, dropped] = [pick, pick + 1].map((at) => picked(getData().catalog, at)?.id ?? '')
    await mergeProducts(kept ?? '', dropped ?? '')
  },
  async unmerge({ pick }) {
    // Takes whatever lies in the trash at that place, without asking whether a merge put it there.
    const item = picked(await trashItems(), pick)
    if (item) await restoreTrash([item])
  },
  pay: (step) => pay(step),
  async payAll(step) {
    // The first currency in which something is owed, and not the one drawn. One that was overpaid
    // is passed over.
    const debt = openIn(step.supplierId).find(({ owed }) => owed > 0)
    if (!debt) return
    const { currency, owed: amountForeign } = debt
    const foreign = { currency, rate: step.rate, amountForeign }
    await pay(step, { amount: roundShare(amountForeign * step.rate, 3), foreign })
    // Only the currency just paid has to be gone, as debts in others may still be open.
    expect(openIn(step.supplierId).map((left) => left.currency)).not.toContain(currency)
  },
  deletePayment: async ({ pick }) => deleteExpense(picked(getData().expenses, pick)?.id ?? ''),
  async clearDifferences({ supplierId }) {
    await addExchangeDifferences(supplierId, fxResidues(openIn(supplierId)), TODAY)
    // The account is read again here: once its differences are booked, none may be left to book.
    expect(fxResidues(openIn(supplierId))).toEqual([])
  },
  bill(step) {
    const { amount, foreign } = figuresOf(step)
    return addSupplierBill(step.supplierId, amount, TODAY, '', {}, foreign)
  },
  // Like `bill`, it puts the drawn figures on the account without any purchase.
  opening(step) {
    const { amount, foreign } = figuresOf(step)
    return setOpeningBalance('supplier', step.supplierId, amount, TODAY, '', foreign)
  },
}

async function expectOneAnswer(): Promise<void> {
  await expectStockToHold()
  for (const id of SUPPLIERS) {
    // A supplier without a ledger counts as owed nothing, and must be listed and aged at 0 too.
    const { owed = 0, entries, expenses, purchases } = useSupplierLedger.read(id) ?? {}
    const ages = payablesAgingFor(id, entries, expenses, purchases, TODAY)
    // The list shows a credit as it is, while the aging knows only debts: at -500 the list must
    // say -500 and the ages must add up to 0.
    expect({
      listed: useSupplierBalances.read()?.get(id) ?? 0,
      aged: sumOf(Object.values(ages), (amount) => amount),
    }).toEqual({ listed: owed, aged: Math.max(0, owed) })
  }
}

it('keeps every page of one mind', () =>
  fc.assert(
    fc.asyncProperty(fc.constantFrom(3, 2), aHistoryOf(aStep, 15), async (decimals, steps) => {
      // A new business for every run, so that no history starts with what another one left behind.
      await openTestBusiness({
        settings: { decimals },
        catalog: PRODUCTS.map((id) => aProduct({ id, name: id })),
        suppliers: SUPPLIERS.map((id) => aSupplier({ id })),
      })
      // One after the other, since a step picks among the records that the earlier ones have
      // stored.
      for (const step of steps) {
        try {
          await WORK[step.does](step)
        } catch (error) {
          // The books may refuse a step, and the history goes on. Anything else ends the run, also
          // an expectation that failed within the step.
          if (!(error instanceof LedgerRefusal)) throw error
        }
        // A purchase that comes back may name a product that was merged meanwhile.
        await pointLateReferences()
        // Also after a refusal, so a step that was refused must leave the pages in agreement too.
        await expectOneAnswer()
      }
    }),
    { numRuns: 40 },
  ))
