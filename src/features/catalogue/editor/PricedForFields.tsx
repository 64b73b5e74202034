import type { UnitName } from '@/core/values/units'
import { useMoneyText } from '@/store/views/moneyText'
import { Revealed } from '@/ui/flow/Revealed'
import { Field } from '@/ui/forms/Field'
import { OptionRows } from '@/ui/forms/OptionRows'
import { Missed } from './CountedByField'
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
    <Revealed key={`${field}-${waits}`} isUnanswered={!of}>
      <Field label={`${LABELS[field]} ${written(amount)} لأيّها؟`} hint={waits > 0 && !of && <Missed />}>
        <OptionRows
          value={of}
          onChange={(unit) => onChange(field, unit)}
          options={units.map((unit) => ({ value: unit, label: unit }))}
        />
      </Field>
    </Revealed>
  ))
}
