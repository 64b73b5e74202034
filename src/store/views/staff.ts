/** Employees and their pay, and the shifts and the drawer of whoever is acting. */

import { cashMoved } from '@/core/accounting/journal/cashMoved'
import { foundInTurn } from '@/core/accounting/journal/drawerCounts'
import type { Journal, JournalEntry } from '@/core/accounting/journal/journalEntry'
import { withLateCash } from '@/core/accounting/journal/lateCash'
import type { Shift } from '@/core/money/shift'
import { byId, NO_ROWS, perList, type Rows, summedBy } from '@/core/records/lists'
import { byName } from '@/core/records/names'
import { type Attribution, newestFirst, type RecordId } from '@/core/records/record'
import type { Employee } from '@/core/staff/employee'
import { type HrFile, withHrFile } from '@/core/staff/hrFile'
import { type DrawerFigures, shiftCount } from '@/core/till/drawer'
import { drawersOffered, othersDrawers } from '@/core/till/othersDrawers'
import { countedTwice, standInsOf } from '@/core/till/standIns'
import { compareNames, compareText } from '@/core/values/arabicText'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isRep } from '@/core/wholesale/repCash'
import { WITHHELD_ROWS } from '@/store/state/snapshot'
import { useActingUid } from '@/store/team/capabilities'
import { keptDrawerCounts } from './kept/journal'
import { journalFor } from './statements'
import { sharedView, type ViewBooks, viewHook } from './view'

export type OwnShifts = { readonly open?: Shift; readonly recent: readonly Shift[] }

const RECENT_SHIFTS = 20

const fileByEmployee = perList(
  (files: readonly HrFile[]) => new Map(files.map((file) => [file.employeeId, file])),
)

const withFile = (employee: Employee, files: Rows<HrFile>) =>
  withHrFile(employee, fileByEmployee(files).get(employee.id))

/** Those at work first, then by name. */
export const useEmployees = viewHook(({ employees, hrFiles }) =>
  employees
    ?.map((employee) => withFile(employee, hrFiles))
    .sort((a, b) => Number(!a.active) - Number(!b.active) || compareNames(a.name, b.name)),
)

export const useEmployee = viewHook(({ employees, hrFiles }, id: RecordId | undefined) => {
  if (!id) return null
  if (!employees) return undefined
  const employee = byId(employees).get(id)
  return employee ? withFile(employee, hrFiles) : null
})

/** Absent also while the files are withheld from this member: nothing is then known of any. */
export const useHrFile = viewHook(({ hrFiles }, employeeId: RecordId) =>
  hrFiles && hrFiles !== WITHHELD_ROWS ? (fileByEmployee(hrFiles).get(employeeId) ?? null) : undefined,
)

/** By name. */
export const useSchedules = viewHook(({ schedules }) => schedules && byName(schedules))

/** The newest first. */
export const usePayroll = viewHook(({ payroll }, employeeId?: RecordId) =>
  payroll?.filter((entry) => !employeeId || entry.employeeId === employeeId).sort(newestFirst),
)

const shiftsOf = sharedView(({ shifts }, uid: string | undefined): OwnShifts | undefined => {
  const his = shifts
    ?.filter(({ openedBy, repCash }) => !repCash && (!uid || openedBy === uid))
    .sort((a, b) => compareText(b.openedAt, a.openedAt))
  return his && { open: his.find(({ closedAt }) => !closedAt), recent: his.slice(0, RECENT_SHIFTS) }
})

const cashFoundByShift = summedBy(
  ({ source, sourceId }: JournalEntry) => (source === 'shift' ? sourceId : undefined),
  (entry) => {
    const { takings, paidOut } = cashMoved([entry])
    return takings - paidOut
  },
)

/** With what is over or short by the books of today: a correction may have explained it since the close. */
function withTodaysVariance(shifts: readonly Shift[], journal: Journal | undefined): readonly Shift[] {
  if (!journal) return shifts
  const found = cashFoundByShift(journal)
  return shifts.map((shift) =>
    shift.followsBooks && shift.closedAt ? { ...shift, variance: found.get(shift.id) ?? 0 } : shift,
  )
}

const useShiftsOf = viewHook((books, uid: string | undefined) => {
  const shifts = shiftsOf(books, uid)
  return shifts && { ...shifts, recent: withTodaysVariance(shifts.recent, journalFor(books)) }
})

export function useShifts(): OwnShifts | undefined {
  return useShiftsOf(useActingUid())
}

