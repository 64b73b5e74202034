/** Whether a file is a backup that can be written into books, record by record, before anything is touched. */

import type { BusinessCollection, RecordOf } from '@/core/books'
import type { RecordId } from '@/core/records/record'
import { DEFAULT_SETTINGS, type StoredSettings } from '@/core/settings/settings'
import type { IsoTime } from '@/core/values/days'
import { isPlainMap, type PlainMap } from '@/core/values/plainMap'
import { LedgerRefusal } from '@/core/values/refusal'
import { BACKUP_APP, BACKUP_COLLECTIONS, BACKUP_VERSION, COLLECTION_BY_KEY, fileKeyOf } from './backupFile'
import { isLegacyProduct } from './fromOldFiles'
import { type Member, NotAnObject } from './jsonMembers'

export type BackupSummary = {
  readonly exportedAt: IsoTime
  readonly version: number
  readonly invoices: number
  readonly payments: number
  readonly customers: number
  readonly products: number
  readonly expenses: number
  readonly carries: Readonly<Record<BusinessCollection, number>>
}

export type CheckedBackup = { readonly summary: BackupSummary; readonly settings: StoredSettings }

const UNREADABLE = 'هذا ليس ملف نسخة احتياطية (تعذّرت قراءته).'
const NEWER = 'هذا الملف من إصدار أحدث من التطبيق. حدّث التطبيق ثم حاول مجددًا.'

/** The path of the first problem is all that a user is told: the rest would quote his books. */
const invalid = (path: string) => `الملف غير صالح أو من تطبيق آخر${path && ` (${path})`}.`

/** The lists that even the first files had. */
const ALWAYS_THERE: readonly BusinessCollection[] = ['invoices', 'payments']

/** What the figures of every page are added up from. Without it they would all stop. */
const NEEDED: { readonly [Name in BusinessCollection]?: readonly (keyof RecordOf<Name> & string)[] } = {
  invoices: ['items'],
  purchases: ['items'],
  manualEntries: ['lines'],
  siteIssues: ['lines'],
  transfers: ['from', 'to'],
}

function isUsable(value: unknown): boolean {
  return Array.isArray(value) ? value.every(isPlainMap) : typeof value === 'string'
}

/** An id becomes a part of a document's path, so one with a slash would write somewhere else. */
function isDocumentId(id: unknown): id is RecordId {
  return typeof id === 'string' && !/^$|\/|^\.\.?$|^__.*__$/s.test(id)
}

/** Reads the whole file. Refuses one that is no backup, or from a later version of the app. */
export async function checkedBackup(members: AsyncIterable<Member>): Promise<CheckedBackup> {
  const carries = new Map<BusinessCollection, number>(BACKUP_COLLECTIONS.map((name) => [name, 0]))
  const head = new Map<string, unknown>()
  const present = new Set<string>()
  /** The path of the first problem of each member. */
  const problems = new Map<string, string>()

  try {
    for await (const member of members) {
      const { name: key } = member
      const name = COLLECTION_BY_KEY.get(key)
      present.add(key)
      if (!('items' in member)) {
        if (name) problems.set(key, key)
        else head.set(key, member.value)
      } else if (name) {
        const before = carries.get(name) ?? 0
        const bad = problems.has(key)
          ? -1
          : member.items.findIndex((item) => problemOf(name, item) !== undefined)
        if (bad >= 0) problems.set(key, `${key}.${before + bad}${problemOf(name, member.items[bad])}`)
        carries.set(name, before + member.items.length)
      }
    }
  } catch (error) {
    throw error instanceof NotAnObject ? new LedgerRefusal(UNREADABLE) : error
  }

  const [app, version, exportedAt, settings] = ['app', 'version', 'exportedAt', 'settings'].map((key) =>
    head.get(key),
  )
  const ofHead = [
    app !== BACKUP_APP && 'app',
    typeof version !== 'number' && 'version',
    typeof exportedAt !== 'string' && 'exportedAt',
    settingsProblem(settings),
  ]
  const ofLists = BACKUP_COLLECTIONS.map((name) => {
    const key = fileKeyOf(name)
    return problems.get(key) ?? (ALWAYS_THERE.includes(name) && !present.has(key) && key)
  })
  const problem = [...ofHead, ...ofLists].find(Boolean)
  if (problem) throw new LedgerRefusal(invalid(problem))
  if ((version as number) > BACKUP_VERSION) throw new LedgerRefusal(NEWER)

  return {
    summary: summaryOf(exportedAt as IsoTime, version as number, carries),
    settings: settings as StoredSettings,
  }
}

function summaryOf(
  exportedAt: IsoTime,
  version: number,
  counts: ReadonlyMap<BusinessCollection, number>,
): BackupSummary {
  const carries = Object.fromEntries(counts) as BackupSummary['carries']
  const { invoices, payments, customers, catalog: products, expenses } = carries
  return { exportedAt, version, invoices, payments, customers, products, expenses, carries }
}

/** Where in a record the problem lies: nothing for a good one, an empty text where it is no record at all. */
function problemOf(name: BusinessCollection, item: unknown): string | undefined {
  if (!isPlainMap(item)) return ''
  if (name === 'catalog' && isLegacyProduct(item)) return undefined
  if (!isDocumentId(item.id)) return '.id'
  const missing = NEEDED[name]?.find((field) => !isUsable(item[field]))
  return missing && `.${missing}`
}

/** A setting of another type than its default would stop every page that reads it. */
function settingsProblem(settings: unknown): string | undefined {
  if (!isPlainMap(settings)) return 'settings'
  const wrong = Object.entries(DEFAULT_SETTINGS).find(([field, usual]) => {
    const value = (settings as PlainMap)[field]
    return value !== undefined && value !== null && kindOf(value) !== kindOf(usual)
  })
  return wrong && `settings.${wrong[0]}`
}

function kindOf(value: unknown): string {
  return Array.isArray(value) ? 'list' : typeof value
}
