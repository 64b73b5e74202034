/** The demo of a gym: plans, members with their terms and visits, and a small bar at the door. */
import {
  checkInId,
  type MemberCheckIn,
  type MemberPlan,
  type MemberSubscription,
  termEnd,
  termLine,
} from '@/core/memberships/memberships'
import type { CustomerRecord } from '@/core/parties/parties'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type InvoiceLine, type InvoiceRecord, NO_DISCOUNT } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { addDays, daysBetween, type IsoDay, isoTime } from '@/core/values/days'
import { lineTotal } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { DemoKit } from '@/features/demo/demoSeed'
import { d } from '@/features/demo/toolbox/amounts'
import { addGoods, basketOf, type Goods, sellDaily, stockUp } from '@/features/demo/toolbox/shopHistory'
import { type ShopKit, shopKit } from '@/features/demo/toolbox/shopKit'
import { chequeTo } from '@/features/demo/toolbox/shopPapers'
import { addCategories, addCustomers, addSuppliers } from '@/features/demo/toolbox/shopPeople'
import { shopSeed } from '@/features/demo/toolbox/shopSeed'

// biome-ignore format: one product to a line
const BAR: readonly Goods[] = [
  { id: 'p-water', name: 'ماء 0.5 لتر', price: 1, cost: 0.5, categoryId: 'g-bar', supplierId: 's-bar', weekly: 70, life: 200 },
  { id: 'p-protein', name: 'مشروب بروتين', price: 12, cost: 7.5, categoryId: 'g-bar', supplierId: 's-bar', weekly: 25, life: 90 },
  { id: 'p-bars', name: 'لوح شوفان', price: 5, cost: 3, categoryId: 'g-bar', supplierId: 's-bar', weekly: 22, life: 120 },
  { id: 'p-towel', name: 'منشفة رياضية', price: 25, cost: 14, categoryId: 'g-gear', supplierId: 's-gear', weekly: 5 },
  { id: 'p-gloves', name: 'قفاز حديد', price: 35, cost: 21, categoryId: 'g-gear', supplierId: 's-gear', weekly: 4 },
  { id: 'p-bottle', name: 'قارورة رياضية', price: 28, cost: 16, categoryId: 'g-gear', supplierId: 's-gear', weekly: 5 },
]

const FIRST_NAMES = ['أيمن', 'رضا', 'عماد', 'حاتم', 'أكرم', 'نزار', 'سفيان', 'مالك', 'هيثم', 'زياد', 'معاذ']
const FAMILIES = ['الأسطى', 'بن حليم', 'الهوني', 'شلابي']

/**
 * The 11 first names and 4 families are both indexed by place, and since 11 and 4 share no factor,
 * the 44 members get 44 different full names: place 11 takes first name 0 with family 3. List
 * lengths with a common factor would make names repeat.
 */
const MEMBERS = FIRST_NAMES.length * FAMILIES.length

/** How the members share the plans out among themselves. */
const CHOSEN_PLANS = ['month', 'month', 'quarter', 'month', 'visits', 'month', 'year', 'month'] as const

/**
 * The key type makes the compiler ask for an entry for each chosen plan. The extra key old is in
 * no member's choice; it is inactive and reaches the seed only through the list of plans.
 */
const plansOf = (kit: ShopKit): Readonly<Record<(typeof CHOSEN_PLANS)[number] | 'old', MemberPlan>> => {
  // Sixty days back lies before the earliest possible joining day, -54, so no term starts before
  // its plan was written.
  const written = { createdAt: kit.at(kit.day(-60), 9), ...kit.office }
  return {
    month: { id: 'mp-month', name: 'شهري', kind: 'period', months: 1, price: d(120), ...written },
    quarter: { id: 'mp-quarter', name: '3 أشهر', kind: 'period', months: 3, price: d(320), ...written },
    year: { id: 'mp-year', name: 'سنوي', kind: 'period', months: 12, price: d(1100), ...written },
    visits: {
      id: 'mp-visits',
      name: '12 زيارة',
      kind: 'visits',
      months: 2,
      visits: 12,
      price: d(90),
      note: 'صالحة لشهرين',
      ...written,
    },
    old: { id: 'mp-old', name: 'صباحي', kind: 'period', months: 1, price: d(80), active: false, ...written },
  }
}

type GymSale = {
  readonly id: RecordId
  /** So many days from today. */
  readonly date: number
  readonly items: readonly InvoiceLine[]
  readonly hour?: number
  readonly min?: number
  readonly customer?: CustomerRecord
  readonly paid: boolean
  /**
   * Read only for an unpaid sale; without it the debt falls due on the day of the sale.
   */
  readonly dueDate?: IsoDay
}

