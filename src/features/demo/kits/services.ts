/** The demo of an accountant's office: monthly fees, single jobs, and two larger ones that are paid in parts. */
import type { Expense } from '@/core/expenses/expense'
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import { occurrenceExpense } from '@/core/expenses/recordedRuns'
import type { Cheque } from '@/core/money/cheques'
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { Tranche } from '@/core/projects/contract/tranches'
import type { Project } from '@/core/projects/project'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { runDays } from '@/core/sales/runDays'
import type { Employee } from '@/core/staff/employee'
import type { PayrollEntry } from '@/core/staff/payroll'
import { addDays, addMonths, type IsoDay, isoDay } from '@/core/values/days'
import type { DemoKit } from '@/features/demo/demoSeed'
import { d, monthEnd } from '@/features/demo/toolbox/amounts'
import { type DayFrom, dayFrom } from '@/features/demo/toolbox/dayFrom'
import { monthFirst, office } from '@/features/demo/toolbox/office'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import { staffPay } from '@/features/demo/toolbox/staffPay'
import { at, OFFICE } from '@/features/demo/toolbox/stamps'

/**
 * Taken from what office returns, so a change to that helper shows up in the functions here that
 * receive a book.
 */
type Office = ReturnType<typeof office>

/** Of one job: the days are counted from today, the amounts are dinars. */
type Job = {
  readonly id: RecordId
  readonly day: number
  readonly customerId: RecordId
  /**
   * The dinars are for one piece. sv-licence has 900 and 4 × 40, together 1060, which is exactly
   * what its payment settles.
   */
  readonly lines: readonly (readonly [name: string, dinars: number, qty?: number])[]
  /**
   * Counted from today like day. Without it, doJob makes the bill due on the day it is written.
   */
  readonly due?: number
  /**
   * Has to name a row of projectsOf.
   */
  readonly projectId?: RecordId
  /**
   * Payments may stop short of the total, and the rest is then owed: sv-tax is 650 with 250 paid,
   * so 400 remains.
   */
  readonly paid?: readonly (readonly [day: number, dinars: number, method: string])[]
}

/**
 * The terms of one monthly fee. The dinars are for a single month, ago sets how far back the
 * billing starts, and unpaid is handed on as the number of last bills still owed.
 */
type Fee = readonly [
  customerId: RecordId,
  dayOfMonth: number,
  line: string,
  dinars: number,
  ago: number,
  unpaid: number,
]

/**
 * Each client is older than the first paper written for them: c-zahra came 120 days ago and is
 * billed from 118 days ago. Keep that order when you move a fee, a job or a quote.
 */
const CLIENTS = [
  { id: 'c-madar', name: 'شركة المسار للنقل', phone: '0910000601', paymentTermsDays: 15, ago: 170 },
  { id: 'c-hayat', name: 'مصحة الحياة', phone: '0910000602', paymentTermsDays: 30, ago: 160 },
  { id: 'c-zahra', name: 'مخبز الزهراء', phone: '0920000603', ago: 120 },
  { id: 'c-amal', name: 'مدرسة الأمل الخاصة', phone: '0910000604', paymentTermsDays: 15, ago: 110 },
  { id: 'c-yanabea', name: 'مصنع الينابيع للمياه', phone: '0910000605', paymentTermsDays: 30, ago: 70 },
  { id: 'c-idris', name: 'إدريس الككلي', phone: '0940000606', ago: 40 },
  { id: 'c-nasim', name: 'فندق النسيم', phone: '0910000607', paymentTermsDays: 30, ago: 20 },
  { id: 'c-salma', name: 'سلمى بن عمران', phone: '0920000608', ago: 6 },
] as const

/**
 * The ids have to be found among CLIENTS, and a client has one fee at most, because the schedule's
 * id is made from the client's.
 */
const FEES: readonly Fee[] = [
  ['c-madar', 1, 'مسك الدفاتر وإعداد التقارير الشهرية', 1200, 168, 0],
  ['c-hayat', 3, 'مراجعة الحسابات والرواتب الشهرية', 1600, 158, 1],
  ['c-zahra', 10, 'مسك الدفاتر الشهرية', 450, 118, 1],
  ['c-amal', 20, 'إعداد رواتب المعلمين', 700, 108, 0],
]

/**
 * The jobs with a projectId are tranches of a contract, and their amounts must agree with the
 * percentages in tranchesOf. sv-study-2 is 2400 with 1000 paid and is past its due day; the
 * missing 1400 is the amount of the pending cheque in chequesOf.
 */
