import type { DiscountBack } from '@/core/parties/discountOnAccount'
import type { MoneyAmount } from '@/core/values/money'
import { useMoneyText } from '@/store/views/moneyText'
import { Field } from '@/ui/forms/Field'
import { OptionRows } from '@/ui/forms/OptionRows'

/** It ends with the goods, as far as it was on them: on all that was sold with them, or on them alone. */
export type DiscountAnswer = 'ends' | 'alone' | 'stays'

type DiscountQuestionProps = {
  /** What adjustments of the customer's account may have taken off the sale. */
  amount: MoneyAmount
  /** What of it would end. Absent where all that is left of the sale comes back. */
  ends?: Pick<DiscountBack, 'ends' | 'alone'>
  answer: DiscountAnswer | undefined
  onAnswer: (answer: DiscountAnswer) => void
}

export function DiscountQuestion({ amount, ends, answer, onAnswer }: DiscountQuestionProps) {
  const money = useMoneyText()
  if (amount <= 0) return null
  const part = ends && ends.ends !== ends.alone ? ends : undefined
  const onAll = {
    value: 'ends',
    label: 'كانت خصمًا على الفاتورة كلها',
    hint: part && `يُلغى نصيب هذه البضاعة منها: ${money(part.ends)}.`,
  } as const
  const onThese = { value: 'ends', label: 'كانت خصمًا على هذه البضاعة', hint: 'تُلغى معها.' } as const
  const onTheseAlone = {
    value: 'alone',
    label: 'كانت خصمًا على هذه البضاعة وحدها',
    hint: part && `يُلغى منها ${money(part.alone)}.`,
  } as const
  const other = { value: 'stays', label: 'كانت لسبب آخر', hint: 'تبقى له في حسابه.' } as const
  return (
    <Field label={`نزل دينه ${money(amount)} بتسوية`}>
      <OptionRows
        value={answer === 'alone' && !part ? 'ends' : answer}
        onChange={onAnswer}
        options={part ? [onAll, onTheseAlone, other] : [onThese, other]}
      />
    </Field>
  )
}