/** The gym's own records: what it sold to its members, and when they came. */
export function gymBook(kit: ShopKit) {
  // These three arrays are handed out as they are. Callers push terms straight into memberSubs,
  // and visit reads the same array, so none of them may be replaced by a copy.
  const invoices: InvoiceRecord[] = []
  const payments: Payment[] = []
  const memberSubs: MemberSubscription[] = []

  return {
    invoices,
    payments,
    memberSubs,

    /** The number is given later, when all sales of the gym stand in the order of time. */
    sell(sale: GymSale): InvoiceRecord {
      const { id, items, hour = 10, min = 0, customer, paid } = sale
      const date = kit.day(sale.date)
      const createdAt = kit.at(date, hour, min)
      // No discount is given, so this sum serves as subtotal, as total and as the amount of the
      // payment.
      const subtotal = sumOf(items, (item) => lineTotal(item.unitPrice, item.qty))
      const invoice: InvoiceRecord = withoutAbsent({
        id,
        number: '',
        type: 'sale',
        date,
        customerId: customer?.id,
        customerName: customer?.name ?? '',
        customerPhone: customer?.phone,
        items,
        discount: NO_DISCOUNT,
        subtotal,
        total: subtotal,
        paymentType: paid ? 'cash' : 'credit',
        dueDate: paid ? undefined : (sale.dueDate ?? date),
        priorBalance: 0,
        createdAt,
        updatedAt: createdAt,
        ...kit.office,
      })
      invoices.push(invoice)
      // A paid sale gets one payment over the whole sum at the same moment, with an id derived
      // from the invoice's. An unpaid one leaves only the invoice with its due date.
      if (paid) {
        const payment = { id: `gp-${id}`, invoiceId: id, amount: subtotal, date, method: 'cash', createdAt }
        payments.push({ ...payment, ...kit.office })
      }
      return invoice
    },

    // Builds the check-in but stores nothing; the caller decides whether it counts. The covering
    // term is looked up among those written so far, so terms must be pushed first. With no
    // covering term the visit is marked outside and has no subId.
    visit(customerId: RecordId, offset: number, hour: number, minute = 0): MemberCheckIn {
      const date = kit.day(offset)
      const sub = memberSubs.find((each) => each.customerId === customerId && isCovered(each, date))
      return {
        id: checkInId(date, customerId),
        date,
        customerId,
        customerName: kit.customer(customerId).name,
        ...(sub ? { subId: sub.id } : { outside: true }),
        createdAt: kit.at(date, hour, minute),
      }
    },
  }
}

/**
 * Both ends of the term belong to it, while the day of the pause itself no longer does. With a
 * term from -9 to 20 paused on -3, day -4 is covered and day -3 is not. ISO days compare correctly
 * as text.
 */
function isCovered({ startOn, endOn, frozenFrom }: MemberSubscription, day: IsoDay): boolean {
  return startOn <= day && day <= endOn && !(frozenFrom && frozenFrom <= day)
}

export const gymDemo: DemoKit = (base) => {
  const kit = shopKit({ firstNumber: 1 })
  addCategories(kit, { 'g-bar': 'مشروبات ووجبات', 'g-gear': 'مستلزمات رياضية' })
  addSuppliers(kit, [
    { id: 's-bar', name: 'توزيع الينبوع', city: 'طرابلس' },
    { id: 's-gear', name: 'مؤسسة البطل الرياضية', city: 'مصراتة' },
  ])
  // Customers must stand in the kit before the terms are sold, because the loop below walks
  // kit.customers and uses each one's place to pick plan, joining day and hours.
  addCustomers(
    kit,
    Array.from({ length: MEMBERS }, (_, place) => ({
      id: `m-${place + 1}`,
      name: `${FIRST_NAMES[place % FIRST_NAMES.length]} ${FAMILIES[place % FAMILIES.length]}`,
    })),
  )
  addGoods(kit, BAR)
  stockUp(kit, BAR)
  chequeTo(kit, 's-gear', {
    id: 'ch-1',
    number: '000158',
    bank: 'مصرف الواحة',
    dinars: 700,
    date: kit.day(-6),
    dueDate: kit.day(5),
  })

  const book = gymBook(kit)
  const plans = plansOf(kit)
  // The eight choices repeat over the members, so place 4 gets visits, place 6 gets year and place
  // 10 gets quarter. The fallback to month satisfies the type of an indexed read.
  kit.customers.forEach((member, place) => {
    sellTerms(kit, book, member, place, plans[CHOSEN_PLANS[place % CHOSEN_PLANS.length] ?? 'month'])
  })

  sellDaily(kit, { ticketsADay: 9, basket: basketOf(BAR, 2), seed: 61 })
  // visitsOf runs while this argument is built, when every term has already been sold; called
  // earlier it would find no covering terms.
  return shopSeed(base, kit, {
    settings: {
      businessType: 'gym',
      merchantName: 'نادي العزيمة الرياضي',
      merchantPhone: '0910000160',
      merchantAddress: 'طريق الشط',
      merchantCity: 'طرابلس',
    },
    otherSales: book.invoices,
    otherPayments: book.payments,
    books: {
      memberPlans: Object.values(plans),
      memberSubs: book.memberSubs,
      checkIns: visitsOf(kit, book),
      employees: base.employees?.map((employee, place) => ({
        ...employee,
        title: ['مدرب', 'موظفة استقبال', 'عامل صيانة'][place] ?? employee.title,
      })),
    },
  })
}