const JOBS: readonly Job[] = [
  {
    id: 'sv-budget',
    day: -57,
    customerId: 'c-amal',
    lines: [['إعداد ميزانية العام الدراسي', 1800]],
    paid: [[-50, 1800, 'bank']],
  },
  {
    id: 'sv-study-1',
    day: -52,
    customerId: 'c-yanabea',
    lines: [['عند توقيع العقد · دراسة جدوى خط إنتاج جديد', 3200]],
    projectId: 'pj-study',
    paid: [[-49, 3200, 'bank']],
  },
  {
    id: 'sv-licence',
    day: -37,
    customerId: 'c-idris',
    lines: [
      ['تأسيس شركة واستخراج الرخصة', 900],
      ['تصديق المستندات', 40, 4],
    ],
    paid: [[-37, 1060, 'cash']],
  },
  {
    id: 'sv-study-2',
    day: -24,
    customerId: 'c-yanabea',
    lines: [['عند تسليم المسودة · دراسة جدوى خط إنتاج جديد', 2400]],
    due: -12,
    projectId: 'pj-study',
    paid: [[-13, 1000, 'bank']],
  },
  {
    id: 'sv-hotel-1',
    day: -17,
    customerId: 'c-nasim',
    lines: [['عند البدء · تنظيم حسابات الفندق', 2500]],
    projectId: 'pj-hotel',
    paid: [[-15, 2500, 'bank']],
  },
  {
    id: 'sv-tax',
    day: -12,
    customerId: 'c-zahra',
    lines: [['إعداد الإقرار الضريبي السنوي', 650]],
    due: 3,
    paid: [[-12, 250, 'cash']],
  },
  {
    id: 'sv-training',
    day: -6,
    customerId: 'c-madar',
    lines: [['تدريب المحاسبين، لليوم الواحد', 350, 3]],
    due: 9,
  },
  {
    id: 'sv-advice',
    day: -1,
    customerId: 'c-salma',
    lines: [['استشارة مالية، للساعة', 120, 2]],
    paid: [[-1, 240, 'cash']],
  },
]

// biome-ignore format: one expense to a line
const EXPENSES: readonly (readonly [id: RecordId, day: number, amount: number, method: string, categoryId: RecordId, note: string, projectId?: RecordId])[] = [
  ['x-paper', -54, 85, 'cash', 'x-supl', 'ورق وأحبار للطابعة'],
  ['x-stamp', -37, 120, 'cash', 'x-fees', 'رسوم تصديق المستندات'],
  ['x-survey', -33, 600, 'bank', 'x-misc', 'شراء بيانات السوق للدراسة', 'pj-study'],
  ['x-coffee', -29, 70, 'cash', 'x-host', 'قهوة وضيافة المكتب'],
  ['x-trip', -22, 180, 'cash', 'x-move', 'زيارة المصنع في ترهونة', 'pj-study'],
  ['x-ad', -18, 250, 'bank', 'x-adsv', 'إعلان ممول للمكتب'],
  ['x-printer', -10, 140, 'cash', 'x-fixs', 'صيانة الطابعة'],
  ['x-taxi', -5, 45, 'cash', 'x-move', 'مواصلات إلى الفندق', 'pj-hotel'],
  ['x-tea', -2, 60, 'cash', 'x-host', 'ضيافة ومواد نظافة'],
]

/**
 * Collects fees, jobs, quotes and expenses in one book, then reads the finished lists out of it.
 * Staff, schedules, the supplier, projects and cheques are built beside the book and joined in the
 * result.
 */
