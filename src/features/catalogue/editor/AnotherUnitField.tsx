import { countedIn } from '@/core/catalogue/anotherUnit'
import { baseUnitOf } from '@/core/catalogue/packs'
import { type Product, roundStock } from '@/core/catalogue/product'
import { formatNumber } from '@/core/values/numbers'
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

function UnitsInOneField({ product, answer, onChange, salePrice, waits }: AnotherUnitFieldProps) {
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
            {units ? resultOf(product, answer, units, salePrice) : `${example}${orNamed}.`}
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

function resultOf(product: Product, { small, large }: UnitAnswer, units: number, salePrice: string): string {
  const { trackStock, stock } = product
  const before = baseUnitOf(product)
  const unit = before === large ? small : large
  const now = `${formatNumber(roundStock(countedIn(product, units).stock))} ${unit}`
  const shelf = trackStock && stock > 0 ? `${formatNumber(stock)} ${before} = ${now}. ` : ''
  return `${shelf}${salePrice ? `راجع سعر البيع: ${salePrice} لكل «${unit}».` : 'راجع سعر البيع.'}`
}
