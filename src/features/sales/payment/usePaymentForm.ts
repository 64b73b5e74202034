import { useState } from 'react'
import { addPayment } from '@/books/sales/collect'
import { defaultMethod, pickBankAccount } from '@/core/money/paymentMethods'
import { newId, type RecordId } from '@/core/records/record'
import { overpaidProblem } from '@/core/sales/payment'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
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
  const [id] = useState(newId)
  const [amountText, setAmountText] = useState(() => toDecimalString(remaining, decimals))
  const [method, setMethod] = useState(defaultMethod(paymentMethods))
  const [bankAccountId, setBankAccountId] = useState<RecordId>()
  const [day, setDay] = useState(isoDay)
  const { isBusy, error, submit } = useSubmit()

  const amount = parseFilled(amountText, decimals, remaining)
  const problem = overpaidProblem(amount, remaining)
  const canSave = amount > 0 && !problem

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
    problem: isBusy ? null : problem,
    canSave,
    isBusy,
    error,
    save,
  }
}
