/** What a personal space starts with: the built-in categories, and an account for the cash in the owner's pocket. */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { missingSeeds, PF_SEED_GENERATION, seededCategoryId } from '@/core/personal/categories'
import { homeOf } from '@/core/personal/currencies'
import { isoTime } from '@/core/values/days'
import { isPersonalBySettings } from '@/store/live/personalSpace'
import { getData } from '@/store/state/snapshot'
import { batchMergeAt, batchPut } from '@/store/writes/batch'
import { settingsDoc } from '@/store/writes/paths'

/** May be called at any time, and as often as one likes. */
export function ensurePersonalSeeds(): Promise<void> {
  return inTurn(async () => {
    const { pfCategories, pfAccounts, settings, isComplete } = getData()
    if (!isPersonalBySettings(getData()) || !pfCategories || !pfAccounts) return
    // On a new phone without a line every list is empty. The seeds would then lie over the owner's real cash account.
    if (isComplete === false) return

    const generation = settings?.personal?.seeds
    const seeds = missingSeeds(pfCategories, generation)
    const createdAt = isoTime()
    await together((writes) => {
      for (const { key, name, kind } of seeds) {
        batchPut(writes, 'pfCategories', { id: seededCategoryId(key), name, kind, createdAt })
      }
      if (pfAccounts.length === 0) {
        const currency = homeOf(settings)
        batchPut(writes, 'pfAccounts', {
          id: 'cash',
          name: 'نقدًا',
          kind: 'cash',
          currency,
          opening: 0,
          createdAt,
        })
      }
      if ((generation ?? 0) < PF_SEED_GENERATION) {
        batchMergeAt(writes, settingsDoc(), { key: 'app', personal: { seeds: PF_SEED_GENERATION } })
      }
    })
  })
}
