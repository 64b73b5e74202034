/** The demo of a freelancer, who designs and takes photographs for a handful of clients. */
import type { Expense } from '@/core/expenses/expense'
import type { CustomerRecord } from '@/core/parties/parties'
import type { Tranche } from '@/core/projects/contract/tranches'
import type { Project } from '@/core/projects/project'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import type { DemoKit } from '@/features/demo/demoSeed'
import { d } from '@/features/demo/toolbox/amounts'
import { type DayFrom, dayFrom } from '@/features/demo/toolbox/dayFrom'
import { monthFirst, office } from '@/features/demo/toolbox/office'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import { at } from '@/features/demo/toolbox/stamps'
import { DEMO_UID } from '@/store/demo/demoMode'

/**
 * Spread into the customers, projects and tranches, and handed to the office as well, so that one
 * person stands behind all the records.
 */
const FREELANCER = { createdBy: DEMO_UID, createdByName: 'سارة' } as const

/** All days are counted from today, and all amounts are dinars. */
type ProjectSpec = Pick<Project, 'id' | 'customerId' | 'name' | 'notes'> & {
  readonly value: number
  readonly start: number
  readonly end: number
  readonly isDone?: boolean
}

/**
 * `pct` is a percentage of the contract value and `due` a day counted from today. The invoice id
 * is there only once the share has been billed.
 */
type Share = readonly [id: RecordId, label: string, pct: number, due: number, invoiceId?: RecordId]

/**
 * `day` is an offset and `amount` is in dinars. Both are converted just before the expense is
 * booked.
 */
type Spent = Pick<Expense, 'method' | 'categoryId' | 'projectId' | 'note'> & {
  readonly id: RecordId
  readonly day: number
  readonly amount: number
}

/**
 * `ago` counts backwards as a positive number, unlike the offsets in the other tables, so it is
 * negated when it becomes a date.
 */
const CLIENTS = [
  { id: 'c-yasmine', name: 'مقهى الياسمين', phone: '0910000501', ago: 31 },
  { id: 'c-ofoq', name: 'شركة الأفق العقارية', phone: '0910000502', ago: 52 },
  { id: 'c-wedding', name: 'أسماء القماطي', phone: '0920000503', ago: 45 },
  { id: 'c-shifa', name: 'صيدلية الشفاء', phone: '0910000504', ago: 95 },
  { id: 'c-bahr', name: 'مطعم البحر الأزرق', phone: '0940000505', ago: 4 },
] as const

// biome-ignore format: one project to a line
const PROJECTS: readonly ProjectSpec[] = [
  { id: 'pj-yasmine', customerId: 'c-yasmine', name: 'الهوية البصرية لمقهى الياسمين', value: 3500, start: -30, end: 10, notes: 'الشعار والألوان، والكروت والأكواب واللافتة.' },
  { id: 'pj-ofoq', customerId: 'c-ofoq', name: 'موقع شركة الأفق العقارية', value: 9000, start: -50, end: 25 },
  { id: 'pj-wedding', customerId: 'c-wedding', name: 'تصوير حفل زفاف', value: 2800, start: -40, end: -25, isDone: true },
]

/**
 * These labels appear both on a tranche and on the invoice line that bills it, so sharing the
 * constants keeps the two alike.
 */
const AT_START = 'عند البدء'
const DESIGN_APPROVED = 'عند اعتماد التصميم'

/**
 * The shares of each project add up to 100. The billed ones must agree with the amounts in
 * billProjects, which are written out there: 50% of 3500 is 1750, and 40% and 30% of 9000 are 3600
 * and 2700. The wedding is billed whole and has no entry.
 */
const SHARES: Readonly<Record<RecordId, readonly Share[]>> = {
  'pj-yasmine': [
    ['tr-y1', AT_START, 50, -30, 'f-1'],
    ['tr-y2', 'عند التسليم', 50, 10],
  ],
  'pj-ofoq': [
    ['tr-o1', AT_START, 40, -48, 'f-2'],
    ['tr-o2', DESIGN_APPROVED, 30, -7, 'f-5'],
    ['tr-o3', 'عند إطلاق الموقع', 30, 25],
  ],
}

