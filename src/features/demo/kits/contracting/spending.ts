/** The demo contractor's subcontractors, the cash in his people's hands, and what the office pays itself. */
import type { Expense } from '@/core/expenses/expense'
import { ACCOUNT } from '@/core/money/chart'
import { custodyAccount, type StaffCustody } from '@/core/projects/site/custody'
import type { Subcontract } from '@/core/projects/subcontracts/subcontracts'
import type { RecordId } from '@/core/records/record'
import { d } from '@/features/demo/toolbox/amounts'
import type { DayFrom } from '@/features/demo/toolbox/dayFrom'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import { ACCOUNTS, at, OFFICE } from '@/features/demo/toolbox/stamps'
import { type ContractingBook, HOUSE, VILLA } from './contractingBook'
import { AREA, SITE2 } from './contracts'

/**
 * Writes straight into the book and returns nothing. The subcontracts passed in must include
 * `sc-electric` and `sc-sealing`, which are looked up by id.
 */
export function useSubcontractors(
  book: ContractingBook,
  subcontracts: readonly Subcontract[],
  day: DayFrom,
): void {
  const electric = rowIn(subcontracts, 'sc-electric')
  // The same amount goes into the expense, the hold and the claim below. It is kept in one
  // constant so that what was paid in advance and what the claim takes into account cannot drift
  // apart.
  const advance = d(1600)
  const [advancedOn, paidOn] = [day(-45), day(-17)]
  const { supplierId } = electric
  // Two bank payments to the same subcontractor: the advance, which the hold below refers to by
  // its id `x-electric`, and a later 3000 on account, which has no hold.
  book.written.expenses.push(
    {
      id: 'x-electric',
      date: advancedOn,
      amount: advance,
      method: 'bank',
      supplierId,
      projectId: VILLA,
      note: `دفعة مقدمة · ${electric.scope}`,
      createdAt: at(advancedOn, 13),
      ...ACCOUNTS,
    },
    {
      id: 'xp-electric',
      date: paidOn,
      amount: d(3000),
      method: 'bank',
      supplierId,
      projectId: VILLA,
      note: 'دفعة على الحساب',
      createdAt: at(paidOn, 13),
      ...ACCOUNTS,
    },
  )
  // Marks the first payment as an advance by tying the expense to the subcontract. Both
  // `expenseId` and the part of the id after `advance_` repeat the expense's id, so renaming the
  // expense means changing all three.
  book.written.projectHolds.push({
    id: 'advance_x-electric',
    projectId: VILLA,
    party: 'supplier',
    partyId: supplierId,
    kind: 'advance',
    amount: advance,
    date: advancedOn,
    expenseId: 'x-electric',
    subcontractId: electric.id,
    createdAt: at(advancedOn, 13),
  })
  // The claim is dated a week after the advance of day -45, so the advance exists before it is
  // counted. The sealing work had none, hence the 0.
  book.subClaim('sub-electric', electric, day(-38), 7000, advance)
  book.subClaim('sub-sealing', rowIn(subcontracts, 'sc-sealing'), day(-33), 4200, 0)
}

/**
 * Feeds, spending and the return must balance for each holder, and no expense should come before
 * the cash that covers it. Check the running sums below when changing an amount or a day.
 */
