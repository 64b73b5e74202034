/** The customers and what each owes, as one list: who owes the most stands first, and then all others by name. */
import { type BalanceReading, balanceReading } from '@/core/money/balanceReadings'
import type { DebtorRow } from '@/core/parties/debtors'
import type { CustomerRecord } from '@/core/parties/parties'
import { byId, perList, type Rows, rememberLast } from '@/core/records/lists'
import { byName, inOrderOfNames } from '@/core/records/names'
import { cleanText, type RecordId } from '@/core/records/record'
import { creditWarning, partyLine } from '@/core/sales/partyDetails'
import { allMatches, partyMatches } from '@/core/sales/search'
import { arabicIncludes } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { daysBetween, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

export type CustomerListItem = {
  /** Absent for a debt that was written under a name alone. */
  readonly id?: RecordId
  readonly name: string
  readonly customer?: CustomerRecord
  readonly debtor?: DebtorRow
  /** What the business owes him. */
  readonly credit?: MoneyAmount
}

export const itemKey = ({ id, name }: CustomerListItem): string => id ?? `name:${name}`

const creditByCustomer = perList(
  (inCredit: readonly DebtorRow[]) =>
    new Map(inCredit.map(({ customerId, remaining }) => [customerId, -remaining])),
)

const owedBy = ({ debtor }: CustomerListItem): MoneyAmount => debtor?.remaining ?? 0

/** A debt that was written under a name alone is listed too. The list is kept for the next time that it is opened. */
export function customerItems(
  customers: Rows<CustomerRecord>,
  debtors: readonly DebtorRow[],
  inCredit?: Rows<DebtorRow>,
): readonly CustomerListItem[] {
  return itemsOf(customers)(debtors, inCredit)
}

const itemsOf = perList((customers: readonly CustomerRecord[]) =>
  rememberLast((debtors: readonly DebtorRow[], inCredit: Rows<DebtorRow>) =>
    listItems(customers, debtors, inCredit),
  ),
)

function listItems(
  customers: readonly CustomerRecord[],
  debtors: readonly DebtorRow[],
  inCredit: Rows<DebtorRow>,
): readonly CustomerListItem[] {
  const index = byId(customers)
  const owing = debtors.flatMap((debtor): CustomerListItem[] => {
    const { customerId: id, customerName } = debtor
    if (!id) return [{ name: customerName, debtor }]
    const customer = index.get(id)
    return customer ? [{ id, name: customer.name, customer, debtor }] : []
  })
  const owingIds = new Set(owing.map(({ id }) => id))
  const others = byName(customers).filter(({ id }) => !owingIds.has(id))
  const credits = creditByCustomer(inCredit)
  return [
    ...owing.sort((a, b) => owedBy(b) - owedBy(a) || inOrderOfNames(a, b)),
    ...others.map((customer) => {
      const { id, name } = customer
      return { id, name, customer, credit: credits.get(id) }
    }),
  ]
}

/** An empty group or text leaves nobody out. A debt under a name alone is in no group. */
export function filterCustomers(
  items: readonly CustomerListItem[],
  { group, text }: { readonly group: string; readonly text: string },
): readonly CustomerListItem[] {
  const typed = text.trim()
  if (!group && !typed) return items
  const grouped = group ? items.filter(({ customer }) => cleanText(customer?.group) === group) : items
  const matches = ({ customer, name }: CustomerListItem) =>
    customer ? partyMatches(customer, typed) : arabicIncludes(name, typed)
  return allMatches(grouped, typed, matches, (item) => item.customer ?? item)
}

export function totalOwed(items: readonly CustomerListItem[]): MoneyAmount {
  return sumOf(items, owedBy)
}

export type CustomerStanding = {
  readonly balance?: BalanceReading
  readonly words: string
  readonly tone: 'debt' | 'paid' | 'muted'
}

/** What a row says under the name. */
export function customerStanding(
  { customer, debtor, credit = 0 }: CustomerListItem,
  today: IsoDay,
): CustomerStanding {
  const reading = balanceReading(debtor?.remaining ?? -credit)
  const isOver = creditWarning(debtor?.remaining ?? 0, customer?.creditLimit) !== null
  const words = [
    customer && partyLine(customer),
    debtor ? lateness(debtor, today) : reading.word,
    isOver && 'تجاوز سقف الدين',
    debtor && debtor.invoiceCount > 0 && counted(debtor.invoiceCount, NOUNS.document),
  ]
  return {
    balance: reading.settled ? undefined : reading,
    words: words.filter(Boolean).join(' · '),
    tone: debtor?.overdue || isOver ? 'debt' : credit > 0 ? 'paid' : 'muted',
  }
}

/** How late an overdue debt is, from its earliest due day. */
export function lateness({ overdue, nextDue }: DebtorRow, today: IsoDay): string | undefined {
  if (!overdue) return undefined
  const days = nextDue ? daysBetween(nextDue, today) : 0
  return days > 0 ? `متأخر ${counted(days, NOUNS.day)}` : 'متأخر'
}
