/** Site engineers: which projects each works on, and what he has written and spent. */
import type { Books } from '@/core/books'
import { groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { ShopMembership } from '@/core/team/membership'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { DayWindow } from '@/core/values/periods'
import { type CustodyTotals, custodyFigures, custodyTotals, type StaffCustody } from './custody'
import { type SiteDiaryEntry, siteDiaryId } from './siteDiary'
import { daysWithin } from './workDays'

type Engineer = Pick<ShopMembership, 'uid' | 'name' | 'projects'>

/** Within the window, except for `lastDiaryOn` and `balance`, which are as they stand. */
export type EngineerPerformance = CustodyTotals & {
  readonly uid: string
  readonly name?: string
  readonly projects: number
  /** Two projects on one day are two. */
  readonly diaryDays: number
  readonly lastDiaryOn?: IsoDay
  readonly expenses: number
  readonly expensesTotal: MoneyAmount
  readonly balance: MoneyAmount
}

type EngineerLists = Pick<Books, 'expenses' | 'transfers'> & {
  readonly diary?: Rows<SiteDiaryEntry>
  readonly custodies?: Rows<StaffCustody>
}

/**
 * A member without a list of projects is on no team.
 */
export function projectTeam<Member extends Engineer>(members: Rows<Member>, projectId: RecordId): Member[] {
  return (members ?? NO_ROWS).filter(({ projects }) => projects?.includes(projectId))
}

export function myProjects<Row extends { readonly id: RecordId }>(
  projects: Rows<Row>,
  projectIds: Rows<RecordId>,
): Row[] {
  // An absent list makes an empty set, so someone with no projects assigned sees none rather than
  // all.
  const mine = new Set(projectIds)
  return (projects ?? NO_ROWS).filter(({ id }) => mine.has(id))
}

/**
 * Callers may pass the same entry twice, as one he wrote and one he edited. The ids of day and
 * project go into a set, so it still counts once.
 */
function diaryWork(entries: readonly SiteDiaryEntry[], window: DayWindow) {
  const days = daysWithin(entries, window).map(({ date, projectId }) => siteDiaryId(date, projectId))
  // Taken from the entries before the window is applied, so the last day may lie outside it. With
  // no entries it is undefined.
  const dates = entries.map(({ date }) => date).sort(compareText)
  return { diaryDays: new Set(days).size, lastDiaryOn: dates.at(-1) }
}

function custodyWork(custodies: Rows<StaffCustody>, lists: EngineerLists, window: DayWindow) {
  // The figures are worked out over all time and the window is applied to their lines afterwards.
  // Cutting the moves first would lose earlier feeds from the balance: 1,000 fed in April and 300
  // spent in May would leave -300 instead of 700.
  const statements = (custodies ?? NO_ROWS).map((custody) => custodyFigures(custody, lists))
  const lines = statements.flatMap((statement) => daysWithin(statement.lines, window))
  // The balances of several custodies are added up, so one that is overdrawn lowers the sum.
  return { ...custodyTotals(lines), balance: sumOf(statements, ({ balance }) => balance) }
}

export function engineerPerformance(
  members: Rows<Engineer>,
  lists: EngineerLists,
  window: DayWindow,
): EngineerPerformance[] {
  // Grouping once up front spares a pass over the whole diary for each member.
  const written = groupBy(lists.diary, ({ createdBy }) => createdBy)
  const edited = groupBy(lists.diary, ({ updatedBy }) => updatedBy)
  // Expenses go to whoever entered them, however they were paid, while custody figures go to the
  // holder. `expensesTotal` and `spent` therefore overlap and must not be added together.
  const expenses = groupBy(daysWithin(lists.expenses, window), ({ createdBy }) => createdBy)
  const custodies = groupBy(lists.custodies, ({ holderUid }) => holderUid)

  return (members ?? NO_ROWS).map(({ uid, name, projects }) =>
    withoutAbsent({
      uid,
      name,
      projects: projects?.length ?? 0,
      ...diaryWork([...(written.get(uid) ?? NO_ROWS), ...(edited.get(uid) ?? NO_ROWS)], window),
      expenses: expenses.get(uid)?.length ?? 0,
      expensesTotal: sumOf(expenses.get(uid), ({ amount }) => amount),
      ...custodyWork(custodies.get(uid), lists, window),
    }),
  )
}
