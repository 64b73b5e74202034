/** What the purchase editor holds until Save: how it starts, and how a stored purchase fills it. */
import { CURRENCIES, currencyInfo, HOME_CURRENCY, isHome } from '@/core/money/currencies'
import { defaultMethod } from '@/core/money/paymentMethods'
import type { OpenBill } from '@/core/parties/openBills'
import type { Purchase, PurchaseExtra } from '@/core/purchases/purchase'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import type { BusinessSettings } from '@/core/settings/settings'
import type { IsoDay } from '@/core/values/days'
import { type MoneyAmount, toDecimalString } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { touchedLines } from '@/features/catalogue/picker/picks'
import type { TenderChoice } from '@/features/parties/useTender'
import { storedRow } from '@/store/state/snapshot'
import { isAlike } from '@/store/views/likeness'
import { openingBeside } from '@/ui/forms/useNewDay'
import { blankLine, formLineOf, type PurchaseFormLine } from './purchaseLine'

export type BillSupplier = {
  readonly id: RecordId
  readonly name: string
  /** A typed name. His account is opened with the bill. */
  readonly isNew?: boolean
}

/** Carriage, customs and the like, as typed. */
export type ExtraRow = {
  readonly key: string
  readonly label: string
  readonly amount: string
  /** The stored amount that its text was filled with. */
  readonly filled?: MoneyAmount
  /** Paid in the home currency, and not in the bill's. */
  readonly inHome: boolean
}

export type PurchaseForm = {
  /** Made with the form, so that however often it is saved it stays one purchase. */
  readonly id: RecordId
  /** When a stored purchase is being changed: how it stood when it was opened. */
  readonly saved?: Purchase
  /** The business's, by which the amounts in the home currency are read. */
  readonly homeDecimals: number
  readonly date: IsoDay
  readonly supplier?: BillSupplier
  /** He was taken off by hand, so the goods propose nobody any more. */
  readonly isSupplierCleared?: boolean
  readonly supplierRef: string
  readonly currency: string
  readonly rate: string
  readonly rateSource: string
  /** Never empty. */
  readonly lines: readonly PurchaseFormLine[]
  readonly extras: readonly ExtraRow[]
  /** Whatever it comes to is paid at once, but for what is `covered`. */
  readonly paidInFull: boolean
  /** What the supplier's account has paid of a saved bill. Absent for nothing. */
  readonly covered?: Pick<OpenBill, 'home' | 'foreign'>
  readonly paid: string
  readonly paidInHome: boolean
  readonly method: string
  readonly bankAccountId?: RecordId
  /** Absent until the user has chosen, as in every form with a `useCashDrawer`. */
  readonly drawerOf?: string
  /** What was chosen of these for money that is added to a stored payment. It counts only while there is some. */
  readonly addedTender?: TenderChoice
  /** The empty text for none. */
  readonly projectId: RecordId
  /** Only for a project, though goods stay on the site of one that was deleted since. */
  readonly delivery?: 'site' | 'store'
}

type FormSettings = Pick<BusinessSettings, 'decimals' | 'paymentMethods'>

/** The decimals of what is typed in the bill's currency. */
export function billDecimals({
  currency,
  homeDecimals,
}: Pick<PurchaseForm, 'currency' | 'homeDecimals'>): number {
  return isHome(currency) ? homeDecimals : currencyInfo(currency).decimals
}

export function newForm(today: IsoDay, { decimals, paymentMethods }: FormSettings): PurchaseForm {
  return {
    id: newId(),
    homeDecimals: decimals,
    date: today,
    supplierRef: '',
    currency: HOME_CURRENCY,
    rate: '',
    rateSource: '',
    lines: [blankLine()],
    extras: [],
    paidInFull: false,
    paid: '',
    paidInHome: false,
    method: defaultMethod(paymentMethods),
    projectId: '',
  }
}

export function rateText({ currency, rate }: Pick<Purchase, 'currency' | 'rate'>): string {
  return isHome(currency) ? '' : String(rate)
}

export function formOf(
  saved: Purchase,
  { decimals: homeDecimals, paymentMethods }: FormSettings,
  delivery?: PurchaseForm['delivery'],
): PurchaseForm {
  const { supplierId, supplierName = '', rate, paid, paidForeign } = saved
  // Whatever else is stored reads as the dinar.
  const { code: currency } = CURRENCIES.find(({ code }) => code === saved.currency) ?? { code: HOME_CURRENCY }
  const decimals = billDecimals({ currency, homeDecimals })
  const paidInHome = !isHome(currency) && paidForeign === undefined && paid > 0
  const lines = saved.items.map((item) => ({ ...formLineOf(item, decimals), key: newId() }))
  return {
    id: saved.id,
    saved,
    homeDecimals,
    date: saved.date,
    supplier: supplierId ? { id: supplierId, name: supplierName } : undefined,
    supplierRef: saved.supplierRef ?? '',
    currency,
    rate: rateText({ currency, rate }),
    rateSource: saved.rateSource ?? '',
    lines: lines.length > 0 ? lines : [blankLine()],
    extras: (saved.extras ?? []).map((extra) => extraRowOf(extra, saved, homeDecimals)),
    // It stays paid, also where its goods come to something else now. A part that was paid stays as it is.
    paidInFull: paid > 0 && paid === saved.goodsTotal,
    paid: paidTextOf(saved, paidInHome, homeDecimals, decimals),
    paidInHome,
    method: saved.method ?? defaultMethod(paymentMethods),
    bankAccountId: saved.bankAccountId,
    projectId: saved.projectId ?? '',
    delivery,
  }
}

/** An expiry day that he has left alone is that of the shelf, where it may have been put right since. */
export function withDaysNow(form: PurchaseForm): PurchaseForm {
  const lines = form.lines.map((line) => {
    const { saved, expiresAt } = line
    const day = storedRow('batches', saved?.batchId ?? '')?.expiresAt
    const isLeft = saved && expiresAt === saved.expiresAt
    return isLeft && day ? { ...line, expiresAt: day, saved: { ...saved, expiresAt: day } } : line
  })
  return { ...form, lines }
}

function extraRowOf(
  { label, amount, rate }: PurchaseExtra,
  bill: Pick<Purchase, 'currency' | 'rate'>,
  homeDecimals: number,
): ExtraRow {
  const inHome = isHome(bill.currency) || rate !== bill.rate
  const decimals = inHome ? homeDecimals : currencyInfo(bill.currency).decimals
  // At a rate of its own it was paid in a third currency, and is shown at what that came to.
  const filled = inHome ? roundHalfUp(amount * rate) : amount
  return { key: newId(), label, amount: toDecimalString(filled, decimals), filled, inHome }
}

function paidTextOf(
  { paid, paidForeign = paid }: Purchase,
  inHome: boolean,
  homeDecimals: number,
  decimals: number,
): string {
  if (paid === 0) return ''
  return inHome ? toDecimalString(paid, homeDecimals) : toDecimalString(paidForeign, decimals)
}

/** Deep enough to tell a list of the same lines from a list with a changed one. */
const COMPARED_DEPTH = 2

const typedOn = (form: PurchaseForm) =>
  withoutAbsent({
    ...form,
    isSupplierCleared: undefined,
    covered: undefined,
    addedTender: undefined,
    lines: touchedLines(form.lines, blankLine()),
  })

/** Also of a new purchase everything counts, from the name of the supplier on. */
export function hasUnsavedWork(form: PurchaseForm, opening: PurchaseForm): boolean {
  const opened = form.saved ? opening : openingBeside(form, opening)
  return !isAlike(typedOn(form), typedOn(opened), COMPARED_DEPTH)
}
