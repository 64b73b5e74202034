/** What a party's page tells of him besides his account, one line for each detail that is known. */
import { currencyInfo, isHome } from '@/core/money/currencies'
import { cleanText } from '@/core/records/record'
import { partyAddress } from '@/core/sales/partyDetails'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import type { CustomerRecord, SupplierRecord } from './parties'
import { termsLabel } from './partyForms'

/**
 * `value` is never blank: `linesOf` drops such details before they become lines. `unit` and `tone`
 * are set by `limitLines` alone.
 */
export type FactLine = {
  readonly key: string
  readonly label: string
  readonly value: string
  /** How it is drawn, and what can be done with it: a number is called, an address written to. */
  readonly kind: 'text' | 'phone' | 'whatsapp' | 'email' | 'long' | 'figure'
  readonly unit?: string
  readonly tone?: 'debt'
}

/**
 * A detail that may be unknown. The lists can so name every detail in its place, and `linesOf`
 * leaves out those without a value.
 */
type Fact = readonly [key: string, label: string, kind: FactLine['kind'], value: string | undefined]

type Currency = {
  readonly decimals: number
  readonly symbol: string
  /** What he owes now. Without it nothing is said of what is left of his limit. */
  readonly balance?: MoneyAmount
}

/**
 * The order here is the order of the lines. The limit stands between two calls of `linesOf`
 * because it can give two lines, with a unit and a tone that a `Fact` cannot carry.
 */
export function customerFacts(customer: CustomerRecord, currency: Currency): FactLine[] {
  return [
    ...linesOf([
      ['tradeName', 'الاسم التجاري', 'text', customer.tradeName],
      ...contactFacts(customer),
      ['group', 'الفئة', 'text', customer.group],
      termsFact(customer),
    ]),
    ...limitLines(customer.creditLimit, currency),
    ...linesOf([['note', 'ملاحظات', 'long', customer.note]]),
  ]
}

export function supplierFacts(supplier: SupplierRecord): FactLine[] {
  const { currency } = supplier
  // The usual currency is told only when it is a foreign one; for the home currency the value is
  // undefined and the line falls away.
  return linesOf([
    ['contactName', 'المسؤول أو المندوب', 'text', supplier.contactName],
    ...contactFacts(supplier),
    ['currency', 'العملة المعتادة', 'text', isHome(currency) ? undefined : currencyInfo(currency).name],
    termsFact(supplier),
    ['bank', 'الحساب المصرفي', 'long', supplier.bankDetails],
    ['note', 'ملاحظات', 'long', supplier.note],
  ])
}

/** How he is reached, and his official numbers. */
function contactFacts(party: CustomerRecord | SupplierRecord): Fact[] {
  return [
    ['phone2', 'هاتف آخر', 'phone', party.phone2],
    ['whatsapp', 'واتساب', 'whatsapp', party.whatsapp],
    ['email', 'البريد الإلكتروني', 'email', party.email],
    ['address', 'العنوان', 'long', partyAddress(party)],
    ['taxNumber', 'الرقم الضريبي', 'figure', party.taxNumber],
    ['commercialReg', 'السجل التجاري', 'figure', party.commercialReg],
  ]
}

function termsFact({ paymentTermsDays: days }: CustomerRecord | SupplierRecord): Fact {
  // Zero days is a known term and gets its label. Only undefined leaves the line out.
  return ['terms', 'مدة السداد', 'text', days === undefined ? undefined : termsLabel(days)]
}

export function linesOf(facts: readonly Fact[]): FactLine[] {
  // `cleanText` only tests whether anything is there; the value is passed on as it was stored.
  return facts.flatMap(([key, label, kind, value]) =>
    value !== undefined && cleanText(value) ? { key, label, kind, value } : [],
  )
}

function limitLines(limit: MoneyAmount | undefined, { decimals, symbol, balance }: Currency): FactLine[] {
  const label = 'سقف الدين'
  if (limit === undefined) return []
  // A limit of zero is not the same as none: it is told in words, and nothing is said of what is
  // left.
  if (limit === 0) return [{ key: 'creditLimit', label, kind: 'text', value: 'نقدًا فقط' }]

  const figure = (amount: MoneyAmount) =>
    ({ kind: 'figure', value: formatMoney(amount, decimals), unit: symbol }) as const
  const stated: FactLine = { key: 'creditLimit', label, ...figure(limit) }
  if (balance === undefined) return [stated]

  // Money he has paid ahead does not raise the limit: with a limit of 500 and a balance of -200,
  // 500 is left, not 700.
  const left = limit - Math.max(0, balance)
  // With a limit of 500 and a balance of 650, `left` is -150 and is shown as 150 over, in the tone
  // of a debt. A balance of exactly 500 leaves 0 and is not yet over.
  const rest: FactLine =
    left < 0
      ? { key: 'creditLeft', label: 'تجاوز السقف بـ', ...figure(-left), tone: 'debt' }
      : { key: 'creditLeft', label: 'المتبقي من السقف', ...figure(left) }
  return [stated, rest]
}
