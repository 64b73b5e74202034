/** What a chosen file would do to the books, whichever kind of records it holds. */
import { refuseUntilLoaded } from '@/books/imports/whenLoaded'
import { accountsNow } from '@/core/imports/accountsNow'
import { customerPlanning, type PartyPlanOptions } from '@/core/imports/customerPlan'
import { withDecimalPoints } from '@/core/imports/decimalCommas'
import { type InvoiceImportPlan, invoicePlanning, type PlannedInvoice } from '@/core/imports/invoicePlan'
import { type ColumnMapping, type ImportKind, kindFields, withMappedHeader } from '@/core/imports/kinds'
import type { CustomerImportRow, ImportPlan, ImportRow, ProductImportRow } from '@/core/imports/plannedRows'
import { productPlanning } from '@/core/imports/productPlan'
import type { PersonAnswers } from '@/core/imports/rowOwners'
import { type GoodsAnswers, goodsNow } from '@/core/imports/statedGoods'
import type { PartyKind } from '@/core/parties/partyEntry'
import { inPieces } from '@/platform/device/inPieces'
import { getData } from '@/store/state/snapshot'
import { productsNow } from '@/store/views/kept/products'
import type { Sheet } from './file/parseWorkbook'

/** What the user decides of a sheet before it is planned. */
export type PlanChoices = Required<Pick<PartyPlanOptions, 'onExisting' | 'balancesOf'>> &
  PersonAnswers &
  GoodsAnswers & {
    /** Whose balances a sheet of balances holds. */
    readonly party: PartyKind
  }

export const FIRST_CHOICES: PlanChoices = {
  onExisting: 'update',
  party: 'customer',
  balancesOf: 'today',
  quantitiesOf: 'before',
  costsOf: 'bills',
}

export type PlannedFile =
  | { readonly kind: 'products'; readonly plan: ImportPlan<ProductImportRow> }
  | { readonly kind: 'invoices'; readonly plan: InvoiceImportPlan }
  | {
      readonly kind: 'customers' | 'suppliers' | 'openings'
      readonly party: PartyKind
      readonly plan: ImportPlan<CustomerImportRow>
    }

export type PlannedLine = ImportRow<ProductImportRow> | ImportRow<CustomerImportRow> | PlannedInvoice

export async function planFile(
  kind: ImportKind,
  { rows, lines, delimiter }: Sheet,
  mapping: ColumnMapping,
  { party: holders, ...answers }: PlanChoices,
  isMove = false,
): Promise<PlannedFile> {
  refuseUntilLoaded('catalog', 'customers', 'suppliers', 'entries', 'invoices')
  refuseUntilLoaded('payments', 'purchases', 'expenses')
  const read = withDecimalPoints(rows, mapping, delimiter)
  const sheet = withMappedHeader(read, mapping, kindFields(kind), true)
  const { customers, suppliers, invoices, settings } = getData()
  const products = productsNow()
  const { decimals, booksClosedThrough } = settings ?? {}
  if (kind === 'products') {
    refuseUntilLoaded('stockMoves', 'serialUnits', 'batches')
    const { onExisting, quantitiesOf, costsOf } = answers
    const goods = { goodsNow: goodsNow(getData()), quantitiesOf, costsOf }
    const options = { onExisting, lines, goods }
    return { kind, plan: await inPieces(productPlanning(sheet, products, decimals, options)) }
  }
  if (kind === 'invoices') {
    const books = { customers, products, invoices, booksClosedThrough }
    return { kind, plan: await inPieces(invoicePlanning(sheet, books, decimals, lines)) }
  }
  const party = kind === 'openings' ? holders : kind === 'suppliers' ? 'supplier' : 'customer'
  const existing = party === 'customer' ? customers : suppliers
  // What an older system hands over is what they owed on the day on which the books begin.
  const accounts = isMove ? undefined : accountsNow(getData(), party)
  const options = { ...answers, party, balancesOnly: kind === 'openings', accounts, lines }
  return { kind, party, plan: await inPieces(customerPlanning(sheet, existing, decimals, options)) }
}

export function linesOf({ plan }: PlannedFile): readonly PlannedLine[] {
  return 'groups' in plan ? plan.groups : plan.rows
}

/** Whether it leaves something open of somebody or of goods, which the user is asked about. */
export function asksAbout(
  { plan }: PlannedFile,
  matter: 'phoneHolderId' | 'namesakeId' | 'isDisputed' | 'hasOtherStock' | 'hasOtherCost',
): boolean {
  const rows: readonly Partial<Record<typeof matter, unknown>>[] = 'rows' in plan ? plan.rows : []
  return rows.some((row) => row[matter] !== undefined)
}

/** What the plan takes those for whom it asks about, unless it is not the same for all. */
export function takenFor(
  file: PlannedFile,
  matter: 'phoneHolderId' | 'namesakeId',
): PersonAnswers['onSameName'] {
  if (!('party' in file)) return undefined
  const asked = file.plan.rows.filter((row) => row[matter] !== undefined)
  const same = asked.filter((row) => row.existingId === row[matter])
  if (same.length === 0) return 'another'
  return same.length === asked.length ? 'same' : undefined
}

/** How many of its lines will be written. */
export function sizeOf(file: PlannedFile): number {
  return linesOf(file).length - file.plan.skipped
}
