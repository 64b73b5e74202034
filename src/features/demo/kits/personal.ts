/** The demo of a personal space: a household's money in three currencies, month by month. */
import type { PersonalAccount } from '@/core/personal/accounts'
import { billDueDay, billPaymentId, type PersonalBill } from '@/core/personal/bills'
import { budgetId, type PersonalBudget } from '@/core/personal/budgets'
import {
  missingSeeds,
  type PersonalCategory,
  PF_SEED_GENERATION,
  seededCategoryId,
} from '@/core/personal/categories'
import type { PersonalGoal } from '@/core/personal/goals'
import type { PersonalRate } from '@/core/personal/rates'
import type { PersonalTxn, PfTxnFields } from '@/core/personal/transactions'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { addDays, addMonths, type IsoDay, isoDay, startOfMonth } from '@/core/values/days'
import type { DemoKit } from '@/features/demo/demoSeed'
import { d, rng } from '@/features/demo/toolbox/amounts'
import { at, OFFICE } from '@/features/demo/toolbox/stamps'

/**
 * Full months before the current one. Loops run from 0 to 4 inclusive, so five months are written,
 * the last of them only up to today.
 */
const MONTHS = 4

/**
 * The currencies are not required, since they follow from the accounts, yet any field of a record,
 * the id included, may be given to override what the writer fills in.
 */
export type TxnSpec = Omit<PfTxnFields, 'currency' | 'toCurrency'> & Partial<PersonalTxn>

/** Writes the records one after the other. What lies ahead is left out, and counts as none. */
export function txnWriter(accounts: readonly PersonalAccount[], today: IsoDay, first = 0) {
  const pfTxns: PersonalTxn[] = []
  let counter = first

  function add(spec: TxnSpec): void {
    // A record of today is kept. Returning before the counter moves keeps the numbering free of
    // gaps, and lets callers write whole months without checking the date themselves.
    if (spec.on > today) return
    counter++
    const known = byId(accounts)
    // Stays undefined when there is no target account or it is unknown, and the field is then left
    // out of the record.
    const toCurrency = known.get(spec.toAccountId ?? '')?.currency
    // The spec is spread last, so its own values win: bill payments bring their own id in place of
    // the numbered one. Hours follow the counter from 8 to 17, so record 1 is at 9 and record 10
    // at 8.
    pfTxns.push({
      id: `pt-${counter}`,
      currency: known.get(spec.accountId ?? '')?.currency ?? 'LYD',
      createdAt: at(spec.on, 8 + (counter % 10)),
      ...OFFICE,
      ...(toCurrency && { toCurrency }),
      ...spec,
    })
  }

  return { pfTxns, add }
}

type Writer = ReturnType<typeof txnWriter>

export const personalDemo: DemoKit = (base) => {
  const today = isoDay()
  // The first day of the month four months back. Accounts open on it, and bills, budgets and the
  // first rates are dated from it.
  const firstMonth = startOfMonth(addMonths(today, -MONTHS))
  const pfAccounts = accountsFrom(firstMonth)
  // Ids come from the same function that the transactions, bills and budgets use, so their
  // category ids match without a lookup.
  const pfCategories = missingSeeds([]).map(
    ({ key, name, kind }): PersonalCategory => ({
      id: seededCategoryId(key),
      name,
      kind,
      createdAt: at(firstMonth, 9),
      ...OFFICE,
    }),
  )
  const pfBills = billsFrom(firstMonth, today)
  // The writer needs the accounts first, as it reads each record's currency from them. All three
  // steps below push into its one list, which is therefore grouped by step and not sorted by day.
  const writer = txnWriter(pfAccounts, today)
  // The current month is written like the others; the writer drops whatever lies after today.
  for (let month = 0; month <= MONTHS; month++) writeMonth(writer, addMonths(firstMonth, month), month)
  payBills(writer, pfBills, today)
  lendAndBorrow(writer, today)

  return {
    settings: {
      ...base.settings,
      businessType: 'personal',
      merchantName: 'ماليتي الشخصية',
      personal: { home: 'LYD', currencies: ['LYD', 'USD', 'EUR'], seeds: PF_SEED_GENERATION },
    },
    pfAccounts,
    pfCategories,
    pfTxns: writer.pfTxns,
    pfBills,
    pfBudgets: budgetsFrom(firstMonth),
    pfGoals: goalsFrom(today),
    pfRates: ratesFrom(firstMonth, today),
  }
}

