/**
 * What every change of the personal space begins with. It is a business of its own: none of its records may
 * land in the books of a shop, whichever screen or card asks for it.
 */
import { refuseUntilArrived } from '@/books/frame/arrival'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { type CollectionName, collectionsKeptBy, type RecordOf } from '@/core/books'
import { homeOf } from '@/core/personal/currencies'
import { isPfIcon } from '@/core/personal/icons'
import type { RecordId } from '@/core/records/record'
import { LedgerRefusal } from '@/core/values/refusal'
import { isInPersonalSpace } from '@/store/live/personalSpace'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

export function inPersonalSpace<Result>(work: () => Promise<Result>): Promise<Result> {
  return inTurn(async () => {
    requireUid()
    if (!isInPersonalSpace()) throw new LedgerRefusal('هذا يُحفظ في «محفظتي» وحدها. افتحها ثم أعد المحاولة.')
    return work()
  })
}

/** The lists that no business keeps. */
const OWN_LISTS = collectionsKeptBy(true).filter((name) => !collectionsKeptBy(false).includes(name))

const STILL_LOADING = 'لم تكتمل قراءة «محفظتي» على هذا الجهاز بعد. حاول بعد لحظة.'

/** For what is decided by all the records: with half of them, an account in use looks unused, and a balance is wrong. */
export function refuseWhileLoading(): void {
  refuseUntilArrived(OWN_LISTS, STILL_LOADING)
}

export function homeCurrency(): string {
  const { settings, hasStoredSettings } = getData()
  // The defaults name a home too. A rate that was typed against another one would be kept as a price in it.
  if (!settings || hasStoredSettings === false) throw new LedgerRefusal(STILL_LOADING)
  return homeOf(settings)
}

/** Changes a record that may have gone meanwhile: then there is nothing to do. */
export function changeRow<Name extends CollectionName>(
  name: Name,
  id: RecordId,
  change: (row: RecordOf<Name>) => RecordOf<Name>,
): Promise<void> {
  return inPersonalSpace(async () => {
    const row = storedRow(name, id)
    if (row) await together((writes) => batchPut(writes, name, change(row)))
  })
}

/** Null clears the picture that was chosen. What is no picture leaves it. */
export function chosenIcon(input: string | null | undefined, stored: string | undefined): string | undefined {
  if (input === null) return undefined
  return isPfIcon(input) ? input : stored
}
