/**
 * What became of a record whose write was answered with nobody listening, because the app had been closed.
 * The database's client no longer tells; what the database holds does.
 */
import { BUSINESS_COLLECTIONS } from '@/core/books'
import { changesWithin, isEqual } from '@/core/records/unchanged'
import { DELETE_KIND_ORDER, KIND_COLLECTION } from '@/core/trash/targets'
import { collection, doc, getDb, getDoc, getDocs, query, where } from '@/platform/database/database'
import type { DocumentData } from '@/platform/database/types'
import { applyDemoOp, demoOpOf } from '@/store/demo/demoOp'
import { type KeptStep, stepOf } from './keptSteps'
import { collectionAt } from './notes'
import { refusalOf } from './refusalCode'

type Found = 'there' | 'missing' | 'unreached' | 'denied' | 'unknown'

/** What lies in the trash counts as there. "unreached" may be asked again; "denied" is for what the user may not read, and "unknown" for what is no record. */
export async function outcomeOf(path: string): Promise<Found> {
  const name = collectionAt(path, BUSINESS_COLLECTIONS)
  const [, shop, , id = ''] = path.split('/')
  if (!name) return 'unknown'
  const found = await answerOf(async () => {
    const record = await getDoc(doc(getDb(), path))
    return { ...record.metadata, isThere: record.exists() }
  })
  const hasTrash = DELETE_KIND_ORDER.some((kind) => KIND_COLLECTION[kind] === name)
  if (found !== 'missing' || !hasTrash) return found

  // Another phone may have deleted it since.
  return answerOf(async () => {
    const trash = collection(getDb(), `users/${shop}/trash`)
    const deletions = await getDocs(query(trash, where('docId', '==', id)))
    return { ...deletions.metadata, isThere: !deletions.empty }
  })
}

/**
 * The same of a record that was changed or deleted, by the first step of that write. "unknown" where it says by now neither
 * what it did before nor what was written.
 */
export function outcomeOfChange(step: KeptStep): Promise<Found> {
  return answerOf(async () => {
    const { ref, change } = stepOf(step)
    const before: DocumentData = { ...step.before }
    const written = applyDemoOp(before, demoOpOf(ref.path, change)) ?? {}
    const record = await getDoc(ref)
    const now = record.data() ?? {}
    const changed = Object.keys(changesWithin(before, written))
    const says = (fields: DocumentData) => changed.every((name) => isEqual(fields[name], now[name]))
    return { ...record.metadata, isThere: says(written), isUnclear: !says(before) }
  })
}

type Look = { readonly isThere: boolean; readonly isUnclear?: boolean; readonly fromCache: boolean }

async function answerOf(look: () => Promise<Look>): Promise<Found> {
  try {
    const { isThere, isUnclear, fromCache } = await look()
    if (isThere) return 'there'
    if (fromCache) return 'unreached'
    return isUnclear ? 'unknown' : 'missing'
  } catch (error) {
    const code = refusalOf(error)
    if (code === 'network') return 'unreached'
    return code === 'permission' ? 'denied' : 'unknown'
  }
}
