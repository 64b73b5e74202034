/** What the shop of the base ledger spends: expenses, wages, its schedules, and what it still has to pay. */
import type { ManualEntry } from '@/core/accounting/manualEntry'
import type { Expense } from '@/core/expenses/expense'
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import { occurrenceExpense } from '@/core/expenses/recordedRuns'
import { ACCOUNT } from '@/core/money/chart'
import type { Cheque } from '@/core/money/cheques'
import type { Project } from '@/core/projects/project'
import type { TrailEntry } from '@/core/records/trail'
import { runDays } from '@/core/sales/runDays'
import type { Employee } from '@/core/staff/employee'
import type { PayrollEntry } from '@/core/staff/payroll'
import { addDays, addMonths, type IsoDay } from '@/core/values/days'
import { d, monthEnd } from '@/features/demo/toolbox/amounts'
import { staffPay } from '@/features/demo/toolbox/staffPay'
import { ACCOUNTS, at, OFFICE } from '@/features/demo/toolbox/stamps'
import { ago, inFirstMonth } from './calendar'

/**
 * A row as it is typed below, without its two stamps. The functions that return the rows add them
 * at the end, so no row can carry a time that disagrees with its own date.
 */
type Spent = Omit<Expense, 'createdAt' | 'createdBy'>

/** "x-1" and "x-4" belong to furniture: the kits of other shops leave them out. */
export function ownExpenses(): Expense[] {
  // Rows x-… carry a category, while rows xp-… carry a supplier and a payout number instead. The
  // payout numbers rise with the date, from 1 at 42 days ago to 4 at 6 days ago, so a payout put
  // in between needs the later ones renumbered.
  const rows: Spent[] = [
    {
      id: 'x-1',
      date: ago(52),
      amount: d(650),
      categoryId: 'x-move',
      method: 'cash',
      note: 'نقل الأثاث من المصنع',
    },
    {
      id: 'x-2',
      date: ago(47),
      amount: d(85),
      categoryId: 'x-host',
      method: 'cash',
      note: 'قهوة وشاي للمحل',
    },
    {
      id: 'x-3',
      date: ago(40),
      amount: d(140),
      categoryId: 'x-supl',
      method: 'cash',
      note: 'ورق طباعة وأكياس',
    },
    {
      id: 'x-4',
      date: ago(35),
      amount: d(300),
      categoryId: 'x-move',
      method: 'cash',
      note: 'تركيب غرف الفندق',
    },
    { id: 'x-5', date: ago(28), amount: d(220), categoryId: 'x-fixs', method: 'cash', note: 'صيانة المكيف' },
    {
      id: 'x-6',
      date: ago(23),
      amount: d(400),
      categoryId: 'x-adsv',
      method: 'bank',
      note: 'إعلان على صفحات المدينة',
    },
    {
      id: 'x-7',
      date: ago(16),
      amount: d(90),
      categoryId: 'x-move',
      method: 'cash',
      note: 'وقود سيارة التوصيل',
    },
    { id: 'x-8', date: ago(9), amount: d(60), categoryId: 'x-host', method: 'cash', note: 'مواد تنظيف' },
    {
      id: 'x-9',
      date: ago(2),
      amount: d(75),
      categoryId: 'x-move',
      method: 'cash',
      note: 'وقود سيارة التوصيل',
    },
    {
      id: 'xp-1',
      date: ago(42),
      amount: d(12_000),
      supplierId: 's-1',
      method: 'bank',
      note: 'دفعة على الحساب',
      payoutNumber: 1,
    },
    {
      id: 'xp-2',
      date: ago(32),
      amount: d(9000),
      supplierId: 's-2',
      method: 'cash',
      note: 'دفعة على الحساب',
      payoutNumber: 2,
    },
    {
      id: 'xp-3',
      date: ago(18),
      amount: d(14_000),
      supplierId: 's-1',
      method: 'bank',
      note: 'دفعة على الحساب',
      payoutNumber: 3,
    },
    {
      id: 'xp-4',
      date: ago(6),
      amount: d(5000),
      supplierId: 's-2',
      method: 'cash',
      note: 'دفعة على الحساب',
      payoutNumber: 4,
    },
  ]
  // The time is derived from the day of the row itself, at hour 15, so the order of writing
  // follows the order of the dates.
  return rows.map((row) => ({ ...row, createdAt: at(row.date, 15), ...ACCOUNTS }))
}

