/**
 * Replaces the books of the open business with those of a backup. Nothing is touched before the checked file and a
 * copy of the present books lie on this device, and nobody saves anything between the first change and the last.
 */
import { BUSINESS_COLLECTIONS } from '@/core/books'
import {
  BACKUP_APP,
  BACKUP_VERSION,
  type BackupHead,
  backupText,
  COLLECTION_BY_KEY,
  type SomeRecords,
} from '@/core/imports/backup/backupFile'
import { type BackupSummary, type CheckedBackup, checkedBackup } from '@/core/imports/backup/checkBackup'
import { createUpgrade } from '@/core/imports/backup/fromOldFiles'
import { jsonMembers } from '@/core/imports/backup/jsonMembers'
import { NO_ROWS } from '@/core/records/lists'
import { type BusinessSettings, DEFAULT_SETTINGS, mergeSettings } from '@/core/settings/settings'
import { isPersonal } from '@/core/trade/businessTypes'
import { isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { type DeviceFile, discardFile, readInPieces, writeFileInPieces } from '@/platform/device/files'
import { saveMadeFile } from '@/platform/device/saveFile'
import { thisDevice } from '@/store/base/thisDevice'
import { DEMO_UNKEPT_MESSAGE, isDemo } from '@/store/demo/demoMode'
import { isInPersonalSpace } from '@/store/live/personalSpace'
import { getData, type StoreSnapshot } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { attributedAsFiled } from '@/store/writes/attribution'
import { dismissRefused, syncJournal, whenWritesLanded } from '@/store/writes/journal'
import { requireShopUid, requireUid } from '@/store/writes/paths'
import { changeRestore, noteRestore } from '@/store/writes/restoreNote'
import { refuseWhileViewing } from '@/store/writes/viewAs'
import { type BuiltBackup, backupFileOf, buildBackup } from './exportBackup'
import { assertRoomToWrite, layFile, removeAllLaid } from './laidFiles'
import { finishRestore, markRestore, oneAtATime } from './restore'

export type RestoreResult = Pick<
  BackupSummary,
  'invoices' | 'payments' | 'products' | 'customers' | 'expenses'
> & {
  /** The file was written by an earlier version of the app. */
  readonly upgraded: boolean
}

const NOT_HIS = 'استعادة نسخة احتياطية لصاحب النشاط أو شريكه وحدهما.'
const OF_A_BUSINESS = 'هذه نسخة من نشاط تجاري، ولا تُستعاد في «محفظتي». افتح نشاطك ثم استعدها.'
const OF_A_WALLET = 'هذه نسخة من «محفظتي»، ولا تُستعاد في نشاط تجاري. افتح محفظتك ثم استعدها.'
const NOT_LANDED = 'بعض ما حفظته لم يصل إلى الخادم بعد، فلم يتغيّر شيء. تحقّق من اتصالك ثم حاول مجددًا.'
const RETURNED = 'تعذّرت استعادة هذا الملف، فأعدنا دفترك كما كان قبلها.'

/** A slow line may still have a day's work to send. */
const LANDS_WITHIN_MS = 30_000

/** What a chosen file holds. Refuses one that could not be restored here, and writes nothing. */
export async function inspectBackup(file: DeviceFile): Promise<BackupSummary> {
  return (await checkedFile(file)).summary
}

/** Books of some years take a minute to check, and a file is asked about when it is chosen and when it is restored. */
const checks = new WeakMap<DeviceFile, CheckedBackup>()

async function checkedFile(file: DeviceFile): Promise<CheckedBackup> {
  const checked = checks.get(file) ?? (await checkedBackup(jsonMembers(readInPieces(file))))
  checks.set(file, checked)
  const ofWallet = isPersonal(checked.settings)
  // The collections of one are never shown in the other.
  if (ofWallet !== isInPersonalSpace()) throw new LedgerRefusal(ofWallet ? OF_A_WALLET : OF_A_BUSINESS)
  return checked
}

export async function importBackup(file: DeviceFile): Promise<RestoreResult> {
  refuseWhileViewing()
  requireUid()
  refuseIf(getCapabilities().wipeLedger ? null : NOT_HIS)
  // Its copy of the present books would lie on the device, which keeps nothing of a demo.
  refuseIf(isDemo() ? DEMO_UNKEPT_MESSAGE : null)
  const shop = requireShopUid()
  changeRestore({ hasBegun: true, stoppedBy: undefined })
  return oneAtATime(shop, () => replaceBooks(shop, file)).finally(() => changeRestore({ hasBegun: false }))
}

async function replaceBooks(shop: string, file: DeviceFile): Promise<RestoreResult> {
  const checked = await checkedFile(file)
  if (!(await whenWritesLanded(LANDS_WITHIN_MS))) throw new LedgerRefusal(NOT_LANDED)
  const customers = await prepared(shop, file, checked)

  // They could only write old records among those of the backup.
  for (const { id, makes = '' } of syncJournal().refused) {
    // The list is the user's, and may hold what he failed to save in another business.
    if (!makes || makes.startsWith(`users/${shop}/`)) dismissRefused(id)
  }
  const end = await finishRestore(shop)
  noteRestore(shop, undefined)
  if (end !== 'restored') throw new LedgerRefusal(RETURNED)

  const { invoices, payments, products, expenses, version } = checked.summary
  return { invoices, payments, products, customers, expenses, upgraded: version < BACKUP_VERSION }
}

/** Lays all that the restore needs, then sets its mark. A failure before that leaves everything as it was. */
async function prepared(shop: string, file: DeviceFile, checked: CheckedBackup): Promise<number> {
  const seen = getData()
  try {
    await removeAllLaid(shop)
    // Where a restore was begun on a device that is lost, there are no whole books to go back to.
    const present = seen.settings?.restoring ? undefined : await buildBackup()
    const copy = present && (await layPresent(shop, present))
    const customers = await layBackup(shop, file, checked)
    if (copy) await handOver(copy, present)
    const { settings = DEFAULT_SETTINGS } = getData()
    await markRestore(shop, settings, { device: thisDevice(), to: 'backup', records: countOf(checked) })
    if (present && hasChangedSince(seen, settings)) await addLateChanges(shop, { ...present.head, settings })
    return customers
  } catch (error) {
    await removeAllLaid(shop)
    throw error
  }
}

/** The copy is the user's as well: he may have chosen the wrong file. Whether he keeps it is his affair. */
async function handOver(copy: DeviceFile, { lists }: BuiltBackup): Promise<void> {
  const [, invoices = NO_ROWS] = lists.find(([name]) => name === 'invoices') ?? []
  const hasInvoices = !invoices[Symbol.iterator]().next().done
  if (hasInvoices) await saveMadeFile(copy).catch((error) => console.warn('[backup]', error))
  else discardFile(copy)
}

async function layPresent(shop: string, present: BuiltBackup): Promise<DeviceFile> {
  const copy = await backupFileOf(present, `sabrel-قبل-الاستعادة-${isoDay()}.json`)
  await layFile(shop, 'before', copy)
  return copy
}

/** A product, a price, a deletion: not all of them carry a time, but each makes a new list. */
function hasChangedSince(seen: StoreSnapshot, settings: BusinessSettings): boolean {
  const now = getData()
  return settings !== seen.settings || BUSINESS_COLLECTIONS.some((name) => now[name] !== seen[name])
}

/** What other phones saved between the copy and the mark would be missing if the restore turned back. */
async function addLateChanges(shop: string, head: BackupHead): Promise<void> {
  try {
    discardFile(await layPresent(shop, { ...(await buildBackup()), head }))
  } catch (error) {
    // The copy from a moment ago still lies there.
    console.warn('[backup] late changes are not in the copy', (error as Error).name)
  }
}

/** As it will be written, so that a later run finds the same ids. Gives the number of its customers. */
async function layBackup(shop: string, file: DeviceFile, checked: CheckedBackup): Promise<number> {
  const restoredAt = isoTime()
  const { restoring: _, ...settings } = mergeSettings(checked.settings)
  const head: BackupHead = {
    app: BACKUP_APP,
    version: BACKUP_VERSION,
    exportedAt: checked.summary.exportedAt,
    settings: { ...settings, onboarded: true, lastBackupAt: restoredAt },
  }
  const upgrade = createUpgrade(checked.summary.customers > 0, restoredAt)

  async function* upgraded(): AsyncGenerator<SomeRecords> {
    for await (const member of jsonMembers(readInPieces(file))) {
      const name = COLLECTION_BY_KEY.get(member.name)
      if (!name || !('items' in member)) continue
      yield {
        name,
        records: member.items.map((item) => attributedAsFiled(upgrade.record(name, item as object))),
      }
    }
    const named = upgrade.customers()
    if (named.length > 0) yield { name: 'customers', records: named.map(attributedAsFiled) }
  }

  const made = await writeFileInPieces('backup.json', 'application/json', backupText(head, upgraded()))
  try {
    await layFile(shop, 'backup', made)
    await assertRoomToWrite(shop, made)
  } finally {
    discardFile(made)
  }
  return checked.summary.customers || upgrade.customers().length
}

function countOf({ summary }: CheckedBackup): number {
  return sumOf(Object.values(summary.carries), (count) => count)
}