export const servicesDemo: DemoKit = (base) => {
  const today = isoDay()
  // Turns an offset into a day, so the fixed tables above move along with the calendar.
  const day = dayFrom(today)
  // Shared by the steps below, which add to it. Anything read from it before they are done would
  // be short of rows.
  const book = office(today, OFFICE)
  // ago is split off here because it serves just to date the record and is no field of a customer.
  const customers = CLIENTS.map(
    ({ ago, ...client }): CustomerRecord => ({ ...client, createdAt: at(day(-ago)), ...OFFICE }),
  )
  // Writes the bills of each fee into the book as a side effect, and keeps the schedule for the
  // result.
  const recurring = FEES.map(([customerId, dayOfMonth, line, dinars, ago, unpaidLast]) => {
    const customer = rowIn(customers, customerId)
    // Drops the prefix c-, so c-madar gives rec-madar.
    const id = `rec-${customerId.slice(2)}`
    return book.monthly({ id, customer, dayOfMonth, line, dinars, from: day(-ago), unpaidLast }).schedule
  })
  for (const job of JOBS) doJob(book, job, rowIn(customers, job.customerId), day)
  offerWork(book, customers, day)
  // Most rows have no projectId, so it arrives as undefined and passes through withoutAbsent.
  for (const [id, offset, amount, method, categoryId, note, projectId] of EXPENSES) {
    book.spend(
      withoutAbsent({ id, date: day(offset), amount: d(amount), method, categoryId, note, projectId }),
    )
  }

  // Taken from the base ledger, so the payroll refers to people who are already there.
  const employees = staffOf(base.employees)
  const schedules = schedulesFrom(addMonths(today, -2))
  const supplier = softwareHouse(day)
  // Read after the fees, jobs and quotes are in the book, since nextNumber is counted from this
  // list.
  const invoices = book.numbered()
  // The base ledger's hr settings are left out and the others kept.
  const { hr: _, ...settings } = base.settings
  // nextPayoutNumber is 2 because the payment to the software supplier already has payout number
  // 1. The expenses come from three places: the book, the schedules and that one payment.
  return {
    settings: {
      ...settings,
      businessType: 'services',
      merchantName: 'مكتب الميزان للمحاسبة والاستشارات',
      merchantPhone: '0910000600',
      merchantCity: 'طرابلس',
      merchantAddress: 'شارع الجرابة، طرابلس',
      nextNumber: invoices.length + 1,
      nextReceiptNumber: book.receipts() + 1,
      nextPayoutNumber: 2,
      nextClosingNumber: 1,
      nextPurchaseNumber: 1,
      nextEntryNumber: 1,
      opening: { date: monthFirst(today, 7), cash: d(2500), bank: d(14_000), stock: 0 },
    },
    customers,
    suppliers: [supplier.record],
    entries: [supplier.bill],
    projects: projectsOf(customers, day),
    tranches: tranchesOf(day),
    invoices,
    payments: book.payments,
    recurring,
    expenseSchedules: schedules,
    expenses: [...book.expenses, ...scheduledExpenses(schedules, today), supplier.paid],
    categories: book.categories,
    cheques: chequesOf(customers, day),
    employees,
    payroll: payrollOf(employees, day),
  }
}

/**
 * Writes the bill first and then its payments, which refer to it by the job's id.
 */
function doJob(book: Office, job: Job, customer: CustomerRecord, day: DayFrom): void {
  const { id, due = job.day, projectId, paid = [] } = job
  // A line is spread into the arguments name, price and quantity; a line of two leaves the
  // quantity to book.work.
  const items = job.lines.map((line) => book.work(...line))
  book.doc(withoutAbsent({ id, date: day(job.day), dueDate: day(due), customer, items, projectId }))
  for (const [on, dinars, method] of paid) {
    book.pay({ invoiceId: id, amount: d(dinars), date: day(on), method })
  }
}

/**
 * Quotes go through the same doc as bills, and the quote field tells them apart. Taking doc and
 * work off the book means that neither may depend on this.
 */
function offerWork({ doc, work }: Office, customers: readonly CustomerRecord[], day: DayFrom): void {
  // The one quote the client has accepted. Like the other two it is valid for 15 days from its
  // date, here from 8 days ago to 7 days ahead.
  doc({
    id: 'sv-q-payroll',
    date: day(-8),
    customer: rowIn(customers, 'c-madar'),
    items: [work('نظام رواتب للسائقين', 1500)],
    quote: { validUntil: day(7), accepted: true },
  })
  // Two lines, 1400 and 600, make an offer of 2000 dinars that awaits an answer.
  doc({
    id: 'sv-q-stock',
    date: day(-4),
    customer: rowIn(customers, 'c-hayat'),
    items: [work('جرد مخزن الأدوية وتقييمه', 1400), work('دليل إجراءات المخزن', 600)],
    notes: 'يشمل العرض زيارتين بعد التسليم.',
    quote: { validUntil: day(11) },
  })
  doc({
    id: 'sv-q-audit',
    date: day(-2),
    customer: rowIn(customers, 'c-salma'),
    items: [work('خطة مالية لمشروع صغير', 850)],
    quote: { validUntil: day(13) },
  })
}