function accountsFrom(openingOn: IsoDay): PersonalAccount[] {
  // Opening amounts are in the account's own currency, so the 180 of the card are dollars. All
  // accounts open at 8 on the first day of the first month, which no transaction precedes.
  const row = (
    id: RecordId,
    name: string,
    kind: PersonalAccount['kind'],
    currency: string,
    opening: number,
  ): PersonalAccount => ({
    id,
    name,
    kind,
    currency,
    opening: d(opening),
    openingOn,
    createdAt: at(openingOn, 8),
    ...OFFICE,
  })
  return [
    row('pa-cash', 'المحفظة', 'cash', 'LYD', 850),
    row('pa-bank', 'حساب المرتب', 'bank', 'LYD', 4200),
    row('pa-card', 'بطاقة الدولار', 'card', 'USD', 180),
    row('pa-savings', 'حصّالة السيارة', 'savings', 'LYD', 6000),
    row('pa-euro', 'ظرف السفر', 'savings', 'EUR', 300),
    {
      ...row('pa-held', 'أمانة أخي', 'cash', 'LYD', 1500),
      custody: { person: 'أخي عمر', side: 'held' },
    },
  ]
}

const category = seededCategoryId

/** Of each month: the salary, what is put aside, and the days' spending. */
function writeMonth({ add }: Writer, start: IsoDay, month: number): void {
  // Takes the day of the month counted from 1, hence the minus one: on(1) is the start itself.
  const on = (day: number) => addDays(start, day - 1)
  add({ kind: 'income', on: on(1), accountId: 'pa-bank', amount: d(3400), categoryId: category('salary') })
  add({
    kind: 'transfer',
    on: on(2),
    accountId: 'pa-bank',
    toAccountId: 'pa-cash',
    amount: d(950),
    toAmount: d(950),
  })
  add({
    kind: 'transfer',
    on: on(3),
    accountId: 'pa-bank',
    toAccountId: 'pa-savings',
    amount: d(600),
    toAmount: d(600),
  })
  // Months 1 and 3 of the five buy dollars and bring in extra income. The transfer crosses
  // currencies, so both amounts are given: 640 dinars become 100 dollars, a price of 6.4.
  if (month % 2 === 1) {
    add({
      kind: 'transfer',
      on: on(6),
      accountId: 'pa-bank',
      toAccountId: 'pa-card',
      amount: d(640),
      toAmount: d(100),
      note: 'شراء دولار',
    })
    add({
      kind: 'income',
      on: on(18),
      accountId: 'pa-cash',
      amount: d(450),
      categoryId: category('freelance'),
      payee: 'تصميم شعار',
    })
  }

  // The seed differs from month to month, so the months don't repeat the same spending.
  const draw = rng(70 + month)
  // Stops at 28 because every month has that many days, so no spending slips into the next month.
  for (let day = 1; day <= 28; day++) {
    for (const [key, chance, low, high, payee] of HABITS) {
      // A habit that is skipped uses one draw and one that happens uses two. Adding, removing or
      // reordering habits therefore shifts every later result of the month.
      if (draw() >= chance) continue
      // The second draw picks a whole number within the range: for food, a draw of 0.5 gives 12 +
      // 0.5 * 43 = 33.5, rounded to 34.
      const amount = d(Math.round(low + draw() * (high - low)))
      add({ kind: 'expense', on: on(day), accountId: 'pa-cash', amount, categoryId: category(key), payee })
    }
  }
  add({
    kind: 'expense',
    on: on(12),
    accountId: 'pa-bank',
    amount: d(260),
    categoryId: category('familySupport'),
    payee: 'الوالدة',
  })
  // Paid from the dollar card, so the writer records this amount in USD.
  add({
    kind: 'expense',
    on: on(16),
    accountId: 'pa-card',
    amount: d(12),
    categoryId: category('digital'),
    payee: 'مساحة تخزين',
  })
}

