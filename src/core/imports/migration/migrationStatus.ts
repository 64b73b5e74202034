/** How far a move from an older system has come, read from the books themselves. */

import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import type { WrittenOpening } from '@/core/money/openingBalances'
import type { PartyKind } from '@/core/parties/partyEntry'
import { groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { isOfImport, withoutAbsent } from '@/core/records/record'
import { flatReason } from '@/core/reports/costCoverage'
import { stockValue } from '@/core/reports/stockFigures'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { priorRange } from '@/core/sales/priorSale'
import type { MigrationStep } from '@/core/settings/areaSettings'
import type { BusinessSettings } from '@/core/settings/settings'
import { counted, NOUNS } from '@/core/values/counted'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

// biome-ignore format: one step to a row
export const MIGRATION_STEPS = [
  { step: 'start', title: 'يوم البداية', hint: 'اليوم الذي تبدأ فيه دفاترك هنا' },
  { step: 'products', title: 'الأصناف والمخزون', hint: 'الأصناف وأسعارها وكمياتها، وقيمة البضاعة' },
  { step: 'customers', title: 'أرصدة الزبائن', hint: 'ما على كل زبون يوم البداية' },
  { step: 'suppliers', title: 'أرصدة الموردين', hint: 'ما لكل مورّد يوم البداية' },
  { step: 'money', title: 'النقدية والمصارف', hint: 'ما في الخزينة والمصارف والمحافظ' },
  { step: 'priorSales', title: 'المبيعات السابقة', hint: 'إجماليات للمقارنة فقط، اختيارية' },
] as const satisfies readonly { step: MigrationStep; title: string; hint: string }[]

/**
 * The Arabic forms for one, two, a few and many periods, in the order in which counted takes them;
 * 3 gives the third form.
 */
const PERIOD = ['فترة واحدة', 'فترتين', 'فترات', 'فترة'] as const

/**
 * All parts are optional, so books in which nothing has been set up can be asked about as well.
 */
export type MoveSettings = Partial<Pick<BusinessSettings, 'opening' | 'migration' | 'booksClosedThrough'>>

export type MigrationBooks = Pick<
  Books,
  'catalog' | 'customers' | 'suppliers' | 'entries' | 'invoices' | 'priorSales'
> & { readonly settings?: MoveSettings }

/**
 * The two answers may differ: done follows marks and imported records, while detail describes what
 * the books hold now.
 */
export type StepStatus = {
  readonly step: MigrationStep
  readonly title: string
  readonly done: boolean
  readonly detail: string
}

export type MigrationStatus = {
  readonly startDate?: IsoDay
  readonly steps: readonly StepStatus[]
  /** The first that is not done. */
  readonly next?: MigrationStep
  /** How many invoices look like old sales that were typed in without goods or cost. */
  readonly flat: number
  /**
   * Without prior sales the count is 0 and both days are missing.
   */
  readonly priorSales: { readonly count: number; readonly from?: IsoDay; readonly to?: IsoDay }
}

/** A change in the book searches no other sale. */
const byFlatness = groupedBy((invoice: InvoiceRecord) => (flatReason(invoice) ? 'flat' : undefined))

/**
 * The group is missing when no invoice is flat, and the shared empty list then takes its place, so
 * callers get a list either way.
 */
export function flatInvoices({ invoices }: Pick<Books, 'invoices'>): readonly InvoiceRecord[] {
  return byFlatness(invoices).get('flat') ?? NO_ROWS
}

export function hasMigration({ migration }: MoveSettings): boolean {
  return Boolean(migration?.batch)
}

/** At cost. What was sold beyond the stock is no goods. */
export function openingStockFromProducts(catalog: Rows<Product>): MoneyAmount {
  // Both conditions matter: a stock of -5 would otherwise take its cost off the value of the goods
  // that are there.
  return stockValue(catalog?.filter(({ stock, costPrice }) => stock > 0 && costPrice > 0))
}

/**
 * Derives everything from the books passed in and changes nothing. A step counts as done if the
 * migration marks it so, or if the books show it: records of the move's batch for products and
 * parties, amounts for money, any row for prior sales. The start has no such mark and needs both a
 * date and a migration.
 */
export function migrationStatus(books: MigrationBooks): MigrationStatus {
  const { settings = {}, priorSales = NO_ROWS, catalog = NO_ROWS } = books
  const { opening, migration } = settings
  const startDate = opening?.date || undefined
  // One test for the batch of this move, used on products, customers and suppliers alike. Records
  // that were entered by hand don't complete a step.
  const isOfMove = isOfImport(migration?.batch)
  const isMarked = (step: MigrationStep) => Boolean(migration?.done?.[step])
  const range = priorRange(priorSales)
  // Decides both whether the money step is done and what its detail says. A step marked as done
  // can therefore still say that no money was recorded.
  const hasMoney = hasOpeningMoney(opening)

  // biome-ignore format: one step to a row
  const found: Readonly<Record<MigrationStep, readonly [done: boolean, detail: string]>> = {
    start: [Boolean(startDate && migration), startDate ? `تبدأ الدفاتر يوم ${startDate}` : 'لم يُحدَّد يوم بداية الدفاتر'],
    products: [isMarked('products') || catalog.some(isOfMove), productsDetail(catalog.length, Boolean(opening?.stock ?? openingStockFromProducts(catalog)))],
    customers: [isMarked('customers') || (books.customers ?? NO_ROWS).some(isOfMove), openingsDetail(books, 'customer')],
    suppliers: [isMarked('suppliers') || (books.suppliers ?? NO_ROWS).some(isOfMove), openingsDetail(books, 'supplier')],
    money: [isMarked('money') || hasMoney, hasMoney ? 'النقدية والمصارف مسجّلة يوم البداية' : 'لم تُسجَّل النقدية ولا المصارف'],
    priorSales: [
      isMarked('priorSales') || priorSales.length > 0,
      range ? `${counted(priorSales.length, PERIOD)} من ${range.from} إلى ${range.to}` : 'لا مبيعات مرحّلة (اختيارية)',
    ],
  }
  // The order of MIGRATION_STEPS is kept, and next below depends on it: moving a step there
  // changes which one the user is sent to first. Prior sales stand last, so they are named as next
  // when the other five are done.
  const steps = MIGRATION_STEPS.map(({ step, title }) => {
    const [done, detail] = found[step]
    return { step, title, done, detail }
  })
  return withoutAbsent({
    startDate,
    steps,
    next: steps.find(({ done }) => !done)?.step,
    flat: flatInvoices(books).length,
    priorSales: { count: priorSales.length, ...range },
  })
}

/** Cash, banks and wallets. The goods are a step of their own. */
function hasOpeningMoney(opening: WrittenOpening | undefined): boolean {
  // Zero counts as not recorded. Opening figures of cash 0 and bank 0 give false, and a single
  // wallet with 5 makes it true. Wallets and banks may be missing and then add no amounts.
  if (!opening) return false
  const { cash, bank, wallets = {}, banks = {} } = opening
  return [cash, bank, ...Object.values(wallets), ...Object.values(banks)].some((amount) => Boolean(amount))
}

/**
 * An empty catalogue is reported as such, without a word on the value of the goods even if one is
 * recorded. The caller decides hasStock: the recorded figure goes first, even when it is 0, and
 * the catalogue at cost is used when there is none.
 */
function productsDetail(count: number, hasStock: boolean): string {
  if (count === 0) return 'لا أصناف بعد'
  return `${counted(count, NOUNS.product)}، وقيمة البضاعة يوم البداية ${hasStock ? 'مسجّلة' : 'غير مسجّلة'}`
}

function openingsDetail({ entries = NO_ROWS }: MigrationBooks, asked: PartyKind): string {
  // An opening entry of 0 says nothing about an account and is left out. Amounts of either sign
  // count, and the party is checked because customers and suppliers share one list of entries.
  const openings = entries.filter(
    ({ party, kind, amount }) => party === asked && kind === 'opening' && amount,
  )
  const isCustomer = asked === 'customer'
  if (openings.length === 0) return `لا أرصدة افتتاحية ${isCustomer ? 'للزبائن' : 'للموردين'}`
  return `رصيد افتتاحي لـ ${counted(openings.length, isCustomer ? NOUNS.customer : NOUNS.supplier)}`
}
