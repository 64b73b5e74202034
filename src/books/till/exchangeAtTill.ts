/** Sold goods that come back against others: a return and a new sale, written as one. */
import { getSettings } from '@/books/frame/settings'
import { refuseWhileEffectsLoad } from '@/books/frame/stillLoading'
import { afterwards, together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { sellsDevices } from '@/books/sales/copyInvoice'
import { plannedReturn } from '@/books/sales/customerReturn'
import { needsManager } from '@/books/sales/managersConsent'
import { storedPaymentsOf } from '@/books/sales/paymentsOf'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import type { AuditApproval, AuditInput } from '@/core/activity/auditEvent'
import { NO_SUCH_PRODUCT } from '@/core/catalogue/product'
import { newId, type RecordId } from '@/core/records/record'
import { exchangedSaleId } from '@/core/sales/builtOn'
import { customerLabel, type InvoiceLine, type InvoiceRecord } from '@/core/sales/invoice'
import { sumPayments } from '@/core/sales/payment'
import { capAllocations, type ReturnAllocation } from '@/core/sales/returns'
import { linesLeftOn } from '@/core/sales/voidPlan'
import {
  backTotal,
  EXCHANGE_REASON,
  type ExchangeFigures,
  exchangeFigures,
  exchangeNote,
  outTotal,
  refundRoom,
} from '@/core/till/exchange'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'

export type ExchangeInput = {
  /** Made by the form when it opens, so that a second press exchanges nothing more. */
  readonly id?: RecordId
  readonly saleId: RecordId
  readonly back: readonly Pick<ReturnAllocation, 'lineIndex' | 'qty'>[]
  readonly out: readonly {
    readonly productId: RecordId
    readonly qty: number
    readonly unitPrice: MoneyAmount
  }[]
  /** Pays the difference. */
  readonly method?: string
  /** What the customer is owed stays on his account. */
  readonly keepCredit?: boolean
  readonly bankAccountId?: RecordId
  /** A manager's consent to handing money back. */
  readonly approval?: AuditApproval
  readonly date?: IsoDay
}

export type Exchanged = {
  readonly returnId: RecordId
  /** Of the new goods. */
  readonly saleId: RecordId
  readonly figures: ExchangeFigures
}

const NOT_A_SALE = 'هذه الفاتورة ليست فاتورة بيع.'
const NOTHING_LEFT = 'لا يوجد في هذه الفاتورة ما يمكن استبداله. ربما أُرجع من قبل.'
/** Its numbers are chosen on a sale of its own. */
const NEEDS_NUMBERS = 'هذا الصنف يُباع برقمه التسلسلي. سجّل الراجع، ثم بِع الجديد في فاتورة.'
const NOTHING_TAKEN = 'اختر القطعة التي يأخذها الزبون بدلًا منها.'
const NEEDS_APPROVAL = 'ما يُردّ للزبون فوق الحدّ الذي وضعه المحل، فيلزمه مدير. أعد المحاولة ليعتمده.'
const NEEDS_METHOD = 'على الزبون فرق في السعر. اختر طريقة الدفع.'

export function exchangeAtTill(input: ExchangeInput): Promise<Exchanged> {
  return inTurn(async () => {
    const { id: returnId = newId(), method, date = isoDay(), bankAccountId } = input
    const earlier = exchangedBefore(returnId)
    if (earlier) return earlier

    const sale = storedRow('invoices', input.saleId)
    if (sale?.type !== 'sale') throw new LedgerRefusal(NOT_A_SALE)
    refuseWhileEffectsLoad()
    const allocations = returnedOf(sale, input)
    const items = input.out.filter(({ qty }) => qty > 0).map(itemOf)
    if (items.length === 0) throw new LedgerRefusal(NOTHING_TAKEN)

    const { decimals, defaultTaxRate: taxRate = 0 } = await getSettings()
    const { invoices, payments } = getData()
    const figures = exchangeFigures({
      back: backTotal(sale, allocations, decimals, invoices),
      out: outTotal(items, decimals, taxRate),
      room: refundRoom(sale, invoices, payments),
      named: Boolean(sale.customerId),
      keepCredit: input.keepCredit ?? false,
    })
    const { refund, leg, due, handBack } = figures
    if (due > 0 && !method && !sale.customerId) throw new LedgerRefusal(NEEDS_METHOD)
    if (handBack > 0 && !input.approval && (await needsManager('refund', handBack))) {
      throw new LedgerRefusal(NEEDS_APPROVAL)
    }

    const returned = await plannedReturn(sale, {
      id: returnId,
      allocations,
      refundCash: refund,
      reason: EXCHANGE_REASON,
      date,
    })
    if (!returned) throw new LedgerRefusal(NOTHING_LEFT)
    const { customerId, customerName, customerPhone } = returned.invoice
    const taken = await plannedInvoice(
      {
        id: exchangedSaleId(returnId),
        type: 'sale',
        customerId,
        customerName,
        customerPhone,
        date,
        items,
        taxRate,
        paymentType: due > 0 && !method ? 'credit' : 'cash',
        notes: exchangeNote(sale.number),
        initialPaid: leg,
        alsoPaid: method ? [{ amount: due, method, bankAccountId, note: EXCHANGE_REASON }] : undefined,
      },
      returned,
    )
    const event: AuditInput = {
      action: 'refund',
      coll: 'invoices',
      docId: returnId,
      label: customerLabel(sale),
      reason: EXCHANGE_REASON,
      amount: handBack,
      after: { refund: handBack, method: 'cash', exchange: taken.invoice.id, from: sale.id },
      approval: input.approval,
    }
    await together((writes) => {
      returned.write(writes)
      taken.write(writes)
      if (handBack > 0) afterwards(writes, () => recordAudit(event))
    })
    return { returnId, saleId: taken.invoice.id, figures }
  })
}

/** What the first press did, from its two documents. */
function exchangedBefore(returnId: RecordId): Exchanged | undefined {
  const [returned, taken] = [returnId, exchangedSaleId(returnId)].map((id) => storedRow('invoices', id))
  if (!returned) return undefined
  const figures = exchangeFigures({
    back: returned.total,
    out: taken?.total ?? 0,
    room: sumPayments(storedPaymentsOf(returnId)),
    named: Boolean(returned.customerId),
    keepCredit: false,
  })
  return { returnId, saleId: exchangedSaleId(returnId), figures }
}

/** As much of what was asked for as has not come back before. */
function returnedOf(sale: InvoiceRecord, { back }: ExchangeInput): ReturnAllocation[] {
  const wanted = back.filter(({ qty }) => qty > 0).map((line) => ({ ...line, invoiceId: sale.id }))
  const { ok } = capAllocations(wanted, linesLeftOn(sale, getData().invoices))
  if (ok.length === 0) throw new LedgerRefusal(NOTHING_LEFT)
  return ok
}

function itemOf({ productId, qty, unitPrice }: ExchangeInput['out'][number]): InvoiceLine {
  const product = storedRow('catalog', productId)
  if (!product) throw new LedgerRefusal(NO_SUCH_PRODUCT)
  if (sellsDevices(productId)) throw new LedgerRefusal(NEEDS_NUMBERS)
  const price = Math.max(0, roundHalfUp(unitPrice))
  return { productId, name: product.name, qty, unitPrice: price, costAtSale: product.costPrice }
}