const useOthersOf = viewHook(({ shifts }, uid: string | undefined) =>
  shifts?.filter(({ openedBy, closedAt }) => !closedAt && openedBy !== uid),
)

/** The open shifts of everybody else. What is sold there without a line is not in these books yet. */
export function useOthersShifts(): Rows<Shift> {
  return useOthersOf(useActingUid())
}

/** Besides that of `uid`: the drawers from which cash may come now, or may have come at an earlier time. */
export const useOthersDrawers = viewHook(({ shifts }, uid: string | undefined, at?: IsoTime) =>
  othersDrawers(shifts ?? NO_ROWS, uid, at),
)

/** Besides that of `uid`: the drawers in which cash may count that is written now, or was at an earlier time. */
export const useDrawersOffered = viewHook((books, uid: string | undefined, at?: IsoTime) => {
  const { shifts = NO_ROWS } = books
  const offered = drawersOffered(shifts, uid, at)
  // What was chosen for a saved record may have explained the difference since. And few drawers differ: every form would wait for the
  // journal.
  if (at || offered.every(({ difference }) => difference === undefined)) return offered
  return drawersOffered(withTodaysVariance(shifts, journalFor(books)), uid)
})

/** The newest first. */
function lastClosed(books: ViewBooks, isWanted: (shift: Shift) => boolean): Rows<Shift> {
  const closed = books.shifts
    ?.filter((shift) => shift.closedAt && isWanted(shift))
    .sort((a, b) => compareText(b.closedAt, a.closedAt))
    .slice(0, RECENT_SHIFTS)
  return closed && withTodaysVariance(closed, journalFor(books))
}

const useOthersClosedOf = viewHook((books, uid: string | undefined) =>
  lastClosed(books, ({ openedBy, repCash }) => !repCash && openedBy !== uid),
)

/** The last closed shifts of everybody else. */
export function useOthersClosedShifts(): Rows<Shift> {
  return useOthersClosedOf(useActingUid())
}

/** The last times that cash was taken from reps, or from one of them. */
export const useHandovers = viewHook((books, repUid?: string) =>
  lastClosed(books, ({ openedBy, repCash }) => repCash === true && (!repUid || openedBy === repUid)),
)

/** What the drawer of an open shift should hold. */
export const useDrawer = viewHook((books, shift: Shift): DrawerFigures | undefined => {
  const journal = journalFor(books)
  return journal && shiftCount(journal, books.shifts ?? NO_ROWS, shift)
})

const nameOf = (
  uid: string,
  { payments, expenses, entries, purchases, invoices, payroll, transfers, shifts }: ViewBooks,
) =>
  [payments, expenses, entries, purchases, invoices, payroll, transfers].flatMap(
    (rows: Rows<Attribution> = NO_ROWS) =>
      rows.findLast(({ createdBy }) => createdBy === uid)?.createdByName ?? NO_ROWS,
  )[0] ??
  shifts?.findLast(({ openedBy }) => openedBy === uid)?.openedByName ??
  'بائع آخر'

/** Who else may have moved cash through a drawer. A rep takes his along. */
export const useStandIns = viewHook((books, shift: Shift) =>
  standInsOf(shift, journalFor(books) ?? NO_ROWS, books.shifts ?? NO_ROWS)
    .filter(({ uid }) => !isRep(uid, books))
    .map((standIn) => ({ ...standIn, name: nameOf(standIn.uid, books) })),
)

/** Who has counted the same cash in a drawer of his own. */
export const useCountedTwice = viewHook((books, shift: Shift, found: MoneyAmount) =>
  countedTwice(shift, found, journalFor(books) ?? NO_ROWS, books.shifts ?? NO_ROWS),
)

/**
 * What `uid` would find missing or over in an open drawer that differs so much from the books. Corrections in earlier
 * drawers may explain it.
 */
export const useFoundInDrawer = viewHook(
  (books, shift: Shift, difference: MoneyAmount, uid: string | undefined) => {
    // Of a rep's drawer that somebody else counts, he may have the rest with him.
    const isLeftByRep = shift.openedBy !== uid && isRep(shift.openedBy, books)
    if (difference === 0 || isLeftByRep || !journalFor(books)) return difference
    const counts = [...keptDrawerCounts(books), { shift, difference, found: difference, late: NO_ROWS }]
    return foundInTurn(withLateCash(counts, books.shifts)).at(-1)?.found ?? difference
  },
)
