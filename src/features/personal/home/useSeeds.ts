import { useEffect } from 'react'

import { ensurePersonalSeeds } from '@/books/personal/seeds'
import { usePersonalBooks } from '@/store/views/personal'
import { useShops } from '@/store/views/shops'

/** A new space gets its categories and its cash account, once it is certain that it has none. */
export function useSeeds(): void {
  const isLoaded = usePersonalBooks() !== undefined
  const { firstSyncDone, activeShopUid } = useShops()
  // biome-ignore lint/correctness/useExhaustiveDependencies: another space has seeds of its own
  useEffect(() => {
    if (!isLoaded || !firstSyncDone) return
    ensurePersonalSeeds().catch((error: unknown) => console.warn('[personal] seeds', error))
  }, [isLoaded, firstSyncDone, activeShopUid])
}
