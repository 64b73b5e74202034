/**
 * Cheques that came back once their money was in the books: the bank returned them late, or one phone cleared them while another had
 * them returned or cancelled. What reached the server last holds: a cheque that came back takes its money along.
 */
import { markBounced } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn, pinBusiness } from '@/books/frame/turns'
import { setChequeStatus } from '@/books/money/cheques'
import { putEntry } from '@/books/parties/entries'
import type { Books } from '@/core/books'
import { type Cheque, RETURNED_CHEQUE } from '@/core/money/cheques'
import { bankFor } from '@/core/money/paymentMethods'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { customerOfInvoice } from '@/core/parties/remaining'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { documentsByCustomer } from '@/core/sales/invoice'
import {
  creditSpentBy,
  entriesOfCustomer,
  paymentsOfInvoice,
  returnedEntryId,
  rowsOfGroup,
} from '@/core/trash/companions'
import { paidFromLostCredit } from '@/core/trash/lostCredit'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { isServerFresh } from '@/store/live/freshness'
import { getData, storedRow } from '@/store/state/snapshot'
import { userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
import { voidMoneyRecord } from './voidMoneyRecord'

const NO_MONEY = 'لا توجد دفعة قُبضت بهذا الصك.'

type Returned = Pick<Cheque, 'id' | 'status'> & { readonly money: MoneyRecordRef }

export function returnedYetPaid(books: Books): readonly Returned[] {
  return (books.cheques ?? NO_ROWS).flatMap(({ id, status, paymentId }) => {
    const money = status !== 'cleared' && paymentId ? moneyNamed(paymentId, books) : undefined
    return money ? { id, status, money } : NO_ROWS
  })
}

function moneyNamed(id: string, { payments, entries, expenses }: Books): MoneyRecordRef | undefined {
  if (byId(expenses).has(id)) return { kind: 'expense', expenseId: id }
  const payment = byId(payments).get(id)
  const groupId = (payment ?? byId(entries).get(id))?.groupId
  if (groupId) return { kind: 'group', groupId }
  return payment && { kind: 'payment', paymentId: id }
}

export async function takeBackReturned(): Promise<void> {
  if (!isServerFresh(['payments', 'entries', 'expenses', 'cheques'])) return
  const assertSameBusiness = pinBusiness()
  for (const { id, status, money } of returnedYetPaid(getData())) {
    const stays = await voidMoneyRecord(money).then(() => false, isRefusal)
    assertSameBusiness()
    // Without its money it is pending again. Money that has to stay, as in a closed period, has cleared it.
    await mergeDoc(userDoc('cheques', id), { status: stays ? 'cleared' : status })
  }
}

/** The bank returns a customer's cheque after it was cleared. */
export async function returnClearedCheque(id: RecordId): Promise<void> {
  const assertSameBusiness = pinBusiness()
  const money = moneyNamed(storedRow('cheques', id)?.paymentId ?? '', getData())
  const stays = !money || (await voidMoneyRecord(money).then(() => false, isRefusal))
  assertSameBusiness()
  await (stays ? oweAnew(id) : setChequeStatus(id, 'bounced'))
}

/**
 * Money that has to stay, as in a closed period, has come in. As much leaves the bank on the day on which the cheque comes back, and
 * the customer owes it on his account: for the sales that it had paid, since the day on which they were due.
 */
function oweAnew(id: RecordId): Promise<void> {
  return inTurn(async () => {
    const books = getData()
    const { paymentId = '', status, number } = storedRow('cheques', id) ?? {}
    const money = byId(books.payments).get(paymentId) ?? byId(books.entries).get(paymentId)
    const partyId = money && ('partyId' in money ? money.partyId : customerOfInvoice(books, money.invoiceId))
    if (status !== 'cleared' || !partyId) throw new LedgerRefusal(NO_MONEY)
    const { groupId, method, bankAccountId } = money
    const rows = groupId ? rowsOfGroup(books, groupId) : [money]
    const date = isoDay()
    await assertPeriodOpen(date)
    const entry = {
      id: returnedEntryId(id),
      party: 'customer',
      partyId,
      kind: 'credit',
      bounces: rows.map((row) => row.id),
      amount: sumOf(rows, ({ amount }) => Math.abs(amount)),
      date,
      method,
      bankAccountId: bankFor(method, bankAccountId, 'out'),
      note: `${RETURNED_CHEQUE} ${number}`,
    } as const
    const bounces = [...entry.bounces, ...paidAsCredit(entry, books)]
    await together((writes) => {
      putEntry(writes, { ...entry, bounces })
      markBounced(writes, { ...entry, bounces }, true)
    })
  })
}

/** The payments that its money had made as credit, in closed months too, and the entries that took them off the account. */
function paidAsCredit(entry: PartyEntry, books: Books): RecordId[] {
  const documents = documentsByCustomer(books.invoices).get(entry.partyId) ?? NO_ROWS
  const payments = documents.flatMap(({ id }) => paymentsOfInvoice(books, id))
  const entries = entriesOfCustomer(books, entry.partyId)
  const after = {
    documents,
    payments: payments.map((each) => (entry.bounces?.includes(each.id) ? { ...each, bounced: true } : each)),
    entries: [...entries, entry],
  }
  const lost = paidFromLostCredit({ documents, payments, entries }, after, {})
  return [...lost, ...creditSpentBy(books, lost)].map(({ id }) => id)
}

function isRefusal(error: unknown): true {
  if (error instanceof LedgerRefusal) return true
  throw error
}
