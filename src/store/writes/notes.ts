/** What the user is told about a write while it waits, and if it is refused. Pure. */
import { COLLECTION_ROWS } from '@/core/books'
import { cleanText, withoutAbsent } from '@/core/records/record'
import { DOC_TYPE_LABEL } from '@/core/sales/invoice'
import { hasDayShape, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber, sumOf } from '@/core/values/numbers'

export type WriteNote = {
  /** The record's collection, or "settings", "counters", "device", "team", "audit", "other". */
  readonly kind: string
  readonly title: string
  readonly detail?: string
  readonly amount?: MoneyAmount
  /** The record's own day. */
  readonly date?: IsoDay
  readonly removed?: true
  /** The number of records, for a batch of more than one. */
  readonly docs?: number
}

/** One write of a batch. For a deletion, `row` is the record as it was stored. */
export type BatchItem = { readonly kind: string; readonly row?: object; readonly removed?: boolean }

/** A row may be old, partial or carry an increment in place of a number, so no field of it is trusted. */
type Fields = { readonly [field: string]: unknown }

export const DEFAULT_NOTE: WriteNote = { kind: 'other', title: 'تغيير في الدفتر' }

export const KIND_WORDS: ReadonlyMap<string, string> = new Map([
  ...Array.from(COLLECTION_ROWS, ([name, { word }]) => [name, word] as const),
  ['settings', 'الإعدادات'],
  ['counters', 'ترقيم المستندات'],
  ['team', 'الفريق'],
  ['device', 'تسجيل هذا الجهاز'],
  ['audit', 'سجل النشاط'],
])

/** A batch is named after the first of these kinds that it holds. */
export const BATCH_ORDER: readonly string[] = [
  'invoices',
  'purchases',
  'closings',
  'payments',
  'expenses',
  'payroll',
  'transfers',
  'settlements',
  'manualEntries',
  'customers',
  'suppliers',
  'catalog',
  'projects',
  'employees',
  'cheques',
  'entries',
  'stockMoves',
]

const DOCUMENT_WORDS: ReadonlyMap<unknown, string> = new Map(Object.entries(DOC_TYPE_LABEL))

export function describeRow(kind: string, row: object = {}, removed = false): WriteNote {
  const fields = row as Fields
  const { title, detail, amount } = headlineOf(kind, fields)
  const day = typeof fields.date === 'string' && fields.date.slice(0, 10)
  return withoutAbsent({
    kind,
    title: removed ? `حذف ${title}` : title,
    detail,
    amount: isFiniteNumber(amount) ? amount : undefined,
    date: hasDayShape(day) ? day : undefined,
    removed: removed || undefined,
  })
}

export function describePath(
  path: string,
  row: object | undefined,
  collections: readonly string[],
  removed = false,
): WriteNote {
  const collection = collectionAt(path, collections)
  if (collection) return describeRow(collection, row, removed)
  const kind = kindAt(path)
  if (kind === 'team' && removed) return { kind, title: 'إزالة عضو من الفريق' }
  return KIND_WORDS.has(kind) ? noteOfKind(kind) : DEFAULT_NOTE
}

/** Which collection a document belongs to, or what else it is. */
export function kindAt(path: string): string {
  const [area, , name = ''] = path.split('/')
  if (area === 'memberships') return name === 'devices' ? 'device' : 'team'
  if (area === 'audit') return area
  if (area !== 'users') return DEFAULT_NOTE.kind
  return name === 'meta' ? 'settings' : name
}

export function describeBatch(items: readonly BatchItem[]): WriteNote {
  const [first] = [...items].sort(
    (a, b) => rankOf(a.kind) - rankOf(b.kind) || Number(a.removed ?? false) - Number(b.removed ?? false),
  )
  if (!first) return DEFAULT_NOTE
  const row = { ...first.row, amount: amountOf(first, items) }
  const note = describeRow(first.kind, row, first.removed)
  return items.length > 1 ? { ...note, docs: items.length } : note
}

/** One collection may have paid several sales, and more than they asked for. */
function amountOf({ row, removed = false }: BatchItem, items: readonly BatchItem[]): unknown {
  const { groupId, amount }: Fields = { ...row }
  if (!groupId) return amount
  const alike = items.filter((item) => (item.removed ?? false) === removed)
  const parts = alike.map((item): Fields => ({ ...item.row })).filter((part) => part.groupId === groupId)
  return sumOf(parts, (part) => Math.abs(Number(part.amount)))
}

/** Which of these collections of a business the path lies in, if any. */
export function collectionAt<Name extends string>(
  path: string,
  collections: readonly Name[],
): Name | undefined {
  const [area, , name] = path.split('/')
  return area === 'users' ? collections.find((collection) => collection === name) : undefined
}

function headlineOf(kind: string, row: Fields): { title: string; detail?: string; amount?: unknown } {
  const word = wordOf(kind)
  switch (kind) {
    case 'invoices': {
      const title = followedBy(DOCUMENT_WORDS.get(row.type) ?? word, ' ', row.number)
      return { title, detail: firstText(row.customerName), amount: row.total }
    }
    case 'purchases':
      return {
        title: followedBy(word, ' ', row.number),
        detail: firstText(row.supplierName),
        amount: row.total,
      }
    case 'payments':
    case 'expenses':
    case 'payroll':
    case 'transfers':
    case 'tranches':
      return { title: word, detail: firstText(row.partyName, row.employeeName, row.note), amount: row.amount }
    case 'cheques':
      return { title: word, detail: firstText(row.partyName, row.number), amount: row.amount }
    case 'labourDays':
      return { title: word, detail: firstText(row.workerName), amount: row.rate }
    default:
      return { title: followedBy(word, ': ', row.name) }
  }
}

function noteOfKind(kind: string): WriteNote {
  return { kind, title: wordOf(kind) }
}

function wordOf(kind: string): string {
  return KIND_WORDS.get(kind) ?? DEFAULT_NOTE.title
}

function rankOf(kind: string): number {
  const rank = BATCH_ORDER.indexOf(kind)
  return rank === -1 ? BATCH_ORDER.length : rank
}

function followedBy(word: string, separator: string, value: unknown): string {
  const text = firstText(value)
  return text ? word + separator + text : word
}

function firstText(...values: unknown[]): string | undefined {
  return values.map((value) => (typeof value === 'string' ? cleanText(value) : undefined)).find(Boolean)
}