type GymBook = ReturnType<typeof gymBook>

/** One term after the other, until today. Some members let the last one run out, and one has paused his. */
function sellTerms(
  kit: ShopKit,
  book: GymBook,
  member: CustomerRecord,
  place: number,
  plan: MemberPlan,
): void {
  // Joining days run from -8 back to -54. Place 3 gives 51 % 47 = 4 and so day -12. As 17 and 47
  // share no factor and there are fewer than 47 members, no two join on the same day.
  const joined = -8 - ((place * 17) % 47)
  // Places 3, 9, 15 and so on get a single term, whether or not it has ended by today.
  const isLeaving = place % 6 === 3
  let renewsId: RecordId | undefined
  // The term number advances in the header, but start advances at the end of the body by the
  // length of the term. As joined is below zero, each member gets at least one term.
  for (let start = joined, term = 1; start <= 0 && (term === 1 || !isLeaving); term++) {
    const startOn = kit.day(start)
    const endOn = termEnd(startOn, plan.months)
    const id = `ms-${place + 1}-${term}`
    // True when the term ends today or later. Only such a term can be left unpaid or be paused.
    const isLast = daysBetween(kit.today, endOn) >= 0
    const name = termLine(plan.name, startOn, endOn)
    // The sale comes first because the term takes over its invoice id and creation time. Only the
    // current term of places 4, 13, 22, 31 and 40 stays owed, due ten days after the term starts,
    // not after the sale.
    const invoice = book.sell({
      id: `i-${id}`,
      // Nobody has renewed yet today.
      date: Math.min(start, -1),
      items: [{ name, qty: 1, unitPrice: plan.price, costAtSale: 0 }],
      hour: 16 + (place % 4),
      min: (place * 13) % 60,
      customer: member,
      paid: !(isLast && place % 9 === 4),
      dueDate: addDays(startOn, 10),
    })
    // Place 10 joined on day -37 with the quarter plan, so its first term is still running when
    // the pause begins on day -3.
    const isPaused = isLast && place === 10
    book.memberSubs.push(
      withoutAbsent({
        id,
        customerId: member.id,
        customerName: member.name,
        planId: plan.id,
        planName: plan.name,
        kind: plan.kind,
        months: plan.months,
        visits: plan.visits,
        startOn,
        endOn,
        price: plan.price,
        invoiceId: invoice.id,
        renewsId,
        cardCode: String(7000 + place),
        frozenFrom: isPaused ? kit.day(-3) : undefined,
        createdAt: invoice.createdAt,
        ...kit.office,
      }),
    )
    // Set after the push, so that the next term points back to this one and the first points to
    // none.
    renewsId = id
    // The end day is part of the term, hence the one: the next term starts on the day after it,
    // with no gap or overlap.
    start += daysBetween(startOn, endOn) + 1
  }
}

/** Everybody comes some three days a week, and a few come although their term is over. */
function visitsOf(kit: ShopKit, book: GymBook): MemberCheckIn[] {
  const now = isoTime()
  // Counts recorded visits per term, to hold a visits plan to its limit.
  const used = new Map<RecordId, number>()
  const checkIns: MemberCheckIn[] = []
  for (let day = -35; day <= 0; day++) {
    kit.customers.forEach(({ id }, place) => {
      // In JavaScript the remainder of a negative number is negative, so 7 is added before the
      // second remainder. Day -35 with place 1 gives -100, then -2, then 5, which is a day off.
      // Three of the seven results pass, so each member comes on three days in any seven.
      if ((((day * 3 + place * 5) % 7) + 7) % 7 >= 3) return
      // Days are zero or negative here, so subtracting them keeps the remainder positive and the
      // hour between 7 and 19.
      const visit = book.visit(id, day, 7 + ((place * 3 - day) % 13), (place * 7) % 60)
      const { subId, createdAt = '' } = visit
      const hasJoined = book.memberSubs.some((sub) => sub.customerId === id && sub.startOn <= visit.date)
      // Without a covering term only places 3, 15, 27 and 39 get in, on every fifth day, and not
      // before their first term has started.
      const isLetIn = subId !== undefined || (hasJoined && place % 12 === 3 && day % 5 === 0)
      // A period plan has no visits count and an outside visit has no term; both end up without a
      // limit.
      const visits = book.memberSubs.find((sub) => sub.id === subId)?.visits ?? Number.POSITIVE_INFINITY
      const before = used.get(subId ?? '') ?? 0
      // With a limit of 12, the thirteenth visit finds before at 12 and is dropped. Today's visits
      // at a later hour than now are dropped too. Counting comes after this check, so a dropped
      // visit uses up nothing.
      if (!isLetIn || before >= visits || createdAt >= now) return
      used.set(subId ?? '', before + 1)
      checkIns.push(visit)
    })
  }
  return checkIns
}
