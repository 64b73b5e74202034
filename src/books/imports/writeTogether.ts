import { startLongRun } from '@/books/frame/longRun'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { WriteBatch } from '@/platform/database/types'

type WrittenTogether<Item, Planned> = {
  readonly written: readonly { readonly item: Item; readonly planned: Planned }[]
  readonly failed: readonly { readonly item: Item; readonly error: unknown }[]
}

/**
 * One batch of a long run. An item that can't be planned is told, and the others are written; if the batch itself
 * fails, it was none of them. `last` is what the item before it came to.
 */
export async function writeTogether<Item, Planned>(
  items: readonly Item[],
  plan: (item: Item, last: Planned | undefined) => Planned | Promise<Planned>,
  write: (planned: Planned, writes: WriteBatch) => unknown,
): Promise<WrittenTogether<Item, Planned>> {
  const written: { readonly item: Item; readonly planned: Planned }[] = []
  const failed: { readonly item: Item; readonly error: unknown }[] = []
  try {
    await inTurn(async () => {
      const nextStep = startLongRun()
      for (const item of items) {
        await nextStep()
        try {
          written.push({ item, planned: await plan(item, written.at(-1)?.planned) })
        } catch (error) {
          failed.push({ item, error })
        }
      }
      await nextStep()
      await together((writes) => {
        for (const { planned } of written) write(planned, writes)
      })
    })
    return { written, failed }
  } catch (error) {
    const told = new Set(failed.map(({ item }) => item))
    const others = items.filter((item) => !told.has(item))
    return { written: [], failed: [...failed, ...others.map((item) => ({ item, error }))] }
  }
}