// biome-ignore format: one expense to a line
const EXPENSES: readonly Spent[] = [
  { id: 'x-samples', day: -12, amount: 220, method: 'cash', categoryId: 'x-supl', projectId: 'pj-yasmine', note: 'طباعة عينات الكروت والأكواب' },
  { id: 'x-hosting', day: -45, amount: 450, method: 'bank', categoryId: 'x-comm', projectId: 'pj-ofoq', note: 'استضافة الموقع ونطاقه لسنة' },
  { id: 'x-photos', day: -33, amount: 180, method: 'bank', categoryId: 'x-misc', projectId: 'pj-ofoq', note: 'صور مرخّصة للموقع' },
  { id: 'x-assist', day: -38, amount: 300, method: 'cash', categoryId: 'x-wage', projectId: 'pj-wedding', note: 'أجرة مساعد التصوير' },
  { id: 'x-lens', day: -39, amount: 150, method: 'cash', categoryId: 'x-misc', projectId: 'pj-wedding', note: 'إيجار عدسة ليوم' },
  { id: 'x-net', day: -16, amount: 120, method: 'cash', categoryId: 'x-comm', note: 'اشتراك الإنترنت' },
]

/**
 * Customers come first, then projects, which copy their names, then the bills, which look up both.
 * The studio collects invoices, payments and expenses along the way, and its results are read only
 * at the end.
 */
export const freelanceDemo: DemoKit = (base) => {
  const today = isoDay()
  const day = dayFrom(today)
  const studio = office(today, FREELANCER)

  // `ago` is split off so that it does not end up in the customer record.
  const customers = CLIENTS.map(
    ({ ago, ...client }): CustomerRecord => ({ ...client, createdAt: at(day(-ago)), ...FREELANCER }),
  )
  const projects = PROJECTS.map((spec) => projectOf(spec, customers, day))
  billProjects(studio, customers, projects, day)
  // Besides its effect on the studio, the call returns the schedule, which goes into the seed's
  // recurring list below.
  const fee = studio.monthly({
    id: 'rec-shifa',
    customer: rowIn(customers, 'c-shifa'),
    dayOfMonth: 5,
    line: 'إدارة صفحات التواصل الاجتماعي (شهريًا)',
    dinars: 650,
    from: day(-95),
    unpaidLast: 1,
  })

  // The field is renamed to `offset` because `day` would hide the function that turns it into a
  // date.
  for (const { day: offset, amount, ...fields } of EXPENSES) {
    studio.spend({ ...fields, date: day(offset), amount: d(amount) })
  }
  // The date is part of the id, which keeps the three monthly expenses apart.
  for (const date of [2, 1, 0].map((k) => monthFirst(today, k))) {
    const [categoryId, note] = ['x-comm', 'اشتراك برامج التصميم']
    studio.spend({ id: `x-adobe-${date}`, date, amount: d(95), method: 'bank', categoryId, note })
  }

  // Read this only after the bills and the monthly fee are in: the next invoice number is taken
  // from the length of the list.
  const invoices = studio.numbered()
  // Drops `hr` from the base settings and keeps the rest, which the values below then override.
  const { hr: _, ...settings } = base.settings
  return {
    settings: {
      ...settings,
      businessType: 'freelance',
      merchantName: 'استوديو سارة للتصميم',
      merchantPhone: '0910000500',
      merchantCity: 'طرابلس',
      merchantAddress: 'حي دمشق، طرابلس',
      nextNumber: invoices.length + 1,
      nextReceiptNumber: studio.receipts() + 1,
      nextPayoutNumber: 1,
      nextClosingNumber: 1,
      nextPurchaseNumber: 1,
      nextEntryNumber: 1,
      // The first expenses come before the first money.
      opening: { date: monthFirst(today, 4), cash: d(400), bank: d(700), stock: 0 },
    },
    customers,
    projects,
    tranches: projects.flatMap((project) => tranchesOf(project, day)),
    invoices,
    payments: studio.payments,
    expenses: studio.expenses,
    categories: studio.categories,
    recurring: [fee.schedule],
  }
}

