/** What the typed bill comes to: its goods at their landed cost, what the supplier is owed, and what was paid. */
import { billBefore } from '@/books/purchases/typedAnew'
import { isHome } from '@/core/money/currencies'
import { decimalsOn, landedCost } from '@/core/purchases/landedCost'
import { isPaidByEdit, paidAtOnceAfter, paidByEdit, paysMore } from '@/core/purchases/paidLater'
import type { Purchase, PurchaseExtra, PurchaseItem } from '@/core/purchases/purchase'
import { perRecord, rememberLast } from '@/core/records/lists'
import { isEqual } from '@/core/records/unchanged'
import { isoTime } from '@/core/values/days'
import { type MoneyAmount, parseFilled, roundShare } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import type { TenderChoice } from '@/features/parties/useTender'
import { billDecimals, type PurchaseForm } from './purchaseForm'
import { itemOf, type PurchaseFormLine } from './purchaseLine'

type Money = Pick<
  Purchase,
  'extras' | 'goodsTotal' | 'extrasTotal' | 'total' | 'owedForeign' | 'paid' | 'paidForeign'
>

export type PurchaseFigures = Money & {
  readonly rate: number
  /** Only what is stored: a blank line takes no share of the extras. */
  readonly items: readonly PurchaseItem[]
  /** In the home currency; below 0 when he was paid ahead. */
  readonly owed: MoneyAmount
}

/** A keystroke changes one line. The items of the others are kept. */
const itemMakerFor = rememberLast((decimals: number) =>
  perRecord((line: PurchaseFormLine) => itemOf(line, decimals)),
)

/** Every part of the screen asks after each keystroke; it is worked out once for them all. */
export const formFigures = rememberLast((form: PurchaseForm): PurchaseFigures => {
  const { homeDecimals, lines, saved } = form
  const decimals = billDecimals(form)
  const rate = rateOf(form)
  const bought = lines
    .filter((line) => !isBlankLine(line))
    .map(itemMakerFor(decimals))
    .filter(({ qty }) => qty !== 0)
  const extras = extrasOf(form, rate, decimals)
  // What stays on a stored bill keeps its worth, also where fewer decimals are shown by now.
  const written = saved ? Math.max(homeDecimals, decimalsOn(saved, homeDecimals)) : homeDecimals
  const landed = landedCost(
    { lines: bought, rate, extras },
    written,
    billDecimals({ ...form, homeDecimals: written }),
  )
  const typed = {
    items: bought.map((item, at) => ({ ...item, landedUnitCost: landed.lines[at]?.unitCost ?? 0 })),
    goodsTotal: landed.goods,
    extrasTotal: landed.extras,
    total: landed.landed,
    owedForeign: sumOf(landed.lines, ({ value }) => value),
  }
  // A bill with the same goods and extras keeps all its figures.
  const isAsStored = saved && isEqual(billOf({ ...form, ...typed, rate, extras }), billOf(saved))
  const { items, goodsTotal, extrasTotal, total, owedForeign } = isAsStored ? saved : typed
  const payment = paymentOf(form, { goods: goodsTotal, owedForeign, rate, decimals })
  return {
    rate,
    items: bought.map((item, at) => ({ ...item, landedUnitCost: items[at]?.landedUnitCost ?? 0 })),
    extras: extras.length > 0 ? extras : undefined,
    goodsTotal,
    extrasTotal,
    total,
    owedForeign,
    ...payment,
    owed: goodsTotal - payment.paid,
  }
})

/** The bill as it is typed. A new one comes after all that its day has brought. */
export const typedBill = rememberLast((form: PurchaseForm): Purchase => {
  const { id, saved, supplier, currency, date } = form
  return {
    createdAt: isoTime(),
    ...saved,
    ...formFigures(form),
    id,
    supplierId: supplier?.id,
    currency,
    date,
  }
})

/** The bill as it is stored, or the deleted one in whose place this one is typed. */
export const billStoodBefore = (form: PurchaseForm): Purchase | undefined =>
  form.saved ?? billBefore(typedBill(form))?.deleted

const billOf = ({
  currency,
  rate,
  items,
  extras = [],
}: Pick<Purchase, 'currency' | 'rate' | 'items' | 'extras'>) => ({
  currency,
  rate,
  lines: items.map(({ qty, unitCost }) => ({ qty, unitCost })),
  extras: extras.map((extra) => ({ amount: extra.amount, rate: extra.rate })),
})

/** Whoever pays the rest of a bill has not said that the dinars on it were dollars. */
export const keepsDinars = ({ saved, paidInFull, paidInHome }: PurchaseForm) =>
  paidInFull && paidInHome && saved?.paidForeign === undefined

const editedBy = (form: PurchaseForm) => ({
  ...formFigures(form),
  supplierId: form.supplier?.id,
  keepsDinars: keepsDinars(form),
})

