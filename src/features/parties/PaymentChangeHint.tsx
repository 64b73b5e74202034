import type { MoneyAmount } from '@/core/values/money'
import { useMoneyText } from '@/store/views/moneyText'
import { Hint } from '@/ui/forms/Hint'
import { useTheme } from '@/ui/theme/ThemeProvider'

type PaymentChangeHintProps = {
  /** Below 0 where less stays paid. */
  change: MoneyAmount
  /** What was printed of the payments that are lowered, as a sentence. */
  printed?: string
}

/** Changing a paid document moves money. The user reads that before he saves, not in the statement afterwards. */
export function PaymentChangeHint({ change, printed = '' }: PaymentChangeHintProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  if (change === 0) return null
  return (
    <Hint tone={c.warn}>
      {change > 0
        ? `تُسجَّل عند الحفظ دفعة قدرها ${written(change)}.`
        : `يُنقَص عند الحفظ ${written(-change)} من الدفعات المسجّلة.${printed}`}
    </Hint>
  )
}
