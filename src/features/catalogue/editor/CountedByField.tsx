import { behindFigure } from '@/core/catalogue/packs'
import { roundStock } from '@/core/catalogue/product'
import type { MoneyAmount } from '@/core/values/money'
import { formatNumber, roundHalfUp } from '@/core/values/numbers'
import type { UnitName } from '@/core/values/units'
import { AskedField } from '@/features/catalogue/AskedField'
import { useMoneyText } from '@/store/views/moneyText'
import { type GoodsThere, piecesOf } from './packsResized'

type CountedByFieldProps = {
  /** What it may be, the smallest first. */
  goods: readonly GoodsThere[]
  value: UnitName | undefined
  onChange: (unit: UnitName) => void
  /** What all of them are worth, for whoever may see costs: it stays, whatever he answers. */
  worth?: MoneyAmount
  /** How often the save has waited for it. */
  waits: number
  /** Where none of these may be true. */
  hint?: string
}

/** Asks what goods were counted in until now that get their first packs, or packs of another size. */
export function CountedByField({ goods, value, onChange, worth, waits, hint }: CountedByFieldProps) {
  const written = useMoneyText()
  const [base, next] = goods
  // Below zero he can't see on the shelf what is true, but he knows what he had counted.
  const isOversold = goods.some((each) => piecesOf(each) < 0)
  const isAnyThere = !isOversold && goods.some(({ count }) => count > 0)
  const options = goods.map((each) => {
    const { unit, per, count, taken } = each
    const cost = worth ? `، وتكلفة الواحدة ${written(roundHalfUp(worth / piecesOf(each)))}` : ''
    const pieces = `${taken ? 'إحداها مفتوحة، ' : ''}أي ${formatNumber(roundStock(piecesOf(each)))} ${base?.unit}${cost}.`
    return {
      value: unit,
      label: isAnyThere ? `${formatNumber(count)} ${behindFigure(unit)}` : unit,
      hint: isOversold ? leftOf(each, base?.unit) : count > 0 && per > 1 ? pieces : undefined,
    }
  })
  let question = 'كم عندك الآن؟'
  if (isOversold) question = 'كيف عددت البضاعة من قبل؟'
  else if (!isAnyThere) question = 'السعر والتكلفة المسجّلان من قبل لأيّها؟'
  else if (base?.count === next?.count) question = `عندك الآن ${formatNumber(base?.count ?? 0)}. ما هي؟`
  return (
    <AskedField
      label={question}
      hint={hint}
      waits={waits}
      value={value}
      onChange={onChange}
      options={options}
    />
  )
}

/** What there is of them if that is what he had counted. */
function leftOf(goods: GoodsThere, baseUnit: UnitName | undefined): string {
  const left = roundStock(piecesOf(goods))
  const pieces = `${formatNumber(Math.abs(left))} ${baseUnit}`
  return left < 0 ? `إذن بعت ${pieces} لم تسجّل شراءها بعد.` : `إذن عندك ${pieces}.`
}
