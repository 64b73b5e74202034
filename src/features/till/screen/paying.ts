/** From the bill to the saved sale: a manager's consent where the business asks for one, the payment, the receipt. */
import { storedPaymentsOf } from '@/books/sales/paymentsOf'
import { sellAtTill, type TillSaleProblem } from '@/books/till/sellAtTill'
import type { AuditApproval } from '@/core/activity/auditEvent'
import type { RecordId } from '@/core/records/record'
import type { Discount } from '@/core/sales/invoice'
import { sumPayments } from '@/core/sales/payment'
import { discountFor } from '@/core/sales/totals'
import { resolvePaper } from '@/core/settings/devicePrint'
import { type ApprovalKind, cutPct } from '@/core/till/approvals'
import type { CartLine, TillCart } from '@/core/till/cart'
import { setPrice } from '@/core/till/cartLines'
import { tillPaper } from '@/core/till/prefs'
import type { Tender } from '@/core/till/settlement'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { afterArrival } from '@/features/print/afterArrival'
import { currentDevicePrint } from '@/features/print/deviceSettings'
import { invoicePrintJob } from '@/features/print/invoiceJobs'
import type { PrintState } from '@/features/till/lastSale'
import { getData, whenInStore } from '@/store/state/snapshot'
import { changePosCart, emptySoldCart, getPosCart } from '@/store/till/carts'
import { getPosPrefs, setPosPrefs } from '@/store/till/prefs'
import { useHasModule } from '@/store/views/settings'
import { useTillPricing } from '@/store/views/tillPricing'
import { refusalText } from '@/ui/notices/refusals'
import { saleFeedback } from '@/ui/scanner/scanFeedback'
import { needsShift } from './offered'
import { ANOTHER_SALE, type Approvals, change, openSheet, say, type Till, type TillState } from './till'
import { cartTotalsNow } from './totals'

type Asked = { readonly kind: ApprovalKind; readonly pct: number; readonly amount: MoneyAmount }

function discountAsked(discount: Discount): Asked {
  const { subtotal } = cartTotalsNow()
  const amount = discountFor(subtotal, discount, getData().settings?.decimals)
  return { kind: 'discount', pct: cutPct(subtotal, subtotal - amount), amount }
}

/** Nothing for goods that have no price but their own. */
function priceAsked(line: CartLine, price: MoneyAmount): Asked | undefined {
  const full = useTillPricing.read().fullPrice(line, getPosCart())
  if (full === undefined) return undefined
  return {
    kind: 'price',
    pct: cutPct(full, price),
    amount: Math.max(0, roundHalfUp((full - price) * line.qty)),
  }
}

/** The largest cut on the sale that goes beyond what a manager has agreed to. */
export function unapproved({ needs }: Approvals, agreedPct: number): Asked | undefined {
  const { lines, discount } = getPosCart()
  const asked = [discountAsked(discount), ...lines.map((line) => priceAsked(line, line.unitPrice))]
  return asked
    .filter((ask) => ask !== undefined)
    .filter((ask) => ask.pct > agreedPct && needs(ask.kind, ask))
    .sort((a, b) => b.pct - a.pct)[0]
}

/** False when the manager was asked and did not agree. His consent is kept for the sale. */
async function agreed(till: Till, { ask }: Approvals, asked: Asked | undefined): Promise<boolean> {
  if (!asked) return true
  const { id } = getPosCart()
  const approval = await ask(asked.kind, { pct: asked.pct, amount: asked.amount })
  if (approval === null || getPosCart().id !== id) return false
  if (approval) {
    const pct = Math.max(asked.pct, consentTo(till, id)?.pct ?? 0)
    change(till, { approval: { saleId: id, given: approval, pct } })
  }
  return true
}

function consentTo(till: Till, saleId: RecordId | undefined): TillState['approval'] {
  const { approval } = till.get()
  return approval?.saleId === saleId ? approval : undefined
}

export function approvalOf(till: Till, { id }: TillCart): AuditApproval | undefined {
  return consentTo(till, id)?.given
}

/** Asks a manager where the sale still needs one: lines that left it may have made its discount a larger one. */
export function isApproved(till: Till, approvals: Approvals): Promise<boolean> {
  const { pct = 0 } = consentTo(till, getPosCart().id) ?? {}
  return agreed(till, approvals, unapproved(approvals, pct))
}

/** Goods without a price are on the bill before anybody has typed it. */
export const NO_TOTAL = 'مجموع الفاتورة صفر. اكتب سعر الصنف أولًا.'

