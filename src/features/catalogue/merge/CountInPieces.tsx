import { saveProduct } from '@/books/catalogue/saveProduct'
import { pricesIn } from '@/core/catalogue/anotherUnit'
import { baseUnitOf, behindFigure } from '@/core/catalogue/packs'
import type { MergePreview } from '@/core/stock/merge/mergePlan'
import { formatNumber } from '@/core/values/numbers'
import { useSetting } from '@/store/views/settings'
import { TextLink } from '@/ui/forms/TextLink'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { countedInPacks } from './mergeFigures'

/** Counts boxes in pieces before they are added to those. Only he can tell that they are boxes: their price may be wrong. */
export function CountInPieces({ preview }: { preview: MergePreview }) {
  const decimals = useSetting('decimals')
  const { isBusy, run } = useOneAtATime()
  const inPacks = countedInPacks(preview)
  if (!inPacks) return null

  const { product, other, pack } = inPacks
  const { id, name } = product
  const { unit: packed, per } = pack
  const unit = baseUnitOf(other)
  const count = async () => {
    const prices = pricesIn(product, per, decimals)
    // A single piece may sell for more than its part of the box.
    const salePrice = other.salePrice || prices.salePrice
    try {
      await saveProduct({ id, name, unit, ...prices, salePrice }, undefined, {
        countedBy: { unit: packed, per },
      })
    } catch (error) {
      alertRefusal(error)
    }
  }
  return (
    <TextLink
      label={`حوّل «${name}»: كل «${packed}» ${formatNumber(per)} ${behindFigure(unit)}`}
      disabled={isBusy}
      onPress={() => run(count)}
    />
  )
}
