/** What the invoices tab lists under its filters, day by day, and the figures over it. */
import { groupBy } from '@/core/records/lists'
import { isLedgerDoc } from '@/core/sales/invoice'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import { matchesTagFilter, type TagFilter } from '@/core/sales/saleTags'
import type { SaleTag } from '@/core/settings/areaSettings'
import { arabicIncludes, compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { isOwing } from '@/features/sales/rows/standing'

export const TYPE_FILTERS = [
  { value: 'all', label: 'الكل' },
  { value: 'unpaid', label: 'غير مسددة' },
  { value: 'overdue', label: 'متأخرة' },
  { value: 'quote', label: 'عروض' },
  { value: 'return', label: 'رواجع' },
] as const

type TypeFilter = (typeof TYPE_FILTERS)[number]['value']

export type MovementFilters = {
  readonly type: TypeFilter
  readonly search: string
  /** The value of one of `tagFilterOptions`. */
  readonly tag: string
}

export type MovementFigures = Readonly<Record<'invoiced' | 'collected' | 'uncollected', MoneyAmount>>

/** One item of the list: the head of a day, or a document under it. */
export type MovementItem =
  | { readonly kind: 'day'; readonly key: string; readonly day: IsoDay; readonly count: number }
  | {
      readonly kind: 'document'
      readonly key: string
      readonly invoice: DerivedInvoice
      readonly endsDay: boolean
    }

export const NO_FILTERS: MovementFilters = { type: 'all', search: '', tag: '' }

const PASSES_TYPE: Record<TypeFilter, (invoice: DerivedInvoice) => boolean> = {
  all: () => true,
  unpaid: isOwing,
  overdue: ({ overdue }) => overdue,
  quote: ({ type }) => type === 'quote',
  return: ({ type }) => type === 'return',
}

export function tagFilterOptions(
  tags: readonly SaleTag[],
): { value: string; label: string; detail?: string }[] {
  return [
    { value: '', label: 'كل الوسوم' },
    ...tags.flatMap(({ id, name }) => [
      { value: `with:${id}`, label: `عليها «${name}»` },
      { value: `without:${id}`, label: `ليس عليها «${name}»`, detail: 'ما بقي دون هذا الوسم' },
    ]),
  ]
}

function tagFilterOf(value: string): TagFilter | undefined {
  const [mode, tag] = value.split(':')
  return tag ? { tag, mode: mode === 'with' ? 'with' : 'without' } : undefined
}

export function isFiltering({ type, search, tag }: MovementFilters): boolean {
  return type !== 'all' || search.trim() !== '' || tag !== ''
}

/** A name is found however it is spelled; a number only as it is written. */
function isFoundBy(text: string, { customerName, number }: DerivedInvoice): boolean {
  return !text || arabicIncludes(customerName ?? '', text) || String(number).includes(text.replace('#', ''))
}

export function filterMovements(
  invoices: readonly DerivedInvoice[],
  { type, search, tag }: MovementFilters,
): DerivedInvoice[] {
  const text = search.trim()
  const tagFilter = tagFilterOf(tag)
  return invoices.filter(
    (invoice) =>
      PASSES_TYPE[type](invoice) && matchesTagFilter(invoice, tagFilter) && isFoundBy(text, invoice),
  )
}

/** The newest day first. Within a day the documents keep their order. */
export function movementItems(invoices: readonly DerivedInvoice[]): MovementItem[] {
  const days = [...groupBy(invoices, ({ date }) => date)].sort(([a], [b]) => compareText(b, a))
  return days.flatMap(([day, ofDay]): MovementItem[] => [
    { kind: 'day', key: `day:${day}`, day, count: ofDay.length },
    ...ofDay.map(
      (invoice, at): MovementItem => ({
        kind: 'document',
        key: invoice.id,
        invoice,
        endsDay: at === ofDay.length - 1,
      }),
    ),
  ])
}

/** Returns are added like sales, so that under their own filter the figures tell what was paid back. */
export function movementFigures(invoices: readonly DerivedInvoice[]): MovementFigures {
  const counting = invoices.filter(isLedgerDoc)
  const invoiced = sumOf(counting, ({ total }) => total)
  const uncollected = sumOf(counting, ({ remaining }) => remaining)
  return { invoiced, uncollected, collected: Math.max(0, invoiced - uncollected) }
}
