import { behindFigure } from '@/core/catalogue/packs'
import { roundStock } from '@/core/catalogue/product'
import { formatNumber } from '@/core/values/numbers'
import type { UnitName } from '@/core/values/units'
import { Revealed } from '@/ui/flow/Revealed'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { OptionRows } from '@/ui/forms/OptionRows'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { GoodsThere } from './packsResized'

type CountedByFieldProps = {
  /** What it may be, the smallest first. */
  goods: readonly GoodsThere[]
  value: UnitName | undefined
  onChange: (unit: UnitName) => void
  /** How often the save has waited for it. */
  waits: number
}

/** Asks what goods were counted in until now that get their first packs, or packs of another size. */
export function CountedByField({ goods, value, onChange, waits }: CountedByFieldProps) {
  const { c } = useTheme()
  const [base, next] = goods
  const isUnanswered = !goods.some(({ unit }) => unit === value)
  const isMissed = waits > 0 && isUnanswered
  const options = goods.map(({ unit, per, count }) => ({
    value: unit,
    label: count > 0 ? `${formatNumber(count)} ${behindFigure(unit)}` : unit,
    hint: count > 0 && per > 1 ? `أي ${formatNumber(roundStock(count * per))} ${base?.unit}.` : undefined,
  }))
  const question =
    base?.count === next?.count ? `عندك الآن ${formatNumber(base?.count ?? 0)}. ما هي؟` : 'كم عندك الآن؟'
  return (
    <Revealed key={waits} isUnanswered={isUnanswered}>
      <Field
        label={base?.count ? question : 'السعر والتكلفة المسجّلان من قبل لأيّها؟'}
        hint={isMissed && <Hint tone={c.debt}>اختر أولًا، ليبقى المخزون والتكلفة صحيحين.</Hint>}
      >
        <OptionRows value={value} onChange={onChange} options={options} />
      </Field>
    </Revealed>
  )
}
