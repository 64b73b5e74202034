/** What the business sets for a dish, as it is stored: nothing that is blank, doubled or says the default. */
import { type Cleaners, cleanFlag, editedFields } from '@/core/records/fieldCleaners'
import { cleanText, type RecordId, type StoredRecord } from '@/core/records/record'
import type { MenuEntry, MenuSize } from './menu'

export type MenuSettings = Omit<MenuEntry, keyof StoredRecord>

const CLEANERS: Cleaners<MenuSettings> = {
  sizes: cleanSizes,
  groups: (ids) => filled([...new Set(ids)]),
  station: (id) => id || undefined,
  kitchenName: cleanText,
  hidden: cleanFlag,
  soldOutOn: (day) => day || undefined,
}

/** A setting that is named without a value is cleared; one that is not named stays as it is stored. */
export function cleanMenuSettings(changes: Partial<MenuSettings>): Partial<MenuSettings> {
  return editedFields(CLEANERS, changes)
}

function cleanSizes(sizes: readonly MenuSize[] = []): readonly MenuSize[] | undefined {
  const labels = new Map<RecordId, string>()
  for (const { label, productId } of sizes) {
    const name = cleanText(label)
    if (name && productId && !labels.has(productId)) labels.set(productId, name)
  }
  return filled(Array.from(labels, ([productId, label]) => ({ label, productId })))
}

function filled<Item>(list: readonly Item[]): readonly Item[] | undefined {
  return list.length > 0 ? list : undefined
}
