/*
 * Confirms that a cheque we issued was paid out, and books it as an expense for the supplier. The
 * cheque fixes amount and method, so the user only chooses the bank account and, where the
 * supplier is owed in another currency, which debt is settled. Once the expense is written, its id
 * replaces the form with the done card.
 */
import { useState } from 'react'

import { clearIssuedCheque } from '@/books/expenses/clearCheque'
import { type Cheque, clearingDay } from '@/core/money/cheques'
import { pickBankAccount } from '@/core/money/paymentMethods'
import type { TypedAmount } from '@/core/parties/typedAmount'
import type { RecordId } from '@/core/records/record'
import { BankAccountPicker } from '@/features/parties/BankAccountPicker'
import { ClearingNote } from '@/features/parties/ClearingNote'
import { MoneyDoneCard } from '@/features/parties/MoneyDoneCard'
import { PaidDebtFields } from '@/features/parties/PaidDebtFields'
import { usePaidDebt } from '@/features/parties/usePaidDebt'
import { useRecord } from '@/store/state/snapshot'
import { usePeriodLock, useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { BalanceCard } from '@/ui/panels/figures'
import { EditSheet } from '@/ui/sheets/EditSheet'

type IssuedChequeSheetProps = { cheque: Cheque; supplierId: RecordId; onClose: () => void }

/**
 * Shared by the picker and the save, so both resolve the bank account for the same method.
 */
const METHOD = 'cheque'

/** Records that the bank paid out a cheque of ours, as a payment to its supplier. */
export function IssuedChequeSheet({ cheque, supplierId, onClose }: IssuedChequeSheetProps) {
  const supplier = useRecord('suppliers', supplierId)
  const bankAccounts = useSetting('bankAccounts')
  // Stays undefined until the user picks; the account shown before that is worked out, not stored.
  const [chosenBank, setChosenBank] = useState<RecordId>()
  // Undefined until the user touches the debt fields. `usePaidDebt` turns it into the `typed`
  // value that they show.
  const [answer, setAnswer] = useState<TypedAmount>()
  const { debts, typed, foreign, problem } = usePaidDebt(cheque.amount, supplierId, answer)
  const [expenseId, setExpenseId] = useState<RecordId>()
  // The period lock is checked against the day the payment will be dated, which is not the
  // cheque's own date when that falls in a closed period.
  const paidOn = clearingDay(cheque, useSetting('booksClosedThrough'))
  const { isBusy, error, submit } = useSubmit(refusalText, usePeriodLock(paidOn))

  const confirm = () =>
    submit(async () => {
      // Resolved again here because `chosenBank` may still be undefined while the picker already
      // shows an account.
      const bankAccountId = pickBankAccount(METHOD, chosenBank, bankAccounts, 'out')
      const tender = { partyId: supplierId, amount: cheque.amount, method: METHOD, bankAccountId }
      // The id is set only after the write succeeds, so a refusal leaves the form in place with
      // its error. Without a foreign debt the last spread adds nothing.
      setExpenseId(await clearIssuedCheque(cheque, { ...tender, ...foreign }))
    })

  return (
    <EditSheet title={supplier?.name ?? cheque.partyName} busy={isBusy} onClose={onClose}>
      {expenseId ? (
        <MoneyDoneCard record={{ kind: 'expense', expenseId }} onClose={onClose} />
      ) : (
        <>
          <BalanceCard label="المبلغ المدفوع" amount={cheque.amount} />
          <PaidDebtFields amount={cheque.amount} debts={debts} typed={typed} onChange={setAnswer} />
          <BankAccountPicker method={METHOD} direction="out" value={chosenBank} onChange={setChosenBank} />
          <ClearingNote cheque={cheque} />
          <RefusalNote text={error} />
          <Button busy={isBusy} disabled={problem !== undefined} onPress={confirm}>
            تأكيد صرف الصك
          </Button>
        </>
      )}
    </EditSheet>
  )
}