/**
 * A finished project is closed on its planned end day. A running one gets no closedAt at all, as
 * withoutAbsent leaves out the undefined field.
 */
function projectOf(spec: ProjectSpec, customers: readonly CustomerRecord[], day: DayFrom): Project {
  const { value, start, end, isDone, ...fields } = spec
  const startOn = day(start)
  return withoutAbsent({
    ...fields,
    customerName: rowIn(customers, spec.customerId).name,
    contractValue: d(value),
    startOn,
    endOn: day(end),
    status: isDone ? 'done' : 'active',
    closedAt: isDone ? day(end) : undefined,
    openedAt: startOn,
    createdAt: at(startOn),
    ...FREELANCER,
  })
}

/**
 * A project without an entry in SHARES gives an empty list, so the wedding adds nothing to the
 * tranches.
 */
function tranchesOf(project: Project, day: DayFrom): Tranche[] {
  const shares = SHARES[project.id] ?? []
  return shares.map(([id, label, pct, due, invoiceId]) =>
    withoutAbsent({
      id,
      projectId: project.id,
      label,
      pct,
      dueOn: day(due),
      invoiceId,
      createdAt: at(project.startOn ?? ''),
      ...FREELANCER,
    }),
  )
}

/** What the projects have brought in so far, and an offer for the next one. */
function billProjects(
  { doc, work, pay }: ReturnType<typeof office>,
  customers: readonly CustomerRecord[],
  projects: readonly Project[],
  day: DayFrom,
): void {
  // The due day is the day of the bill unless another is given. The project leads to its customer,
  // so a bill can't name a customer that differs from the project's.
  const bill = (id: RecordId, projectId: RecordId, on: number, dinars: number, label: string, due = on) => {
    const project = rowIn(projects, projectId)
    const customer = rowIn(customers, project.customerId)
    const items = [work(label, dinars)]
    doc({ id, date: day(on), dueDate: day(due), customer, projectId, items })
  }
  // Takes dinars like `bill` does, so the two amounts for one invoice can be compared directly.
  const paid = (invoiceId: RecordId, on: number, dinars: number, method: string) =>
    pay({ invoiceId, amount: d(dinars), date: day(on), method })
  // The project's name is added because the same stage label occurs in more than one project.
  const share = (label: string, projectId: RecordId) => `${label} · ${rowIn(projects, projectId).name}`

  bill('f-1', 'pj-yasmine', -29, 1750, share(AT_START, 'pj-yasmine'))
  paid('f-1', -29, 1750, 'cash')
  bill('f-2', 'pj-ofoq', -48, 3600, share(AT_START, 'pj-ofoq'))
  paid('f-2', -46, 3600, 'bank')
  // Billed nine days ago, due two days later and followed by no payment: this is the bill that is
  // left open past its day.
  bill('f-5', 'pj-ofoq', -9, 2700, share(DESIGN_APPROVED, 'pj-ofoq'), -7)
  // Settled in two parts, 1000 on the day of the bill and 1800 on the project's last day, which
  // together make the 2800 of the contract.
  bill('f-3', 'pj-wedding', -38, 2800, 'تصوير حفل الزفاف وألبوم مطبوع')
  paid('f-3', -38, 1000, 'cash')
  paid('f-3', -25, 1800, 'cash')
  // An offer of 1200 dinars in two lines, valid for 12 more days. It belongs to no project, and
  // its customer was added only the day before it.
  doc({
    id: 'f-q1',
    date: day(-3),
    customer: rowIn(customers, 'c-bahr'),
    items: [work('تصميم قائمة الطعام', 700), work('تصميم اللوحة الخارجية', 500)],
    quote: { validUntil: day(12) },
  })
}