/** How likely on a day, and between how many dinars. */
const HABITS: readonly (readonly [key: string, chance: number, low: number, high: number, payee: string])[] =
  [
    ['food', 0.62, 12, 55, 'سوق الحي'],
    ['fuel', 0.16, 8, 20, 'محطة الوقود'],
    ['delivery', 0.14, 18, 45, 'مطعم'],
    ['outings', 0.1, 10, 40, 'مقهى'],
    ['health', 0.05, 15, 60, 'صيدلية'],
    ['clothes', 0.03, 60, 120, 'محل ملابس'],
    ['care', 0.05, 10, 25, 'حلاق'],
  ]

function billsFrom(firstMonth: IsoDay, today: IsoDay): PersonalBill[] {
  // The currency is fixed here and cannot be passed in, so every bill is in dinars.
  const row = (fields: Omit<PersonalBill, 'currency' | 'createdAt'>): PersonalBill => ({
    currency: 'LYD',
    ...fields,
    createdAt: at(firstMonth, 10),
    ...OFFICE,
  })
  // The offsets count from the first of the month, so 4 means the 5th, 9 the 10th and 19 the 20th.
  // The school fee starts six days from now, so no payment is written for it.
  return [
    row({
      id: 'pb-rent',
      name: 'إيجار البيت',
      amount: d(900),
      accountId: 'pa-bank',
      categoryId: category('home'),
      rhythm: 'monthly',
      startOn: addDays(firstMonth, 4),
    }),
    row({
      id: 'pb-net',
      name: 'الإنترنت المنزلي',
      amount: d(80),
      accountId: 'pa-bank',
      categoryId: category('phone'),
      rhythm: 'monthly',
      startOn: addDays(firstMonth, 9),
    }),
    row({
      id: 'pb-power',
      name: 'الكهرباء',
      amount: d(45),
      accountId: 'pa-cash',
      categoryId: category('utilities'),
      rhythm: 'monthly',
      startOn: addDays(firstMonth, 19),
      remindDays: 5,
    }),
    row({
      id: 'pb-school',
      name: 'قسط المدرسة',
      amount: d(750),
      accountId: 'pa-bank',
      categoryId: category('school'),
      rhythm: 'quarterly',
      startOn: addDays(today, 6),
    }),
  ]
}

/** Each bill was paid on its day, but for the last one of the electricity. */
function payBills({ add }: Writer, bills: readonly PersonalBill[], today: IsoDay): void {
  for (const { id, name, amount, accountId, categoryId, rhythm, startOn } of bills) {
    // One due day for each step from 0 to 4, less those still ahead. A bill that starts in the
    // future is left with an empty list.
    const dues = Array.from({ length: MONTHS + 1 }, (_, step) => billDueDay(startOn, rhythm, step)).filter(
      (due) => due <= today,
    )
    // On the 25th the electricity has five due days and four payments; on the 10th it has four and
    // three. The latest due day that has passed thus stays open.
    for (const due of id === 'pb-power' ? dues.slice(0, -1) : dues) {
      // The id is made from the bill and its due day, and it replaces the writer's own number. It
      // differs for each due day, while billId and billDue tie the payment to the bill.
      const paid = { id: billPaymentId(id, due), billId: id, billDue: due, payee: name }
      add({ kind: 'expense', on: due, accountId, amount, categoryId, ...paid })
    }
  }
}