export async function openPay(till: Till, approvals: Approvals): Promise<void> {
  if (getPosCart().lines.length === 0) return
  if (cartTotalsNow().total <= 0) return say(till, NO_TOTAL)
  if (needsShift()) return openSheet(till, 'shift')
  if (await isApproved(till, approvals)) openSheet(till, 'pay', { selectedKey: undefined })
}

/** False when the price stays as it was. It changes at once where nobody is asked, before the next goods come. */
export async function applyPrice(
  till: Till,
  approvals: Approvals,
  key: string,
  price: MoneyAmount,
): Promise<boolean> {
  const line = getPosCart().lines.find((other) => other.key === key)
  const asked = line && priceAsked(line, price)
  if (asked && approvals.needs(asked.kind, asked) && !(await agreed(till, approvals, asked))) return false
  changePosCart((cart) => ({ ...cart, lines: setPrice(cart.lines, key, price) }))
  return true
}

/** False when the discount stays as it was. */
export async function applyDiscount(till: Till, approvals: Approvals, discount: Discount): Promise<boolean> {
  if (!(await agreed(till, approvals, discountAsked(discount)))) return false
  changePosCart((cart) => ({ ...cart, discount }))
  return true
}

const PROBLEMS: Readonly<Record<TillSaleProblem, string>> = {
  pos_empty: 'الفاتورة فارغة. أضف صنفًا أولًا.',
  pos_overpaid: 'المدفوع بغير النقد أكبر من الفاتورة. صحّح المبلغ.',
  pos_needs_customer: 'بقي جزء من الفاتورة بلا دفع. اختر زبونًا ليُسجَّل على حسابه.',
}

export function saleProblem(error: unknown, fallback: string): string {
  const code = error instanceof Error ? error.message : ''
  return code in PROBLEMS ? PROBLEMS[code as TillSaleProblem] : refusalText(error, fallback)
}

/** Of what was not handed over, his credit may have paid some. */
export function stillOwed(saleId: RecordId, total: MoneyAmount, unpaid: MoneyAmount): MoneyAmount {
  return Math.min(unpaid, total - sumPayments(storedPaymentsOf(saleId)))
}

const RECEIPT_MS = 550

/** Sells the open sale. Whatever fails leaves the sale, its approval and the sheet as they are. */
export async function complete(till: Till, tenders: readonly Tender[], prints: boolean): Promise<void> {
  const cart = getPosCart()
  const { settings } = getData()
  try {
    const { id, total, settlement, orderNumber } = await sellAtTill({
      cart,
      tenders,
      taxRate: settings?.defaultTaxRate ?? 0,
      bankAccountId: settings?.bankAccounts?.[0]?.id,
      approval: approvalOf(till, cart),
      order: useHasModule.read('kitchen') ? { channel: cart.channel ?? 'takeaway' } : undefined,
    })
    if (prints !== printsAfterSale()) setPosPrefs({ printAfterSale: prints })
    const remaining = stillOwed(id, total, settlement.remaining)
    const { customerName } = cart
    emptySoldCart(cart)
    change(till, {
      ...ANOTHER_SALE,
      sheet: undefined,
      showsBill: false,
      printing: undefined,
      last: { id, total, change: settlement.change, remaining, customerName, printed: false, orderNumber },
    })
    saleFeedback()
    if (prints) afterArrival(() => void printReceipt(till, id), RECEIPT_MS)
  } catch (error) {
    throw new Error(saleProblem(error, 'تعذّر حفظ البيع. حاول مجددًا.'))
  }
}

export function printsAfterSale(): boolean {
  return getPosPrefs().printAfterSale ?? currentDevicePrint().autoInvoice
}

const STORED_WITHIN_MS = 4_000

export async function printReceipt(till: Till, id: RecordId): Promise<void> {
  if (till.get().printing === 'running') return
  change(till, { printing: 'running' })
  const printing = await printed(id)
  const { last } = till.get()
  // Another sale may have begun, which has a receipt of its own.
  if (last?.id !== id) return change(till, { printing: undefined })
  const isOut = typeof printing === 'object' && (printing.kind === 'printed' || printing.kind === 'opened')
  change(till, { printing, last: { ...last, printed: last.printed || isOut } })
}

async function printed(id: RecordId): Promise<PrintState> {
  await whenInStore('invoices', [id], STORED_WITHIN_MS)
  const job = invoicePrintJob(id, 'printer')
  if (!job) return { kind: 'failed', reason: 'not-ready' }
  const papers = { oneOff: tillPaper(getPosPrefs()), device: currentDevicePrint(), shop: job.settings.paper }
  // The sheets of paper are loaded with the first document that is printed.
  const { printJobNative } = await import('@/features/print/printing')
  return printJobNative({ ...job, paper: resolvePaper('print', papers), copies: 1 })
}
