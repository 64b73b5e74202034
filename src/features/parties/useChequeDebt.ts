import type { Cheque } from '@/core/money/cheques'
import { isHome } from '@/core/money/currencies'
import { type ForeignPayable, owedByCurrency } from '@/core/parties/foreignPayables'
import type { ForeignFigures } from '@/core/parties/partyEntry'
import { settledAtFirst, settledWith, type TypedAmount } from '@/core/parties/typedAmount'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { useSupplierLedger } from '@/store/views/parties'

type ChequeDebt = {
  /** What he is owed in other currencies. Where there is none, nothing is asked. */
  readonly debts: readonly ForeignPayable[]
  readonly typed: TypedAmount
  readonly foreign?: ForeignFigures
  readonly isAnswered: boolean
}

/**
 * Which of a supplier's debts a cheque in dinars pays, for `ChequeDebtFields`. Nothing is `typed` until the user has answered, and
 * without a supplier nothing is asked.
 */
export function useChequeDebt(
  { amount }: Pick<Cheque, 'amount'>,
  supplierId: RecordId,
  typed: TypedAmount | undefined,
): ChequeDebt {
  const ledger = useSupplierLedger(supplierId)
  const owed = ledger ? owedByCurrency(ledger).filter((debt) => debt.owed > 0) : NO_ROWS
  const debts = owed.filter(({ currency }) => !isHome(currency))
  const paid = (debts.length > 0 && typed) || settledAtFirst(amount, owed)
  const { foreign } = settledWith(amount, paid)
  const isAnswered = !supplierId || (ledger !== undefined && (isHome(paid.currency) || foreign !== undefined))
  return { debts, typed: paid, foreign, isAnswered }
}