/**
 * Records of one loan are tied by loanId, not by the person. Of the 500 lent 200 came back,
 * leaving 300; of the 300 borrowed 100 were repaid, leaving 200. The loans' due days may lie
 * ahead, because the writer checks only the day of the record itself.
 */
function lendAndBorrow({ add }: Writer, today: IsoDay): void {
  const ago = (days: number) => addDays(today, -days)
  add({
    kind: 'lend',
    on: ago(40),
    accountId: 'pa-bank',
    amount: d(500),
    person: 'ناصر',
    loanId: 'pl-1',
    loanDue: addDays(today, 9),
  })
  add({ kind: 'collect', on: ago(15), accountId: 'pa-cash', amount: d(200), person: 'ناصر', loanId: 'pl-1' })
  add({
    kind: 'borrow',
    on: ago(25),
    accountId: 'pa-cash',
    amount: d(300),
    person: 'خالي محمد',
    loanId: 'pl-2',
    loanDue: addDays(today, 20),
  })
  add({
    kind: 'repay',
    on: ago(5),
    accountId: 'pa-cash',
    amount: d(100),
    person: 'خالي محمد',
    loanId: 'pl-2',
  })
  // A purchase paid in part: 400 of a price of 900 is paid now, and the remaining 500 have their
  // day two weeks ahead.
  add({
    kind: 'expense',
    on: ago(11),
    accountId: 'pa-bank',
    amount: d(400),
    price: d(900),
    restOn: addDays(today, 14),
    categoryId: category('furniture'),
    payee: 'خزانة ملابس',
  })
}

function budgetsFrom(firstMonth: IsoDay): PersonalBudget[] {
  // Keeps year and month only, as in '2024-03'.
  const from = firstMonth.slice(0, 7)
  const amounts = { food: 650, fuel: 60, delivery: 110, outings: 100, clothes: 150, health: 80 }
  // The keys are category keys, and the budget's id is derived from the category's, so each
  // category here has one budget.
  return Object.entries(amounts).map(([key, amount]) => ({
    id: budgetId(category(key)),
    categoryId: category(key),
    amount: d(amount),
    currency: 'LYD',
    from,
    createdAt: at(firstMonth, 11),
    ...OFFICE,
  }))
}

/**
 * Each goal is in the currency of the account it points to: dinars for the car, euros for the
 * trip. Keep the two in step when changing either.
 */
function goalsFrom(today: IsoDay): PersonalGoal[] {
  const written = { createdAt: at(addMonths(today, -MONTHS), 12), ...OFFICE }
  return [
    {
      id: 'pg-car',
      name: 'سيارة العائلة',
      target: d(25_000),
      currency: 'LYD',
      accountId: 'pa-savings',
      dueOn: addMonths(today, 20),
      ...written,
    },
    {
      id: 'pg-trip',
      name: 'سفر الصيف',
      target: d(1200),
      currency: 'EUR',
      accountId: 'pa-euro',
      dueOn: addMonths(today, 7),
      ...written,
    },
  ]
}

/**
 * A rate is dinars for one unit, so a dollar goes from 6.35 to 6.42. Each currency has a rate from
 * the first day of the demo, so none of its days lies before the first rate, and a newer one from
 * twenty days ago.
 */
function ratesFrom(firstMonth: IsoDay, today: IsoDay): PersonalRate[] {
  const rates = [
    ['USD', 6.35, firstMonth],
    ['EUR', 6.9, firstMonth],
    ['USD', 6.42, addDays(today, -20)],
    ['EUR', 7.05, addDays(today, -20)],
  ] as const
  return rates.map(([currency, rate, on], place) => ({
    id: `px-${place + 1}`,
    currency,
    rate,
    base: 'LYD',
    on,
    createdAt: at(on, 9),
    ...OFFICE,
  }))
}
