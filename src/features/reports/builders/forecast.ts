/** How the cash will stand, week by week, if everybody pays and is paid on the day. */
import { dueExpenses, upcomingExpenses } from '@/core/expenses/occurrences'
import { isOpenCheque } from '@/core/money/cheques'
import { withCover } from '@/core/parties/covered'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText } from '@/core/records/record'
import { totalPayable } from '@/core/reports/aging'
import { dayLabel, rangeLabel } from '@/core/reports/reportPeriods'
import { lastSalaryDate } from '@/core/staff/payroll'
import { compareText } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import {
  addDays,
  addMonths,
  dayOf,
  dayParts,
  daysBetween,
  daysInMonth,
  type IsoDay,
  isIsoDay,
  startOfMonth,
} from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import type { Report, ReportKit } from '@/features/reports/kit'
import { columnsFor, NOTHING, tableOf } from '@/features/reports/table'
import { moneyBalances } from './cash'

type Direction = 'in' | 'out'

/**
 * One dated movement of money. The amount is positive and the direction says which way it goes.
 * Once buildForecast has built its list, no date is before today or after the last forecast day.
 */
type Expected = {
  readonly date: IsoDay
  readonly label: string
  readonly amount: MoneyAmount
  readonly dir: Direction
}

/**
 * One row of the forecast. Start and end are both inside the week, and the balance carries over
 * from the weeks before it, so a row can't be worked out on its own.
 */
type Week = {
  readonly start: IsoDay
  readonly end: IsoDay
  readonly in: MoneyAmount
  readonly out: MoneyAmount
  /** What is left at its end. */
  readonly balance: MoneyAmount
}

const MOST_DAYS = 180

/** The report looks ahead from today, so its period can only be read from what was asked. */
export function forecastDays({ args: { to, period }, today }: Pick<ReportKit, 'args' | 'today'>): number {
  // Both ends count, hence the + 1: from 20 May to 26 May is 6 days apart but 7 days of forecast.
  // Only this branch is capped, at 180 days. A missing or malformed date, or one not after today,
  // falls through to the period.
  if (isIsoDay(to) && to > today) return Math.min(MOST_DAYS, daysBetween(today, to) + 1)
  switch (period) {
    case 'this_week':
    case 'last_7_days':
      return 7
    case 'this_month':
      // The first of next month is outside the forecast, so the difference already counts today:
      // on 20 May it gives 12 days, the 20th to the 31st.
      return daysBetween(today, addMonths(startOfMonth(today), 1))
    case 'last_90_days':
    case 'this_quarter':
      return 90
    default:
      return 30
  }
}

