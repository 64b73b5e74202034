/** A party's optional details as the text fields of a form: from his record into the fields, and back. */
import { isHome } from '@/core/money/currencies'
import { cleanWholeText } from '@/core/records/fieldCleaners'
import { groupBy } from '@/core/records/lists'
import { cleanText } from '@/core/records/record'
import { PAYMENT_TERMS } from '@/core/sales/formChoices'
import { compareNames } from '@/core/values/arabicText'
import { counted, NOUNS, type NounForms } from '@/core/values/counted'
import { type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import type { CustomerInput, CustomerRecord, SupplierInput, SupplierRecord } from './parties'

/** What he was granted. Only who manages the catalogue and its prices sees and sets it. */
export const CUSTOMER_TERMS = ['paymentTermsDays', 'creditLimit'] as const

/** What every seller sees and edits. */
export const SHOWN_TO_SELLER = [
  'tradeName',
  'phone2',
  'whatsapp',
  'email',
  'city',
  'address',
  'taxNumber',
  'commercialReg',
  'group',
  'note',
] as const

type CustomerField = (typeof SHOWN_TO_SELLER | typeof CUSTOMER_TERMS)[number]

export type CustomerExtras = Readonly<Record<CustomerField, string>>

export function customerExtras(customer: CustomerRecord | undefined, decimals: number): CustomerExtras {
  const texts = SHOWN_TO_SELLER.map((field) => [field, customer?.[field] ?? ''])
  return {
    ...(Object.fromEntries(texts) as Record<(typeof SHOWN_TO_SELLER)[number], string>),
    paymentTermsDays: String(customer?.paymentTermsDays ?? ''),
    creditLimit: customer?.creditLimit === undefined ? '' : toDecimalString(customer.creditLimit, decimals),
  }
}

/** Whoever may not set terms does not name them either, and so leaves the stored ones as they are. */
export function customerExtrasInput(
  { paymentTermsDays, creditLimit, ...shown }: CustomerExtras,
  decimals: number,
  { terms }: { readonly terms: boolean },
): Omit<CustomerInput, 'name'> {
  if (!terms) return shown
  return {
    ...shown,
    paymentTermsDays: cleanWholeText(paymentTermsDays),
    creditLimit: typedLimit(creditLimit, decimals),
  }
}

/** In the order of the form. */
export const SUPPLIER_EXTRAS = [
  'contactName',
  'phone2',
  'whatsapp',
  'email',
  'country',
  'city',
  'address',
  'taxNumber',
  'commercialReg',
  'currency',
  'paymentTermsDays',
  'bankDetails',
  'note',
] as const

export type SupplierExtras = Readonly<Record<(typeof SUPPLIER_EXTRAS)[number], string>>

/** The home currency is no choice that he made, and reads as none. */
export function supplierExtras(supplier: SupplierRecord | undefined): SupplierExtras {
  const texts = SUPPLIER_EXTRAS.map((field) => [field, String(supplier?.[field] ?? '')])
  const extras = Object.fromEntries(texts) as SupplierExtras
  return isHome(extras.currency) ? { ...extras, currency: '' } : extras
}

export function supplierExtrasInput({
  paymentTermsDays,
  ...texts
}: SupplierExtras): Omit<SupplierInput, 'name'> {
  return { ...texts, paymentTermsDays: cleanWholeText(paymentTermsDays) }
}

/** A limit of 0 is one: he buys for cash only. */
function typedLimit(text: string, decimals: number): MoneyAmount | undefined {
  return text.trim() === '' ? undefined : parseMoney(text, decimals)
}

export function filledCount<Field extends string>(
  form: Readonly<Record<Field, string>>,
  fields: readonly Field[] = Object.keys(form) as Field[],
): number {
  return fields.filter((field) => form[field].trim() !== '').length
}

const FILLED: NounForms = ['حقل واحد معبّأ', 'حقلين معبّأين', 'حقول معبّأة', 'حقلًا معبّأً']

export function filledLabel(count: number): string {
  return counted(count, FILLED)
}

export function termsLabel(days: number): string {
  return PAYMENT_TERMS.find((terms) => terms.days === days)?.label ?? `خلال ${counted(days, NOUNS.day)}`
}

/** Terms that the list lacks are offered too while a party has them. */
export function termsOptions(current: string): { readonly value: string; readonly label: string }[] {
  const days = cleanWholeText(current)
  const offered = PAYMENT_TERMS.map((terms) => terms.days)
  if (days !== undefined && !offered.includes(days)) offered.push(days)
  return [
    { value: '', label: 'غير محدّدة' },
    ...offered.map((each) => ({ value: String(each), label: termsLabel(each) })),
  ]
}

/** The groups in use, the largest first, and then the suggested ones. */
export function groupSuggestions(
  customers: readonly Pick<CustomerRecord, 'group'>[] | undefined,
  suggested: readonly string[] = [],
): string[] {
  const members = groupBy(customers, ({ group }) => cleanText(group))
  const inUse = Array.from(members, ([name, { length: size }]) => ({ name, size }))
    .sort((a, b) => b.size - a.size || compareNames(a.name, b.name))
    .map(({ name }) => name)
  return [...inUse, ...suggested.filter((name) => !members.has(name))]
}

/** Of what a form would write, the fields whose text was changed since it was opened. */
export function editedOnly<Input extends object>(
  input: Input,
  form: Readonly<Partial<Record<keyof Input, string>>>,
  opened: Readonly<Partial<Record<keyof Input, string>>>,
): Partial<Input> {
  const isEdited = (field: keyof Input) => form[field]?.trim() !== opened[field]?.trim()
  return Object.fromEntries(
    Object.entries(input).filter(([field]) => isEdited(field as keyof Input)),
  ) as Partial<Input>
}
