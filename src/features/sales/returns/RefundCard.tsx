import { StyleSheet } from 'react-native'

import { visibleMethods } from '@/core/money/paymentMethods'
import { BankAccountPicker } from '@/features/parties/BankAccountPicker'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { Sum } from '@/ui/panels/figures'
import { Picker } from '@/ui/pickers/Picker'
import type { ReturnDraft } from './useReturnDraft'

/** What the picked goods come to, the money that is handed back now, and why they came back. */
export function RefundCard({ draft }: { draft: ReturnDraft }) {
  const symbol = useSetting('currencySymbol')
  const methods = visibleMethods(useSetting('paymentMethods'))
  const { totals, settlement, settle } = draft
  const { subtotal, discountAmount, taxAmount, total } = totals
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
      <Field label={`المبلغ المُعاد الآن (${symbol})`} hint="ما لا يُعاد الآن يُخصم من حسابه.">
        <NumericInput
          selectTextOnFocus
          placeholder="0"
          value={draft.refundText}
          onChangeText={(typedRefund) => settle({ typedRefund })}
        />
      </Field>
      {draft.refund > 0 && (
        <>
          <Picker
            label="طريقة الإعادة"
            value={draft.method}
            options={methods.map(({ id, label }) => ({ value: id, label }))}
            onChange={(method) => settle({ method })}
          />
          <BankAccountPicker
            direction="out"
            method={draft.method}
            value={settlement.bankAccountId}
            onChange={(bankAccountId) => settle({ bankAccountId })}
          />
        </>
      )}
      <Field label="سبب الإرجاع" hint="اختياري">
        <Input value={settlement.reason} onChangeText={(reason) => settle({ reason })} />
      </Field>
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 } })
