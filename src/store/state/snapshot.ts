/**
 * The open business's books as every screen and operation reads them: one immutable snapshot, replaced on
 * every change. Records, lists and parts of the settings that did not change keep their identity.
 */
import { useCallback } from 'react'

import type { Books, CollectionName, RecordOf } from '@/core/books'
import type { CounterOrder } from '@/core/food/order'
import { type Changes, noteChanges } from '@/core/records/changes'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { PublishedTool } from '@/core/reports/publishedTools'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { AppConfig } from '@/core/settings/appConfig'
import type { BusinessSettings, Counters } from '@/core/settings/settings'
import type { ShopMembership } from '@/core/team/membership'
import type { IsoDay } from '@/core/values/days'
import { createCell, useCell, useSelected, whenCell } from '@/store/base/cell'

/** The serials of one member of staff. The owner's are part of the settings. */
export type MemberCounters = Counters

/** All sales documents dated from that day on, with all that was paid on them. */
export type LatestSales = {
  readonly since: IsoDay
  readonly invoices: readonly InvoiceRecord[]
  readonly payments: readonly Payment[]
}

/** Whatever is absent is still loading. */
export type StoreSnapshot = Books & {
  /** From a start on large books, until these lists have loaded themselves. */
  readonly latest?: LatestSales
  /** The stored document over the defaults. */
  readonly settings?: BusinessSettings
  /** False while `settings` are the defaults alone. */
  readonly hasStoredSettings?: boolean
  readonly appConfig?: AppConfig
  /** Absent until something has been published. */
  readonly assistantTools?: readonly PublishedTool[]
  /** Null when the server says that he has none yet. Always absent in the user's first business. */
  readonly counters?: MemberCounters | null
  /** False during the first download to this device: any list may then be a part of the whole. */
  readonly isComplete?: boolean
  /** These two have listeners of their own. A caller whose rules need them lays them beside the books. */
  readonly orders?: Rows<CounterOrder>
  readonly roster?: Rows<ShopMembership>
}

/** Stands for a list that the database would not hand over, and is told from a truly empty one by its identity. */
export const WITHHELD_ROWS: readonly never[] = Object.freeze([])

const data = createCell<StoreSnapshot>({})

export const getData = data.get

export const subscribeData = data.subscribe

/** The whole snapshot: draws again on every change of the books. Screens prefer the two hooks below. */
export function useStore(): StoreSnapshot {
  return useCell(data)
}

/** Draws again only when what `select` gives changes, by identity: `useData((books) => books.settings?.decimals)`. */
export function useData<Selected>(select: (snapshot: StoreSnapshot) => Selected): Selected {
  return useSelected(data, select)
}

/** One record, redrawn only when it changes. Absent while its collection loads, null when there is no such record. */
export function useRecord<Name extends CollectionName>(
  name: Name,
  id: RecordId | undefined,
): RecordOf<Name> | null | undefined {
  return useData(
    useCallback((books: StoreSnapshot) => books[name] && ((id && storedRow(name, id)) || null), [name, id]),
  )
}

/** The record as the store holds it now. */
export function storedRow<Name extends CollectionName>(name: Name, id: RecordId): RecordOf<Name> | undefined {
  const rows: Rows<StoredRecord> = getData()[name]
  return byId(rows).get(id) as RecordOf<Name> | undefined
}

/** False while a collection loads, and while its empty list only stands in for one that may not be read. */
export function hasLoaded(name: CollectionName): boolean {
  const rows = getData()[name]
  return rows !== undefined && rows !== WITHHELD_ROWS
}

/** True as soon as the snapshot meets the condition; false when the time passes first. */
export function whenData(holds: (snapshot: StoreSnapshot) => boolean, limitMs?: number): Promise<boolean> {
  return whenCell(data, holds, limitMs)
}

export function whenInStore(
  name: CollectionName,
  ids: readonly RecordId[],
  limitMs?: number,
): Promise<boolean> {
  return whenData(() => ids.every((id) => storedRow(name, id)), limitMs)
}

/** For the store's own listeners: replaces these parts of the snapshot. */
export function publishData(parts: StoreSnapshot): void {
  data.set({ ...getData(), ...parts })
}

/**
 * For the store's own listeners: replaces one collection. Every kept figure follows `changes`; without them it is
 * worked out anew.
 */
export function publishRows(
  name: CollectionName,
  rows: Rows<StoredRecord>,
  changes?: Changes<StoredRecord>,
): void {
  const before = getData()[name]
  if (before && rows && changes) noteChanges(before, rows, changes)
  // A sale changes several lists, and a screen is to be drawn anew once.
  data.setSoon({ ...getData(), [name]: rows })
}

/** For the store itself: other books, or none, take the place of these. */
export function replaceData(snapshot: StoreSnapshot): void {
  data.set(snapshot)
}
