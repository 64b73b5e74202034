/** An audit event as lines to read: the name of each field that changed, what it was and what it became. */
import type { MoneyAmount } from '@/core/values/money'
import { roundQty } from '@/core/values/units'
import type { AuditEvent, AuditSnapshot } from './auditEvent'
import { changedKeys } from './changes'

export type AuditLine = { readonly label: string; readonly before?: string; readonly after?: string }

type MoneyFormat = (amount: MoneyAmount) => string

/**
 * A key that is not listed here is shown under its own name, so a new field still gets its line
 * without an entry.
 */
export const AUDIT_FIELD_LABEL: ReadonlyMap<string, string> = new Map([
  ['number', 'الرقم'],
  ['type', 'النوع'],
  ['date', 'التاريخ'],
  ['customerName', 'الزبون'],
  ['total', 'الإجمالي'],
  ['discount', 'الخصم'],
  ['taxRate', 'الضريبة'],
  ['items', 'الأصناف'],
  ['amount', 'المبلغ'],
  ['method', 'طريقة الدفع'],
  ['paid', 'المدفوع'],
  ['name', 'الاسم'],
  ['salePrice', 'سعر البيع'],
  ['costPrice', 'سعر الشراء'],
  ['float', 'رصيد البداية'],
  ['counted', 'ما عُدّ'],
  ['expected', 'المتوقّع'],
  ['variance', 'الفرق'],
  ['leftInShop', 'بقي نقدها في المحل'],
  ['role', 'الدور'],
  ['grants', 'الصلاحيات'],
  ['refund', 'المردود'],
  ['refunded', 'المردود'],
  ['prices', 'أسعار غُيّرت'],
  ['booksClosedThrough', 'الدفاتر مقفلة حتى'],
  ['paymentMethods', 'طرق الدفع'],
  ['bankAccounts', 'الحسابات المصرفية'],
  ['numberPrefix', 'بادئة الترقيم'],
  ['nextNumber', 'الرقم التالي'],
  ['defaultTaxRate', 'نسبة الضريبة'],
  ['decimals', 'الخانات العشرية'],
  ['currencySymbol', 'العملة'],
  ['opening', 'أرصدة البداية'],
  ['pos', 'نقطة البيع'],
  ['count', 'العدد'],
  ['docs', 'المستندات'],
  ['skipped', 'تُرك'],
  ['stock', 'الكمية'],
  ['keep', 'الصنف الباقي'],
  ['keepStock', 'كمية الباقي'],
  ['keepCost', 'تكلفة الباقي'],
  ['drop', 'الصنف المدموج'],
  ['dropStock', 'كمية المدموج'],
  ['dropCost', 'تكلفة المدموج'],
])

/**
 * Dropped whole when the reader may not see costs. MONEY_FIELDS takes these in as well, so a cost
 * added here is both hidden and formatted.
 */
const COST_FIELDS: readonly string[] = ['costPrice', 'keepCost', 'dropCost']

/**
 * A number under another key is printed as it is: `count` of 3_000 reads 3000.
 */
const MONEY_FIELDS: ReadonlySet<string> = new Set([
  ...COST_FIELDS,
  'total',
  'amount',
  'paid',
  'salePrice',
  'float',
  'counted',
  'expected',
  'variance',
  'refund',
  'refunded',
  'unitPrice',
])

const MOST_JSON_CHARACTERS = 120

export function auditLines(
  { before, after }: Pick<AuditEvent, 'before' | 'after'>,
  money: MoneyFormat,
  { seeCost = true }: { readonly seeCost?: boolean } = {},
): AuditLine[] {
  // With one side only there is nothing to compare, so each of its fields is taken, and those that
  // are null lose their line in the last filter.
  const keys = before && after ? changedKeys(before, after) : Object.keys(after ?? before ?? {})
  return keys
    .filter((key) => seeCost || !COST_FIELDS.includes(key))
    .map((key) => ({
      label: AUDIT_FIELD_LABEL.get(key) ?? key,
      before: shown(key, before?.[key], money),
      after: shown(key, after?.[key], money),
    }))
    .filter((line) => line.before !== undefined || line.after !== undefined)
}

function shown(key: string, value: unknown, money: MoneyFormat): string | undefined {
  // This has to come before the tests of type, since typeof null is object too. Undefined tells
  // the caller that this side has nothing to show.
  if (value === undefined || value === null) return undefined
  if (typeof value === 'number' && MONEY_FIELDS.has(key)) return money(value)
  if (typeof value === 'boolean') return value ? 'نعم' : 'لا'
  if (typeof value !== 'object') return String(value)
  const text = Array.isArray(value) ? shownList(key, value, money) : shownMap(key, fieldsOf(value), money)
  // Only a key without a wording of its own falls back to JSON, which may be cut in the middle and
  // no longer parse. An empty list of items gives an empty text, and `??` keeps that.
  return text ?? JSON.stringify(value).slice(0, MOST_JSON_CHARACTERS)
}

function shownList(key: string, list: readonly unknown[], money: MoneyFormat): string | undefined {
  const price = (amount: unknown) => money(amountOf(amount))
  // Entries pass through fieldsOf before they are taken apart, as destructuring a null entry would
  // throw.
  const listed = (textOf: (entry: AuditSnapshot) => string) => list.map(fieldsOf).map(textOf).join('، ')
  if (key === 'items')
    return listed(({ qty, name, unitPrice }) => `${qtyText(qty)} × ${name ?? ''} @ ${price(unitPrice)}`)
  if (key === 'prices') return listed(({ name, from, to }) => `${name ?? ''}: ${price(from)} ← ${price(to)}`)
  return key === 'docs' ? list.join('، ') : undefined
}

function shownMap(key: string, map: AuditSnapshot, money: MoneyFormat): string | undefined {
  // A mode other than percent, even a missing one, is read as money: 10 percent gives 10%, while
  // 3_000 goes to the formatter.
  if (key === 'discount')
    return map.mode === 'percent' ? `${amountOf(map.value)}%` : money(amountOf(map.value))
  // Counts the keys whatever their values, so a true, b false and c true make 3.
  return key === 'grants' ? `${Object.keys(map).length} مخصّصة` : undefined
}

/** Events come from every phone of the team and from older versions, so no shape is taken for granted. */
function fieldsOf(value: unknown): AuditSnapshot {
  // Null passes this test as an object, and spreading it gives an empty map.
  return typeof value === 'object' ? { ...value } : {}
}

/** Parts of a carton are kept with more places than anybody reads. */
const qtyText = (qty: unknown) => (typeof qty === 'number' ? roundQty(qty) : (qty ?? ''))

function amountOf(value: unknown): number {
  // Nothing is parsed, so the text '5' counts as 0 too.
  return typeof value === 'number' ? value : 0
}