/** On whichever day a demo is opened, the rent has only just fallen due, and no other bill is late. */
export function expenseSchedules(): ExpenseSchedule[] {
  // The order of the rows matters: scheduledExpenses takes the first three by position. Opened on
  // 15 March, the rent starts on 15 January and so falls due on 15 January, 15 February and 15
  // March. The power bill last fell five days ago and once a month before that. The licence starts
  // nine days ahead, so it has no run yet.
  const rows: ExpenseSchedule[] = [
    {
      id: 'es-rent',
      name: 'إيجار المحل',
      every: 'month',
      startsOn: addMonths(ago(0), -2),
      amount: d(2500),
      categoryId: 'x-rent',
      method: 'bank',
    },
    {
      id: 'es-power',
      name: 'فاتورة الكهرباء',
      every: 'month',
      startsOn: addMonths(ago(5), -1),
      amount: d(220),
      varies: true,
      categoryId: 'x-powr',
      method: 'cash',
    },
    {
      id: 'es-net',
      name: 'اشتراك الإنترنت',
      every: 'month',
      startsOn: inFirstMonth(10),
      amount: d(95),
      categoryId: 'x-comm',
      method: 'bank',
      auto: true,
      autoSince: inFirstMonth(10),
    },
    {
      id: 'es-licence',
      name: 'تجديد الرخصة',
      every: 'year',
      startsOn: addDays(ago(0), 9),
      amount: d(600),
      categoryId: 'x-fees',
      method: 'bank',
    },
  ]
  // All four share one stamp, 58 days back. A stamp taken from startsOn would put the licence's
  // record in the future.
  return rows.map((row) => ({ ...row, createdAt: at(ago(58), 9), ...ACCOUNTS }))
}

/** What three of the schedules have cost so far. The last rent is still due. */
export function scheduledExpenses([rent, power, internet]: readonly ExpenseSchedule[]): Expense[] {
  // The schedules are known by their place, not by their id, so the caller must pass them in the
  // order of expenseSchedules. With fewer than three there are no expenses at all.
  if (!rent || !power || !internet) return []
  const today = ago(0)
  // Runs are counted from the schedule's own start up to the given day, which is today unless the
  // caller says otherwise.
  const runsOf = (schedule: ExpenseSchedule, to: IsoDay = today) => runDays(schedule, schedule.startsOn, to)
  // The power schedule varies, so its 220 is not what was paid: each run takes its own amount from
  // here, the oldest first.
  const powerBills = [d(210), d(230)]
  // Dropping the last run of the rent leaves the one of today unpaid, so of three runs two become
  // expenses. The power runs stop at yesterday and are cut to the number of bills, since a further
  // run would find no amount in the list. The internet posts itself, so its runs are all taken and
  // marked as such.
  const spent = [
    ...runsOf(rent)
      .slice(0, -1)
      .map((run) => occurrenceExpense(rent, run, { date: run.runOn })),
    ...runsOf(power, ago(1))
      .slice(0, powerBills.length)
      .map((run, place) => occurrenceExpense(power, run, { date: run.runOn, amount: powerBills[place] })),
    ...runsOf(internet).map((run) => occurrenceExpense(internet, run, { date: run.runOn, autoPosted: true })),
  ]
  // Each expense is stamped on the day of its run. The spread comes first, so these stamps win
  // over any that the expense already has.
  return spent.map((expense) => ({ ...expense, createdAt: at(expense.date, 9), ...ACCOUNTS }))
}

/**
 * Staff are taken by position, as the schedules are: the first two get plain salaries, and the
 * third also has the advance and the deductions. Fewer than three give no payroll.
 */
export function payroll([seller, saleswoman, storeman]: readonly Employee[]): PayrollEntry[] {
  if (!seller || !saleswoman || !storeman) return []
  const [first, second] = [monthEnd(-2), monthEnd(-1)]
  // Shared by all the payments, since salary below is built on it. Amounts are handed to staffPay
  // as plain numbers, not passed through d first as in the other rows here.
  const inCash = { methodId: 'cash', hour: 16 } as const
  const salary = { ...inCash, kind: 'salary' } as const
  // The storeman is advanced 400, and his two salaries have 200 and then 100 deducted. That makes
  // 300, which is 100 less than the advance, so changing one of these figures changes what is left
  // between them.
  return [
    staffPay(storeman, { id: 'pr-1', kind: 'advance', date: inFirstMonth(15), amount: 400, ...inCash }),
    staffPay(seller, { id: 'pr-2', date: first, amount: 1500, ...salary }),
    staffPay(saleswoman, { id: 'pr-3', date: first, amount: 1400, ...salary }),
    staffPay(storeman, { id: 'pr-4', date: first, amount: 1200, deducted: 200, ...salary }),
    staffPay(seller, { id: 'pr-5', date: second, amount: 1500, ...salary }),
    staffPay(saleswoman, { id: 'pr-6', date: second, amount: 1400, ...salary }),
    staffPay(storeman, { id: 'pr-7', date: second, amount: 1200, deducted: 100, ...salary }),
  ]
}

