import { behindFigure } from '@/core/catalogue/packs'
import { roundStock } from '@/core/catalogue/product'
import { unitToName } from '@/core/catalogue/unitWords'
import type { CartLine } from '@/core/till/cart'
import { formatMoney } from '@/core/values/money'
import { useProduct } from '@/store/views/lists'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'

type QtyAtPriceProps = { line: CartLine; decimals: number; size: number }

/**
 * A pack is named, and so is a carton that is sold by the can as well. Its name is read from the right, so the figures on
 * either side of it stand apart.
 */
export function QtyAtPrice({ line, decimals, size }: QtyAtPriceProps) {
  const { productId, pack, unitPrice } = line
  const qty = roundStock(line.qty)
  const { c } = useTheme()
  const product = useProduct(productId)
  const unit = pack?.unit ?? unitToName(product)
  const price = formatMoney(unitPrice, decimals)
  return (
    <Muted size={size}>
      <Num size={size} tone={c.muted}>
        {unit ? qty : `${qty} × ${price}`}
      </Num>
      {unit && ` ${behindFigure(unit)} × `}
      {unit && (
        <Num size={size} tone={c.muted}>
          {price}
        </Num>
      )}
    </Muted>
  )
}