export function buildForecast(kit: ReportKit): Report {
  const { today, ledger } = kit
  const days = forecastDays(kit)
  // The last day inside the forecast, not the day after it: 7 days from 20 May end on 26 May. The
  // filters below compare with it inclusively.
  const end = addDays(today, days - 1)
  const { total, clearing } = moneyBalances(kit, today)
  // Open cheques join the ledger's entries as credits before cover is worked out, because each
  // cheque is also an expected movement of its own below. Without them an invoice and the cheque
  // given for it would both count as money coming in.
  const entries = [...(ledger.entries ?? NO_ROWS), ...promisedMoney(kit)]
  const owed = withCover(kit.rows(), entries).filter(
    ({ type, uncovered }) => type === 'sale' && uncovered > 0,
  )
  // These debts do enter the forecast, moved to today. The sum is kept apart only for the note and
  // the digest, since such money is the least certain part of the first week.
  const overdue = sumOf(owed, ({ dueDate, uncovered }) => (dueDate && dueDate < today ? uncovered : 0))
  // A debt without a due date has no week to stand in, so it is left out of the expected list and
  // only reported. Supplier dues get the same treatment.
  const undated = sumOf(owed, ({ dueDate, uncovered }) => (dueDate ? 0 : uncovered))
  const supplierDues = totalPayable(entries, ledger.expenses, ledger.purchases)

  // Gathers every movement, then drops those of no amount or after the last day, and only then
  // moves past dates to today. The move matters: the first week starts today, so weeksOf would
  // miss a late debt or cheque. The sort is for the details table, as weeksOf picks by date and
  // needs no order.
  const expected = [
    { date: today, label: 'بطاقات تحت التحصيل', amount: clearing, dir: 'in' as const },
    ...owed.flatMap(({ dueDate, customerName, number, uncovered }) =>
      dueDate
        ? {
            date: dueDate,
            label: `${cleanText(customerName) ?? 'زبون'} #${number}`,
            amount: uncovered,
            dir: 'in' as const,
          }
        : [],
    ),
    ...(ledger.cheques ?? NO_ROWS).filter(isOpenCheque).map(({ dueDate, partyName, amount, kind }) => ({
      date: dueDate,
      label: `صك ${partyName}`,
      amount,
      dir: kind === 'received' ? ('in' as const) : ('out' as const),
    })),
    ...recurringExpenses(kit, days),
    ...salaries(kit, end),
  ]
    .filter(({ amount, date }) => amount > 0 && date <= end)
    .map((event): Expected => (event.date < today ? { ...event, date: today } : event))
    .sort((a, b) => compareText(a.date, b.date))

  // Opens with the cash total alone. Card money still clearing is already an expected movement
  // dated today, so adding it to the opening would count it twice.
  const weeks = weeksOf(expected, total, today, days)
  const flow = (dir: Direction) => sumOf(weeks, (week) => week[dir])
  const closing = weeks.at(-1)?.balance ?? total
  // Stays undefined when cash is already negative, because a separate note covers that case and
  // naming the first week as the turning point would mislead.
  const runsOut = total < 0 ? undefined : weeks.find(({ balance }) => balance < 0)?.start
  const balanceText = (balance: MoneyAmount) =>
    balance < 0 ? `${kit.money(-balance)} عجز` : kit.money(balance)

  const week = columnsFor<Week>(kit)
  const table = tableOf(
    weeks,
    [
      {
        ...week.text('الأسبوع', 'week_start', ({ start }) => start),
        // Comes after the spread so that it replaces the column's own text: the reader sees the
        // range, while the value stays the start day.
        text: ({ start, end: last }) => rangeLabel(start, last),
      },
      week.money('الداخل', 'in', (each) => each.in),
      week.money('الخارج', 'out', ({ out }) => out),
      {
        ...week.money('الرصيد المتوقع', 'balance', ({ balance }) => balance),
        // Replaces the plain money text so that a negative balance reads as a positive figure
        // marked as a deficit, in the same form as the headline.
        text: ({ balance }) => balanceText(balance),
      },
    ],
    ({ balance }) => ({ tone: balance < 0 ? 'debt' : undefined }),
  )
  const event = columnsFor<Expected>(kit)
  // Gives each direction its own column in the details, so a row fills one of the two and shows
  // the placeholder in the other.
  const amountIn = (dir: Direction) => (each: Expected) =>
    each.dir === dir ? kit.money(each.amount) : NOTHING

  return finish(
    kit,
    {
      title: `توقعات السيولة: ${counted(days, NOUNS.day)}`,
      period: rangeLabel(today, end),
      headline: [
        { label: 'النقدية اليوم', value: kit.money(total), tone: total < 0 ? 'debt' : undefined },
        { label: 'الداخل المتوقع', value: kit.money(flow('in')), tone: 'paid' },
        { label: 'الخارج المتوقع', value: kit.money(flow('out')), tone: 'debt' },
        { label: 'الرصيد المتوقع', value: balanceText(closing), tone: closing < 0 ? 'debt' : 'paid' },
      ],
      sections: [
        table.view,
        {
          title: 'التفاصيل',
          ...tableOf(expected, [
            event.day('التاريخ', undefined, ({ date }) => date),
            event.text('البند', undefined, ({ label }) => label),
            { label: 'داخل', kind: 'money', text: amountIn('in') },
            { label: 'خارج', kind: 'money', text: amountIn('out') },
          ]).view,
        },
      ],
      notes: [
        total < 0 && 'النقدية في الدفاتر بالسالب من اليوم، راجع الأرصدة الافتتاحية للخزينة والمصرف.',
        runsOut && `ينزل الرصيد تحت الصفر في الأسبوع الذي يبدأ ${dayLabel(runsOut)}.`,
        overdue !== 0 && `توجد ديون متأخرة ${kit.money(overdue)} محسوبة في الأسبوع الأول، وقد لا تُحصَّل.`,
        undated !== 0 && `ديون دون تاريخ استحقاق ${kit.money(undated)} لم تدخل في التوقع.`,
        supplierDues !== 0 &&
          `ديون الموردين ${kit.money(supplierDues)} دون تاريخ استحقاق، لم تدخل في التوقع.`,
        ledger.employees?.some(({ active }) => active) && 'الرواتب محسوبة كاملة قبل خصم السلف.',
      ],
      href: '/accounting',
    },
    {
      figures: {
        days,
        opening: kit.num(total),
        in: kit.num(flow('in')),
        out: kit.num(flow('out')),
        closing: kit.num(closing),
        lowest: kit.num(Math.min(total, ...weeks.map(({ balance }) => balance))),
        overdue_receivables_in_week_1: kit.num(overdue) || undefined,
        receivables_without_due_date: kit.num(undated) || undefined,
        supplier_dues_undated: kit.num(supplierDues) || undefined,
      },
      ...table.digest,
    },
  )
}

