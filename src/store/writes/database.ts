/**
 * The database's own writers, closed while a demo runs. They stamp and journal nothing, so they are for
 * what is no part of the books (the assistant's conversations, the phone's registration) and for the primitives.
 */
import { LedgerRefusal } from '@/core/values/refusal'
import * as client from '@/platform/database/database'
import type { Database, DocumentReference, SetOptions, WriteBatch } from '@/platform/database/types'
import { DEMO_NO_FIRESTORE, isDemo } from '@/store/demo/demoMode'

export function setDoc(ref: DocumentReference, data: object, options?: SetOptions): Promise<void> {
  if (isDemo()) return refused()
  return options ? client.setDoc(ref, data, options) : client.setDoc(ref, data)
}

export function updateDoc(ref: DocumentReference, fields: object): Promise<void> {
  return isDemo() ? refused() : client.updateDoc(ref, fields)
}

export function deleteDoc(ref: DocumentReference): Promise<void> {
  return isDemo() ? refused() : client.deleteDoc(ref)
}

export function writeBatch(db: Database = client.getDb()): WriteBatch {
  if (isDemo()) throw new LedgerRefusal(DEMO_NO_FIRESTORE)
  return client.writeBatch(db)
}

function refused(): Promise<never> {
  return Promise.reject(new LedgerRefusal(DEMO_NO_FIRESTORE))
}
