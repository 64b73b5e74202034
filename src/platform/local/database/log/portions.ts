/** How documents are divided among the entries and records of the log. */
import { groupBy } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import type { Pieces } from '@/core/values/pieces'
import type { DocState } from '@/platform/local/database/documents'
import { isReserved } from '@/platform/local/database/paths'
import { textLengthOf } from '@/platform/local/database/values/size'
import type { Value } from '@/platform/local/database/values/value'
import { isLargeAndWhole, isWhole, type LoggedDoc } from './loggedDoc'
import type { TimeField } from './logHome'

/** Of one entry. Stored, a character takes six bytes at most. */
export const MOST_CHARACTERS = 1_000_000

/** Of entries that share a record. A browser makes a file for each record that is above 64 KB when compressed. */
export const MOST_SHARED_CHARACTERS = 180_000

/** No page waits for one record to be made or read. */
export const MOST_DOCS = 1_000

/** Damage to an archived entry takes no more than this with it. */
const MOST_DOCS_IN_ARCHIVED_ENTRY = 250

/** A collection with fewer documents to move stays recent. */
const FEWEST_ARCHIVED_DOCS = 500

/** So many are sorted by their ids together, and what comes later stands apart. */
const DOCS_OF_PERIOD = 10_000

/** The documents of one record. Those of a large collection have records of their own. */
export type Portion = {
  readonly docs: readonly DocState[]
  readonly collection?: string
  readonly latest?: Readonly<Partial<Record<TimeField, string>>>
}

export function* shelved(states: readonly DocState[]): Pieces<{ archived: Portion[]; kept: Portion[] }> {
  const archived: Portion[] = []
  const small: DocState[] = []
  for (const [collection, docs] of groupBy(states, (state) => state.collection)) {
    // The outbox is sent in the order of its writing, which its ids do not tell.
    if (docs.length < FEWEST_ARCHIVED_DOCS || isReserved(collection)) for (const doc of docs) small.push(doc)
    else {
      for (const period of inPeriods(docs)) {
        yield
        // So they are soon in order after a start, and neighbours have more in common.
        period.sort((a, b) => compareText(a.id, b.id))
        for (const portion of inPortions(period)) {
          archived.push({ docs: portion, collection, latest: latestTimes(portion) })
        }
      }
    }
  }
  const kept = [...inPortions(small), ...secondCopies(small)]
  return { archived, kept: kept.map((docs) => ({ docs })) }
}

/**
 * Without its settings a business cannot be opened. The next change writes small ones whole again, but of large ones,
 * as with a logo, only what has changed: one damaged entry would take them all. So they lie in another one too.
 */
export function secondCopies<Doc extends LoggedDoc>(docs: readonly Doc[]): Doc[][] {
  const isSettings = ({ collection }: Doc) => collection.endsWith('/meta')
  return docs.filter((doc) => isSettings(doc) && isLargeAndWhole(doc)).map((doc) => [doc])
}

/** The earliest documents first. */
function inPeriods(docs: DocState[]): DocState[][] {
  if (docs.length <= DOCS_OF_PERIOD) return [docs]
  // Each time is looked up once, not at every comparison.
  const timed = docs.map((doc) => ({ doc, time: String(doc.data?.createdAt ?? doc.data?.date ?? '') }))
  timed.sort((a, b) => compareText(a.time, b.time))
  const sorted = timed.map(({ doc }) => doc)
  return inGroups(sorted, () => 1, DOCS_OF_PERIOD)
}

function latestTimes(docs: readonly DocState[]): Portion['latest'] {
  let date = ''
  let createdAt = ''
  for (const { data } of docs) {
    if (typeof data?.date === 'string' && data.date > date) date = data.date
    if (typeof data?.createdAt === 'string' && data.createdAt > createdAt) createdAt = data.createdAt
  }
  return { date, createdAt }
}

export function inPortions<Doc extends LoggedDoc>(docs: readonly Doc[]): Doc[][] {
  return inGroups(docs, lengthOfDoc, MOST_CHARACTERS, MOST_DOCS)
}

/** A batch stays whole as far as it can, but of an archived record an entry is only a part. */
export function inEntries({ docs, collection }: Portion): (readonly DocState[])[] {
  return collection ? inGroups(docs, () => 1, MOST_DOCS_IN_ARCHIVED_ENTRY) : [docs]
}

function lengthOfDoc(doc: LoggedDoc): number {
  return textLengthOf(isWhole(doc) ? (doc.data ?? null) : (doc.edits as unknown as Value))
}

/** Neighbours together, as long as their sizes add up to no more than `most`. There is always one group. */
export function inGroups<Item>(
  items: readonly Item[],
  sizeOf: (item: Item) => number,
  most: number,
  mostItems = Infinity,
): Item[][] {
  let group: Item[] = []
  let total = 0
  const groups = [group]
  for (const item of items) {
    const size = sizeOf(item)
    if (group.length > 0 && (total + size > most || group.length === mostItems)) {
      group = []
      total = 0
      groups.push(group)
    }
    group.push(item)
    total += size
  }
  return groups
}
