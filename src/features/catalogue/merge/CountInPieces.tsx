import { useState } from 'react'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { pricesIn } from '@/core/catalogue/anotherUnit'
import { baseUnitOf, behindFigure, SOME_PACK } from '@/core/catalogue/packs'
import { pricedAsCounted } from '@/core/catalogue/pieceOrPack'
import type { MergePreview } from '@/core/stock/merge/mergePlan'
import { formatNumber } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { TextLink } from '@/ui/forms/TextLink'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { countedInPacks } from './mergeFigures'

/** Counts boxes in pieces before they are added to those. Only he can tell that they are boxes: their price may be wrong. */
export function CountInPieces({ preview }: { preview: MergePreview }) {
  const inPacks = countedInPacks(preview)
  // What one product's boxes hold is not true of the next.
  return inPacks && <Counting key={inPacks.product.id} {...inPacks} />
}

function Counting({ product, other, pack }: NonNullable<ReturnType<typeof countedInPacks>>) {
  const decimals = useSetting('decimals')
  const { isBusy, run } = useOneAtATime()
  const [typed, setTyped] = useState('')
  const { id, name } = product
  const { unit: packed, per } = pack ?? { unit: SOME_PACK, per: parseQty(typed) }
  const unit = baseUnitOf(other)

  const count = async () => {
    const priced = pricedAsCounted(product, per)
    // One that was typed for a piece, beside the cost of a box, stands. The till has sold pieces then.
    const isPricedByPiece = priced !== product
    const prices = pricesIn(priced, per, decimals)
    // A single piece may sell for more than its part of the box.
    const salePrice = (!isPricedByPiece && other.salePrice) || prices.salePrice
    try {
      await saveProduct({ id, name, unit, ...prices, salePrice }, undefined, {
        countedBy: { unit: packed, per },
        unitsInOne: per,
        pricedPack: isPricedByPiece ? { per, price: priced.salePrice } : undefined,
      })
    } catch (error) {
      alertRefusal(error)
    }
  }
  return (
    <>
      {!pack && (
        <Field label={`كم ${unit} في ال${SOME_PACK}؟`}>
          <NumericInput value={typed} onChangeText={setTyped} />
        </Field>
      )}
      {per > 1 && (
        <TextLink
          label={`حوّل «${name}»: كل «${packed}» ${formatNumber(per)} ${behindFigure(unit)}`}
          disabled={isBusy}
          onPress={() => run(count)}
        />
      )}
    </>
  )
}
