/**
 * Keeps apart what customers owe and what they are owed. Their sales, returns and payments are posted one by one on
 * the receivable account. Where that leaves a customer in credit (goods came back that he had paid for) his balance
 * is moved over to the credit accounts, and what he buys next is taken off it there: one entry at the end of the day.
 */
import { ACCOUNT } from '@/core/money/chart'
import { recordLinks } from '@/core/records/links'
import { kept, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { type Journal, type JournalEntry, netDebit } from './journalEntry'
import type { JournalInputs } from './journalInputs'
import { credit, debit, memoOf, type Post } from './posting'

/** What a day's entries did to the accounts on which a customer's balance stands. */
type Day = { owed: MoneyAmount; advance: MoneyAmount; custody: MoneyAmount }

type DaysByCustomer = Map<RecordId, Map<IsoDay, Day>>

const daysByCustomer = kept<JournalEntry, DaysByCustomer>(
  (entries) => counted(new Map(), entries, 1),
  (days, { gone, come }) => counted(counted(days, gone, -1), come, 1),
)

function counted(customers: DaysByCustomer, entries: Journal, sign: 1 | -1): DaysByCustomer {
  for (const { customerId, date, lines } of entries) {
    if (!customerId) continue
    const days = customers.get(customerId) ?? new Map<IsoDay, Day>()
    const day = days.get(date) ?? { owed: 0, advance: 0, custody: 0 }
    customers.set(customerId, days.set(date, day))
    for (const line of lines) {
      if (line.accountId === ACCOUNT.receivable) day.owed += sign * netDebit(line)
      else if (line.accountId === ACCOUNT.customerCredit) day.advance -= sign * netDebit(line)
      else if (line.accountId === ACCOUNT.customerCustody) day.custody -= sign * netDebit(line)
    }
  }
  return customers
}

export function postCustomersCredit(inputs: JournalInputs, post: Post, posted: Journal): void {
  for (const id of daysByCustomer(posted).keys()) postCreditOf(id, [posted], inputs, post)
}

/** `posted` holds all other entries on his account. */
export function postCreditOf(
  id: RecordId,
  posted: readonly Journal[],
  { customer }: JournalInputs,
  post: Post,
): void {
  const days = posted
    .flatMap((entries) => [...(daysByCustomer(entries).get(id) ?? NO_ROWS)])
    .sort(([a], [b]) => compareText(a, b))
  let [owed, advance, custody] = [0, 0, 0]
  let moved = { advance: 0, custody: 0 }
  for (const [at, [date, day]] of days.entries()) {
    owed += day.owed
    advance += day.advance
    custody += day.custody
    if (days[at + 1]?.[0] === date) continue

    // A debt takes up his advances first: a fund is for its project.
    const inHisFavour = Math.max(0, advance + custody - owed)
    const inCustody = Math.min(custody, inHisFavour)
    const due = { advance: inHisFavour - inCustody - advance, custody: inCustody - custody }
    const change = { advance: due.advance - moved.advance, custody: due.custody - moved.custody }
    const total = change.advance + change.custody
    moved = due
    post({
      source: 'customer',
      record: { id, date, createdAt: `${date}T23:59:59.999Z` },
      part: date,
      memo: memoOf(total < 0 ? 'خصم من رصيد العميل' : 'رصيد لصالح العميل', customer?.get(id)),
      href: recordLinks.customer(id),
      postings: [
        debit(ACCOUNT.receivable, total),
        credit(ACCOUNT.customerCredit, change.advance),
        credit(ACCOUNT.customerCustody, change.custody),
      ],
    })
  }
}
