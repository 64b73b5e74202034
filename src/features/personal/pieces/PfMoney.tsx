import { pfCurrency } from '@/core/personal/currencies'
import { pfFigure } from '@/core/personal/moneyText'
import type { MoneyAmount } from '@/core/values/money'
import { FittedFigure } from '@/ui/text/FittedFigure'
import { UnitFigure } from '@/ui/text/UnitFigure'

type PfMoneyProps = {
  value: MoneyAmount
  currency: string
  tone?: string
  size?: number
  bold?: boolean
}

const unitSizeFor = (size: number) => Math.max(11, size - 3)

/** Personal money, in the decimals of its own currency. */
export function PfMoney({ value, currency, size = 15, ...look }: PfMoneyProps) {
  return (
    <UnitFigure {...look} size={size} unitSize={unitSizeFor(size)} unit={pfCurrency(currency).symbol}>
      {pfFigure(value, currency)}
    </UnitFigure>
  )
}

/** The amount that a place is about. It fills the width, and a long one is drawn smaller. */
export function FittedPfMoney({
  value,
  currency,
  ...look
}: Omit<PfMoneyProps, 'bold' | 'size'> & { size: number; unitTone?: string }) {
  return (
    <FittedFigure {...look} unit={pfCurrency(currency).symbol}>
      {pfFigure(value, currency)}
    </FittedFigure>
  )
}
