import { isHome } from '@/core/money/currencies'
import { type ForeignPayable, owedByCurrency } from '@/core/parties/foreignPayables'
import type { ForeignFigures } from '@/core/parties/partyEntry'
import { settledAtFirst, settledWith, type TypedAmount } from '@/core/parties/typedAmount'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { useSupplierLedger } from '@/store/views/parties'

type PaidDebt = {
  /** What he is owed in other currencies. Where there is none, nothing is asked. */
  readonly debts: readonly ForeignPayable[]
  readonly typed: TypedAmount
  readonly foreign?: ForeignFigures
  /** Why it can't be paid yet. */
  readonly problem?: string
}

const STILL_LOADING = 'لم تكتمل قراءة حساب المورّد بعد. حاول بعد لحظة.'

/**
 * Which of a supplier's debts he is paid with dinars, for `PaidDebtFields`. Unasked, they would pay off one in dollars at its old
 * rate. Nothing is `typed` until the user has answered, and without a supplier nothing is asked.
 */
export function usePaidDebt(
  amount: MoneyAmount,
  supplierId: RecordId,
  typed: TypedAmount | undefined,
): PaidDebt {
  const ledger = useSupplierLedger(supplierId)
  const owed = ledger ? owedByCurrency(ledger).filter((debt) => debt.owed > 0) : NO_ROWS
  const debts = owed.filter(({ currency }) => !isHome(currency))
  const paid = (debts.length > 0 && typed) || settledAtFirst(amount, owed)
  const { foreign } = settledWith(amount, paid)
  const isLoading = supplierId !== '' && !ledger
  const unanswered = isHome(paid.currency) || foreign ? undefined : 'اكتب كم يسدّد المبلغ مما للمورّد.'
  return { debts, typed: paid, foreign, problem: isLoading ? STILL_LOADING : unanswered }
}
