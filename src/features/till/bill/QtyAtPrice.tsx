import type { CartLine } from '@/core/till/cart'
import { formatMoney } from '@/core/values/money'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'

type QtyAtPriceProps = { line: CartLine; decimals: number; size: number }

/** A pack's name is read from the right, so the figures on either side of it stand apart. */
export function QtyAtPrice({ line: { qty, pack, unitPrice }, decimals, size }: QtyAtPriceProps) {
  const { c } = useTheme()
  const price = formatMoney(unitPrice, decimals)
  return (
    <Muted size={size}>
      <Num size={size} tone={c.muted}>
        {pack ? qty : `${qty} × ${price}`}
      </Num>
      {pack && ` ${pack.unit} × `}
      {pack && (
        <Num size={size} tone={c.muted}>
          {price}
        </Num>
      )}
    </Muted>
  )
}
