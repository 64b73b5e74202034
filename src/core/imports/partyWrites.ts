/** What an import of customers or suppliers writes: for each row the party, and its opening balance where it names one. */
import type { Books } from '@/core/books'
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import { formerAmounts, openingId, type PartyEntry, type PartyKind } from '@/core/parties/partyEntry'
import { NO_ROWS } from '@/core/records/lists'
import {
  cleanName,
  cleanText,
  type ImportMark,
  newId,
  type RecordId,
  withoutAbsent,
} from '@/core/records/record'
import { IMPORTS_REMEMBERED, replacedBy } from '@/core/records/replaced'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { mapInPieces, type Pieces } from '@/core/values/pieces'
import { peopleIndex } from './people'
import type { CustomerImportRow } from './plannedRows'

const GROUP_MAX = 40

export type PartyImportOptions = {
  /** Without it, a balance that is replaced keeps its day, and a new one is dated today. */
  readonly openingDate?: IsoDay
  readonly mark?: ImportMark
}

type Run = PartyImportOptions & { readonly today: IsoDay; readonly now: IsoTime }

export type PartyWrite = {
  /** With a group, it is a customer. */
  readonly record: CustomerRecord & SupplierRecord
  /** As it stood before this row; nothing for a new party. */
  readonly replaced?: CustomerRecord & SupplierRecord
  readonly opening?: PartyEntry
}

/**
 * The mark of an opening balance that an import writes over `replaced`. Undoing the run puts `prior` back,
 * so a second write of the same run keeps what stood there before its first.
 */
export function importedLine(mark: ImportMark, replaced?: PartyEntry): NonNullable<PartyEntry['imported']> {
  if (!replaced) return mark
  const { amount, date, note, imported } = replaced
  const prior =
    imported?.batch === mark.batch
      ? imported.prior
      : withoutAbsent({ amount, date, note, imported: latestOf(imported, IMPORTS_REMEMBERED) })
  return withoutAbsent({ ...mark, prior })
}

type BalanceMark = PartyEntry['imported']

/** A document holds 20 levels. */
function latestOf(mark: BalanceMark, most: number): BalanceMark {
  if (!mark?.prior) return mark
  const { imported, ...figures } = mark.prior
  const earlier = most > 1 ? latestOf(imported, most - 1) : undefined
  return { ...mark, prior: withoutAbsent({ ...figures, imported: earlier }) }
}

/** The days that must be open, each once: the new one, and those of the balances that matched parties have. */
export function openingDaysOf(
  books: Books,
  party: PartyKind,
  rows: readonly CustomerImportRow[],
  { openingDate, today }: Pick<Run, 'openingDate' | 'today'>,
): IsoDay[] {
  const openings = openingsByParty(books, party)
  const replaced = rows.flatMap(({ existingId = '', opening }) => {
    const stored = openings.get(existingId)
    return opening && !isOpenedWith(opening, stored, openingDate) ? [stored?.date] : []
  })
  if (replaced.length === 0) return []
  return [...new Set([openingDate ?? today, ...replaced.flatMap((day) => day ?? [])])]
}

/** Written again, it would lose its note, and in a closed period stop the whole file. */
function isOpenedWith(amount: MoneyAmount, stored: PartyEntry | undefined, day: IsoDay | undefined): boolean {
  return stored?.amount === amount && (day ?? stored.date) === stored.date
}

/** One write for each row. A later row finds the party and the balance that an earlier one wrote. */
export function* partyWritesOf(
  books: Books,
  party: PartyKind,
  rows: readonly CustomerImportRow[],
  run: Run,
): Pieces<PartyWrite[]> {
  const parties = partyIndex()
  const known = (party === 'customer' ? books.customers : books.suppliers) ?? NO_ROWS
  yield* mapInPieces<Party, void>(known, parties.keep)
  const openings = openingsByParty(books, party)
  return yield* mapInPieces(rows, (row): PartyWrite => {
    const match = parties.matchOf(row)
    const record = importedParty(party === 'customer' ? row : { ...row, group: undefined }, match, run)
    parties.keep(record)
    const stored = openings.get(record.id)
    if (!row.opening || isOpenedWith(row.opening, stored, run.openingDate)) return { record, replaced: match }

    const formerly = formerAmounts(stored, books.entries, run.now)
    const balance = { party, partyId: record.id, amount: row.opening, formerly }
    const opening = importedOpening(balance, stored, run)
    openings.set(record.id, opening)
    return { record, replaced: match, opening }
  })
}

/** A map of the caller's own, to write into. */
export function openingsByParty({ entries = NO_ROWS }: Books, party: PartyKind): Map<RecordId, PartyEntry> {
  const openings = entries.filter((entry) => entry.party === party && entry.kind === 'opening')
  return new Map(openings.map((entry) => [entry.partyId, entry]))
}

type Party = PartyWrite['record']

/** Each is found as it was last written. */
function partyIndex() {
  const parties = new Map<RecordId, Party>()
  const people = peopleIndex<RecordId>()

  function keep(party: Party): void {
    parties.set(party.id, party)
    people.add(party, party.id)
  }

  /** Whoever is new is in the books only where another run has brought him since the plan was made. */
  const listed = (row: CustomerImportRow) =>
    row.outcome === 'add' ? people.twinsOf(row)[0] : (people.find(row, () => false) ?? people.find(row))

  const matchOf = (row: CustomerImportRow) =>
    parties.get(row.existingId ?? '') ?? parties.get(listed(row) ?? '')

  return { keep, matchOf }
}

function importedParty(row: CustomerImportRow, match: Party | undefined, run: Run): Party {
  const stated = withoutAbsent({
    name: cleanName(row.name),
    phone: cleanText(row.phone),
    phone2: cleanText(row.phone2),
    note: cleanText(row.note),
    city: cleanText(row.city),
    group: cleanText(row.group)?.slice(0, GROUP_MAX),
  })
  return withoutAbsent({
    ...match,
    id: match?.id ?? newId(),
    ...stated,
    replaced: match && run.mark ? replacedBy(run.mark, match, stated) : match?.replaced,
    createdAt: match?.createdAt ?? run.now,
    imported: match ? match.imported : run.mark,
  })
}

function importedOpening(
  balance: Pick<PartyEntry, 'party' | 'partyId' | 'amount' | 'formerly'>,
  replaced: PartyEntry | undefined,
  { openingDate, mark, today, now }: Run,
): PartyEntry {
  return withoutAbsent({
    id: replaced?.id ?? openingId(balance),
    kind: 'opening',
    ...balance,
    date: openingDate ?? replaced?.date ?? today,
    createdAt: replaced?.createdAt ?? now,
    createdBy: replaced?.createdBy,
    createdByName: replaced?.createdByName,
    imported: mark && importedLine(mark, replaced),
  })
}