function projectsOf(customers: readonly CustomerRecord[], day: DayFrom): Project[] {
  // The start day serves for opening and creation too, so a project appears on the day its work
  // begins.
  const row = (
    id: RecordId,
    customerId: RecordId,
    name: string,
    dinars: number,
    start: number,
    end: number,
  ) => ({
    id,
    customerId,
    customerName: rowIn(customers, customerId).name,
    name,
    contractValue: d(dinars),
    startOn: day(start),
    endOn: day(end),
    status: 'active' as const,
    openedAt: day(start),
    createdAt: at(day(start)),
    ...OFFICE,
  })
  // The values are the base of the percentages in tranchesOf. The jobs, the expenses and the
  // tranches name these two ids.
  return [
    row('pj-study', 'c-yanabea', 'دراسة جدوى خط إنتاج جديد', 8000, -54, 12),
    row('pj-hotel', 'c-nasim', 'تنظيم حسابات الفندق', 5000, -18, 30),
  ]
}

function tranchesOf(day: DayFrom): Tranche[] {
  // A tranche without an invoiceId has not been billed yet. The three texts are passed as one
  // tuple to keep the numbers apart from them.
  const row = (
    [id, projectId, label]: readonly [RecordId, RecordId, string],
    pct: number,
    due: number,
    invoiceId?: RecordId,
  ): Tranche =>
    withoutAbsent({
      id,
      projectId,
      label,
      pct,
      dueOn: day(due),
      invoiceId,
      createdAt: at(day(-54)),
      ...OFFICE,
    })
  // The shares of each project add up to 100. Of the study's 8000, 40 percent is 3200 and 30
  // percent is 2400, the amounts of sv-study-1 and sv-study-2. Half of the hotel's 5000 is the
  // 2500 of sv-hotel-1. The last tranche of each falls due on the project's end day.
  return [
    row(['tr-s1', 'pj-study', 'عند توقيع العقد'], 40, -52, 'sv-study-1'),
    row(['tr-s2', 'pj-study', 'عند تسليم المسودة'], 30, -12, 'sv-study-2'),
    row(['tr-s3', 'pj-study', 'عند التسليم النهائي'], 30, 12),
    row(['tr-h1', 'pj-hotel', 'عند البدء'], 50, -17, 'sv-hotel-1'),
    row(['tr-h2', 'pj-hotel', 'عند التسليم'], 50, 30),
  ]
}

/** The base ledger's people, in other jobs. */
function staffOf(employees: readonly Employee[] = []): Employee[] {
  const jobs = [
    { title: 'محاسب أول', salary: d(2200) },
    { title: 'مساعدة إدارية', salary: d(1300) },
  ]
  // Matched by position: the first employee gets the first job. With fewer than two employees the
  // spare jobs fall away, and further employees are left out.
  return jobs.flatMap((job, place) => {
    const employee = employees[place]
    return employee ? [{ ...employee, ...job }] : []
  })
}

/**
 * Pays both people for the last two month ends, and gives the assistant an advance of 200 today.
 */
function payrollOf([accountant, assistant]: readonly Employee[], day: DayFrom): PayrollEntry[] {
  // Needs both people. If the base ledger has fewer, there is no payroll at all, rather than half
  // of one.
  if (!accountant || !assistant) return []
  const [first, second] = [monthEnd(-2), monthEnd(-1)]
  const salary = { kind: 'salary', methodId: 'bank' } as const
  // These amounts are plain dinars and repeat the salaries in staffOf, where they go through d;
  // change both together.
  return [
    staffPay(accountant, { id: 'pr-1', date: first, amount: 2200, ...salary }),
    staffPay(assistant, { id: 'pr-2', date: first, amount: 1300, ...salary }),
    staffPay(accountant, { id: 'pr-3', date: second, amount: 2200, ...salary }),
    staffPay(assistant, { id: 'pr-4', date: second, amount: 1300, ...salary }),
    staffPay(assistant, {
      id: 'pr-5',
      date: day(0),
      amount: 200,
      kind: 'advance',
      methodId: 'cash',
      hour: 9,
    }),
  ]
}

/**
 * The rent starts on the given day and the internet line a week later. Just the line is marked
 * auto, from its own first day.
 */
