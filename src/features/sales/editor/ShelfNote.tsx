/*
 * Draws at most one warning about a product's stock: batches from which nothing can be drawn come
 * first, and the shortage check runs only otherwise.
 */
import type { Product } from '@/core/catalogue/product'
import { ALL_EXPIRED } from '@/core/stock/expiryWords'
import { shortageNote } from '@/core/stock/shortage'
import { goodsDrawn } from '@/core/till/lineBatch'
import { useTillBatches } from '@/store/views/batches'
import { useCurrentDay } from '@/store/views/currentDay'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { countOf, type EditLine } from './editLine'

/** What he should know of the shelf before he sells from it. */
export function ShelfNote({ line, product }: { line: EditLine; product: Product }) {
  const { c } = useTheme()
  const today = useCurrentDay()
  const live = useTillBatches().get(product.id)
  // The shortage is counted in base units: 2 packs of 12 ask for 24, and a line without a pack
  // keeps its count.
  const note =
    live && !goodsDrawn(product, live, undefined, today)
      ? ALL_EXPIRED
      : shortageNote(countOf(line) * (line.pack?.per ?? 1), product)
  return note ? (
    <Text size={12} tone={c.debt}>
      {note}
    </Text>
  ) : null
}
