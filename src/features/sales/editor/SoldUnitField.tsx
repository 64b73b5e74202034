import { packOf } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { UnitPicker } from '@/ui/forms/UnitPicker'
import { soldIn } from './addingLines'
import type { EditLine } from './editLine'
import { useHeldForm } from './heldForm'
import { useFormPricing } from './useFormPricing'
import type { LineActions } from './useLineEditing'

type SoldUnitFieldProps = { line: EditLine; product: Product; actions: LineActions }

/** By the piece or by the pack, each at its own price. */
export function SoldUnitField({ line, product, actions }: SoldUnitFieldProps) {
  const { decimals } = useHeldForm().get()
  const { listPrice } = useFormPricing()
  const packs = product.packs ?? []
  const { pack: sold } = line
  // One that the product no longer comes in stays on the line that sold it.
  const offered = sold && !packOf(product, sold.unit) ? [...packs, sold] : packs
  const choose = (unit: string) => {
    const pack = offered.find((one) => one.unit === unit)
    actions.change(line.key, (now) => soldIn(now, { product, pack }, { decimals, listPrice }))
  }
  return (
    <UnitPicker
      label="وحدة البيع"
      base={product.unit}
      packs={offered}
      value={sold?.unit ?? ''}
      onChange={choose}
    />
  )
}
