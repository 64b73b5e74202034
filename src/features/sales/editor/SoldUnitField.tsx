/*
 * Lets a line switch between the piece and its packs, and reprices it in the same change.
 * `useUnitChoice` says which packs are offered and which one is chosen; with none offered, nothing
 * is drawn. A choice goes through `actions.change`, and the hint below the picker works from the
 * line's resulting unit and price.
 */
import { type ProductPack, packPrice } from '@/core/catalogue/packs'
import { unitPriced } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { parseMoney } from '@/core/values/money'
import { OtherUnitHint } from '@/features/catalogue/OtherUnitHint'
import { UnitPicker } from '@/ui/forms/UnitPicker'
import { soldIn } from './addingLines'
import type { EditLine } from './editLine'
import { useHeldForm } from './heldForm'
import { useFormPricing } from './useFormPricing'
import type { LineActions } from './useLineEditing'
import { type UnitChoice, useUnitChoice } from './useUnitChoice'

type SoldUnitFieldProps = { line: EditLine; product: Product; actions: LineActions }

/** By the piece or by the pack, each at its own price. It asks nothing of goods that come in one unit alone. */
export function SoldUnitField(props: SoldUnitFieldProps) {
  const { saved } = useHeldForm().get()
  const choice = useUnitChoice(saved?.invoice, props.line, props.product)
  return choice.offered.length > 0 ? <SoldUnitPicker {...props} choice={choice} /> : null
}

type SoldUnitPickerProps = SoldUnitFieldProps & { choice: UnitChoice }

function SoldUnitPicker({ line, product, actions, choice }: SoldUnitPickerProps) {
  const { offered, chosen, saidWith } = choice
  const { decimals } = useHeldForm().get()
  const { listPrice, withAuto } = useFormPricing()
  // The order matters: the line first takes the unit shown as chosen, then passes through
  // `withAuto`, and only then moves to the new unit, so the move starts from what the seller sees.
  // `saidWith` is spread last and wins over the same fields from `soldIn`.
  const choose = (pack: ProductPack | undefined) =>
    actions.change(line.key, (now) => ({
      ...soldIn(withAuto({ ...now, pack: chosen }), { product, pack }, { decimals, listPrice }),
      ...saidWith(pack),
    }))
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
