/** What the demo contractor has billed on each of his projects, and what his clients have paid. */
import { areaValue } from '@/core/projects/contract/areaContract'
import type { RecordId } from '@/core/records/record'
import type { Payment } from '@/core/sales/payment'
import { d } from '@/features/demo/toolbox/amounts'
import type { DayFrom } from '@/features/demo/toolbox/dayFrom'
import { at, OFFICE } from '@/features/demo/toolbox/stamps'
import { type ContractingBook, VILLA } from './contractingBook'
import { AREA, SITE2 } from './contracts'

/**
 * In dinars, not yet passed through `d`.
 */
export const ADVANCE = 18_000

/**
 * Receipts are numbered by hand in the order of their dates, across several helpers: the advance
 * takes 1, the batches are given 2 and 6, and `collect` uses 3, 4, 5, 7 and 8. A payment put in
 * between means numbering the later ones anew, and the counter in the settings must stay above the
 * last.
 */
export function billProjects(book: ContractingBook, day: DayFrom): void {
  const work = (name: string, dinars: number) => ({ name, qty: 1, unitPrice: d(dinars), costAtSale: 0 })
  const collect = (receiptNumber: number, payment: Omit<Payment, 'receiptNumber' | 'groupId'>, hour = 12) =>
    book.written.payments.push({
      ...payment,
      receiptNumber,
      groupId: `rg-${receiptNumber}`,
      createdAt: at(payment.date, hour),
      ...OFFICE,
    })
  // Both `offset` and `due` count from today, not from each other: -52 and -50 make an invoice due
  // two days after its date.
  const plan = (id: RecordId, number: number, offset: number, due: number, label: string, dinars: number) => {
    const name = `${label} · سور ومخازن سوق الجمعة`
    const dates = { date: day(offset), dueDate: day(due) }
    return book.sale({
      id,
      number,
      ...dates,
      customerId: 'c-area',
      projectId: SITE2,
      items: [work(name, dinars)],
    })
  }

  book.receiveAhead('advance', VILLA, {
    id: 'e-advance',
    date: day(-84),
    dinars: ADVANCE,
    receiptNumber: 1,
    note: 'دفعة مقدمة',
  })
  // The planned items come to 28,000, which leaves 6,000 of the 34,000 without a plan.
  book.batch('e-fund-1', day(-70), 34_000, 2, [
    { id: 'wi-dig', name: 'الحفر والأساسات', planned: d(19_000) },
    { id: 'wi-fence', name: 'السور الخارجي', qty: 60, unit: 'م', planned: d(9000) },
  ])
  const first = book.claim('inv-101', 101, day(-60), day(-50), [
    work('الحفر والأساسات', 24_000),
    work('أعمدة وجدران الدور الأرضي', 14_000),
  ])
  // All but 3,800 is paid, a tenth of the 38,000 of work on this claim, so the invoice stays open
  // by that much.
  collect(3, {
    id: 'pm-villa-1',
    invoiceId: first.id,
    amount: first.total - d(3800),
    date: day(-57),
    method: 'cash',
  })
  const fence = plan('inv-102', 102, -52, -50, 'بعد صب الأساسات', 18_000)
  collect(4, { id: 'pm-site2-1', invoiceId: fence.id, amount: fence.total, date: day(-44), method: 'cash' })
  const second = book.claim('inv-103', 103, day(-36), day(-22), [
    work('سقف الدور الأرضي', 27_000),
    work('أعمدة الدور الأول', 15_000),
  ])
  plan('inv-105', 105, -31, -16, 'بعد بناء السور', 15_000)

  const measured = book.areaClaim('inv-106', 106, day(-30), AREA, 420)
  // The rate is read from the claim itself, so the payment follows the contract's price. The 420
  // below must equal the area claimed above. A claim without items would give a rate of 0.
  const rate = measured.items[0]?.unitPrice ?? 0
  collect(
    5,
    {
      id: 'pm-area-1',
      invoiceId: measured.id,
      amount: areaValue({ total: 420, rate }),
      date: day(-27),
      method: 'bank',
      note: 'مستخلص المتر الأول',
    },
    8,
  )
  book.batch('e-fund-2', day(-10), 40_000, 6, [
    { id: 'wi-slab', name: 'سقف الدور الأرضي', qty: 180, unit: 'م²', planned: d(32_000) },
    { id: 'wi-blocks', name: 'مباني الطوب', planned: d(6000) },
  ])
  book.areaClaim('inv-107', 107, day(-9), AREA, 310)
  // Pays 20,000 against a claim for 42,000 of work, so the second claim is settled only in part.
  collect(7, { id: 'pm-villa-2', invoiceId: second.id, amount: d(20_000), date: day(-7), method: 'bank' })
  // `plan` wrote this invoice for 15,000 of work, due on day -16. The 6,000 come twelve days late
  // and leave the rest overdue.
  collect(8, { id: 'pm-site2-2', invoiceId: 'inv-105', amount: d(6000), date: day(-4), method: 'cash' })
}
