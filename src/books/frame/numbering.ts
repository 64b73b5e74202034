/**
 * Serials for documents and vouchers. The owner counts in the settings, and every member in a record and a
 * series of his own, so that no two people share a number however long they are offline.
 */
import { firstFree, nextFreeSerial, seriesOfNumber } from '@/core/sales/documentNumbers'
import type { InvoiceRecord } from '@/core/sales/invoice'
import {
  type BusinessSettings,
  type CounterKey,
  type Counters,
  DEFAULT_SETTINGS,
} from '@/core/settings/settings'
import { LedgerRefusal } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { readNearestDoc } from '@/store/live/reads'
import { getShopState, membershipIn } from '@/store/state/shopState'
import { getData } from '@/store/state/snapshot'
import { batchMergeAt } from '@/store/writes/batch'
import { incrementBy } from '@/store/writes/fieldValues'
import { refusedCount } from '@/store/writes/journal'
import { counterDoc, ownsShop, requireUid, settingsDoc, shopUid } from '@/store/writes/paths'
import { afterwards } from './followUps'
import { getSettings, recordSettingsAudit } from './settings'

type SerialOptions = {
  /** The lowest serial that may be given. */
  readonly floor?: number
  /** Serials that are in use although the counter has not passed them. */
  readonly taken?: (serial: number) => boolean
  /** The one that another document of the same batch takes. */
  readonly after?: Serial
}

export function actingAsOwner(): boolean {
  return ownsShop()
}

/** The letter that leads this person's new numbers. The owner has none. */
export function currentSeries(): string {
  return actingAsOwner() ? '' : (membershipIn(shopUid())?.series ?? '')
}

/** Stands beside a whole number that this person gives out, and is part of it. */
export function currentSeriesField(): { readonly series?: string } {
  const series = currentSeries()
  return series ? { series } : {}
}

/** Known only for the owner's series and for this person's own. */
export function counterOfSeries(series: string): number | undefined {
  const { settings, counters } = getData()
  if (series === '') return settings?.nextNumber
  return series === currentSeries() ? counters?.nextNumber : undefined
}

/** The number that renumbering would give this document. It is not taken by asking. */
export function freshNumberFor({ number, type }: Pick<InvoiceRecord, 'number' | 'type'>): string {
  const { invoices, voids, settings = DEFAULT_SETTINGS } = getData()
  const series = seriesOfNumber(number)
  const counter = counterOfSeries(series)
  return nextFreeSerial({ invoices, voids, type, prefix: settings.numberPrefix, series, counter }).number
}

/** The next number of a counter. Whoever asks in his turn gets one that nobody else is about to use. */
export type Serial = {
  readonly value: number
  /** Counts it as taken, in one batch with the document that bears it. */
  readonly take: (writes: WriteBatch) => void
}

export async function nextSerial(key: CounterKey, options: SerialOptions = {}): Promise<Serial> {
  requireUid()
  return actingAsOwner() ? nextOwnersSerial(key, options) : nextMembersSerial(key, options)
}

async function nextOwnersSerial(key: CounterKey, options: SerialOptions): Promise<Serial> {
  const settings = await getSettings()
  // A document counter of 1 is the default, which need not be stored.
  const isUnstored = key === 'nextNumber' && settings.nextNumber <= 1
  const stored = counterAfter(options) ?? (isUnstored ? undefined : settings[key])
  const value = firstSerialFrom(stored, options, refusedCount(settingsDoc(), key))
  return {
    value,
    take(writes) {
      batchMergeAt(writes, settingsDoc(), { [key]: counterPast(value, stored), key: 'app' })
      auditOnce(writes, settings, { [key]: value + 1 })
    },
  }
}

type CounterChange = { [Key in CounterKey]?: number }

const counted = new WeakMap<WriteBatch, CounterChange>()

/** A batch of many documents moves a counter once, as the trail tells it. */
function auditOnce(writes: WriteBatch, before: BusinessSettings, change: CounterChange): void {
  const known = counted.get(writes)
  if (known) {
    Object.assign(known, change)
    return
  }
  counted.set(writes, change)
  afterwards(writes, () => recordSettingsAudit(before, change))
}

async function nextMembersSerial(key: CounterKey, options: SerialOptions): Promise<Serial> {
  // Counted up from nothing, also where another of his phones has numbered since: no counter is set back.
  const stored = counterAfter(options) ?? (await readMembersCounters())[key] ?? 0
  const value = firstSerialFrom(stored, options, refusedCount(counterDoc(), key))
  return {
    value,
    take: (writes) => batchMergeAt(writes, counterDoc(), { [key]: counterPast(value, stored) }),
  }
}

/** The store follows them, so the server has nothing to add that would be worth holding up a sale. */
async function readMembersCounters(): Promise<Counters> {
  const { counters } = getData()
  if (counters !== undefined) return counters ?? {}

  const stored = await readNearestDoc(counterDoc())
  // A first load has brought the record, unless there was none: he has numbered nothing yet.
  if (!stored && !getShopState().firstSyncDone)
    throw new LedgerRefusal('تعذّر قراءة ترقيم هذا المستخدم على هذا الجهاز.')
  return stored?.data() ?? {}
}

const counterAfter = ({ after }: SerialOptions) => after && after.value + 1

/** `refused` is where the counter would stand with what was refused: that may be sent again, under the numbers on its papers. */
function firstSerialFrom(
  stored = 1,
  { floor = 1, taken = () => false }: SerialOptions,
  refused: number,
): number {
  return firstFree(Math.max(stored, floor, refused), taken)
}

/** What to write so that the counter stands just past the serial. Increments of several phones add up. */
function counterPast(serial: number, stored: number | undefined) {
  if (stored !== undefined) return incrementBy(serial + 1 - stored)
  // Until the first load ends, a counter that is missing here may stand at hundreds on the server.
  return getShopState().firstSyncDone === false ? incrementBy(serial + 1) : serial + 1
}
