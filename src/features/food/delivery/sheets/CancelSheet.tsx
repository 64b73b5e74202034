/*
 * Asks why an order is cancelled and hands the answer to `onCancelOrder` as plain text. The reason
 * is either one of the fixed rows or, under the last row, what the user types. An empty reason is
 * refused in the form, before anything is submitted.
 */
import { useState } from 'react'

import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { OptionRows } from '@/ui/forms/OptionRows'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'

const OTHER = 'غير ذلك'

const REASONS = ['رفض الزبون الاستلام', 'لم نصل إلى العنوان', 'ألغاه الزبون', OTHER] as const

type Reason = (typeof REASONS)[number]

/**
 * The label is also the value, so the wording on screen is exactly the reason that is passed on.
 */
const OPTIONS = REASONS.map((reason) => ({ value: reason, label: reason }))

const QUESTION = 'سبب الإلغاء'

type CancelFormProps = {
  /** Fails with what the sheet then tells. */
  onCancelOrder: (reason: string) => Promise<void>
}

type CancelSheetProps = CancelFormProps & {
  visible: boolean
  /** Counts the openings: each begins anew. */
  round: number
  orderNumber: string
  onClose: () => void
}

/** Why a delivery is called off. */
export function CancelSheet({ visible, round, orderNumber, onClose, ...form }: CancelSheetProps) {
  return (
    <ExpenseSheet
      visible={visible}
      onClose={onClose}
      title={`إلغاء الطلب رقم ${orderNumber}`}
      description="لا تُسجَّل له فاتورة، ولا يُسجَّل شيء في الدفتر."
    >
      <CancelForm key={round} {...form} />
    </ExpenseSheet>
  )
}

function CancelForm({ onCancelOrder }: CancelFormProps) {
  // The first reason is chosen from the start, so only the free text can leave the reason empty.
  const [chosen, setChosen] = useState<Reason>(REASONS[0])
  const [text, setText] = useState('')
  const { isBusy, error, setError, submit } = useSubmit()
  // Typed text counts only while the last row is chosen. Two spaces trim to an empty string and
  // are refused below; text typed before switching to a fixed row stays in state but is ignored.
  const reason = chosen === OTHER ? text.trim() : chosen
  const cancel = () => (reason ? submit(() => onCancelOrder(reason)) : setError('اكتب سبب الإلغاء.'))
  return (
    <>
      <Field label={QUESTION}>
        <OptionRows value={chosen} options={OPTIONS} onChange={setChosen} />
      </Field>
      {chosen === OTHER && (
        <Input
          autoFocus
          aria-label={QUESTION}
          placeholder="اكتب السبب"
          returnKeyType="done"
          value={text}
          onChangeText={setText}
        />
      )}
      <RefusalNote text={error} />
      <Button variant="danger" busy={isBusy} onPress={cancel}>
        إلغاء الطلب
      </Button>
    </>
  )
}
