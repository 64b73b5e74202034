/** Voiding a sale. The sale stays as it was: a return against it carries the goods, the money and the reason. */

import { cancelOrderForVoid } from '@/books/food/cancelOrder'
import { getSettings } from '@/books/frame/settings'
import { refuseWhileEffectsLoad } from '@/books/frame/stillLoading'
import { newLine } from '@/books/frame/turns'
import type { AuditApproval } from '@/core/activity/auditEvent'
import { invoiceSnapshot } from '@/core/activity/snapshots'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { sumPayments } from '@/core/sales/payment'
import { saleLineKey } from '@/core/sales/returns'
import { type VoidPlan, voidPlan } from '@/core/sales/voidPlan'
import { approvalLimits, needsApproval } from '@/core/till/approvals'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { getData, storedRow } from '@/store/state/snapshot'
import { hasAnyApprover } from '@/store/team/approvers'
import { getActingRole } from '@/store/team/capabilities'
import { recordAudit } from '@/store/team/recordAudit'
import { addPayment } from './collect'
import { createCustomerReturn } from './customerReturn'

export type VoidOptions = {
  /** Kept in the audit trail. A void that needs one fails without it. */
  readonly approval?: AuditApproval
  /** Whether the kitchen had made the sale's order. Only an explicit no puts its goods back in stock. */
  readonly made?: boolean
  readonly date?: IsoDay
}

export type Voided = { readonly id: RecordId; readonly refunded: MoneyAmount; readonly cash: MoneyAmount }

const REFUND_NOTE = 'ردّ عند إلغاء البيع'

/** Its steps take turns of their own. */
const afterOtherVoids = newLine()

/** Fails with "void_needs_reason", "void_not_a_sale", "void_nothing_left" or "void_needs_approval", before any write. */
export function voidSale(saleId: RecordId, typedReason: string, options: VoidOptions = {}): Promise<Voided> {
  return afterOtherVoids(async () => {
    const { approval, made = true, date = isoDay() } = options
    const reason = typedReason.trim()
    if (!reason) throw new Error('void_needs_reason')
    const sale = storedRow('invoices', saleId)
    if (sale?.type !== 'sale') throw new Error('void_not_a_sale')
    refuseWhileEffectsLoad()
    if (!approval && (await needsManager(sale))) throw new Error('void_needs_approval')

    const { decimals } = await getSettings()
    const plan = voidPlan(sale, getData(), decimals)
    const id = await writeReturn(sale, plan, { reason, date, isUsedUp: Boolean(sale.orderId) && made })
    if (!id) throw new Error('void_nothing_left')

    const refunded = sumPayments(plan.refunds)
    const refunds = plan.refunds.map(({ method, amount }) => ({ method, amount }))
    // Before the remaining steps: should one of them fail, the void stands all the same.
    recordAudit({
      action: 'void',
      coll: 'invoices',
      docId: sale.id,
      label: `بيع #${sale.number}`,
      reason,
      amount: refunded,
      before: invoiceSnapshot(sale),
      after: { returnId: id, refunded, refunds },
      approval,
    })

    for (const { amount, method, bankAccountId } of plan.refunds.slice(1)) {
      await addPayment(id, amount, method, date, REFUND_NOTE, bankAccountId)
    }
    if (sale.orderId) await cancelOrderForVoid(sale.orderId, reason, made)
    return { id, refunded, cash: sumPayments(refunds.filter(({ method }) => method === 'cash')) }
  })
}

/** Where nobody can tell whether a manager has a PIN, one is taken to have. */
async function needsManager({ total }: InvoiceRecord): Promise<boolean> {
  const situation = { limits: approvalLimits(await getSettings()), role: getActingRole().role, anyPin: true }
  return needsApproval('void', { amount: total }, situation) && (await hasAnyApprover()) !== false
}

type ReturnTerms = { readonly reason: string; readonly date: IsoDay; readonly isUsedUp: boolean }

function writeReturn(sale: InvoiceRecord, { allocations, refunds: [first] }: VoidPlan, terms: ReturnTerms) {
  return createCustomerReturn(sale, {
    allocations,
    restock: Object.fromEntries(allocations.map((line) => [saleLineKey(line), !terms.isUsedUp])),
    refundCash: first?.amount,
    method: first?.method,
    bankAccountId: first?.bankAccountId,
    reason: `إلغاء البيع: ${terms.reason}`,
    date: terms.date,
    quietAudit: true,
  })
}
