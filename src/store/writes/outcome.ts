/**
 * What became of a record whose write was answered with nobody listening, because the app had been closed.
 * The database's client no longer tells; what the database holds does.
 */
import { BUSINESS_COLLECTIONS } from '@/core/books'
import { DELETE_KIND_ORDER, KIND_COLLECTION } from '@/core/trash/targets'
import { trashId } from '@/core/trash/trashItem'
import { doc, getDb, getDoc } from '@/platform/database/database'
import { collectionAt } from './notes'
import { refusalOf } from './refusalCode'

type Found = 'there' | 'missing' | 'unreached' | 'unknown'

/** What lies in the trash counts as there. "unreached" may be asked again; "unknown" is for what the user may not read, and for what is no record. */
export async function outcomeOf(path: string): Promise<Found> {
  const collection = collectionAt(path, BUSINESS_COLLECTIONS)
  const [, shop, , id = ''] = path.split('/')
  if (!collection) return 'unknown'
  const found = await lookFor(path)
  const kind = DELETE_KIND_ORDER.find((each) => KIND_COLLECTION[each] === collection)
  if (found !== 'missing' || !kind) return found

  // Another phone may have deleted it since.
  return lookFor(`users/${shop}/trash/${trashId(kind, id)}`)
}

async function lookFor(path: string): Promise<Found> {
  try {
    const found = await getDoc(doc(getDb(), path))
    if (found.exists()) return 'there'
    return found.metadata.fromCache ? 'unreached' : 'missing'
  } catch (error) {
    return refusalOf(error) === 'network' ? 'unreached' : 'unknown'
  }
}
