import { useState } from 'react'

import {
  defaultMethod,
  type MoneyDirection,
  pickBankAccount,
  visibleMethods,
} from '@/core/money/paymentMethods'
import type { RecordId } from '@/core/records/record'
import { useSetting } from '@/store/views/settings'

type TenderOptions = {
  /** The method that it starts from. */
  readonly usual?: string
  /** A method by which this money cannot move. */
  readonly without?: string
}

/** By which method money moves, and through which bank account, as a form asks for it. */
export function useTender(direction: MoneyDirection, { usual, without }: TenderOptions = {}) {
  const paymentMethods = useSetting('paymentMethods')
  const bankAccounts = useSetting('bankAccounts')
  const methods = visibleMethods(paymentMethods).filter(({ id }) => id !== without)
  const [method, setMethod] = useState(() => usual ?? defaultMethod(methods))
  const [chosenBank, setChosenBank] = useState<RecordId>()
  const bankAccountId = pickBankAccount(method, chosenBank, bankAccounts, direction)
  return { direction, methods, method, setMethod, chosenBank, setChosenBank, bankAccountId }
}

export type Tender = ReturnType<typeof useTender>
