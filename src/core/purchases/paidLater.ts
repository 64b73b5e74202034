/** Money that an edit pays of a stored bill. It leaves the drawer of that moment, not that of the bill. */
import { NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import type { PaidLater, Purchase } from './purchase'

type Way = Pick<Purchase, 'method' | 'bankAccountId' | 'drawerOf'>

type Payments = Pick<Purchase, 'paid' | 'extrasTotal' | 'paidLater' | 'extrasLater'>

export type PaidBill = Way &
  Payments &
  Pick<Purchase, 'supplierId' | 'paidForeign' | 'extras'> & {
    /** Whatever it adds to the deleted one is paid now. */
    readonly isTypedAnew?: boolean
    /** Dinars that were given for a bill in dollars stay dinars, though as many dollars are paid now. */
    readonly keepsDinars?: boolean
  }

/**
 * What edits have paid for the goods, and for carriage and the like. Never more than all that was paid: two phones may have left a
 * payment on a bill that is unpaid again.
 */
export const paymentsLater = (bill: Payments) => ({
  goods: upTo(bill.paid, bill.paidLater ?? NO_ROWS),
  extras: upTo(bill.extrasTotal, bill.extrasLater ?? NO_ROWS),
})

export const sumPaid = (payments: readonly PaidLater[]): MoneyAmount =>
  sumOf(payments, ({ amount }) => amount)

/** What was typed too much is taken off the last payments first. */
function upTo(most: MoneyAmount, payments: readonly PaidLater[]): readonly PaidLater[] {
  let left = most
  return payments.flatMap((payment) => {
    const amount = Math.min(payment.amount, left)
    left -= amount
    return amount > 0 ? { ...payment, amount } : NO_ROWS
  })
}

const typedPaid = ({ paid, paidForeign = paid }: PaidBill) => paidForeign
const isSamePaid = (edited: PaidBill, stored: PaidBill) =>
  !edited.keepsDinars && typedPaid(edited) === typedPaid(stored)
const typedExtras = ({ extras }: PaidBill) => sumOf(extras, ({ amount }) => amount)

/**
 * The same, once the rate is put right: each payment keeps its part of a figure that stays. Its drawer had paid at that rate, and not
 * the one of the bill's first money.
 */
function laterAtRateOf(edited: PaidBill, stored: PaidBill): ReturnType<typeof paymentsLater> {
  const { goods, extras } = paymentsLater(stored)
  return {
    goods: isSamePaid(edited, stored) ? inProportion(goods, stored.paid, edited.paid) : goods,
    extras:
      typedExtras(edited) === typedExtras(stored)
        ? inProportion(extras, stored.extrasTotal, edited.extrasTotal)
        : extras,
  }
}

/** Rounded as a running total, so that the parts of the whole come to the whole. */
function inProportion(payments: readonly PaidLater[], whole: MoneyAmount, wholeNow: MoneyAmount) {
  if (whole === wholeNow) return payments
  const upThrough = (place: number) => roundHalfUp((sumPaid(payments.slice(0, place)) * wholeNow) / whole)
  return payments.map((payment, at) => ({ ...payment, amount: upThrough(at + 1) - upThrough(at) }))
}

/** What an edit pays more than before. Below 0 too much had been typed. */
export function paidByEdit(stored: PaidBill, edited: PaidBill) {
  // A figure that stays, at another rate or in another currency, corrects what was paid then. So does whatever is paid for goods
  // without a supplier's account.
  const mayPay = Boolean(edited.supplierId) || edited.isTypedAnew
  const paysGoods = mayPay && !isSamePaid(edited, stored)
  const paysExtras = typedExtras(edited) !== typedExtras(stored)
  return {
    goods: paysGoods ? edited.paid - stored.paid : 0,
    extras: paysExtras ? edited.extrasTotal - stored.extrasTotal : 0,
  }
}

export function isPaidByEdit(stored: PaidBill, edited: PaidBill): boolean {
  const { goods, extras } = paidByEdit(stored, edited)
  return goods > 0 || extras > 0
}

/** Whether an edit pays more of a bill of which something was paid. That may go another way. */
export const paysMore = (stored: PaidBill, edited: PaidBill): boolean =>
  stored.paid + stored.extrasTotal > 0 && isPaidByEdit(stored, edited)

const sumAfter = (payments: readonly PaidLater[], added: MoneyAmount, most: MoneyAmount) =>
  Math.max(0, Math.min(sumPaid(payments) + added, most))

/** What an edit leaves of the bill's first money. */
export function paidAtOnceAfter(
  stored: PaidBill,
  edited: PaidBill,
  known = laterAtRateOf(edited, stored),
): MoneyAmount {
  const [added, { paid, extrasTotal }] = [paidByEdit(stored, edited), edited]
  const later = sumAfter(known.goods, added.goods, paid) + sumAfter(known.extras, added.extras, extrasTotal)
  return paid + extrasTotal - later
}

type Payer = Pick<PaidLater, 'at' | 'by'> & { readonly adjustsAccounts: boolean }

/** The access rules let a cashier change his own payment only, and none before it. */
const mayChange = ({ goods, extras }: ReturnType<typeof paymentsLater>, { by, adjustsAccounts }: Payer) =>
  adjustsAccounts ||
  [goods, extras].every((payments) => payments.every((payment, at) => at === 0 && payment.by === by))

/** An edit that pays names the way of its own payment. */
export function paymentsAfter(
  stored: PaidBill,
  edited: PaidBill,
  payer: Payer,
): Way & Pick<Purchase, 'paidLater' | 'extrasLater'> {
  const added = paidByEdit(stored, edited)
  const { at, by } = payer
  const later = paymentsLater(stored)
  const known = mayChange(later, payer) ? laterAtRateOf(edited, stored) : later
  const { method, bankAccountId, drawerOf } = edited
  const isMore = paysMore(stored, edited)
  const way = isMore ? withoutAbsent({ method, bankAccountId }) : undefined
  function after(payments: readonly PaidLater[], amount: MoneyAmount, most: MoneyAmount) {
    const all = amount > 0 ? [...payments, { at, by: drawerOf ?? by, amount, ...way }] : payments
    const left = upTo(sumAfter(payments, amount, most), all)
    return left.length > 0 ? left : undefined
  }
  const payments = {
    paidLater: after(known.goods, added.goods, edited.paid),
    extrasLater: after(known.extras, added.extras, edited.extrasTotal),
    method: isMore ? stored.method : method,
    bankAccountId: isMore ? stored.bankAccountId : bankAccountId,
    drawerOf: edited.isTypedAnew || isPaidByEdit(stored, edited) ? stored.drawerOf : drawerOf,
  }
  return paidAtOnceAfter(stored, edited, known) > 0 ? payments : withWayOfLast(payments)
}

/**
 * Where one payment alone is left of a bill, the bill names its way, and whoever corrects that moves this money. Several stay as they
 * are: the access rules let a cashier change the last one only.
 */
function withWayOfLast<Bill extends Way & Pick<Purchase, 'paidLater' | 'extrasLater'>>(bill: Bill): Bill {
  const { paidLater = NO_ROWS, extrasLater = NO_ROWS } = bill
  const [last, ...others] = [...paidLater, ...extrasLater]
  if (!last?.method || others.length > 0) return bill
  const { method, bankAccountId, ...payment } = last
  return { ...bill, method, bankAccountId, [paidLater.length > 0 ? 'paidLater' : 'extrasLater']: [payment] }
}
