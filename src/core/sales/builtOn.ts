/** What was built on a saved sale keeps it from being deleted or changed underneath. */

import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { keepUnchanged } from '@/core/records/unchanged'
import type { MoneyAmount } from '@/core/values/money'
import { roundQty } from '@/core/values/units'
import type { InvoiceLine, InvoiceRecord } from './invoice'
import { returnedByLine, returnsOfSale, saleLineKey } from './returns'

/** `isGone` names the returns that are deleted together with the sale. */
export function builtOnProblem(
  documents: Rows<InvoiceRecord>,
  saleId: RecordId,
  isGone: (id: RecordId) => boolean = () => false,
): string | null {
  const standing = returnsOfSale(documents, saleId).find(({ id }) => !isGone(id))
  return standing ? `رجعت منها بضاعة في المرتجع ${standing.number}. احذف المرتجع أولًا.` : null
}

type Edited = Pick<InvoiceRecord, 'items' | 'customerId'>

/** Why a saved sale may not be written as it was edited. `hasCredit`: it was paid from credit, or is a claim. */
export function editedSaleProblem(
  stored: InvoiceRecord,
  edited: Edited,
  documents: Rows<InvoiceRecord>,
  hasCredit: boolean,
): string | null {
  if (stored.type !== 'sale') return null
  const [firstReturn] = returnsOfSale(documents, stored.id)
  if ((edited.customerId || undefined) !== (stored.customerId || undefined)) {
    if (firstReturn) return `لهذه الفاتورة مرتجع (${firstReturn.number})، فلا يتغيّر زبونها.`
    if (hasCredit) return 'سُدّد من هذه الفاتورة من رصيد زبونها أو هي مستخلص مشروع، فلا يتغيّر زبونها.'
  }
  if (!firstReturn) return null

  const returned = returnedByLine(documents)
  const left = (line: InvoiceLine, lineIndex: number) =>
    roundQty(line.qty - (returned.get(saleLineKey({ invoiceId: stored.id, lineIndex })) ?? 0))
  if (stored.items.every((line, at) => left(line, at) <= 0)) {
    return `رجعت بضاعة هذه الفاتورة كلها في المرتجع ${firstReturn.number}، فلا تُعدَّل.`
  }
  for (const [at, line] of stored.items.entries()) {
    const back = roundQty(line.qty - left(line, at))
    const now = edited.items[at]
    const isSame = now?.productId === line.productId && now?.name.trim() === line.name.trim()
    if (back > 0 && !(isSame && now && now.qty >= back)) {
      return `رجع من «${line.name.trim()}» ${back} في المرتجع ${firstReturn.number}، فلا يُحذف سطره ولا تقل كميته عن ذلك.`
    }
  }
  return null
}

/** What makes a document another one than the form was opened on. A tag or a new number does not. */
const WEIGHTY = ['type', 'items', 'discount', 'taxRate', 'total', 'customerId', 'date'] as const

export function isChangedSince(
  opened: { readonly invoice: InvoiceRecord; readonly paid: MoneyAmount },
  stored: InvoiceRecord,
  paidNow: MoneyAmount,
): boolean {
  const isSame = WEIGHTY.every(
    (field) => keepUnchanged(opened.invoice[field], stored[field]) === opened.invoice[field],
  )
  return !isSame || opened.paid !== paidNow
}
