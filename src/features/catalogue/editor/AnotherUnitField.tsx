import { countedIn } from '@/core/catalogue/anotherUnit'
import { baseUnitOf } from '@/core/catalogue/packs'
import { type Product, roundStock } from '@/core/catalogue/product'
import { formatNumber } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import { useHasModule } from '@/store/views/settings'
import { Revealed } from '@/ui/flow/Revealed'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CountedByField } from './CountedByField'
import { type UnitAnswer, unitsTold } from './unitAnswer'

type AnotherUnitFieldProps = {
  product: Product
  answer: UnitAnswer
  onChange: (answer: UnitAnswer) => void
  /** How many of the new unit there are. Of packs that were sold by the piece, more are left than the books say. */
  stockCounted: Quantity
  /** As it stands for one of the new unit. */
  salePrice: string
  /** How often the save has waited for it. */
  waits: number
}

/** Asks how the product's goods are counted in the unit that was just typed. */
export function AnotherUnitField(props: AnotherUnitFieldProps) {
  const { product, answer, onChange, waits } = props
  const { small, large, isOfEither, countedBy } = answer
  const hasPacks = useHasModule('packs')
  const { trackStock, stock } = product
  const count = trackStock ? Math.max(0, stock) : 0
  return (
    <>
      {isOfEither && (
        <CountedByField
          goods={[small, large].map((unit) => ({ unit, per: 1, count }))}
          value={countedBy}
          onChange={(unit) => onChange({ ...answer, countedBy: unit })}
          waits={waits}
          hint={hasPacks ? 'إن كانت عبوات أكبر، فأضفها أولًا في «العبوات».' : undefined}
        />
      )}
      {(!isOfEither || countedBy === baseUnitOf(product)) && <UnitsInOneField {...props} />}
    </>
  )
}

function UnitsInOneField(props: AnotherUnitFieldProps) {
  const { product, answer, onChange, waits } = props
  const { c } = useTheme()
  const { small, large, usual, count, isOfEither } = answer
  const units = unitsTold(product, answer)
  const isMissed = !units && waits > 0
  const example = usual ? `عادةً ${formatNumber(usual)}` : 'اكتب العدد'
  const orNamed = isOfEither ? '' : '، أو 1 إن تغيّر اسم الوحدة فقط'
  return (
    // Each time it is shown anew, wherever he was in the form.
    <Revealed key={waits}>
      <Field
        label={`كم ${small} في ${withArticles(large)}؟`}
        hint={
          <Hint tone={isMissed ? c.debt : undefined}>
            {units ? resultOf(props, units) : `${example}${orNamed}.`}
          </Hint>
        }
      >
        <NumericInput
          autoFocus={waits > 0}
          value={count}
          onChangeText={(text) => onChange({ ...answer, count: text })}
          style={isMissed && { borderColor: c.debt, outlineColor: c.debt }}
        />
      </Field>
    </Revealed>
  )
}

/** "المتر المكعب". */
const withArticles = (unit: string) => unit.replace(/(^|\s)(?!ال)(?=\p{L})/gu, '$1ال')

function resultOf(
  { product, answer, stockCounted, salePrice }: AnotherUnitFieldProps,
  units: number,
): string {
  const { small, large } = answer
  const { trackStock, stock } = product
  const before = baseUnitOf(product)
  const unit = before === large ? small : large
  const now = `${formatNumber(stockCounted)} ${unit}`
  const isAll = roundStock(countedIn(product, units).stock) === stockCounted
  const told = isAll ? `${formatNumber(stock)} ${before} = ${now}. ` : `عندك ${now}. `
  const shelf = trackStock && stockCounted > 0 ? told : ''
  return `${shelf}${salePrice ? `راجع سعر البيع: ${salePrice} لكل «${unit}».` : 'راجع سعر البيع.'}`
}
