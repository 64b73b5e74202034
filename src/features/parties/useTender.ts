import { useState } from 'react'

import { defaultMethod, type MoneyDirection, pickBankAccount } from '@/core/money/paymentMethods'
import type { RecordId } from '@/core/records/record'
import { useSetting } from '@/store/views/settings'

/** By which method money moves, and through which bank account, as a form asks for it. It starts from `usual`. */
export function useTender(direction: MoneyDirection, usual?: string) {
  const paymentMethods = useSetting('paymentMethods')
  const bankAccounts = useSetting('bankAccounts')
  const [method, setMethod] = useState(() => usual ?? defaultMethod(paymentMethods))
  const [chosenBank, setChosenBank] = useState<RecordId>()
  const bankAccountId = pickBankAccount(method, chosenBank, bankAccounts, direction)
  return { direction, method, setMethod, chosenBank, setChosenBank, bankAccountId }
}

export type Tender = ReturnType<typeof useTender>
