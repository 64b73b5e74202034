/** Sold goods that come back against others: a return and a new sale, written as one. */
import { cancelledDishes } from '@/books/food/cancelOrder'
import { plannedOrder } from '@/books/food/counterOrders'
import { afterwards } from '@/books/frame/followUps'
import { getSettings } from '@/books/frame/settings'
import { refuseWhileEffectsLoad } from '@/books/frame/stillLoading'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { sellsDevices } from '@/books/sales/copyInvoice'
import { plannedReturn, type ReturnRequest } from '@/books/sales/customerReturn'
import { needsManager } from '@/books/sales/managersConsent'
import { storedPaymentsOf } from '@/books/sales/paymentsOf'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import type { AuditApproval, AuditInput } from '@/core/activity/auditEvent'
import { packCost } from '@/core/catalogue/packs'
import { NO_SUCH_PRODUCT } from '@/core/catalogue/product'
import { cartItems } from '@/core/food/cartItems'
import type { OrderChannel } from '@/core/food/kitchen'
import type { CounterOrder } from '@/core/food/order'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { exchangedSaleId, FROM_EXCHANGE } from '@/core/sales/builtOn'
import { customerLabel, type InvoiceRecord, NO_DISCOUNT } from '@/core/sales/invoice'
import { sumPayments } from '@/core/sales/payment'
import { capAllocations, type ReturnAllocation, saleLineKey } from '@/core/sales/returns'
import { goodsOn, linesLeftOn } from '@/core/sales/voidPlan'
import { unitStatesIn, unitsOutOn } from '@/core/stock/unitStates'
import type { CartLine } from '@/core/till/cart'
import { type CartDish, newLineKey } from '@/core/till/cartLines'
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
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { orderOf } from './sellAtTill'

/** A dish comes with all that was chosen for it. Other goods are named, and cost, what the catalogue says. */
export type TakenGoods = Partial<CartDish> & {
  readonly productId: RecordId
  readonly qty: number
  readonly unitPrice: MoneyAmount
}

export type ExchangeInput = {
  /** Made by the form when it opens, so that a second press exchanges nothing more. */
  readonly id?: RecordId
  readonly saleId: RecordId
  readonly back: readonly Pick<ReturnAllocation, 'lineIndex' | 'qty'>[]
  /** The numbered devices among them. Needed where a line has more of them left than come back. */
  readonly units?: ReturnRequest['units']
  readonly out: readonly TakenGoods[]
  /**
   * Whether what comes back and was to be made for the customer is made: its parts are used up then. Unless told otherwise, a
   * kitchen's order is, and nothing else.
   */
  readonly made?: boolean
  /** Pays the difference. */
  readonly method?: string
  /** What the customer is owed stays on his account. */
  readonly keepCredit?: boolean
  readonly bankAccountId?: RecordId
  /** A manager's consent to handing money back. */
  readonly approval?: AuditApproval
  readonly date?: IsoDay
  /** Given, the kitchen gets an order for the new goods, and the sale's notes name that order. */
  readonly order?: Pick<CounterOrder, 'channel'>
}

export type Exchanged = {
  readonly returnId: RecordId
  /** Of the new goods. */
  readonly saleId: RecordId
  readonly figures: ExchangeFigures
  /** That the kitchen calls out. */
  readonly orderNumber?: string
}

const NOT_A_SALE = 'هذه الفاتورة ليست فاتورة بيع.'
const NOTHING_LEFT = 'لا يوجد في هذه الفاتورة ما يمكن استبداله. ربما أُرجع من قبل.'
/** Its numbers are chosen on a sale of its own. */
const NEEDS_NUMBERS = 'هذا الصنف يُباع برقمه التسلسلي. سجّل الراجع، ثم بِع الجديد في فاتورة.'
const WHICH_DEVICE = 'بيع في هذا السطر أكثر من جهاز. اختر رقم الجهاز الذي رجع.'
const NOTHING_TAKEN = 'اختر القطعة التي يأخذها الزبون بدلًا منها.'
const NEEDS_APPROVAL = 'ما يُردّ للزبون فوق الحدّ الذي وضعه المحل، فيلزمه مدير. أعد المحاولة ليعتمده.'
const NEEDS_METHOD = 'على الزبون فرق في السعر. اختر طريقة الدفع.'