/** What open cheques will settle, on the accounts of those who gave or got them: no debt is paid twice. */
function promisedMoney({ ledger }: ReportKit): PartyEntry[] {
  return (ledger.cheques ?? NO_ROWS).filter(isOpenCheque).flatMap((cheque) => {
    const { id, date, kind, partyType, partyId, amount } = cheque
    const party = kind === 'received' ? 'customer' : 'supplier'
    // A cheque counts only when it has a party of the expected kind: customer for a received one,
    // supplier otherwise. The sign is turned because a credit lowers what is owed, so a cheque of
    // 5,000 becomes an entry of -5,000.
    return partyId && partyType === party ? { id, date, party, partyId, kind: 'credit', amount: -amount } : []
  })
}

function weeksOf(expected: readonly Expected[], opening: MoneyAmount, today: IsoDay, days: number): Week[] {
  let balance = opening
  // Rounds up so that a short last week still gets a row: 30 days make 5 weeks, the last holding
  // only 2 days.
  return Array.from({ length: Math.ceil(days / 7) }, (_, at) => {
    const start = addDays(today, at * 7)
    // Keeps the last week within the forecast: with 30 days the fifth week starts at day 28 and
    // ends at day 29 instead of 34.
    const end = addDays(today, Math.min(at * 7 + 6, days - 1))
    const own = expected.filter(({ date }) => date >= start && date <= end)
    const flow = (asked: Direction) => sumOf(own, ({ dir, amount }) => (dir === asked ? amount : 0))
    // The balance lives outside the callback and grows with each call, so the weeks must be built
    // in order. An opening of 100, with 50 in and 80 out, leaves 70 for the next week to start
    // from.
    balance += flow('in') - flow('out')
    return { start, end, in: flow('in'), out: flow('out'), balance }
  })
}

function recurringExpenses({ ledger, settings, today }: ReportKit, days: number): Expected[] {
  const { expenseSchedules, expenses, trail } = ledger
  const context = { today, expenses, trail, closedThrough: settings.booksClosedThrough }
  // Schedules already due come first, then those still to run up to the last forecast day, which
  // is days - 1 after today. Due ones may carry past dates, which buildForecast moves to today.
  return [
    ...dueExpenses(expenseSchedules, context),
    ...upcomingExpenses(expenseSchedules, context, days - 1),
  ].map(({ runOn, name, amount }) => ({ date: runOn, label: name, amount, dir: 'out' }))
}

/** One for each month that has not been paid, on the pay day or else on the month's last. */
function salaries({ ledger, today }: ReportKit, end: IsoDay): Expected[] {
  const paid = (ledger.employees ?? NO_ROWS).filter(({ active }) => active)
  return paid.flatMap(({ id, name, salary, payDay }) => {
    const last = lastSalaryDate(ledger.payroll, id) ?? ''
    const due: Expected[] = []
    // Starts from the first of the current month, not from today, so a salary whose pay day has
    // passed unpaid is still expected. A pay day after the end is dropped by the caller's filter.
    for (let month = startOfMonth(today); month <= end; month = addMonths(month, 1)) {
      // A last salary dated on or after the month's first day counts the month as paid: one of 3
      // May covers May but not June.
      if (last >= month) continue
      const { year, month: number } = dayParts(month)
      const length = daysInMonth(year, number)
      // A pay day beyond the month's length falls back to its last day, so 31 becomes 30 in April.
      // An employee without a pay day is also expected on the last day.
      const date = dayOf(year, number, Math.min(payDay ?? length, length))
      due.push({ date, label: `راتب ${name}`, amount: salary, dir: 'out' })
    }
    return due
  })
}
