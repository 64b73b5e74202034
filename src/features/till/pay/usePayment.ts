/** What the customer hands over for a bill, by one method or by several. */
import { useState } from 'react'

import type { PaymentMethodEntry } from '@/core/money/paymentMethods'
import { settle, type Tender } from '@/core/till/settlement'
import { type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { useKeypadValue } from '@/ui/keypad/useKeypadValue'

export type PaymentMethod = Pick<PaymentMethodEntry, 'id' | 'label'>

const CASH = 'cash'

type Bill = {
  readonly total: MoneyAmount
  readonly methods: readonly PaymentMethod[]
  readonly decimals: number
  /** The customer's own money with the business. It pays what he does not hand over. */
  readonly credit: MoneyAmount
}

export type Payment = ReturnType<typeof usePayment>

export function usePayment({ total, methods, decimals, credit }: Bill) {
  const [added, setAdded] = useState<readonly Tender[]>([])
  const [method, setMethod] = useState(() => cashOf(methods) ?? methods[0]?.id ?? CASH)
  const typed = useKeypadValue()

  const due = Math.max(0, total - sumOf(added, ({ amount }) => amount))
  // Until something is typed, the customer pays exactly what is due beyond his credit.
  const amount = typed.value ? parseMoney(typed.value, decimals) : Math.max(0, due - credit)
  const tenders = amount > 0 ? [...added, { method, amount }] : added
  const settlement = settle(total, tenders)
  const fromCredit = Math.min(credit, settlement.remaining)

  return {
    /** What was split off before. */
    added,
    /** All that is handed over. */
    tenders,
    /** What remains is what he then owes. */
    settlement: { ...settlement, remaining: settlement.remaining - fromCredit },
    fromCredit,
    due,
    method,
    setMethod,
    amount,
    typed,
    /** The last part of a payment is finished, not split off. */
    canSplit: amount > 0 && amount < due,
    split() {
      setAdded(tenders)
      setMethod(nextMethod(methods, method, added))
      typed.setValue()
    },
    /** Notes are cash, whatever was chosen before. */
    takeCash(notes: MoneyAmount) {
      setMethod(cashOf(methods) ?? method)
      typed.setValue(toDecimalString(notes, decimals))
    },
    /** Nothing now: his credit pays what it covers, and the rest stays on his account. */
    leave: () => typed.setValue('0'),
    takeBack(tender: Tender) {
      setAdded(added.filter((other) => other !== tender))
      typed.setValue()
    },
  }
}

const cashOf = (methods: readonly PaymentMethod[]) => methods.find(({ id }) => id === CASH)?.id

/** The first that has no part in the payment yet. When all have, the chosen one stays. */
function nextMethod(methods: readonly PaymentMethod[], chosen: string, added: readonly Tender[]): string {
  const used = new Set([chosen, ...added.map(({ method }) => method)])
  return methods.find(({ id }) => !used.has(id))?.id ?? chosen
}
