import type { UnitName } from '@/core/values/units'
import { AskedField } from '@/features/catalogue/AskedField'
import { useMoneyText } from '@/store/views/moneyText'
import type { PriceField } from './productForm'
import type { PriceInDoubt } from './unitInDoubt'

type PricedForFieldsProps = {
  asked: readonly PriceInDoubt[]
  onChange: (field: PriceField, unit: UnitName) => void
  /** How often the save has waited for them. */
  waits: number
}

const LABELS = { salePrice: 'السعر', wholesalePrice: 'سعر الجملة', costPrice: 'التكلفة' }

/** Asks of each price that he has typed whether it is that of one piece or of a pack. */
export function PricedForFields({ asked, onChange, waits }: PricedForFieldsProps) {
  const written = useMoneyText()
  return asked.map(({ field, amount, units, of }) => (
    <AskedField
      key={field}
      label={`${LABELS[field]} ${written(amount)} لأيّها؟`}
      waits={waits}
      value={of}
      onChange={(unit) => onChange(field, unit)}
      options={units.map((unit) => ({ value: unit, label: unit }))}
    />
  ))
}
