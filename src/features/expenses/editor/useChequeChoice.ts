import { useMemo } from 'react'

import { type Cheque, isOpenCheque } from '@/core/money/cheques'
import { NO_ROWS } from '@/core/records/lists'
import type { MoneyAmount } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useCheques } from '@/store/views/lists'
import type { ExpenseForm } from './expenseForm'

/**
 * The cheques of the register that a new expense may have been paid with: written by the business, still open, of this
 * very amount, and of no other supplier.
 */
export function useChequeChoice(
  { method, chequeId, supplierId }: ExpenseForm,
  amount: MoneyAmount,
  isStored: boolean,
): { readonly offered: readonly Cheque[]; readonly chosen?: Cheque } {
  const cheques = useCheques()
  const { manageExpenses } = useCapabilities()
  const mayClear = manageExpenses && !isStored && method === 'cheque'
  const offered = useMemo(() => {
    if (!mayClear || !cheques) return NO_ROWS
    return cheques.filter(
      (cheque) =>
        cheque.kind === 'issued' &&
        isOpenCheque(cheque) &&
        (cheque.partyId ?? supplierId) === supplierId &&
        (amount === 0 || cheque.amount === amount),
    )
  }, [cheques, mayClear, supplierId, amount])
  return { offered, chosen: offered.find(({ id }) => id === chequeId) }
}
