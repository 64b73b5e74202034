import { useState } from 'react'

import { clearIssuedCheque } from '@/books/expenses/clearCheque'
import { type Cheque, clearingDay } from '@/core/money/cheques'
import { isHome } from '@/core/money/currencies'
import { pickBankAccount } from '@/core/money/paymentMethods'
import { owedByCurrency } from '@/core/parties/foreignPayables'
import { settledAtFirst, settledWith, type TypedAmount } from '@/core/parties/typedAmount'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { BankAccountPicker } from '@/features/parties/BankAccountPicker'
import { ChequeDebtFields } from '@/features/parties/ChequeDebtFields'
import { ClearingNote } from '@/features/parties/ClearingNote'
import { MoneyDoneCard } from '@/features/parties/MoneyDoneCard'
import { useRecord } from '@/store/state/snapshot'
import { useSupplierLedger } from '@/store/views/parties'
import { usePeriodLock, useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { BalanceCard } from '@/ui/panels/figures'
import { EditSheet } from '@/ui/sheets/EditSheet'

type IssuedChequeSheetProps = { cheque: Cheque; supplierId: RecordId; onClose: () => void }

const METHOD = 'cheque'

/** Records that the bank paid out a cheque of ours, as a payment to its supplier. */
export function IssuedChequeSheet({ cheque, supplierId, onClose }: IssuedChequeSheetProps) {
  const supplier = useRecord('suppliers', supplierId)
  const bankAccounts = useSetting('bankAccounts')
  const [chosenBank, setChosenBank] = useState<RecordId>()
  const ledger = useSupplierLedger(supplierId)
  const debts = ledger ? owedByCurrency(ledger).filter(({ owed }) => owed > 0) : NO_ROWS
  const foreignDebts = debts.filter(({ currency }) => !isHome(currency))
  const [typed, setTyped] = useState<TypedAmount>()
  const paid = (foreignDebts.length > 0 && typed) || settledAtFirst(cheque.amount, debts)
  const { foreign } = settledWith(cheque.amount, paid)
  const isAnswered = isHome(paid.currency) || foreign !== undefined
  const [expenseId, setExpenseId] = useState<RecordId>()
  const paidOn = clearingDay(cheque, useSetting('booksClosedThrough'))
  const { isBusy, error, submit } = useSubmit(refusalText, usePeriodLock(paidOn))

  const confirm = () =>
    submit(async () => {
      const bankAccountId = pickBankAccount(METHOD, chosenBank, bankAccounts, 'out')
      const tender = { partyId: supplierId, amount: cheque.amount, method: METHOD, bankAccountId }
      setExpenseId(await clearIssuedCheque(cheque, { ...tender, ...foreign }))
    })

  return (
    <EditSheet title={supplier?.name ?? cheque.partyName} busy={isBusy} onClose={onClose}>
      {expenseId ? (
        <MoneyDoneCard record={{ kind: 'expense', expenseId }} onClose={onClose} />
      ) : (
        <>
          <BalanceCard label="المبلغ المدفوع" amount={cheque.amount} />
          {foreignDebts.length > 0 && (
            <ChequeDebtFields cheque={cheque} debts={foreignDebts} typed={paid} onChange={setTyped} />
          )}
          <BankAccountPicker method={METHOD} direction="out" value={chosenBank} onChange={setChosenBank} />
          <ClearingNote cheque={cheque} />
          <RefusalNote text={error} />
          <Button busy={isBusy} disabled={ledger === undefined || !isAnswered} onPress={confirm}>
            تأكيد صرف الصك
          </Button>
        </>
      )}
    </EditSheet>
  )
}