export function exchangeAtTill(input: ExchangeInput): Promise<Exchanged> {
  return inTurn(async () => {
    const { id: returnId = newId(), method, date = isoDay(), bankAccountId } = input
    const earlier = await exchangedBefore(returnId)
    if (earlier) return earlier

    const sale = storedRow('invoices', input.saleId)
    if (sale?.type !== 'sale') throw new LedgerRefusal(NOT_A_SALE)
    const { made = Boolean(sale.orderId) } = input
    refuseWhileEffectsLoad()
    const allocations = returnedOf(sale, input)
    const lines = input.out.filter(({ qty }) => qty > 0).map(lineOf)
    const items = cartItems(lines)
    if (items.length === 0) throw new LedgerRefusal(NOTHING_TAKEN)

    const { decimals, defaultTaxRate: taxRate = 0 } = await getSettings()
    const { invoices, payments, catalog } = getData()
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

    const isUsedUp = ({ lineIndex }: ReturnAllocation) => made && goodsOn(sale, lineIndex, catalog) === 'made'
    const returned = await plannedReturn(sale, {
      id: returnId,
      allocations,
      units: input.units,
      restock: Object.fromEntries(allocations.map((line) => [saleLineKey(line), !isUsedUp(line)])),
      refundCash: refund,
      reason: EXCHANGE_REASON,
      date,
    })
    if (!returned) throw new LedgerRefusal(NOTHING_LEFT)
    const unmade = allocations.filter((line) => !isUsedUp(line))
    const callOff = await cancelledDishes(sale, unmade, returnId, EXCHANGE_REASON)
    const { customerId, customerName, customerPhone, projectId } = returned.invoice
    const id = exchangedSaleId(returnId)
    const channel = orderTypeOf(sale, input)
    const cart = { lines, discount: NO_DISCOUNT, customerId, customerName }
    const placed = input.order && plannedOrder({ channel, cart, invoiceId: id, day: date })
    const taken = await plannedInvoice(
      {
        id,
        type: 'sale',
        source: FROM_EXCHANGE,
        customerId,
        customerName,
        customerPhone,
        projectId,
        date,
        items,
        taxRate,
        paymentType: due > 0 && !method ? 'credit' : 'cash',
        dueByTerms: true,
        orderId: placed?.order.id,
        channel,
        notes: [exchangeNote(sale.number), placed?.notes].filter(Boolean).join(' · '),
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
      placed?.write(writes)
      callOff(writes)
      if (handBack > 0) afterwards(writes, () => recordAudit(event))
    })
    return withoutAbsent({ returnId, saleId: id, figures, orderNumber: placed?.order.number })
  })
}

/** He is served at the counter, even where the goods that he brings back were once delivered to him. */
function orderTypeOf({ channel }: InvoiceRecord, { order }: ExchangeInput): OrderChannel | undefined {
  return channel === 'dinein' || channel === 'takeaway' ? channel : order?.channel
}

/** What the first press did, from its two documents. */
async function exchangedBefore(returnId: RecordId): Promise<Exchanged | undefined> {
  const [returned, taken] = [returnId, exchangedSaleId(returnId)].map((id) => storedRow('invoices', id))
  if (!returned) return undefined
  const figures = exchangeFigures({
    back: returned.total,
    out: taken?.total ?? 0,
    room: sumPayments(storedPaymentsOf(returnId)),
    named: Boolean(returned.customerId),
    keepCredit: false,
  })
  return { returnId, saleId: exchangedSaleId(returnId), figures, ...(taken && (await orderOf(taken))) }
}

/** As much of what was asked for as has not come back before. */
function returnedOf(sale: InvoiceRecord, { back, units = {} }: ExchangeInput): ReturnAllocation[] {
  const wanted = back.filter(({ qty }) => qty > 0).map((line) => ({ ...line, invoiceId: sale.id }))
  const { ok } = capAllocations(wanted, linesLeftOn(sale, getData().invoices))
  if (ok.length === 0) throw new LedgerRefusal(NOTHING_LEFT)
  const states = unitStatesIn(getData())
  const isGuess = (line: ReturnAllocation) =>
    !units[saleLineKey(line)] && unitsOutOn(sale, line.lineIndex, states).length > line.qty
  if (ok.some(isGuess)) throw new LedgerRefusal(WHICH_DEVICE)
  return ok
}

/** Asked as soon as the piece is chosen, before anything is said of its price. */
export function takenProblem(productId: RecordId): string | null {
  return sellsDevices(productId) ? NEEDS_NUMBERS : null
}

function lineOf(taken: TakenGoods): CartLine {
  const product = storedRow('catalog', taken.productId)
  if (!product) throw new LedgerRefusal(NO_SUCH_PRODUCT)
  refuseIf(takenProblem(product.id))
  const unitPrice = Math.max(0, roundHalfUp(taken.unitPrice))
  const cost = packCost(product, taken.pack)
  return { name: product.name, cost, ...taken, key: newLineKey(), unitPrice }
}
