import type { Product } from '@/core/catalogue/product'
import { withUnit } from '@/core/catalogue/unitWords'
import { ALL_EXPIRED } from '@/core/stock/expiryWords'
import { exceeds } from '@/core/stock/valuation'
import { goodsDrawn } from '@/core/till/lineBatch'
import { useTillBatches } from '@/store/views/batches'
import { useCurrentDay } from '@/store/views/currentDay'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { countOf, type EditLine } from './editLine'

/** What he should know of the shelf before he sells from it. It stops nobody: the count may be behind. */
export function ShelfNote({ line, product }: { line: EditLine; product: Product }) {
  const { c } = useTheme()
  const today = useCurrentDay()
  const live = useTillBatches().get(product.id)
  const isShort = product.trackStock && exceeds(countOf(line) * (line.pack?.per ?? 1), product.stock)
  const note =
    live && !goodsDrawn(product, live, undefined, today)
      ? ALL_EXPIRED
      : isShort && (product.stock > 0 ? `في المخزون ${withUnit(product.stock, product)} فقط` : 'نفد المخزون')
  return note ? (
    <Text size={12} tone={c.debt}>
      {note}
    </Text>
  ) : null
}
