/** The open business's settings, as the operations read and change them. */
import { settingsChange } from '@/core/activity/changes'
import { openingChanged } from '@/core/money/openingBalances'
import { keepingAppMadeMethods } from '@/core/money/paymentMethods'
import { type BusinessSettings, DEFAULT_SETTINGS, mergeSettings } from '@/core/settings/settings'
import { hasModule, type ModuleId, toggleModule } from '@/core/trade/modules'
import { isPlainMap } from '@/core/values/plainMap'
import { anyDayLockProblem, LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { readNearestDoc } from '@/store/live/reads'
import { getData } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { recordAudit } from '@/store/team/recordAudit'
import { fieldDelete } from '@/store/writes/fieldValues'
import { requireUid, settingsDoc, shopUid } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
import { pinBusiness } from './turns'

type Patch<Value> = Value extends readonly unknown[]
  ? Value
  : Value extends object
    ? { readonly [Field in keyof Value]?: Patch<Value[Field]> | undefined }
    : Value

/**
 * Maps merge field by field and lists are replaced whole. At any depth, a field that is given
 * without a value is deleted, and one that is not given stays.
 */
export type SettingsPatch = Patch<BusinessSettings>

/**
 * Those of the store; until it has them, they are read from the database. Fails where another business is opened
 * meanwhile: whoever asks is about to write by them.
 */
export async function getSettings(): Promise<BusinessSettings> {
  const { settings } = getData()
  if (settings) return settings
  if (!shopUid()) return DEFAULT_SETTINGS

  const assertSameBusiness = pinBusiness()
  const stored = await readNearestDoc(settingsDoc())
  assertSameBusiness()
  if (!stored) throw new LedgerRefusal('تعذّر قراءة إعدادات المحل على هذا الجهاز.')
  return mergeSettings(stored.data())
}

export async function saveSettings(patch: SettingsPatch): Promise<void> {
  requireUid()
  if ('opening' in patch) await assertOpeningMayChange(patch.opening)
  const toStore = 'paymentMethods' in patch ? await withAppMadeMethods(patch) : patch

  const before = getData().settings
  await mergeDoc(settingsDoc(), { ...markingDeletions(toStore), key: 'app' })
  recordSettingsAudit(before, toStore)
}

/** For what is about to be kept in the books. Somebody who may not change the settings leaves them as they are. */
export async function switchOnModule(id: ModuleId): Promise<void> {
  const settings = await getSettings()
  if (hasModule(settings, id) || !getCapabilities().manageSettings) return
  await saveSettings({ modules: toggleModule(settings.modules, id, true) })
}

/** A merge by itself deletes only at the top, and passes over what has no value inside a map. */
export function markingDeletions(fields: object): object {
  const marked = Object.entries(fields).map(([field, value]) => {
    if (value === undefined) return [field, fieldDelete()]
    return [field, isPlainMap(value) ? markingDeletions(value) : value]
  })
  return Object.fromEntries(marked)
}

/** The opening balances are a movement of their day, the old one and the new. */
async function assertOpeningMayChange(edited: SettingsPatch['opening']): Promise<void> {
  const { opening, booksClosedThrough } = await getSettings()
  if (!openingChanged(opening, edited)) return
  refuseIf(anyDayLockProblem([edited?.date, opening?.date], booksClosedThrough))
}

async function withAppMadeMethods(patch: SettingsPatch): Promise<SettingsPatch> {
  const { paymentMethods } = await getSettings()
  return { ...patch, paymentMethods: keepingAppMadeMethods(patch.paymentMethods, paymentMethods) }
}

/** Records nothing unless the patch changes a setting that the books depend on. */
export function recordSettingsAudit(before: BusinessSettings | undefined, patch: SettingsPatch): void {
  const change = settingsChange(before, patch)
  if (change)
    recordAudit({ action: 'settings', coll: 'meta', docId: 'settings', label: 'الإعدادات', ...change })
}
