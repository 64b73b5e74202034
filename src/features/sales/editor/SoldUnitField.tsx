import { type ProductPack, packChoice, packPrice } from '@/core/catalogue/packs'
import { unitPriced } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { isOfOlderUnit, unitsEachOn } from '@/core/stock/recounts'
import { parseMoney } from '@/core/values/money'
import { OtherUnitHint } from '@/features/catalogue/OtherUnitHint'
import { useData } from '@/store/state/snapshot'
import { UnitPicker } from '@/ui/forms/UnitPicker'
import { soldIn } from './addingLines'
import type { EditLine } from './editLine'
import { useHeldForm } from './heldForm'
import { useFormPricing } from './useFormPricing'
import type { LineActions } from './useLineEditing'

type SoldUnitFieldProps = { line: EditLine; product: Product; actions: LineActions }

/**
 * By the piece or by the pack, each at its own price. It asks nothing of goods on an older sale that are counted in another
 * unit by now: the packs are in that one.
 */
export function SoldUnitField({ line, product, actions }: SoldUnitFieldProps) {
  const { decimals, saved } = useHeldForm().get()
  const isOlder = useData(({ stockMoves }) => isOfOlderUnit(saved?.invoice, line.saved, stockMoves))
  const { listPrice, withAuto } = useFormPricing()
  const unitsEach = useData(({ stockMoves }) => unitsEachOn(saved?.invoice, line.saved, stockMoves))
  const { offered, chosen } = packChoice(product.packs, line.pack, line.saved, unitsEach)
  if (isOlder) return null
  const choose = (pack: ProductPack | undefined) =>
    actions.change(line.key, (now) =>
      soldIn(withAuto({ ...now, pack: chosen }), { product, pack }, { decimals, listPrice }),
    )
  return (
    <>
      <UnitPicker label="وحدة البيع" base={product.unit} packs={offered} value={chosen} onChange={choose} />
      <OtherUnitHint
        unitField="وحدة البيع"
        product={product}
        pack={chosen}
        price={line.price}
        auto={line.auto}
        meantFor={() => unitPriced(parseMoney(line.price, decimals), chosen, product, packPrice)}
      />
    </>
  )
}
