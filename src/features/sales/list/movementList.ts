/** What the invoices tab lists under its filters, and the figures over it. */
import { isLedgerDoc } from '@/core/sales/invoice'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import { matchesTagFilter, type TagFilter } from '@/core/sales/saleTags'
import type { SaleTag } from '@/core/settings/areaSettings'
import { arabicIncludes } from '@/core/values/arabicText'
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

/** Returns are added like sales, so that under their own filter the figures tell what was paid back. */
export function movementFigures(invoices: readonly DerivedInvoice[]): MovementFigures {
  const counting = invoices.filter(isLedgerDoc)
  const invoiced = sumOf(counting, ({ total }) => total)
  const uncollected = sumOf(counting, ({ remaining }) => remaining)
  return { invoiced, uncollected, collected: Math.max(0, invoiced - uncollected) }
}
