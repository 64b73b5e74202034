/** Rests of prices: a thing bought with a down payment, and what is still to pay for it. */
import { groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import { formatDay, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { oldestTxnFirst, type PersonalTxn, txnsThrough, txnsWhere } from './transactions'

export type PriceRest = {
  readonly txn: PersonalTxn
  readonly price: MoneyAmount
  /** The down payment and all that followed it. */
  readonly paid: MoneyAmount
  readonly left: MoneyAmount
  /** The later payments, oldest first. */
  readonly payments: readonly PersonalTxn[]
}

type RestDue = Pick<PersonalTxn, 'restOn' | 'restWhen'>

const paymentsByExpense = groupedBy(
  ({ kind, restOf }: PersonalTxn) => (kind === 'expense' ? restOf : undefined),
  oldestTxnFirst,
)

const isPartPaid = ({ kind, amount, price = 0 }: PersonalTxn) => kind === 'expense' && price > amount

const partPaid = txnsWhere(isPartPaid)

/** Null unless the record is an expense that paid only a part of its price. */
export function restOfTxn(txn: PersonalTxn, txns: Rows<PersonalTxn>, day?: IsoDay): PriceRest | null {
  const { price = 0 } = txn
  if (!isPartPaid(txn)) return null

  const payments = txnsThrough(paymentsByExpense(txns).get(txn.id) ?? NO_ROWS, day).filter(
    ({ currency }) => currency === txn.currency,
  )
  const paid = txn.amount + sumOf(payments, ({ amount }) => amount)
  return { txn, price, paid, left: Math.max(0, price - paid), payments }
}

/** Sorts as text: days first, then rests due "on delivery" and the like, then those without a due. */
function dueKey({ restOn, restWhen }: RestDue): string {
  return restOn || (restWhen ? '9999' : '99999')
}

/** The rests still to pay, the one due soonest first. */
export function openRests(txns: Rows<PersonalTxn>, day?: IsoDay): PriceRest[] {
  return txnsThrough(partPaid(txns), day)
    .flatMap((txn) => restOfTxn(txn, txns, day) ?? [])
    .filter(({ left }) => left > 0)
    .sort((a, b) => compareText(dueKey(a.txn), dueKey(b.txn)) || compareText(a.txn.on, b.txn.on))
}

/** Follows the amount of the rest in a sentence; empty when no due was given. */
export function restDueWords({ restOn, restWhen }: RestDue): string {
  return restOn ? `في ${formatDay(restOn)}` : (restWhen ?? '')
}
