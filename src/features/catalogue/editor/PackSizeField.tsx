import { roundStock } from '@/core/catalogue/product'
import { formatNumber } from '@/core/values/numbers'
import type { UnitName } from '@/core/values/units'
import { AskedField } from '@/features/catalogue/AskedField'
import type { SizeInDoubt } from './packsResized'

type PackSizeFieldProps = {
  size: SizeInDoubt
  /** The product's own unit. */
  baseUnit: UnitName
  onChange: (heldThen: boolean) => void
  /** How often the save has waited for it. */
  waits: number
}

/** Asks whether a pack whose size is corrected has always been of that size. */
export function PackSizeField({ size, baseUnit, onChange, waits }: PackSizeFieldProps) {
  const { unit, per, was, stock, heldThen } = size
  const there =
    stock === undefined
      ? `وتبقى تكلفة «${unit}» كما هي.`
      : `إذن عندك ${formatNumber(roundStock(stock))} ${baseUnit}.`
  return (
    <AskedField
      label={`هل كان في «${unit}» ${formatNumber(per)} من قبل؟`}
      waits={waits}
      value={heldThen === undefined ? undefined : Number(heldThen)}
      onChange={(value) => onChange(value === 1)}
      options={[
        { value: 1, label: `نعم، وكُتب ${formatNumber(was)} خطأ`, hint: there },
        { value: 0, label: 'لا، تغيّر الآن', hint: 'يبقى ما اشتريته وبعته من قبل كما كُتب.' },
      ]}
    />
  )
}
