/** A tenant's deposit. It is read from the money records that still exist, never from what a move says it was. */
import type { Books } from '@/core/books'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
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

export function depositFigures(lease: Pick<Lease, 'deposits'>, money: DepositMoney): DepositFigures {
  const moves = Object.entries(lease.deposits ?? {}).map(([id, move]) => ({
    id,
    move,
    amount: recordedAmount(move, money),
  }))
  const totalOf = (kind: DepositMoveKind) =>
    sumOf(moves, ({ move, amount }) => (move.kind === kind ? (amount ?? 0) : 0))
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