function schedulesFrom(startsOn: IsoDay): ExpenseSchedule[] {
  const written = { createdAt: at(startsOn, 9), ...OFFICE }
  const rent = { name: 'إيجار المكتب', amount: d(1100), categoryId: 'x-rent', method: 'bank' } as const
  const line = { name: 'اشتراك الإنترنت', amount: d(110), categoryId: 'x-comm', method: 'bank' } as const
  const lineStart = addDays(startsOn, 7)
  // scheduledExpenses takes these two by position, so the rent has to stay first.
  return [
    { id: 'es-rent', every: 'month', startsOn, ...rent, ...written },
    {
      id: 'es-net',
      every: 'month',
      startsOn: lineStart,
      auto: true,
      autoSince: lineStart,
      ...line,
      ...written,
    },
  ]
}

/** The last rent is still due. */
function scheduledExpenses([rent, line]: readonly ExpenseSchedule[], today: IsoDay): Expense[] {
  if (!rent || !line) return []
  // Goes from the schedule's own start up to today, so the two schedules can have different runs.
  // If the rent began on 15 January, the line began on the 22nd.
  const runsOf = (schedule: ExpenseSchedule) => runDays(schedule, schedule.startsOn, today)
  // Dropping the last run of the rent is what leaves it due. The line keeps all its runs, and they
  // are marked autoPosted to match its schedule.
  const spent = [
    ...runsOf(rent)
      .slice(0, -1)
      .map((run) => occurrenceExpense(rent, run, { date: run.runOn })),
    ...runsOf(line).map((run) => occurrenceExpense(line, run, { date: run.runOn, autoPosted: true })),
  ]
  // Each expense is stamped on its own day, not on the day the schedule was written.
  return spent.map((expense) => ({ ...expense, createdAt: at(expense.date, 9), ...OFFICE }))
}

/**
 * The supplier, what it billed and what it was paid; servicesDemo puts the three in different
 * lists.
 */
type Supplied = { readonly record: SupplierRecord; readonly bill: PartyEntry; readonly paid: Expense }

/** Half of the yearly licence is still owed. */
function softwareHouse(day: DayFrom): Supplied {
  // The licence was billed 41 days ago and partly paid 27 days ago.
  const [billedOn, paidOn] = [day(-41), day(-27)]
  const supplierId = 's-software'
  // The bill is 1800 and the payment 900, so 900 remains. The two are joined by the supplier's id
  // alone: the payment doesn't name the bill.
  return {
    record: {
      id: supplierId,
      name: 'شركة الأنظمة للبرمجيات',
      phone: '0910000610',
      city: 'طرابلس',
      createdAt: at(billedOn, 9),
      ...OFFICE,
    },
    bill: {
      id: 'en-licence',
      party: 'supplier',
      partyId: supplierId,
      kind: 'bill',
      amount: d(1800),
      date: billedOn,
      categoryId: 'x-misc',
      note: 'ترخيص البرنامج المحاسبي لسنة',
      createdAt: at(billedOn, 12),
      ...OFFICE,
    },
    paid: {
      id: 'xp-licence',
      date: paidOn,
      amount: d(900),
      method: 'bank',
      supplierId,
      note: 'دفعة على الحساب',
      payoutNumber: 1,
      createdAt: at(paidOn, 12),
      ...OFFICE,
    },
  }
}

function chequesOf(customers: readonly CustomerRecord[], day: DayFrom): Cheque[] {
  // For cheques of clients. The given fields are spread first, so the party, the creation time and
  // the office fields set here win.
  const row = (customerId: RecordId, date: IsoDay, cheque: Omit<Cheque, 'date' | 'partyName'>): Cheque => ({
    ...cheque,
    date,
    partyType: 'customer',
    partyId: customerId,
    partyName: rowIn(customers, customerId).name,
    createdAt: at(date, 11),
    ...OFFICE,
  })
  // The first covers the 1400 dinars still missing on sv-study-2. The second is the office's own
  // cheque for a month's rent, so its 1100 matches the rent in schedulesFrom. It is written out in
  // full because the landlord has no party record, just a name.
  return [
    row('c-yanabea', day(-11), {
      id: 'ch-1',
      kind: 'received',
      number: '0031774',
      bank: 'مصرف المدينة',
      amount: d(1400),
      dueDate: day(6),
      status: 'pending',
      memo: 'باقي دفعة المسودة',
    }),
    {
      id: 'ch-2',
      kind: 'issued',
      number: '0000412',
      bank: 'مصرف الواحة',
      amount: d(1100),
      date: day(-3),
      dueDate: addMonths(day(-3), 1),
      partyName: 'مالك المكتب',
      status: 'pending',
      memo: 'إيجار الشهر القادم',
      createdAt: at(day(-3), 11),
      ...OFFICE,
    },
  ]
}
