/** Money that an edit pays of a stored bill. It leaves the drawer of that moment, not that of the bill. */
import { NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { PaidLater, Purchase } from './purchase'

type Way = Pick<Purchase, 'method' | 'bankAccountId' | 'drawerOf'>

type PaidBill = Way &
  Pick<Purchase, 'supplierId' | 'paid' | 'paidForeign' | 'extras' | 'extrasTotal' | 'paidLater'>

type Payments = Pick<Purchase, 'paid' | 'extrasTotal' | 'paidLater'>

/** Never more than all that was paid: two phones may have left a payment on a bill that is unpaid again. */
export const paymentsLater = ({ paid, extrasTotal, paidLater = NO_ROWS }: Payments): readonly PaidLater[] =>
  upTo(paid + extrasTotal, paidLater)

export const sumPaidLater = (bill: Payments): MoneyAmount =>
  sumOf(paymentsLater(bill), ({ amount }) => amount)

function upTo(most: MoneyAmount, payments: readonly PaidLater[]): readonly PaidLater[] {
  let left = most
  return payments.flatMap((payment) => {
    const amount = Math.min(payment.amount, left)
    left -= amount
    return amount > 0 ? { ...payment, amount } : NO_ROWS
  })
}

const typedPaid = ({ paid, paidForeign = paid }: PaidBill) => paidForeign
const typedExtras = ({ extras }: PaidBill) => sumOf(extras, ({ amount }) => amount)

/** What an edit pays more than before, for the goods and for carriage and the like. Below 0 too much had been typed. */
export function paidByEdit(stored: PaidBill, edited: PaidBill): MoneyAmount {
  // A figure that stays, at another rate or in another currency, corrects what was paid then. So does whatever is paid for goods
  // without a supplier's account.
  const paysGoods = edited.supplierId && typedPaid(edited) !== typedPaid(stored)
  const paysExtras = typedExtras(edited) !== typedExtras(stored)
  return (
    (paysGoods ? edited.paid - stored.paid : 0) + (paysExtras ? edited.extrasTotal - stored.extrasTotal : 0)
  )
}

/** Whether an edit pays more of a bill of which something was paid. That may go another way. */
export const paysMore = (stored: PaidBill, edited: PaidBill): boolean =>
  stored.paid + stored.extrasTotal > 0 && paidByEdit(stored, edited) > 0

/** What edits have paid in all, with this one. What was typed too much is taken off the last payments first. */
export const paidLaterAfter = (stored: PaidBill, edited: PaidBill): MoneyAmount =>
  Math.max(0, Math.min(sumPaidLater(stored) + paidByEdit(stored, edited), edited.paid + edited.extrasTotal))

/** An edit that pays names the way of its own payment. */
export function paymentsAfter(
  stored: PaidBill,
  edited: PaidBill,
  { at, by }: Pick<PaidLater, 'at' | 'by'>,
): Way & Pick<Purchase, 'paidLater'> {
  const paidNow = paidByEdit(stored, edited)
  const known = paymentsLater(stored)
  const { method, bankAccountId, drawerOf } = edited
  const isMore = paysMore(stored, edited)
  const way = isMore ? withoutAbsent({ method, bankAccountId }) : undefined
  const payments = paidNow > 0 ? [...known, { at, by: drawerOf ?? by, amount: paidNow, ...way }] : known
  const paidLater = upTo(paidLaterAfter(stored, edited), payments)
  return {
    paidLater: paidLater.length > 0 ? paidLater : undefined,
    method: isMore ? stored.method : method,
    bankAccountId: isMore ? stored.bankAccountId : bankAccountId,
    drawerOf: paidNow > 0 ? stored.drawerOf : drawerOf,
  }
}
