/*
 * Shows what the picked goods are worth and gathers the answers that settle the return: the
 * discount, the money handed back now, the way it is paid and the reason. The figures arrive
 * worked out in the draft, and the answers go back through its `settle`, so the card holds no
 * state.
 */
import { StyleSheet } from 'react-native'

import { TenderFields } from '@/features/parties/TenderFields'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { Sum } from '@/ui/panels/figures'
import { DiscountQuestion } from './DiscountQuestion'
import type { ReturnDraft } from './useReturnDraft'

/** What the picked goods come to, the money that is handed back now, and why they came back. */
export function RefundCard({ draft }: { draft: ReturnDraft }) {
  const symbol = useSetting('currencySymbol')
  // `settle` is given one field at a time, and the other answers are expected to stand.
  const { totals, settlement, settle } = draft
  const { subtotal, discountAmount, taxAmount, total } = totals
  // The breakdown appears once a discount or tax makes the total differ from the plain value, with
  // zero lines left out. A customer without an account gets no amount field, as there is no
  // account to keep the rest in. The tender is asked for just when money goes out.
  return (
    <Card style={styles.card}>
      {discountAmount + taxAmount > 0 && (
        <Sum
          lines={[
            { label: 'قيمة الأصناف', amount: subtotal },
            { label: 'نصيبها من الخصم', amount: -discountAmount },
            { label: 'الضريبة', amount: taxAmount },
          ].filter(({ amount }) => amount !== 0)}
          result={{ label: 'الإجمالي', amount: total }}
        />
      )}
      <DiscountQuestion
        amount={draft.discount.left}
        ends={draft.discount}
        answer={settlement.discount}
        onAnswer={(discount) => settle({ discount })}
      />
      {draft.hasAccount && (
        <Field label={`المبلغ المُعاد الآن (${symbol})`} hint="ما لا يُعاد الآن يُحسب له في حسابه.">
          <NumericInput
            placeholder="0"
            value={draft.refundText}
            onChangeText={(typedRefund) => settle({ typedRefund })}
          />
        </Field>
      )}
      {draft.refund > 0 && (
        <TenderFields label="طريقة الإعادة" bankLabel="من أي حساب" comesIn={false} tender={draft.tender} />
      )}
      <Field label="سبب الإرجاع" hint="اختياري">
        <Input value={settlement.reason} onChangeText={(reason) => settle({ reason })} />
      </Field>
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 } })
