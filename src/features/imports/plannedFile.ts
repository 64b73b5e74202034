/** What a chosen file would do to the books, whichever kind of records it holds. */
import { refuseUntilLoaded } from '@/books/imports/whenLoaded'
import { accountsNow } from '@/core/imports/accountsNow'
import { customerPlanning } from '@/core/imports/customerPlan'
import { type InvoiceImportPlan, invoicePlanning, type PlannedInvoice } from '@/core/imports/invoicePlan'
import { type ColumnMapping, type ImportKind, kindFields, withMappedHeader } from '@/core/imports/kinds'
import type { CustomerImportRow, ImportPlan, ImportRow, ProductImportRow } from '@/core/imports/plannedRows'
import { productPlanning } from '@/core/imports/productPlan'
import type { PartyKind } from '@/core/parties/partyEntry'
import { inPieces } from '@/platform/device/inPieces'
import { getData } from '@/store/state/snapshot'
import type { Sheet } from './file/parseWorkbook'

/** What the user decides of a sheet before it is planned. */
export type PlanChoices = {
  readonly onExisting: 'update' | 'skip'
  /** Whose balances a sheet of balances holds. */
  readonly party: PartyKind
  /** Whether a phone that is known under another name is another's as well. */
  readonly onSamePhone: 'add' | 'rename'
  /** Whether somebody whose name is known with another phone is another person, or has a new number, once he has said so. */
  readonly onSameName?: 'add' | 'renumber'
  /** Whether the file tells what somebody owes today, or what he owed before his first sale in the books. */
  readonly balancesOf: 'today' | 'before'
}

export const FIRST_CHOICES: PlanChoices = {
  onExisting: 'update',
  party: 'customer',
  onSamePhone: 'add',
  balancesOf: 'today',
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
  { rows, lines }: Sheet,
  mapping: ColumnMapping,
  { party: holders, ...answers }: PlanChoices,
  isMove = false,
): Promise<PlannedFile> {
  refuseUntilLoaded('catalog', 'customers', 'suppliers', 'entries', 'invoices')
  refuseUntilLoaded('payments', 'purchases', 'expenses')
  const sheet = withMappedHeader(rows, mapping, kindFields(kind), true)
  const { catalog: products, customers, suppliers, invoices, settings } = getData()
  const { decimals, booksClosedThrough } = settings ?? {}
  if (kind === 'products') {
    return { kind, plan: await inPieces(productPlanning(sheet, products, decimals, { ...answers, lines })) }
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

/** Whether somebody's phone is known under another name, which the user is asked about. */
export function sharesPhones(file: PlannedFile): boolean {
  return 'party' in file && file.plan.rows.some(({ phoneHolderId }) => phoneHolderId !== undefined)
}

/** Whether somebody's name is known with another phone, which the user is asked about. */
export function sharesNames(file: PlannedFile): boolean {
  return 'party' in file && file.plan.rows.some(({ namesakeId }) => namesakeId !== undefined)
}

/** What the plan takes them for, unless it is not the same for all. */
export function sameNamesAre(file: PlannedFile): PlanChoices['onSameName'] {
  if (!('party' in file)) return undefined
  const asked = file.plan.rows.filter(({ namesakeId }) => namesakeId !== undefined)
  const known = asked.filter(({ existingId, namesakeId }) => existingId === namesakeId)
  if (known.length === 0) return 'add'
  return known.length === asked.length ? 'renumber' : undefined
}

/** Whether the balance of somebody who has bought or paid since is another in the books, which the user is asked about. */
export function disputesBalances(file: PlannedFile): boolean {
  return 'party' in file && file.plan.rows.some(({ isDisputed }) => isDisputed)
}

/** How many of its lines will be written. */
export function sizeOf(file: PlannedFile): number {
  return linesOf(file).length - file.plan.skipped
}
