/**
 * The restore itself, from its mark in the settings to its end, whichever run of the app it began in. A part that is
 * written twice changes nothing more, so it goes on wherever it was cut off. What cannot be written turns it back.
 */
import { newLine } from '@/books/frame/turns'
import { allDocuments } from '@/books/imports/clearAllData'
import type { BusinessCollection } from '@/core/books'
import { COLLECTION_BY_KEY } from '@/core/imports/backup/backupFile'
import { type StoredRecord, withoutAbsent } from '@/core/records/record'
import type { BusinessSettings, RestoreMark, StoredSettings } from '@/core/settings/settings'
import { getDoc } from '@/platform/database/database'
import { now } from '@/platform/device/clock'
import { inOneTab } from '@/platform/device/tabs'
import { thisDevice } from '@/store/base/thisDevice'
import { BATCH_SIZE } from '@/store/writes/batch'
import { settingsDoc, userDoc } from '@/store/writes/paths'
import { refusalOf } from '@/store/writes/refusalCode'
import { whileReplacingBooks } from '@/store/writes/replacingBooks'
import { noteRestore, type RestoreEnd, restoreNote } from '@/store/writes/restoreNote'
import { commitAnswered } from '@/store/writes/restoreWrites'
import { isLaid, laidMembers, removeAllLaid, removeLaid } from './laidFiles'

const BATCHES_AT_ONCE = 8

/** A server takes about one change a second of the same document. */
const MARKED_EVERY_MS = 1_000

const line = newLine()

/** Its owner held this device for lost, and has begun another restore elsewhere. */
class TakenOver extends Error {}

/** One restore at a time in this app and its other tabs: a tab that is closed in the middle hands over to the next. */
export function oneAtATime<Result>(shop: string, work: () => Promise<Result>): Promise<Result> {
  return line(
    () =>
      new Promise((resolve, reject) => {
        const leave = inOneTab(`restore-${shop}`, () => {
          void Promise.resolve()
            .then(() => whileReplacingBooks(work))
            .then(resolve, reject)
            .finally(() => leave())
          return () => {}
        })
      }),
  )
}

/** From here on the books of the business rest: no phone of it saves anything, or shows its setup. */
export async function markRestore(
  shop: string,
  { businessType, merchantName, theme }: Partial<BusinessSettings>,
  restoring: RestoreMark,
): Promise<void> {
  const mark: StoredSettings = { key: 'app', onboarded: true, businessType, merchantName, theme, restoring }
  await commitAnswered((writes) => writes.set(settingsDoc(shop), withoutAbsent(mark)))
}

/** For the next start after one that was cut off, and for another try. */
export function resumeRestore(shop: string): Promise<RestoreEnd | undefined> {
  return oneAtATime(shop, () => finishRestore(shop))
}

/** Nothing where no restore was under way, or where it was begun on another device. */
export async function finishRestore(shop: string): Promise<RestoreEnd | undefined> {
  const stored = await getDoc(settingsDoc(shop))
  const settings = stored.data() as StoredSettings | undefined
  const mark = settings?.restoring
  if (!mark) {
    // What this device remembers may be older than the mark.
    if (!stored.metadata.fromCache && restoreNote(shop) === 'laid') await removeAllLaid(shop)
    return undefined
  }
  if (mark.device !== thisDevice()) return undefined

  const canReturn = await isLaid(shop, 'before')
  if (mark.to === 'backup' && (await isLaid(shop, 'backup'))) {
    try {
      await writeLaid(shop, mark)
      return await ended(shop, 'restored')
    } catch (error) {
      // A line that comes and goes is no reason to turn back.
      if (!canReturn || error instanceof TakenOver || refusalOf(error) === 'network') throw error
      console.warn('[backup] a restore turns back', refusalOf(error))
    }
  }
  if (!canReturn) {
    // The browser has dropped the files. Without this device's note, the page offers another restore.
    await removeAllLaid(shop)
    return undefined
  }

  // On a full device, its room is what the old books need.
  await removeLaid(shop, 'backup')
  const back: RestoreMark = mark.to === 'before' ? mark : { device: mark.device, to: 'before' }
  if (back !== mark) await markRestore(shop, settings as Partial<BusinessSettings>, back)
  await writeLaid(shop, back)
  return ended(shop, 'returned')
}

async function ended(shop: string, end: RestoreEnd): Promise<RestoreEnd> {
  await removeAllLaid(shop)
  noteRestore(shop, end)
  return end
}

/** Empties the books, writes the records of the laid file, and its settings whole in the place of the mark. */
async function writeLaid(shop: string, { to, written }: RestoreMark): Promise<void> {
  if (written === undefined) await emptyBooks(shop)

  let settings: object = {}
  let passed = 0
  let markedAt = 0
  const writing = newStretch(shop)
  for await (const member of laidMembers(shop, to)) {
    if (!('items' in member)) {
      if (member.name === 'settings') settings = member.value as object
      continue
    }
    const name = COLLECTION_BY_KEY.get(member.name) as BusinessCollection
    for (const records of inBatches(member.items as readonly StoredRecord[])) {
      passed += records.length
      if (passed <= (written ?? 0)) continue
      await writing.add((writes) => {
        for (const record of records) writes.set(userDoc(name, record.id, shop), record)
      })
      if (now() - markedAt < MARKED_EVERY_MS) continue
      await writing.end()
      await assertStillOurs(shop)
      await commitAnswered((writes) =>
        writes.set(settingsDoc(shop), { restoring: { written: passed } }, { merge: true }),
      )
      markedAt = now()
    }
  }
  await writing.end()
  await assertStillOurs(shop)
  await commitAnswered((writes) => writes.set(settingsDoc(shop), settings))
}

async function assertStillOurs(shop: string): Promise<void> {
  const { restoring } = ((await getDoc(settingsDoc(shop))).data() ?? {}) as StoredSettings
  if (restoring?.device !== thisDevice()) throw new TakenOver()
}

async function emptyBooks(shop: string): Promise<void> {
  const deleting = newStretch(shop)
  for (const documents of inBatches(await allDocuments(shop))) {
    await deleting.add((writes) => {
      for (const { name, id } of documents) writes.delete(userDoc(name, id, shop))
    })
  }
  await deleting.end()
}

function* inBatches<Item>(items: readonly Item[]): Generator<readonly Item[]> {
  for (let start = 0; start < items.length; start += BATCH_SIZE) yield items.slice(start, start + BATCH_SIZE)
}

/**
 * Some batches on their way at once, as each waits for its answer. When one fails, the others are waited for too:
 * they would otherwise land among what is written after them. Before each stretch it asks whether the restore is still
 * this device's: a line may have been away for hours, and another device has finished meanwhile.
 */
function newStretch(shop: string) {
  let commits: Promise<void>[] = []

  async function end(): Promise<void> {
    const answers = await Promise.allSettled(commits)
    commits = []
    for (const answer of answers) if (answer.status === 'rejected') throw answer.reason
  }

  return {
    async add(fill: Parameters<typeof commitAnswered>[0]): Promise<void> {
      if (commits.length === 0) await assertStillOurs(shop)
      const commit = commitAnswered(fill)
      // Its failure is heard at the end, and must not pass for one that nobody hears.
      commit.catch(() => {})
      commits.push(commit)
      if (commits.length === BATCHES_AT_ONCE) await end()
    },
    end,
  }
}
