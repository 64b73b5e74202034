/** Paper cheques that may be written twice: in their register, or there and as money that was taken at once. */
import type { Books } from '@/core/books'
import { type Cheque, isOpenCheque } from '@/core/money/cheques'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { cleanRef } from '@/core/sales/duplicates'
import { documentsByCustomer } from '@/core/sales/invoice'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import { daysBetween } from '@/core/values/days'
import { entriesByCustomer, type PartyEntry } from './partyEntry'

/** One that came back unpaid may be handed in again. */
const mayBeCashed = (cheque: Cheque) => isOpenCheque(cheque) || cheque.status === 'cleared'

/** The cheque of the register that bears the same number, and is of nobody else. */
export function registeredBefore(
  { id, kind, number, partyId }: Pick<Cheque, 'id' | 'kind' | 'number' | 'partyId'>,
  cheques: Rows<Cheque>,
): Cheque | undefined {
  const ref = cleanRef(number)
  if (!ref) return undefined
  return cheques?.find(
    (other) =>
      other.id !== id &&
      other.kind === kind &&
      cleanRef(other.number) === ref &&
      (!partyId || !other.partyId || other.partyId === partyId) &&
      mayBeCashed(other),
  )
}

type ChequeMoney = Pick<PartyEntry, 'amount' | 'date' | 'method'> & {
  /** On whose account it is. */
  readonly partyId: RecordId | undefined
}

/** Cheques are often registered when there is time for it, under the day of that. */
const DAYS_LATE = 7

/** Whether money that was paid by cheque may be what this one of the register stands for. */
export function mayBeSameCheque(
  cheque: Pick<Cheque, 'partyId' | 'amount' | 'date'>,
  { partyId, method, amount, date }: ChequeMoney,
): boolean {
  return (
    method === 'cheque' &&
    Boolean(partyId) &&
    cheque.partyId === partyId &&
    cheque.amount === amount &&
    daysBetween(date, cheque.date) <= DAYS_LATE
  )
}

const receiptOf = ({ id, groupId }: Payment | PartyEntry) => groupId ?? id

/** What may have been taken for a customer's cheque already. What another cheque of the register brought in is that one's. */
export function takenForCheque(
  cheque: Pick<Cheque, 'kind' | 'partyId' | 'amount' | 'date'>,
  { invoices, payments, entries, cheques }: Pick<Books, 'invoices' | 'payments' | 'entries' | 'cheques'>,
): Payment | PartyEntry | undefined {
  const { kind, partyId = '' } = cheque
  if (kind !== 'received') return undefined
  const sales = documentsByCustomer(invoices)
    .get(partyId)
    ?.filter(({ type }) => type === 'sale')
  const credits = entriesByCustomer(entries)
    .get(partyId)
    ?.filter(({ amount }) => amount < 0)
  const taken = [
    ...(sales ?? NO_ROWS).flatMap(({ id }) => paymentsByInvoice(payments).get(id) ?? NO_ROWS),
    ...(credits ?? NO_ROWS),
  ].filter(({ method, bounced }) => method === 'cheque' && !bounced)
  const named = new Set(cheques?.map(({ paymentId }) => paymentId))
  const registered = new Set(taken.filter(({ id }) => named.has(id)).map(receiptOf))
  return taken.find((row) => {
    const amount = row.groupAmount ?? Math.abs(row.amount)
    return !registered.has(receiptOf(row)) && mayBeSameCheque(cheque, { ...row, partyId, amount })
  })
}
