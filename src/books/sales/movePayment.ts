/**
 * A payment that was recorded on the wrong customer's account becomes another's. It is still the same money: it keeps its ids, its
 * moment and its drawer, so no count of cash changes, open or closed, and no payout of card money that covers it.
 */
import { refuseIfDrawerNamed } from '@/books/frame/deletion'
import { afterwards } from '@/books/frame/followUps'
import { refuseIfBounced } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { putVoid } from '@/books/frame/voids'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { moneyPartyName, voucherVoidsOf } from '@/core/parties/voucherNumbers'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import { NO_ROWS, recordsWith } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { Payment } from '@/core/sales/payment'
import { chequeBehind, creditPaidBeside, creditSpentBy, rowsOfGroup } from '@/core/trash/companions'
import { gatheredDeletionProblem } from '@/core/trash/gathered'
import { asCredit } from '@/core/trash/stayingMoney'
import { KIND_LABEL } from '@/core/trash/targets'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { isCollectedLater } from './handedOver'

type Money = Payment | PartyEntry

/** All that came in with one payment, where another customer may have paid it; nothing for any other record. */
export function movableMoney(record: MoneyRecordRef): readonly Money[] {
  const books = getData()
  const alone = recordsWith(record.kind === 'payment' ? [record.paymentId] : NO_ROWS, books.payments)
  const groupId = record.kind === 'group' ? record.groupId : alone[0]?.groupId
  const rows = groupId ? rowsOfGroup(books, groupId) : alone
  // A cheque bears the name of whoever gave it.
  return rows.every((row) => isCollected(row) && !chequeBehind(books, row)) ? rows : NO_ROWS
}

/** What was paid with a sale goes with that to another customer. What was paid for a project or a repair is that one's. */
function isCollected(row: Money): boolean {
  const { invoices, workOrders = NO_ROWS } = getData()
  if ('partyId' in row) {
    const isPaidAhead = row.kind === 'credit' && row.amount < 0 && !row.projectId
    return isPaidAhead && !workOrders.some(({ depositIds }) => depositIds?.includes(row.id))
  }
  return storedRow('invoices', row.invoiceId)?.type === 'sale' && isCollectedLater(row, invoices)
}

/** It pays what he owes, and the rest is his credit. What it had paid is owed again. Gives the group as which it now stands. */
export function movePayment(record: MoneyRecordRef, customerId: RecordId): Promise<RecordId | undefined> {
  return inTurn(async () => {
    requireUid()
    const books = getData()
    const rows = movableMoney(record)
    const [first] = rows
    if (!first || customerOf(first) === customerId) return undefined
    const customer = storedRow('customers', customerId)
    if (!customer) throw new LedgerRefusal('حُذف هذا الزبون، فلا تُنقل إليه الدفعة.')
    const ids = rows.map(({ id }) => id)
    const payments = recordsWith(ids, books.payments)
    refuseIf(gatheredDeletionProblem(books, payments))
    await assertPeriodOpen(...rows.map(({ date }) => date))
    refuseIfBounced(ids)
    refuseIfDrawerNamed(rows)

    const amount = sumOf(rows, (row) => Math.abs(row.amount))
    const fromCredit = payments.flatMap((payment) => creditPaidBeside(books, payment))
    const numbered = rows.find(({ receiptNumber }) => receiptNumber) ?? first
    const voids = voucherVoidsOf(books, numbered, (id) => ids.includes(id))
    const before = { customerName: moneyPartyName(books, first) }
    await together((writes) => {
      for (const row of rows) batchPut(writes, 'entries', moneyOf(customerId, row, amount))
      for (const { id } of [...payments, ...fromCredit]) batchDelete(writes, 'payments', id)
      for (const { id } of creditSpentBy(books, fromCredit)) batchDelete(writes, 'entries', id)
      for (const paper of voids) putVoid(writes, paper, numbered.id)
      const after = { customerName: customer.name }
      const event = { action: 'edit', coll: 'payments', docId: first.id, label: KIND_LABEL.payment } as const
      afterwards(writes, () => recordAudit({ ...event, amount, before, after }))
    })
    return first.groupId ?? first.id
  })
}

const customerOf = (row: Money): RecordId | undefined =>
  'partyId' in row ? row.partyId : storedRow('invoices', row.invoiceId)?.customerId

/** The receipt that was printed names another: this one gets a number of its own. */
function moneyOf(partyId: RecordId, row: Money, groupAmount: MoneyAmount): PartyEntry {
  const unnumbered = { receiptNumber: undefined, series: undefined, remainingAtIssue: undefined }
  const money = 'partyId' in row ? row : asCredit(row)
  const { id, groupId = id } = row
  return withoutAbsent({ ...money, ...unnumbered, partyId, groupId, groupAmount, moved: true })
}
