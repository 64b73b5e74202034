import type { Books } from '@/core/books'
import { baseUnitOf, type PackSize } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { useData } from '@/store/state/snapshot'
import { Hint } from '@/ui/forms/Hint'
import { packLabel } from '@/ui/forms/UnitPicker'
import { useIsTyped } from '@/ui/forms/useIsTyped'
import { useTheme } from '@/ui/theme/ThemeProvider'

type OtherUnitHintProps = {
  /** The label of the field in which the unit is chosen. */
  unitField: string
  product: Product
  pack: PackSize | undefined
  price: string
  /** The price as it was filled in. One that differs was typed. */
  auto: string | undefined
  /** For what the typed price seems to be meant, where that is not the chosen unit. */
  meantFor: (books: Books) => PackSize | undefined
}

/** Doubts the unit of a line where the price typed for it is rather that of another: a carton's for a piece. */
export function OtherUnitHint(props: OtherUnitHintProps) {
  const { unitField, product, pack, price, auto, meantFor } = props
  const { c } = useTheme()
  const isTyped = useIsTyped(price, auto)
  const base = baseUnitOf(product)
  // With its size: an older line may have a carton that holds less than today's.
  const named = (unit: PackSize | undefined) => (unit && unit.per !== 1 ? packLabel(unit, base) : base)
  const meant = useData((books) => {
    const unit = isTyped ? meantFor(books) : undefined
    return unit && named(unit)
  })
  if (!meant) return null
  return (
    <Hint tone={c.warn}>
      {`السعر أقرب إلى سعر «${meant}» منه إلى سعر «${named(pack)}». تأكّد من ${unitField}.`}
    </Hint>
  )
}