export function cheques(): Cheque[] {
  const today = ago(0)
  // Both pending cheques fall due after today, by 5 and 20 days, while the bounced one fell due
  // six days ago. The dates move with the day of opening, so the statuses keep matching them.
  const rows: Cheque[] = [
    {
      id: 'ch-1',
      kind: 'received',
      number: '004417',
      bank: 'مصرف الواحة',
      amount: d(6000),
      date: ago(12),
      dueDate: addDays(today, 5),
      partyType: 'customer',
      partyId: 'c-3',
      partyName: 'فندق الواحة',
      status: 'pending',
    },
    {
      id: 'ch-2',
      kind: 'issued',
      number: '000218',
      bank: 'مصرف المدينة',
      amount: d(8000),
      date: ago(10),
      dueDate: addDays(today, 20),
      partyType: 'supplier',
      partyId: 's-1',
      partyName: 'مصنع النخيل للأثاث',
      status: 'pending',
    },
    {
      id: 'ch-3',
      kind: 'received',
      number: '001903',
      bank: 'مصرف المدينة',
      amount: d(1500),
      date: ago(34),
      dueDate: ago(6),
      partyType: 'customer',
      partyId: 'c-8',
      partyName: 'مؤسسة البناء الحديث',
      status: 'bounced',
      memo: 'رجع لعدم كفاية الرصيد',
    },
  ]
  // The stamp follows the day the cheque was written, not its due date, which for the pending ones
  // still lies ahead.
  return rows.map((row) => ({ ...row, createdAt: at(row.date, 11), ...OFFICE }))
}

/** The first brings in the money that the shop began with. */
export function manualEntries(): ManualEntry[] {
  // One side of an entry. A debit line leaves the credit out, and a credit line passes 0 as its
  // debit, so no line fills both.
  const line = (accountId: string, accountName: string, debit: number, credit = 0) => ({
    accountId,
    accountName,
    debit: d(debit),
    credit: d(credit),
  })
  const opened = inFirstMonth(1)
  const corrected = ago(15)
  // The lines of an entry must balance. The first has 8000 + 20,000 in debit against 28,000 in
  // credit; the second moves 2000 from cash to the bank and leaves the total as it was.
  return [
    {
      id: 'me-1',
      number: 'ق-1',
      date: opened,
      memo: 'رأس المال عند بداية الدفتر',
      lines: [
        line(ACCOUNT.cash, 'الخزينة', 8000),
        line(ACCOUNT.bank, 'المصرف والبطاقات', 20_000),
        line(ACCOUNT.openingEquity, 'الأرصدة الافتتاحية', 0, 28_000),
      ],
      createdAt: at(opened, 8),
      ...ACCOUNTS,
    },
    {
      id: 'me-2',
      number: 'ق-2',
      date: corrected,
      memo: 'إيداع نقدي في المصرف',
      lines: [line(ACCOUNT.bank, 'المصرف والبطاقات', 2000), line(ACCOUNT.cash, 'الخزينة', 0, 2000)],
      createdAt: at(corrected, 16),
      ...ACCOUNTS,
    },
  ]
}

/**
 * The customer is the one of the received cheque ch-1, with id and name repeated here, so both
 * places must change together. The end is a month from today, which keeps an active project from
 * being past its end.
 */
export function projects(): Project[] {
  return [
    {
      id: 'pj-hotel',
      customerId: 'c-3',
      customerName: 'فندق الواحة',
      name: 'تجهيز الطابق الثاني',
      site: 'مصراتة',
      contractValue: d(42_000),
      startOn: ago(46),
      endOn: addMonths(ago(0), 1),
      status: 'active',
      openedAt: ago(46),
      createdAt: at(ago(46), 9),
      ...OFFICE,
    },
  ]
}

/**
 * The deleted expense x-double is found in this entry alone: ownExpenses has no such row. Its
 * label repeats the note of x-7, dated three days before the deletion, so it reads as a second
 * entry of the same fuel.
 */
export function trail(): TrailEntry[] {
  const deletedAt = at(ago(13), 17)
  return [
    {
      id: 'tr-1',
      action: 'delete',
      at: deletedAt,
      by: ACCOUNTS.createdBy,
      byName: ACCOUNTS.createdByName,
      coll: 'expenses',
      docId: 'x-double',
      label: 'مصروف: وقود سيارة التوصيل',
      createdAt: deletedAt,
    },
  ]
}