/** Whether its method is that of money which is added to what had been paid. */
export const addsPayment = (form: PurchaseForm) =>
  form.saved !== undefined && paysMore(form.saved, editedBy(form))

export const tenderOf = (form: PurchaseForm): TenderChoice =>
  addsPayment(form) ? { ...form, ...form.addedTender } : form

export const withTender = (form: PurchaseForm, chosen: TenderChoice): PurchaseForm =>
  addsPayment(form) ? { ...form, addedTender: { ...form.addedTender, ...chosen } } : { ...form, ...chosen }

/** What a save adds to the payments of a saved bill, carriage and the like among them, or below 0 takes back from them. */
export function paymentChangeOf(form: PurchaseForm): MoneyAmount {
  if (!form.saved) return 0
  const { goods, extras } = paidByEdit(form.saved, editedBy(form))
  return goods + extras
}

export const allPaid = ({ paid, extrasTotal }: Pick<Purchase, 'paid' | 'extrasTotal'>): MoneyAmount =>
  paid + extrasTotal

/** What those payments come to more than it said, as at another rate. Nothing is paid for it now. */
export function paidCorrectionOf(form: PurchaseForm): MoneyAmount {
  const { saved } = form
  // Until a rate is typed, nobody knows.
  if (!saved || rateOf(form) === 0) return 0
  return allPaid(formFigures(form)) - allPaid(saved) - paymentChangeOf(form)
}

/**
 * A bill that was saved as paid, and is owed after all: its supplier was given nothing. Where it comes to something else now, what he
 * was given stays.
 */
export function withPaidInFull(form: PurchaseForm, paidInFull: boolean): PurchaseForm {
  const isTakenBack = form.saved && form.paidInFull && !paidInFull
  const isAsPaid = formFigures({ ...form, paidInFull: false }).owed === 0
  return { ...form, paidInFull, paid: isTakenBack && isAsPaid ? '0' : form.paid }
}

/** How the bill's cash moves, for the question whose drawer it leaves. What an edit pays leaves one of today. */
export function cashOf(form: PurchaseForm, method: string) {
  const { saved } = form
  const { drawerOf: chosen } = tenderOf(form)
  const edited = editedBy(form)
  const isCash = method === 'cash'
  if (saved && isPaidByEdit(saved, edited)) return { moves: isCash, chosen, saved: undefined }
  // The supplier gets his part of it; carriage and the like are never owed.
  const paidAtOnce = saved ? paidAtOnceAfter(saved, edited) : edited.paid + edited.extrasTotal
  return { moves: isCash && paidAtOnce > 0, chosen: chosen ?? saved?.drawerOf, saved }
}

export function rateOf({ currency, rate }: Pick<PurchaseForm, 'currency' | 'rate'>): number {
  return isHome(currency) ? 1 : parseQty(rate)
}

function extrasOf({ extras, homeDecimals }: PurchaseForm, rate: number, decimals: number): PurchaseExtra[] {
  return extras.flatMap(({ label, amount: text, filled, inHome }) => {
    const amount = parseFilled(text, inHome ? homeDecimals : decimals, filled)
    return amount > 0 ? { label: label.trim() || 'مصاريف', amount, rate: inHome ? 1 : rate } : []
  })
}

/** Goods without a supplier's account are paid at once: there is nobody to owe them to. */
function paymentOf(
  form: PurchaseForm,
  bill: { goods: MoneyAmount; owedForeign: MoneyAmount; rate: number; decimals: number },
): Pick<Purchase, 'paid' | 'paidForeign'> {
  const { saved, supplier, currency, paidInFull, paidInHome, homeDecimals, covered } = form
  const isForeign = !isHome(currency)
  if (!supplier || paidInFull) {
    const { home = 0, foreign = 0 } = covered ?? {}
    const paid = bill.goods - home
    // Dinars that were given for a bill in dollars stay dinars.
    const isAsGiven = paidInHome && paid === saved?.paid
    return { paid, paidForeign: isForeign && !isAsGiven ? bill.owedForeign - foreign : undefined }
  }
  if (!isForeign || paidInHome) {
    return { paid: parseFilled(form.paid, homeDecimals, saved?.paid), paidForeign: undefined }
  }
  return paidAtRate(parseFilled(form.paid, bill.decimals, saved?.paidForeign), bill.rate, form)
}

function paidAtRate(paidForeign: MoneyAmount, rate: number, { saved, homeDecimals }: PurchaseForm) {
  const isAsStored = paidForeign === saved?.paidForeign && rate === saved.rate
  return { paid: isAsStored ? saved.paid : roundShare(paidForeign * rate, homeDecimals), paidForeign }
}

/** What the supplier had been given with a saved bill, at the rate that is typed now. */
export function paidBefore(form: PurchaseForm): Pick<Purchase, 'paid' | 'paidForeign'> {
  const { paid = 0, paidForeign } = form.saved ?? {}
  return paidForeign === undefined ? { paid, paidForeign } : paidAtRate(paidForeign, rateOf(form), form)
}
