/** What was built on a saved sale keeps it from being deleted or changed underneath. */

import { lineQtyText, packOfLine, packsIn, priceAsSold } from '@/core/catalogue/packs'
import { type ById, byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { joinArabic } from '@/core/values/arabicText'
import { isSameUnitCost, type MoneyAmount } from '@/core/values/money'
import { type Quantity, roundQty } from '@/core/values/units'
import type { InvoiceLine, InvoiceRecord } from './invoice'
import { firstPaymentId, type Payment } from './payment'
import { returnedFrom, returnsOfSale, saleLineKey, salesUndoneBy } from './returns'

/** The sale of the new goods in an exchange. What came back, in the return of that id, has paid for them. */
export function exchangedSaleId(returnId: RecordId): RecordId {
  return `${returnId}-sale`
}

/** The `source` of such a sale: what a quote or an order became has an id of the same form. */
export const FROM_EXCHANGE = 'exchange'

/** The return whose goods have paid for this sale; nothing for any other document. */
export function paidForBy({ id, source }: Pick<InvoiceRecord, 'id' | 'source'>): RecordId | undefined {
  return source === FROM_EXCHANGE ? id.slice(0, -exchangedSaleId('').length) : undefined
}

/** The return whose goods are this payment of a sale. By it, no money moved. */
export function paidWithReturn(
  { id, invoiceId }: Pick<Payment, 'id' | 'invoiceId'>,
  documents: Pick<ById<InvoiceRecord>, 'get'>,
): RecordId | undefined {
  const sale = documents.get(invoiceId)
  const returnId = sale && paidForBy(sale)
  return returnId && id === firstPaymentId(invoiceId) ? returnId : undefined
}

/** What has to go before a document can: the returns of a sale, and the goods that a return has paid for. */
export function builtOn(documents: Rows<InvoiceRecord>, id: RecordId): readonly InvoiceRecord[] {
  const taken = takenFor(documents, id)
  const returns = returnsOfSale(documents, id)
  return taken ? [...returns, taken] : returns
}

/** The sale that a quote became has an id of the same form. */
function takenFor(documents: Rows<InvoiceRecord>, returnId: RecordId): InvoiceRecord | undefined {
  const stored = byId(documents)
  return stored.get(returnId)?.type === 'return' ? stored.get(exchangedSaleId(returnId)) : undefined
}

/**
 * Why a payment of an exchange may not go alone, or null. No money moved when the returned goods paid for the others:
 * with only one of the two payments that say so, the drawer would be expected to hold more, or less, than it does.
 */
export function exchangedMoneyProblem(
  documents: Rows<InvoiceRecord>,
  payment: Pick<Payment, 'id' | 'invoiceId'>,
): string | null {
  const taken = takenFor(documents, payment.invoiceId)
  if (taken) return paidForGoods(taken)
  const stored = byId(documents)
  const returned = stored.get(paidWithReturn(payment, stored) ?? '')
  return returned
    ? `هذه الدفعة ثمن بضاعة رجعت في المرتجع ${returned.number}، ولم يدخل بها نقد. احذف الفاتورة نفسها.`
    : null
}

function paidForGoods({ number }: InvoiceRecord): string {
  return `دفع هذا المرتجع ثمن بضاعة أخرى في الفاتورة ${number}. احذف الفاتورة أولًا.`
}

/** `isGone` names what is deleted together with the document. */
export function builtOnProblem(
  documents: Rows<InvoiceRecord>,
  documentId: RecordId,
  isGone: (id: RecordId) => boolean = () => false,
): string | null {
  const standing = builtOn(documents, documentId).find(({ id }) => !isGone(id))
  if (!standing) return null
  return standing.type === 'return'
    ? `رجعت منها بضاعة في المرتجع ${standing.number}. احذف المرتجع أولًا.`
    : paidForGoods(standing)
}

type Edited = Pick<InvoiceRecord, 'items' | 'customerId' | 'projectId'>

/** «المرتجع R-6», «المرتجعين R-6 وR-9» */
function named(returns: readonly InvoiceRecord[]): string {
  const word = ['المرتجع', 'المرتجعين'][returns.length - 1] ?? 'المرتجعات'
  return `${word} ${joinArabic(returns.map(({ number }) => number))}`
}

/** Why a saved sale may not be written as it was edited. */
export function editedSaleProblem(
  stored: InvoiceRecord,
  edited: Edited,
  documents: Rows<InvoiceRecord>,
  isClaim = false,
): string | null {
  if (stored.type !== 'sale') return null
  const returns = returnsOfSale(documents, stored.id)
  const [firstReturn] = returns
  if ((edited.customerId || undefined) !== (stored.customerId || undefined)) {
    if (firstReturn) {
      return `لهذه الفاتورة مرتجع (${firstReturn.number})، فلا يتغيّر زبونها. احذف المرتجع أولًا، ثم غيّر الزبون وسجّل الراجع من جديد.`
    }
    if (isClaim) return 'هذه الفاتورة مستخلص مشروع، فلا يتغيّر زبونها.'
  }
  if (!firstReturn) return null
  // A return stands on one project, with all its goods.
  const joint = returns.find((back) => salesUndoneBy(back).length > 1)
  if (joint && edited.projectId !== stored.projectId) {
    return `رجعت بضاعة من هذه الفاتورة ومن فاتورة أخرى معًا في المرتجع ${joint.number}، فلا يتغيّر مشروعها. احذف المرتجع أولًا، ثم سجّل راجعًا لكل فاتورة.`
  }

  const returned = returnedFrom([stored.id], documents)
  const backOf = (lineIndex: number) => returned.get(saleLineKey({ invoiceId: stored.id, lineIndex })) ?? 0
  if (stored.items.every((line, at) => roundQty(line.qty - backOf(at)) <= 0)) {
    return `رجعت بضاعة هذه الفاتورة كلها في ${named(returns)}، فلا تُعدَّل.`
  }
  for (const [at, line] of stored.items.entries()) {
    const { per } = packOfLine(line) ?? { per: 1 }
    const packsOf = (qty: Quantity) => roundQty(packsIn(qty, per))
    const back = packsOf(backOf(at))
    const now = edited.items[at]
    const isSame =
      now !== undefined && now.productId === line.productId && now.name.trim() === line.name.trim()
    // Of cartons that came back, one would be a can.
    const isOfOtherUnit = isSame && now.addedAt !== line.addedAt
    // What came back may have been put right before its sale.
    const isBackSo = ({ productId, sourceId = stored.id, sourceLine = at, packUnit }: InvoiceLine) =>
      packUnit === now?.packUnit ||
      productId !== line.productId ||
      sourceId !== stored.id ||
      sourceLine !== at
    const isMistyped =
      isSame && isOfRightUnit(now, line) && !returns.every(({ items }) => items.every(isBackSo))
    if (back > 0 && (isOfOtherUnit || isMistyped || !(isSame && packsOf(now.qty) >= back))) {
      const packQty = Number.isInteger(back) ? back : undefined
      const told = lineQtyText({ ...line, qty: backOf(at), packQty })
      const key = saleLineKey({ invoiceId: stored.id, lineIndex: at })
      const ofLine = returns.filter((each) => returnedFrom([stored.id], [stored, each]).get(key))
      const stays = isOfOtherUnit ? 'فيبقى سطره بوحدته القديمة' : 'فلا يُحذف سطره ولا تقل كميته عن ذلك'
      const way = 'فاحذف الراجع أولًا، ثم صحّح الوحدة وسجّله من جديد'
      return `رجع من «${line.name.trim()}» ${told} في ${named(ofLine)}، ${isMistyped ? way : stays}.`
    }
  }
  return null
}

/** Rolls had been sold as metres, each for the price of a roll. So what came back was counted in metres as well. */
function isOfRightUnit(now: InvoiceLine, before: InvoiceLine): boolean {
  const [per, perBefore] = [now, before].map((line) => packOfLine(line)?.per ?? 1)
  const isSamePrice = isSameUnitCost(priceAsSold(now), priceAsSold(before))
  return now.packUnit !== before.packUnit && per !== perBefore && isSamePrice
}

/** Why a sale on which so much stays paid may not be given to another customer, or null. */
export function creditMovedProblem(
  stored: InvoiceRecord,
  edited: Pick<InvoiceRecord, 'customerId' | 'total'>,
  paid: MoneyAmount,
): string | null {
  const { type, customerId, total } = stored
  if (type !== 'sale' || !customerId || edited.customerId === customerId) return null
  return paid > Math.min(total, edited.total)
    ? 'دُفع على هذه الفاتورة أكثر من إجماليها، والزائد رصيد لزبونها، فلا يتغيّر زبونها.'
    : null
}

/** What makes a document another one than the form was opened on. A tag or a new number does not. */
const WEIGHTY = ['type', 'items', 'discount', 'taxRate', 'total', 'customerId', 'date'] as const

export function isChangedSince(
  opened: { readonly invoice: InvoiceRecord; readonly paid: MoneyAmount },
  stored: InvoiceRecord,
  paidNow: MoneyAmount,
): boolean {
  const [before, after] = [withoutCosts(opened.invoice), withoutCosts(stored)]
  return opened.paid !== paidNow || WEIGHTY.some((field) => !isEqual(before[field], after[field]))
}

/** What goods have cost changes by itself when a bill for them is typed late, or corrected. */
function withoutCosts({ items, ...document }: InvoiceRecord): InvoiceRecord {
  return {
    ...document,
    items: items.map(({ costAtSale, recipe: _, ...line }) =>
      line.productId ? line : { ...line, costAtSale },
    ),
  }
}

/** The lines of a form, at the costs that are stored by now. One that was typed on the form stays. */
export function linesAtStoredCosts(
  lines: readonly InvoiceLine[],
  opened: InvoiceRecord,
  stored: InvoiceRecord,
): readonly InvoiceLine[] {
  return lines.map((line) => {
    const { productId, costAtSale = 0 } = line
    const isLine = (other: InvoiceLine) =>
      other.productId === productId && (other.costAtSale ?? 0) === costAtSale
    const now = productId && stored.items[opened.items.findIndex(isLine)]
    return now ? { ...line, costAtSale: now.costAtSale ?? 0 } : line
  })
}
