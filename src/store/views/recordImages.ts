/**
 * The photos of customers, suppliers and products. They are held in memory for the life of the app, so that no list
 * and no paper waits for one.
 */
import { useEffect, useSyncExternalStore } from 'react'

import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { getData, subscribeData } from '@/store/state/snapshot'
import { loadAsset } from '@/store/webService/assets'
import { viewHook } from './view'

export type PhotoKind = 'customer' | 'supplier' | 'product'

/** More would take the line from the books. */
const MOST_LOADS = 4

const known = new Map<string, string>()
/** In the order in which they were wanted. */
const waiting = new Set<string>()
const loading = new Set<string>()
const listeners = new Set<() => void>()

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

function tell(): void {
  for (const listener of listeners) listener()
}

/** One that could not be had is tried again the next time that it is wanted. */
function want(imageId: string): void {
  if (known.has(imageId) || loading.has(imageId)) return
  waiting.add(imageId)
  loadNext()
}

function loadNext(): void {
  const [next] = waiting
  if (next === undefined || loading.size >= MOST_LOADS) return
  waiting.delete(next)
  loading.add(next)
  void loadAsset(next).then((dataUrl) => {
    loading.delete(next)
    if (dataUrl) rememberImage(next, dataUrl)
    loadNext()
  })
}

export function rememberImage(imageId: string, dataUrl: string): void {
  known.set(imageId, dataUrl)
  tell()
}

export function forgetImage(imageId: string): void {
  known.delete(imageId)
  tell()
}

/** The picture as a data URL, as soon as it is there. */
export function useRecordImage(imageId: string | undefined): string | undefined {
  const read = () => (imageId ? known.get(imageId) : undefined)
  useEffect(() => {
    if (imageId) want(imageId)
  }, [imageId])
  return useSyncExternalStore(subscribe, read, read)
}

export const PHOTO_LISTS = { customer: 'customers', supplier: 'suppliers', product: 'catalog' } as const

export const useRecordImageId = viewHook(
  (books, kind: PhotoKind, id: RecordId | undefined): string | undefined => {
    const rows: Rows<WithPhoto> = books[PHOTO_LISTS[kind]]
    return id ? byId(rows).get(id)?.imageId : undefined
  },
)

type WithPhoto = { readonly id: RecordId; readonly imageId?: string }

/** The photo beside a printed line. One that has not arrived yet is not printed. */
export function itemImageFor({ productId }: { readonly productId?: RecordId }): string | undefined {
  const { imageId } = byId(getData().catalog).get(productId ?? '') ?? {}
  return imageId && known.get(imageId)
}

/** Loads the photos of the open business, now and whenever one of these lists changes. Returns the function that stops it. */
export function startProductImageSync(): () => void {
  const seen = new Map<string, Rows<WithPhoto>>()
  const check = () => {
    const books = getData()
    for (const name of Object.values(PHOTO_LISTS)) {
      const rows: Rows<WithPhoto> = books[name]
      if (rows === seen.get(name)) continue
      seen.set(name, rows)
      for (const { imageId } of rows ?? []) if (imageId) want(imageId)
    }
  }
  check()
  return subscribeData(check)
}
