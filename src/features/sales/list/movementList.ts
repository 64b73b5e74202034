/** What the invoices tab lists under its filters, and the figures over it. */
import { onAccount } from '@/core/parties/balances'
import { debtorKey } from '@/core/parties/debtorAccounts'
import type { ListedByName } from '@/core/parties/nameNow'
import { addTo } from '@/core/records/lists'
import type { DueInvoice } from '@/core/sales/dues'
import { isLedgerDoc } from '@/core/sales/invoice'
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

type Movement = ListedByName<DueInvoice>

export type MovementFilters = {
  readonly type: TypeFilter
  readonly search: string
  /** The value of one of `tagFilterOptions`. */
  readonly tag: string
}

export type MovementFigures = Readonly<Record<'invoiced' | 'collected' | 'uncollected', MoneyAmount>> & {
  /** Returns alone are listed: the figures tell what came back, and what was paid back for it. */
  readonly areReturns: boolean
}

export const NO_FILTERS: MovementFilters = { type: 'all', search: '', tag: '' }

const PASSES_TYPE: Record<TypeFilter, (invoice: DueInvoice) => boolean> = {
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
function isFoundBy(text: string, { customerName, writtenName, number }: Movement): boolean {
  return (
    !text ||
    arabicIncludes(customerName ?? '', text) ||
    arabicIncludes(writtenName ?? '', text) ||
    String(number).includes(text.replace('#', ''))
  )
}

export function filterMovements(
  invoices: readonly Movement[],
  { type, search, tag }: MovementFilters,
): Movement[] {
  const text = search.trim()
  const tagFilter = tagFilterOf(tag)
  return invoices.filter(
    (invoice) =>
      PASSES_TYPE[type](invoice) && matchesTagFilter(invoice, tagFilter) && isFoundBy(text, invoice),
  )
}

/**
 * Returns are taken off, but what is owed to one customer does not lessen what another owes. `uncollected` is below
 * zero where nobody owes and the business still has something to give back.
 */
export function movementFigures(invoices: readonly DueInvoice[]): MovementFigures {
  const counting = invoices.filter(isLedgerDoc)
  const areReturns = counting.length > 0 && counting.every(({ type }) => type === 'return')
  const netOf = (figureOf: (invoice: DueInvoice) => MoneyAmount) =>
    sumOf(counting, (invoice) => (areReturns ? 1 : onAccount(invoice.type, 1)) * figureOf(invoice))
  const invoiced = netOf(({ total }) => total)
  const open = netOf(({ due }) => due)
  // A debt that was waived was not collected.
  const collected = invoiced - open - netOf(({ adjusted, offset }) => adjusted - offset)
  if (areReturns) return { invoiced, uncollected: open, collected, areReturns }

  const balances = new Map<string, MoneyAmount>()
  for (const invoice of counting) {
    if (invoice.due !== 0) addTo(balances, debtorKey(invoice), onAccount(invoice.type, invoice.due))
  }
  const owed = sumOf([...balances.values()], (balance) => Math.max(0, balance))
  return { invoiced, uncollected: owed || open, collected, areReturns }
}
