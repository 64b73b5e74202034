/** The finished books of a food business: what its kit wrote, laid over the base ledger. */
import type { Books } from '@/core/books'
import type { MenuEntry, ModifierGroup } from '@/core/catalogue/menu'
import { roundStock } from '@/core/catalogue/product'
import type { Category } from '@/core/expenses/category'
import { addTo, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { BusinessSettings } from '@/core/settings/settings'
import type { Employee } from '@/core/staff/employee'
import type { PayrollEntry } from '@/core/staff/payroll'
import { compareText } from '@/core/values/arabicText'
import { isoTime } from '@/core/values/days'
import type { DemoSeed } from '@/features/demo/demoSeed'
import { ACCOUNTS } from '@/features/demo/toolbox/stamps'
import { tillShifts } from '@/features/demo/toolbox/tillShifts'
import type { FoodDays } from './foodDays'

/**
 * Lays what a kit recorded over a base ledger and derives what depends on the whole. Stock is
 * summed from the moves, purchases get serials by date, and payroll takes its names from the
 * merged staff. Till shifts come last, because they are worked out from the ledger that the
 * earlier steps completed. Lists that a food business does not fill are emptied, so nothing of the
 * base shop shows through.
 */
export type PayrollSpec = Omit<PayrollEntry, 'date' | 'employeeName' | 'createdAt'> & { readonly n: number }

export type FinishSpec = {
  /** The first two are laid over those of the base ledger. */
  readonly employees: readonly Employee[]
  readonly payroll: readonly PayrollSpec[]
  /** What the business calls its place, as "المطعم". */
  readonly place: string
  /** Shifts of the till, each with what its count found beyond what the drawer should hold, in dinars. */
  readonly closed: readonly (readonly [n: number, off: number])[]
  /**
   * Type and name are required, as the base ledger's would describe another business. A setting
   * left out falls back to the base.
   */
  readonly settings: Partial<BusinessSettings> & Pick<BusinessSettings, 'businessType' | 'merchantName'>
  readonly categories: readonly Category[]
  /**
   * Left out, this and the modifier groups become empty lists; the base ledger's are not kept.
   */
  readonly menu?: readonly MenuEntry[]
  readonly modifierGroups?: readonly ModifierGroup[]
}

/**
 * Required makes the kit hand over each of these lists, even if empty, so that none of the base
 * ledger's can remain in its place.
 */
type Told = Required<
  Pick<
    Books,
    | 'catalog'
    | 'customers'
    | 'suppliers'
    | 'invoices'
    | 'payments'
    | 'stockMoves'
    | 'purchases'
    | 'expenses'
    | 'cheques'
  >
>

/** What the base ledger calls the place. */
const SHOP = 'المحل'

/**
 * The cash that each shift starts with, in dinars.
 */
const FLOAT = 300

const [OPENS, CLOSES, CLOSES_MINUTE] = [7, 23, 30]

export function finishedBooks(
  base: DemoSeed,
  days: FoodDays,
  told: Told,
  nextNumber: number,
  spec: FinishSpec,
): DemoSeed {
  const { place, settings, categories, menu = NO_ROWS, modifierGroups = NO_ROWS } = spec
  const employees = staffOver(base.employees ?? NO_ROWS, spec.employees)
  // Expenses that came from a schedule stay, because the schedules themselves stay. The base's
  // other expenses are dropped.
  const scheduled = base.expenses?.filter(({ scheduleId }) => scheduleId) ?? NO_ROWS
  // Later keys win over earlier ones, so the derived lists must stand below the two spreads.
  // Purchases are copied before sorting, which leaves the kit's list in its order; with 12 of them
  // the serials run from 1 to 12 and the next number is 13.
  const ledger: DemoSeed = {
    ...base,
    ...told,
    settings: {
      ...base.settings,
      ...settings,
      nextNumber,
      nextReceiptNumber: 1,
      nextPayoutNumber: 1,
      nextClosingNumber: 1,
      nextPurchaseNumber: told.purchases.length + 1,
      nextEntryNumber: 1,
    },
    catalog: withStock(told),
    categories: [...(base.categories?.filter(({ kind }) => kind !== 'product') ?? NO_ROWS), ...categories],
    purchases: [...told.purchases]
      .sort((a, b) => compareText(a.date, b.date))
      .map((purchase, at) => ({ ...purchase, serial: at + 1 })),
    expenses: [
      ...scheduled.map(({ note, ...expense }) => ({ ...expense, note: note?.replace(SHOP, place) })),
      ...told.expenses,
    ],
    expenseSchedules: base.expenseSchedules?.map((schedule) => ({
      ...schedule,
      name: schedule.name.replace(SHOP, place),
    })),
    employees,
    payroll: payrollOf(spec.payroll, employees, days),
    menu,
    modifierGroups,
    entries: NO_ROWS,
    closings: NO_ROWS,
    projects: NO_ROWS,
    manualEntries: NO_ROWS,
    settlements: NO_ROWS,
    transfers: NO_ROWS,
    voids: NO_ROWS,
    recurring: NO_ROWS,
    trail: NO_ROWS,
  }
  return { ...ledger, shifts: shiftsOf(ledger, spec.closed, days) }
}

/**
 * Stock is the sum of a product's moves, whatever figure the catalogue carried. A tracked product
 * without moves ends at 0, and an untracked one is left as it is. Rounding is needed because sums
 * of fractions such as 0.009 leave small binary errors.
 */
function withStock({ catalog, stockMoves }: Told): Told['catalog'] {
  const moved = new Map<RecordId, number>()
  for (const { productId, qty } of stockMoves) addTo(moved, productId, qty)
  return catalog.map((product) =>
    product.trackStock ? { ...product, stock: roundStock(moved.get(product.id) ?? 0) } : product,
  )
}

/**
 * Merges the first two by position, with the business's own fields winning over the base's. If one
 * side has no row there, the other is taken whole, and if both lack it nothing is added. From the
 * third on, own rows are appended and base rows are dropped.
 */
function staffOver(known: readonly Employee[], own: readonly Employee[]): Employee[] {
  const merged = [0, 1].flatMap((place) => {
    const [before, row] = [known[place], own[place]]
    return before && row ? { ...before, ...row } : (row ?? before ?? [])
  })
  return [...merged, ...own.slice(2)]
}

/**
 * Turns day numbers into dates and stamps each row at 17:00. Names are looked up in the merged
 * staff, and an id that is not found there gets an empty name.
 */
function payrollOf(
  rows: readonly PayrollSpec[],
  employees: readonly Employee[],
  { day, at }: FoodDays,
): PayrollEntry[] {
  const names = new Map(employees.map(({ id, name }) => [id, name]))
  return rows.map(({ n, ...row }) => ({
    ...row,
    date: day(n),
    employeeName: names.get(row.employeeId) ?? '',
    createdAt: at(n, 17),
    ...ACCOUNTS,
  }))
}

/** The last one is still open. */
function shiftsOf(ledger: DemoSeed, closed: FinishSpec['closed'], { at }: FoodDays) {
  // Whoever looks in before the shop opens finds no shift that begins later.
  const opened = isoTime(Math.min(Date.parse(at(0, OPENS)), Date.now()))
  // Six closed shifts become fs-1 to fs-6 and the open one fs-7, which has no closing time. A note
  // about the shortage is added for a negative difference alone, so a count of -2 gets it and one
  // of 0 or 1 does not.
  return tillShifts(
    ledger,
    [
      ...closed.map(([n, off], place) => ({
        id: `fs-${place + 1}`,
        open: at(n, OPENS),
        close: at(n, CLOSES, CLOSES_MINUTE),
        float: FLOAT,
        off,
        ...(off < 0 && { note: 'نقص في الدرج، أُبلغ المالك' }),
      })),
      {
        id: `fs-${closed.length + 1}`,
        open: opened,
        float: FLOAT,
        drawerOpens: 1,
      },
    ],
    null,
  )
}
