/**
 * Serials for documents and vouchers. The owner counts in the settings, and every member in a record and a
 * series of his own, so that no two people share a number however long they are offline.
 */
import { firstFree, nextFreeSerial, seriesOfNumber } from '@/core/sales/documentNumbers'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type CounterKey, type Counters, DEFAULT_SETTINGS } from '@/core/settings/settings'
import { readNearestDoc } from '@/store/live/reads'
import { getShopState, membershipIn } from '@/store/state/shopState'
import { getData } from '@/store/state/snapshot'
import { counterDoc, ownsShop, requireUid, settingsDoc, shopUid } from '@/store/writes/paths'
import { incrementBy, mergeDoc } from '@/store/writes/primitives'
import { getSettings, recordSettingsAudit } from './settings'
import { newLine } from './turns'

type SerialOptions = {
  /** The lowest serial that may be given. */
  readonly floor?: number
  /** Serials that are in use although the counter has not passed them. */
  readonly taken?: (serial: number) => boolean
}

export function actingAsOwner(): boolean {
  return ownsShop()
}

/** The letter that leads this person's new numbers. The owner has none. */
export function currentSeries(): string {
  return actingAsOwner() ? '' : (membershipIn(shopUid())?.series ?? '')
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

/** A runner and a cashier who save in the same instant would otherwise read the same counter. */
const inCountersTurn = newLine()

/** The serial is spent once this returns, whether or not a document is written with it. */
export function takeSerial(key: CounterKey, options: SerialOptions = {}): Promise<number> {
  return inCountersTurn(() => {
    requireUid()
    return actingAsOwner() ? takeOwnersSerial(key, options) : takeMembersSerial(key, options)
  })
}

async function takeOwnersSerial(key: CounterKey, options: SerialOptions): Promise<number> {
  const settings = await getSettings()
  // A document counter of 1 is the default, which need not be stored.
  const stored = key === 'nextNumber' && settings.nextNumber <= 1 ? undefined : settings[key]
  const serial = firstSerialFrom(stored, options)
  await mergeDoc(settingsDoc(), { [key]: counterPast(serial, stored), key: 'app' })
  recordSettingsAudit(settings, { [key]: serial + 1 })
  return serial
}

async function takeMembersSerial(key: CounterKey, options: SerialOptions): Promise<number> {
  const stored = (await readMembersCounters())[key]
  const serial = firstSerialFrom(stored, options)
  await mergeDoc(counterDoc(), { [key]: counterPast(serial, stored) })
  return serial
}

/** The store follows them, so the server has nothing to add that would be worth holding up a sale. */
async function readMembersCounters(): Promise<Counters> {
  const { counters } = getData()
  if (counters !== undefined) return counters ?? {}

  const stored = await readNearestDoc(counterDoc())
  if (!stored) throw new Error('تعذّر قراءة ترقيم هذا المستخدم على هذا الجهاز.')
  return stored.data() ?? {}
}

function firstSerialFrom(stored = 1, { floor = 1, taken = () => false }: SerialOptions): number {
  return firstFree(Math.max(stored, floor), taken)
}

/** What to write so that the counter stands just past the serial. Increments of several phones add up. */
function counterPast(serial: number, stored: number | undefined) {
  if (stored !== undefined) return incrementBy(serial + 1 - stored)
  // Until the first load ends, a counter that is missing here may stand at hundreds on the server.
  return getShopState().firstSyncDone === false ? incrementBy(serial + 1) : serial + 1
}
