/** What differs between two states of a record, and which changes of the settings the trail cares about. */
import type { BusinessSettings } from '@/core/settings/settings'
import { compareText } from '@/core/values/arabicText'
import { isPlainMap } from '@/core/values/plainMap'
import type { AuditSnapshot } from './auditEvent'

export const AUDITED_SETTINGS = [
  'paymentMethods',
  'bankAccounts',
  'numberPrefix',
  'nextNumber',
  'defaultTaxRate',
  'decimals',
  'currencySymbol',
  'booksClosedThrough',
  'opening',
  'pos',
] as const satisfies readonly (keyof BusinessSettings)[]

/** The keys of either whose values differ, those of `a` first. A missing value counts as null. */
export function changedKeys(a: AuditSnapshot = {}, b: AuditSnapshot = {}): string[] {
  return Object.keys({ ...a, ...b }).filter((key) => comparable(a[key]) !== comparable(b[key]))
}

/** The audited settings that the patch changes; nothing when it changes none. Naming one without a value clears it. */
export function settingsChange(
  current: AuditSnapshot | undefined,
  patch: AuditSnapshot,
): { readonly before: AuditSnapshot; readonly after: AuditSnapshot } | undefined {
  const keys = AUDITED_SETTINGS.filter(
    (key) => key in patch && comparable(current?.[key]) !== comparable(patch[key]),
  )
  if (keys.length === 0) return undefined
  const sideOf = (settings?: AuditSnapshot) =>
    Object.fromEntries(keys.map((key) => [key, settings?.[key] ?? null]))
  return { before: sideOf(current), after: sideOf(patch) }
}

/** The database gives the keys of a map back in an order of its own, and that is no change. */
function comparable(value: unknown): string {
  return JSON.stringify(value ?? null, (_key, inner: unknown) => {
    if (!isPlainMap(inner)) return inner
    return Object.fromEntries(Object.entries(inner).sort(([a], [b]) => compareText(a, b)))
  })
}
