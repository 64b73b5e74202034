/**
 * What is written straight onto customers' accounts, and the payments made out of their credit.
 *
 * A customer's opening balance and his money on account are one running figure. While it is a debt it
 * stands on the receivable account; in his favour it is credit that the business owes him. So money
 * received pays off an old debt before it is an advance, and neither side of the balance sheet is blown up.
 */
import { ACCOUNT, assetAccountFor } from '@/core/money/chart'
import { onAccount } from '@/core/parties/balances'
import { entryLabel, type PartyEntry } from '@/core/parties/partyEntry'
import { recordLinks } from '@/core/records/links'
import { groupBy } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { MoneyAmount } from '@/core/values/money'
import { clamp } from '@/core/values/numbers'
import type { JournalInputs } from './journalInputs'
import { credit, debit, memoOf, type Post, type Posting, type Voucher } from './posting'
import { documentMemo, documentPaidBy } from './salesPostings'

/** The running figure in its three parts. None is below zero, and a debt excludes the other two. */
type Standing = { readonly debt: MoneyAmount; readonly advance: MoneyAmount; readonly custody: MoneyAmount }

type CreditPayment = { readonly payment: Payment; readonly document: InvoiceRecord }

const NOTHING_STANDS: Standing = { debt: 0, advance: 0, custody: 0 }

export function postCustomerAccounts(inputs: JournalInputs, post: Post): void {
  const funds = clientFunds(inputs)
  const creditPayments = creditPaymentsOf(inputs)
  const unpaired = new Set(creditPayments)
  const byBatch = groupBy(creditPayments, ({ payment }) => payment.batchId)
  const accounts = groupBy(inputs.entries, (entry) =>
    entry.party === 'customer' ? entry.partyId : undefined,
  )

  for (const entries of accounts.values()) {
    let standing = NOTHING_STANDS
    for (const entry of entries.sort(oldestFirst)) {
      if (entry.kind !== 'opening' && entry.kind !== 'credit') {
        post(entryVoucher(entry, [debit(ACCOUNT.receivable, entry.amount)], inputs))
        continue
      }
      const spending = entry.batchId ? byBatch.get(entry.batchId)?.shift() : undefined
      const projectId = spending ? spending.document.projectId : entry.projectId
      // An advance stays one when its project gets a fund later.
      const isFundMoney =
        funds.entryIds.has(entry.id) || (entry.amount > 0 && funds.projectIds.has(projectId))
      const next = moved(standing, entry.amount, isFundMoney)
      const postings = postingsBetween(standing, next)
      standing = next

      if (spending) unpaired.delete(spending)
      post(
        spending ? spendingVoucher(spending, postings, entry.amount) : entryVoucher(entry, postings, inputs),
      )
    }
  }
  for (const spending of unpaired) post(spendingVoucher(spending, [], 0))
}

/** The batches of money that clients handed over to be spent on their projects, and those projects. */
function clientFunds({ holds = [] }: JournalInputs) {
  const batches = holds.filter((row) => row.kind === 'fund' && row.party === 'customer' && row.entryId)
  return {
    entryIds: new Set(batches.map((row) => row.entryId)),
    projectIds: new Set<RecordId | undefined>(batches.map((row) => row.projectId)),
  }
}

function creditPaymentsOf({ payments, invoices }: JournalInputs): CreditPayment[] {
  const found: CreditPayment[] = []
  for (const payment of payments) {
    const document = payment.fromBalance ? documentPaidBy(payment, invoices) : undefined
    if (document) found.push({ payment, document })
  }
  return found
}

/** Money is spent from its own kind of credit first, and from the other when that runs out. */
function moved({ debt, advance, custody }: Standing, amount: MoneyAmount, isFundMoney: boolean): Standing {
  const owed = debt - advance - custody + amount
  const inHisFavour = Math.max(0, -owed)
  const inCustody = clamp(isFundMoney ? custody - amount : custody, 0, inHisFavour)
  return { debt: Math.max(0, owed), advance: inHisFavour - inCustody, custody: inCustody }
}

function postingsBetween(before: Standing, after: Standing): Posting[] {
  return [
    debit(ACCOUNT.receivable, after.debt - before.debt),
    credit(ACCOUNT.customerCredit, after.advance - before.advance),
    credit(ACCOUNT.customerCustody, after.custody - before.custody),
  ]
}

function entryVoucher(entry: PartyEntry, onHisAccount: Posting[], { customer }: JournalInputs): Voucher {
  return {
    // A handover of cash remembers the payment that it counted.
    source: entry.wasPayment ? 'payment' : 'entry',
    record: entry,
    customerId: entry.partyId,
    memo: memoOf(entryLabel(entry), customer?.get(entry.partyId), entry.note),
    href: entry.groupId ? recordLinks.groupVoucher(entry.groupId) : recordLinks.customer(entry.partyId),
    postings: [...onHisAccount, credit(otherSideOf(entry), entry.amount)],
  }
}

function otherSideOf({ kind, batchId, method, bankAccountId, amount }: PartyEntry): string {
  if (kind === 'opening') return ACCOUNT.openingEquity
  if (kind !== 'credit') return ACCOUNT.adjustments
  // Credit was spent and the payment that it made is gone: no money moved.
  if (batchId) return ACCOUNT.suspense
  return assetAccountFor(method, bankAccountId, amount > 0 ? 'out' : 'in')
}

/**
 * A payment out of credit and the entry that took the credit are one movement.
 * The entry can be deleted alone; what the payment then settles without cover waits in suspense.
 */
function spendingVoucher(
  { payment, document }: CreditPayment,
  spent: Posting[],
  covered: MoneyAmount,
): Voucher {
  const settled = onAccount(document.type, payment.amount)
  return {
    source: 'payment',
    record: payment,
    customerId: document.customerId,
    memo: memoOf('دفعة من الرصيد', documentMemo(document)),
    href: recordLinks.invoice(document.id),
    postings: [...spent, debit(ACCOUNT.suspense, settled - covered), credit(ACCOUNT.receivable, settled)],
  }
}
