/** What an import of customers writes: for each row the customer, and his opening balance where it names one. */
import type { Books } from '@/core/books'
import type { CustomerRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { NO_ROWS } from '@/core/records/lists'
import {
  cleanName,
  cleanText,
  type ImportMark,
  newId,
  type RecordId,
  withoutAbsent,
} from '@/core/records/record'
import type { IsoDay, IsoTime } from '@/core/values/days'
import { peopleIndex } from './people'
import type { CustomerImportRow } from './plannedRows'

const GROUP_MAX = 40

export type CustomerImportOptions = {
  /** Without it, a balance that is replaced keeps its day, and a new one is dated today. */
  readonly openingDate?: IsoDay
  readonly mark?: ImportMark
}

type Run = CustomerImportOptions & { readonly today: IsoDay; readonly now: IsoTime }

export type CustomerWrite = {
  readonly customer: CustomerRecord
  readonly opening?: PartyEntry
  readonly isNew: boolean
}

/**
 * The mark of an opening balance that an import writes over `replaced`. Undoing the run puts `prior` back,
 * so a second write of the same run keeps what stood there before its first.
 */
export function importedLine(mark: ImportMark, replaced?: PartyEntry): NonNullable<PartyEntry['imported']> {
  if (!replaced) return mark
  const { amount, date, note, imported } = replaced
  const prior = imported?.batch === mark.batch ? imported.prior : withoutAbsent({ amount, date, note })
  return withoutAbsent({ ...mark, prior })
}

/** The days that must be open: the new one, and those of the balances of customers whom the plan has matched. */
export function openingDaysOf(books: Books, rows: readonly CustomerImportRow[], newDay: IsoDay): IsoDay[] {
  const withOpening = rows.filter((row) => row.opening)
  if (withOpening.length === 0) return []
  const openings = openingsByCustomer(books)
  return [newDay, ...withOpening.flatMap(({ existingId = '' }) => openings.get(existingId)?.date ?? [])]
}

/** One write for each row. A later row finds the customer and the balance that an earlier one wrote. */
export function customerWritesOf(
  books: Books,
  rows: readonly CustomerImportRow[],
  run: Run,
): CustomerWrite[] {
  const customers = customerIndexOf(books.customers ?? NO_ROWS)
  const openings = openingsByCustomer(books)
  return rows.map((row) => {
    const match = customers.matchOf(row)
    const customer = importedCustomer(row, match, run)
    customers.keep(customer)
    if (!row.opening) return { customer, isNew: !match }

    const opening = importedOpening(
      { partyId: customer.id, amount: row.opening },
      openings.get(customer.id),
      run,
    )
    openings.set(customer.id, opening)
    return { customer, opening, isNew: !match }
  })
}

function openingsByCustomer({ entries = NO_ROWS }: Books): Map<RecordId, PartyEntry> {
  const openings = entries.filter(({ party, kind }) => party === 'customer' && kind === 'opening')
  return new Map(openings.map((entry) => [entry.partyId, entry]))
}

/** Each is found as he was last written. */
function customerIndexOf(stored: readonly CustomerRecord[]) {
  const customers = new Map<RecordId, CustomerRecord>()
  const people = peopleIndex<RecordId>()

  function keep(customer: CustomerRecord): void {
    customers.set(customer.id, customer)
    people.add(customer, customer.id)
  }

  const matchOf = (row: CustomerImportRow) =>
    customers.get(row.existingId ?? '') ?? customers.get(people.find(row) ?? '')

  for (const customer of stored) keep(customer)
  return { keep, matchOf }
}

function importedCustomer(
  row: CustomerImportRow,
  match: CustomerRecord | undefined,
  run: Run,
): CustomerRecord {
  return withoutAbsent({
    ...match,
    id: match?.id ?? newId(),
    name: cleanName(row.name),
    phone: cleanText(row.phone) ?? match?.phone,
    note: cleanText(row.note) ?? match?.note,
    group: cleanText(row.group)?.slice(0, GROUP_MAX) ?? match?.group,
    createdAt: match?.createdAt ?? run.now,
    imported: match ? match.imported : run.mark,
  })
}

function importedOpening(
  balance: Pick<PartyEntry, 'partyId' | 'amount'>,
  replaced: PartyEntry | undefined,
  { openingDate, mark, today, now }: Run,
): PartyEntry {
  return withoutAbsent({
    id: replaced?.id ?? newId(),
    party: 'customer',
    kind: 'opening',
    ...balance,
    date: openingDate ?? replaced?.date ?? today,
    createdAt: replaced?.createdAt ?? now,
    createdBy: replaced?.createdBy,
    createdByName: replaced?.createdByName,
    imported: mark && importedLine(mark, replaced),
  })
}
