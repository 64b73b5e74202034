/** Voiding a sale. The sale stays as it was: a return against it carries the goods, the money and the reason. */

import { cancelledOrder } from '@/books/food/cancelOrder'
import { afterwards } from '@/books/frame/followUps'
import { getSettings } from '@/books/frame/settings'
import { refuseWhileEffectsLoad } from '@/books/frame/stillLoading'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { newPayment } from '@/books/parties/putPayment'
import { tellCountsSince } from '@/books/stock/acrossPhones'
import type { AuditApproval, AuditInput } from '@/core/activity/auditEvent'
import { invoiceSnapshot } from '@/core/activity/snapshots'
import { bankFor } from '@/core/money/paymentMethods'
import { discountOnAccount } from '@/core/parties/discountOnAccount'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type Payment, sumPayments } from '@/core/sales/payment'
import { returnsOfSale, saleLineKey } from '@/core/sales/returns'
import { type VoidedGoods, type VoidPlan, voidPlan } from '@/core/sales/voidPlan'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { batchPut } from '@/store/writes/batch'
import { plannedReturn } from './customerReturn'
import { needsManager } from './managersConsent'

export type VoidOptions = {
  /** Kept in the audit trail. A void that needs one fails without it. */
  readonly approval?: AuditApproval
  /**
   * Whether what was to be made for the customer is made: its parts are used up then. Unless told otherwise, a kitchen's
   * order is, and nothing else.
   */
  readonly made?: boolean
  /** False keeps the other goods out of the stock: they are damaged. */
  readonly restock?: boolean
  /** What was taken off the customer's account was a discount on these goods, and is gone with them. */
  readonly endsDiscount?: boolean
  /** The user whose drawer the cash comes out of, where that is not the writer. */
  readonly drawerOf?: string
  readonly date?: IsoDay
}

export type Voided = { readonly id: RecordId; readonly refunded: MoneyAmount; readonly cash: MoneyAmount }

const REFUND_NOTE = 'ردّ عند إلغاء البيع'

const NOT_A_SALE = 'هذا المستند ليس فاتورة بيع، فلا يُلغى.'
const NOTHING_LEFT = 'كل أصناف هذه الفاتورة رجعت من قبل، فما بقي فيها شيء يُلغى.'
const NEEDS_APPROVAL = 'هذا البيع فوق الحدّ الذي وضعه المحل، فيلزمه مدير. اطلب منه أن يلغيه من حسابه.'

export function voidSale(saleId: RecordId, typedReason: string, options: VoidOptions = {}): Promise<Voided> {
  return inTurn(async () => {
    const { approval, restock = true, endsDiscount, drawerOf, date = isoDay() } = options
    const reason = typedReason.trim()
    if (!reason) throw new LedgerRefusal('اكتب سبب الإلغاء أولًا.', 'void_needs_reason')
    const sale = storedRow('invoices', saleId)
    if (sale?.type !== 'sale') throw new LedgerRefusal(NOT_A_SALE, 'void_not_a_sale')
    const { made = Boolean(sale.orderId) } = options
    refuseWhileEffectsLoad()
    // Where nobody can tell whether a manager has a PIN, one is taken to have.
    if (!approval && (await needsManager('void', sale.total)) !== false)
      throw new LedgerRefusal(NEEDS_APPROVAL, 'void_needs_approval')

    const { decimals } = await getSettings()
    const plan = voidPlan(sale, getData(), decimals)
    const id = voidReturnId(saleId)
    const isBack = { made: !made, shelf: restock, none: true }
    const waivedBack = endsDiscount ? discountOnAccount(getData(), saleId) : 0
    const planned = await returnOf(sale, plan, { id, reason, date, drawerOf, isBack, waivedBack })
    if (!planned) throw new LedgerRefusal(NOTHING_LEFT, 'void_nothing_left')
    const cancelOrder = sale.orderId ? await cancelledOrder(sale.orderId, reason, made) : undefined

    const refunded = sumPayments(plan.refunds)
    const refunds = plan.refunds.map(({ method, amount }) => ({ method, amount }))
    await together((writes) => {
      planned.write(writes)
      tellCountsSince(writes, sale)
      for (const [at, refund] of plan.refunds.entries()) {
        if (at > 0) batchPut(writes, 'payments', refundOn(planned.invoice, refund, at, drawerOf))
      }
      cancelOrder?.(writes)
      const event: AuditInput = {
        action: 'void',
        coll: 'invoices',
        docId: sale.id,
        label: `بيع #${sale.number}`,
        reason,
        amount: refunded,
        before: invoiceSnapshot(sale),
        after: { returnId: id, refunded, refunds },
        approval,
      }
      afterwards(writes, () => recordAudit(event))
    })
    return { id, refunded, cash: sumPayments(refunds.filter(({ method }) => method === 'cash')) }
  })
}

/** From the sale and how often goods came back of it, so that two phones offline void it once. */
function voidReturnId(saleId: RecordId, at = returnsOfSale(getData().invoices, saleId).length): RecordId {
  const id = `${saleId}-void-${at}`
  // There were more of them when it was voided before, and one was deleted since.
  return storedRow('invoices', id) ? voidReturnId(saleId, at + 1) : id
}

/** The first refund goes with the return itself. */
function refundOn(
  { id, date }: InvoiceRecord,
  { amount, method, bankAccountId }: VoidPlan['refunds'][number],
  at: number,
  drawerOf: string | undefined,
): Payment {
  const money = { invoiceId: id, amount, date, method, bankAccountId: bankFor(method, bankAccountId) }
  return newPayment({
    ...money,
    drawerOf: method === 'cash' ? drawerOf : undefined,
    id: `${id}-refund-${at}`,
    note: REFUND_NOTE,
  })
}

type ReturnTerms = {
  readonly id: RecordId
  readonly reason: string
  readonly date: IsoDay
  readonly drawerOf: string | undefined
  readonly isBack: Readonly<Record<VoidedGoods, boolean>>
  readonly waivedBack: MoneyAmount
}

function returnOf(sale: InvoiceRecord, { allocations, refunds: [first] }: VoidPlan, terms: ReturnTerms) {
  return plannedReturn(sale, {
    id: terms.id,
    allocations,
    restock: Object.fromEntries(allocations.map((line) => [saleLineKey(line), terms.isBack[line.goods]])),
    refundCash: first?.amount,
    waivedBack: terms.waivedBack,
    method: first?.method,
    bankAccountId: first?.bankAccountId,
    drawerOf: first?.method === 'cash' ? terms.drawerOf : undefined,
    reason: `إلغاء البيع: ${terms.reason}`,
    date: terms.date,
  })
}
