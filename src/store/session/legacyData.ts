/** The books that an early version left on this device, read as records of today. */
import type { RecordOf } from '@/core/books'
import type { StoredSettings } from '@/core/settings/settings'
import { isoTime } from '@/core/values/days'
import { type LegacyTables, legacyDb } from '@/platform/legacyDatabase'
import { upgradeFirstVersion } from './firstVersion'

/** In the order in which they are moved. Invoices come last: once they are there, everything is. */
export const LEGACY_COLLECTIONS = [
  'payments',
  'catalog',
  'customers',
  'categories',
  'expenses',
  'stockMoves',
  'invoices',
] as const

export type LegacyData = {
  readonly [Name in (typeof LEGACY_COLLECTIONS)[number]]: readonly RecordOf<Name>[]
} & { readonly settings?: StoredSettings }

/** Null when there is nothing worth moving, or it cannot be read. */
export async function readLegacyData(): Promise<LegacyData | null> {
  try {
    const tables = await legacyDb.readTables()
    if (!tables) return null
    // The catalogue came with the second version.
    const data = tables.has('catalog')
      ? dataOf(tables)
      : upgradeFirstVersion(dataOf(tables), tables.get('products'), isoTime())
    const { invoices, customers, catalog, expenses } = data
    return [invoices, customers, catalog, expenses].some((rows) => rows.length > 0) ? data : null
  } catch {
    return null
  }
}

export async function deleteLegacyData(): Promise<void> {
  try {
    await legacyDb.delete()
  } catch {
    // It is marked as moved, so all it does is take up room.
  }
}

function dataOf(tables: LegacyTables): LegacyData {
  const lists = Object.fromEntries(LEGACY_COLLECTIONS.map((name) => [name, tables.get(name) ?? []]))
  const settings = (tables.get('settings') as StoredSettings[] | undefined)?.find(({ key }) => key === 'app')
  return { ...lists, settings } as LegacyData
}
