import { behindFigure, type PackSize } from '@/core/catalogue/packs'
import { roundStock } from '@/core/catalogue/product'
import { formatNumber } from '@/core/values/numbers'
import type { Quantity, UnitName } from '@/core/values/units'
import { Revealed } from '@/ui/flow/Revealed'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { OptionRows } from '@/ui/forms/OptionRows'
import { useTheme } from '@/ui/theme/ThemeProvider'

type CountedByFieldProps = {
  stock: Quantity
  /** The smallest first. */
  units: readonly PackSize[]
  value: UnitName | undefined
  onChange: (unit: UnitName) => void
  /** How often the save has waited for it. */
  waits: number
}

/** Asks what goods were counted in until now that get their first packs. */
export function CountedByField({ stock, units, value, onChange, waits }: CountedByFieldProps) {
  const { c } = useTheme()
  const [base] = units
  const isMissed = waits > 0 && !units.some(({ unit }) => unit === value)
  const options = units.map(({ unit, per }) => ({
    value: unit,
    label: stock > 0 ? `${formatNumber(stock)} ${behindFigure(unit)}` : unit,
    hint: stock > 0 && per > 1 ? `أي ${formatNumber(roundStock(stock * per))} ${base?.unit}.` : undefined,
  }))
  return (
    <Revealed key={waits}>
      <Field
        label={
          stock > 0 ? `عندك الآن ${formatNumber(stock)}. ما هي؟` : 'السعر والتكلفة المسجّلان من قبل لأيّها؟'
        }
        hint={isMissed && <Hint tone={c.debt}>اختر أولًا، ليبقى المخزون والتكلفة صحيحين.</Hint>}
      >
        <OptionRows value={value} onChange={onChange} options={options} />
      </Field>
    </Revealed>
  )
}
