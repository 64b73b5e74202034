import type { MoneyAmount } from '@/core/values/money'
import { useMoneyText } from '@/store/views/moneyText'
import { Field } from '@/ui/forms/Field'
import { OptionRows } from '@/ui/forms/OptionRows'

export type DiscountAnswer = 'ends' | 'stays'

type DiscountQuestionProps = {
  /** What adjustments of the customer's account may have taken off goods that come back. */
  amount: MoneyAmount
  answer: DiscountAnswer | undefined
  onAnswer: (answer: DiscountAnswer) => void
}

export function DiscountQuestion({ amount, answer, onAnswer }: DiscountQuestionProps) {
  const money = useMoneyText()
  if (amount <= 0) return null
  return (
    <Field label={`نزل دينه ${money(amount)} بتسوية`}>
      <OptionRows
        value={answer}
        onChange={onAnswer}
        options={[
          { value: 'ends', label: 'كانت خصمًا على هذه البضاعة', hint: 'تُلغى معها.' },
          { value: 'stays', label: 'كانت لسبب آخر', hint: 'تبقى له في حسابه.' },
        ]}
      />
    </Field>
  )
}
