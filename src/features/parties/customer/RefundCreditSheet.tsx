import { useState } from 'react'

import { refundCustomerCredit } from '@/books/parties/credit'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import { newId, type RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { MoneyDoneCard } from '@/features/parties/MoneyDoneCard'
import { TenderFields } from '@/features/parties/TenderFields'
import { useTender } from '@/features/parties/useTender'
import { useCustomerFunds } from '@/store/views/funds'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type RefundCreditSheetProps = { customerId: RecordId; credit: MoneyAmount; onClose: () => void }

/** Pays back a customer's credit, whole or in part, and then shows the voucher of it. */
export function RefundCreditSheet({ customerId, credit, onClose }: RefundCreditSheetProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const [groupId] = useState(newId)
  const [typed, setTyped] = useState('')
  const [done, setDone] = useState<MoneyRecordRef>()
  const tender = useTender('out')
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر ردّ الرصيد. حاول مجددًا.'),
  )
  const amount = typed.trim() ? Math.min(parseMoney(typed, decimals), credit) : credit
  const left = credit - amount
  const [fund, ...otherFunds] = useCustomerFunds(customerId) ?? []
  // Money of a project's fund leaves that fund, which would otherwise still count it as in hand.
  const isFundMoney = fund && fund[1].received - fund[1].returned - fund[1].settled >= credit
  const projectId = isFundMoney && otherFunds.length === 0 ? fund[0] : undefined

  const confirm = () =>
    submit(async () => {
      const { method, bankAccountId } = tender
      const refund = await refundCustomerCredit(customerId, amount, method, isoDay(), bankAccountId, {
        groupId,
        projectId,
      })
      if (refund) setDone({ kind: 'group', groupId: refund.groupId })
    })

  if (done) {
    return (
      <EditSheet title="إعادة الرصيد نقدًا" onClose={onClose}>
        <MoneyDoneCard record={done} onClose={onClose} />
      </EditSheet>
    )
  }
  return (
    <EditSheet
      title="إعادة الرصيد نقدًا"
      busy={isBusy}
      onClose={onClose}
      footer={
        <>
          <RefusalNote text={error} />
          <Button busy={isBusy} disabled={amount <= 0} onPress={confirm}>
            تأكيد الإعادة
          </Button>
        </>
      }
    >
      <Field
        label={`المبلغ المُعاد (${symbol})`}
        hint={`لك عنده ${written(credit)}. اتركه فارغًا لإعادة الرصيد كاملًا.`}
      >
        <NumericInput
          autoFocus
          placeholder={toDecimalString(credit, decimals)}
          value={typed}
          onChangeText={setTyped}
        />
      </Field>
      <TenderFields label="طريقة الإعادة" tender={tender} />
      <Text size={14}>
        يخرج من الصندوق{' '}
        <Text bold size={14} tone={c.debt}>
          {written(amount)}
        </Text>
        ، ويصبح رصيده{' '}
        <Text bold size={14}>
          {written(left)}
        </Text>
        {left === 0 ? '. لا يبقى له شيء عندك.' : '.'}
      </Text>
    </EditSheet>
  )
}
