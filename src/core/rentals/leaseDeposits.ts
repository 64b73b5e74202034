/** A tenant's deposit. It is read from the money records that still exist, never from what a move says it was. */
import type { Books } from '@/core/books'
import { LEASE_DEPOSIT_METHOD } from '@/core/money/paymentMethods'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import { returnsOfSale } from '@/core/sales/returns'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { Lease } from './leases'

/** Received, returned, used for late rent, or kept for damages. */
export type DepositMoveKind = 'in' | 'out' | 'rent' | 'kept'

export type DepositMove = {
  readonly kind: DepositMoveKind
  readonly amount: MoneyAmount
  readonly date: IsoDay
  /** Of "in" and "out": the transfer that moved the money. */
  readonly transferId?: RecordId
  /** Of "rent" and "kept": the payments that were made out of the deposit. */
  readonly paymentIds?: readonly RecordId[]
  /** Of "kept": the sale that charged the damages. */
  readonly invoiceId?: RecordId
  readonly note?: string
}

export type DepositFigures = {
  readonly received: MoneyAmount
  readonly returned: MoneyAmount
  readonly toRent: MoneyAmount
  readonly kept: MoneyAmount
  readonly held: MoneyAmount
  /** The moves whose money record is gone. */
  readonly incomplete: readonly { readonly id: RecordId; readonly move: DepositMove }[]
}

type DepositMoney = Pick<Books, 'transfers' | 'payments' | 'invoices'>

export const DEPOSIT_MOVE_LABEL: Readonly<Record<DepositMoveKind, string>> = {
  in: 'استلام التأمين',
  out: 'إرجاع التأمين',
  rent: 'خصم الإيجار المتأخر من التأمين',
  kept: 'خصم من التأمين للأضرار',
}

/** What the books still show for a move; null when the record it rests on is gone. */
function recordedAmount(move: DepositMove, money: DepositMoney): MoneyAmount | null {
  const payments = (move.paymentIds ?? []).flatMap((id) => byId(money.payments).get(id) ?? [])
  const paid = sumOf(payments, (payment) => payment.amount)
  switch (move.kind) {
    case 'in':
    case 'out':
      return byId(money.transfers).get(move.transferId ?? '')?.amount ?? null
    case 'rent':
      return payments.length > 0 ? paid : null
    case 'kept':
      return byId(money.invoices).has(move.invoiceId ?? '') ? paid : null
    default:
      return 0
  }
}

/** A sale that was paid from the deposit and then voided gives that money back to it. */
function givenBack(moves: readonly DepositMove[], { payments, invoices }: DepositMoney): MoneyAmount {
  const paidSales = moves.flatMap(({ paymentIds = NO_ROWS }) =>
    paymentIds.flatMap((id) => byId(payments).get(id)?.invoiceId ?? NO_ROWS),
  )
  const returns = [...new Set(paidSales)].flatMap((id) => returnsOfSale(invoices, id))
  const refunds = [...new Set(returns)].flatMap(({ id }) => paymentsByInvoice(payments).get(id) ?? NO_ROWS)
  return sumOf(refunds, (payment) => (isFromDeposit(payment) ? payment.amount : 0))
}

export function isFromDeposit({ method }: Pick<Payment, 'method'>): boolean {
  return method === LEASE_DEPOSIT_METHOD
}

export const DEPOSIT_SPENT = 'لم تعد دفعة من تأمين المستأجر، فلم يبقَ فيه ما يغطيها.'

/**
 * What is left of the deposit from which a payment was made, for one that is to come back from the trash. No limit
 * where no lease names it, or nobody can tell yet.
 */
export function depositBehind(
  paymentId: RecordId,
  { leases, ...money }: DepositMoney & Pick<Books, 'leases'>,
): MoneyAmount {
  const lease = leases?.find(({ deposits = {} }) =>
    Object.values(deposits).some(({ paymentIds }) => paymentIds?.includes(paymentId)),
  )
  return lease && money.transfers ? depositFigures(lease, money).held : Infinity
}

export function depositFigures(lease: Pick<Lease, 'deposits'>, money: DepositMoney): DepositFigures {
  const moves = Object.entries(lease.deposits ?? {}).map(([id, move]) => ({
    id,
    move,
    amount: recordedAmount(move, money),
  }))
  const totalOf = (kind: DepositMoveKind) => {
    const ofKind = moves.filter(({ move }) => move.kind === kind)
    const back = givenBack(
      ofKind.map(({ move }) => move),
      money,
    )
    return sumOf(ofKind, ({ amount }) => amount ?? 0) - back
  }
  const [received, returned, toRent, kept] = [totalOf('in'), totalOf('out'), totalOf('rent'), totalOf('kept')]
  return {
    received,
    returned,
    toRent,
    kept,
    held: received - returned - toRent - kept,
    incomplete: moves.filter(({ amount }) => amount === null).map(({ id, move }) => ({ id, move })),
  }
}
