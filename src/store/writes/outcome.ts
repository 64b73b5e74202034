/**
 * What became of a record whose write was answered with nobody listening, because the app had been closed.
 * The database's client no longer tells; what the database holds does.
 */
import { BUSINESS_COLLECTIONS } from '@/core/books'
import { DELETE_KIND_ORDER, KIND_COLLECTION } from '@/core/trash/targets'
import { collection, doc, getDb, getDoc, getDocs, query, where } from '@/platform/database/database'
import { collectionAt } from './notes'
import { refusalOf } from './refusalCode'

type Found = 'there' | 'missing' | 'unreached' | 'unknown'

/** What lies in the trash counts as there. "unreached" may be asked again; "unknown" is for what the user may not read, and for what is no record. */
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

async function answerOf(look: () => Promise<{ isThere: boolean; fromCache: boolean }>): Promise<Found> {
  try {
    const { isThere, fromCache } = await look()
    if (isThere) return 'there'
    return fromCache ? 'unreached' : 'missing'
  } catch (error) {
    return refusalOf(error) === 'network' ? 'unreached' : 'unknown'
  }
}