export function useCustodies(book: ContractingBook, custodies: readonly StaffCustody[], day: DayFrom): void {
  const [engineer, buyer] = [rowIn(custodies, 'cu-engineer'), rowIn(custodies, 'cu-buyer')]
  // The engineer gets 5000 + 3000 = 8000 and spends 7820, which leaves 180. The second feed has to
  // come before day -3: by then only 760 of the first is left, too little for the 3400 spent that
  // day.
  book.feed('tr-cu-1', engineer, 5000, day(-28), 'cash', 1)
  book.feed('tr-cu-3', buyer, 6000, day(-18), 'bank')
  book.feed('tr-cu-2', engineer, 3000, day(-9), 'cash', 2)
  const returnedOn = day(-6)
  // The buyer hands back exactly what is left: 6000 - 2900 - 1650 - 700 = 750. The return on day
  // -6 follows his last purchase on day -8 and brings his custody to zero.
  book.written.transfers.push({
    id: 'tr-cu-4',
    date: returnedOn,
    from: custodyAccount(buyer.methodId),
    to: ACCOUNT.cash,
    amount: d(750),
    note: `إرجاع من عهدة ${buyer.holderName} للشركة`,
    custodyId: buyer.id,
    createdAt: at(returnedOn, 16),
    ...OFFICE,
  })

  // Grouped by holder, not by date: the engineer's six expenses come first, then the buyer's
  // three, which start again at day -17.
  book.fromCustody('x-cu-1', engineer, 1360, day(-26), VILLA, 'إسمنت 40 كيس من البركة')
  book.fromCustody('x-cu-2', engineer, 420, day(-21), VILLA, 'نقل حديد للموقع')
  book.fromCustody('x-cu-3', engineer, 2150, day(-12), HOUSE, 'بلوك 20 للدور الأرضي')
  book.fromCustody('x-cu-4', engineer, 310, day(-7), HOUSE, 'مسامير وأسلاك ربط')
  book.fromCustody('x-cu-5', engineer, 3400, day(-3), VILLA, 'خشب شدة وتأجير سقالات')
  book.fromCustody('x-cu-6', engineer, 180, day(-1), VILLA, 'ماء للخلطة')
  book.fromCustody('x-cu-7', buyer, 2900, day(-17), VILLA, 'دهان وأدوات تشطيب')
  book.fromCustody('x-cu-8', buyer, 1650, day(-11), HOUSE, 'مواد سباكة')
  book.fromCustody('x-cu-9', buyer, 700, day(-8), HOUSE, 'أبواب حديد مؤقتة')
}

/**
 * Unlike the two functions above, this one leaves the book alone and returns the rows, so the
 * caller has to add them.
 */
export function officeExpenses(day: DayFrom): Expense[] {
  const row = (
    id: RecordId,
    offset: number,
    dinars: number,
    note: string,
    fields: Pick<Expense, 'method'> & Partial<Expense>,
  ): Expense => {
    const date = day(offset)
    // `fields` is spread after the basic values and could replace them, but the creation time and
    // the office stamp come last and win.
    return { id, date, amount: d(dinars), note, ...fields, createdAt: at(date, 13), ...OFFICE }
  }
  // What a row is for shows in its fields: a category, a work item of a project, or a supplier for
  // the payment on account. `x-rent` occurs both as a row's id and as a category's id, which are
  // separate fields. The rows are not in date order, so code that needs one has to sort them.
  return [
    row('x-permit', -69, 900, 'رخصة البناء', { method: 'bank', categoryId: 'x-fees', projectId: HOUSE }),
    row('x-wood', -56, 1450, 'خشب طوبار للأساسات', {
      method: 'cash',
      projectId: HOUSE,
      workItemId: 'wi-dig',
    }),
    row('x-fence', -41, 2300, 'أعمدة السور وشبكه', {
      method: 'bank',
      projectId: HOUSE,
      workItemId: 'wi-fence',
    }),
    row('x-rent', -35, 1200, 'إيجار المكتب', { method: 'bank', categoryId: 'x-rent' }),
    row('x-tiles', -24, 5200, 'بلاط ولاصق', { method: 'bank', categoryId: 'x-supl', projectId: AREA }),
    row('x-paint', -19, 3100, 'دهانات ومعجون', { method: 'bank', categoryId: 'x-supl', projectId: AREA }),
    row('x-crew-1', -26, 9500, 'أجور فريق التشطيب', {
      method: 'bank',
      categoryId: 'x-wage',
      projectId: AREA,
    }),
    row('x-gypsum', -9, 6400, 'جبس بورد وإنارة', { method: 'bank', categoryId: 'x-supl', projectId: AREA }),
    row('x-crew-2', -6, 5200, 'أجور فريق التشطيب', { method: 'bank', categoryId: 'x-wage', projectId: AREA }),
    row('x-footing', -34, 5000, 'صب أساسات السور', { method: 'bank', projectId: SITE2 }),
    row('x-crew-3', -8, 6000, 'أجور فريق البناء', { method: 'bank', categoryId: 'x-wage', projectId: SITE2 }),
    row('x-sand', -46, 2600, 'رمل وحصى', { method: 'bank', categoryId: 'x-supl', projectId: SITE2 }),
    row('x-formwork', -8, 2600, 'خشب طوبار وتركيبه للسقف', {
      method: 'cash',
      projectId: HOUSE,
      workItemId: 'wi-slab',
    }),
    row('x-rent-2', -5, 1200, 'إيجار المكتب', { method: 'bank', categoryId: 'x-rent' }),
    row('xp-cement', -30, 5000, 'دفعة على الحساب', { method: 'bank', supplierId: 's-cement' }),
  ]
}
