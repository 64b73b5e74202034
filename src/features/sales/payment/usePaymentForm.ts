import { useState } from 'react'
import { addPayment } from '@/books/sales/collect'
import { defaultMethod, pickBankAccount } from '@/core/money/paymentMethods'
import { newId, type RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { haptic } from '@/ui/motion/haptic'

export type PaymentTerms = {
  readonly invoiceId: RecordId
  readonly remaining: MoneyAmount
  readonly decimals: number
  readonly onDone: (paymentId: RecordId) => void
}

/** One payment on one document, starting from all that remains on it. */
export function usePaymentForm({ invoiceId, remaining, decimals, onDone }: PaymentTerms) {
  const paymentMethods = useSetting('paymentMethods')
  const bankAccounts = useSetting('bankAccounts')
  const whole = toDecimalString(remaining, decimals)
  const [id] = useState(newId)
  const [amountText, setAmountText] = useState(whole)
  const [method, setMethod] = useState(defaultMethod(paymentMethods))
  const [bankAccountId, setBankAccountId] = useState<RecordId>()
  const [day, setDay] = useState(isoDay)
  const { isBusy, error, submit } = useSubmit()

  // What remains may be finer than the decimals can write, and could then never be paid off.
  const amount = amountText === whole ? remaining : parseMoney(amountText, decimals)
  const isOver = amount > remaining
  const canSave = amount > 0 && !isOver

  async function save() {
    if (!canSave) return
    await submit(async () => {
      const account = pickBankAccount(method, bankAccountId, bankAccounts)
      await addPayment(invoiceId, amount, method, day, undefined, account, id)
      haptic.success()
      onDone(id)
    })
  }

  return {
    amountText,
    setAmountText,
    method,
    setMethod,
    bankAccountId,
    setBankAccountId,
    day,
    setDay,
    // While it is saved, the payment itself lowers what remains.
    isOver: isOver && !isBusy,
    canSave,
    isBusy,
    error,
    save,
  }
}
