/*
 * Lets a dinar payment settle a supplier's debt in another currency, and shows the exchange rate
 * that follows from the two amounts. It keeps no state: `typed` comes from the caller, and each
 * edit goes back whole through `onChange`. Choosing another currency starts from a fresh
 * suggestion by `settledAtFirst`, while choosing the current one again is ignored and so keeps
 * what was typed.
 */
import { CURRENCIES, currencyInfo, inCurrency, isHome, writtenRate } from '@/core/money/currencies'
import type { ForeignPayable } from '@/core/parties/foreignPayables'
import { isLikelyRate, settledAtFirst, settledWith, type TypedAmount } from '@/core/parties/typedAmount'
import type { MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { useTheme } from '@/ui/theme/ThemeProvider'

type PaidDebtFieldsProps = {
  /** What he is paid, in dinars. */
  amount: MoneyAmount
  /** What the supplier is owed in other currencies. */
  debts: readonly ForeignPayable[]
  /**
   * Holds the currency together with the text of the amount, since the text means nothing without
   * it.
   */
  typed: TypedAmount
  onChange: (typed: TypedAmount) => void
}

/**
 * Asks which of a supplier's debts he is paid with dinars, and how much of one in another currency.
 * Draws nothing where all are in dinars.
 */
export function PaidDebtFields({ amount, debts, typed, onChange }: PaidDebtFieldsProps) {
  const { c } = useTheme()
  const home = useSetting('currencySymbol')
  const { currency } = typed
  const { symbol } = currencyInfo(currency)
  const debtsIn = (code: string) => debts.filter((debt) => debt.currency === code)
  // The first debt in the chosen currency supplies the figures for the hint. It is undefined when
  // there is none.
  const [debt] = debtsIn(currency)
  // The home currency is offered in any case, the others only where something is owed in them.
  const options = CURRENCIES.filter(({ code }) => isHome(code) || debtsIn(code).length > 0)
  const { problem, foreign } = settledWith(amount, typed)
  // Needs both a usable rate and a debt to compare it with, so an amount with a problem raises no
  // second doubt.
  const isFar = foreign && debt && !isLikelyRate(foreign.rate, debt)
  // Either part may be missing; the empty ones are filtered out before they are joined.
  const facts = [
    debt && `له ${inCurrency(debt.owed, currency)}`,
    foreign && `سعر الصرف ${writtenRate(foreign.rate)} ${home} لكل ${symbol}`,
  ]
  const warningTone = isFar ? c.warn : undefined
  // The debt's own rate is its booked value divided by what is owed: 1,300 booked for 1 owed gives
  // 1,300. The doubt only warns and does not stop the payment.
  const doubt = isFar ? ` بعيد عن ${writtenRate(debt.booked / debt.owed)} في حسابه. تأكّد من الرقم.` : ''
  // Stands below the hooks, which React needs to run in the same order on every render.
  if (debts.length === 0) return null
  return (
    <>
      <Field label="ماذا يسدّد هذا المبلغ؟">
        <Segmented
          options={options.map(({ code, name }) => ({ value: code, label: name }))}
          value={currency}
          onChange={(chosen) => chosen !== currency && onChange(settledAtFirst(amount, debtsIn(chosen)))}
        />
      </Field>
      {!isHome(currency) && (
        <Field
          label={`كم يسدّد منها (${symbol})`}
          hint={
            <Hint tone={problem ? c.debt : warningTone}>
              {problem ?? facts.filter(Boolean).join('، ') + doubt}
            </Hint>
          }
        >
          <NumericInput
            placeholder="0"
            value={typed.typed}
            onChangeText={(text) => onChange({ ...typed, typed: text })}
          />
        </Field>
      )}
    </>
  )
}
