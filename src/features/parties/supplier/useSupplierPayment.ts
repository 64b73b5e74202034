import { useState } from 'react'

import { saveExpense } from '@/books/expenses/saveExpense'
import { payablesOf } from '@/core/parties/foreignPayables'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import { newId, type RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { useTender } from '@/features/parties/useTender'
import { useTypedAmount } from '@/features/parties/useTypedAmount'
import { useSubcontracts } from '@/store/views/holds'
import { useSubmit } from '@/ui/forms/useSubmit'
import type { SupplierLedger } from './SupplierPage'

/** Money that is paid on a supplier's account, as it is typed, and its recording. */
export function useSupplierPayment(ledger: SupplierLedger) {
  const { id: supplierId, currency } = ledger.supplier
  const payables = payablesOf(supplierId, ledger)
  const owedIn = (code?: string) => payables.find((payable) => payable.currency === code)?.owed ?? 0
  // Made with the form, so that a second press pays nothing more.
  const [id] = useState(newId)
  const money = useTypedAmount({ currency: owedIn(currency) > 0 ? currency : undefined })
  const [rateSource, setRateSource] = useState('')
  const [note, setNote] = useState('')
  const contracts = useSubcontracts({ supplierId })
  const [chosenProject, setProject] = useState<RecordId>()
  const workedOn = new Set(contracts?.map((contract) => contract.projectId))
  // Left off the project, it would stay owed there.
  const projectId = chosenProject ?? (workedOn.size === 1 ? [...workedOn].join() : '')
  const tender = useTender('out')
  const [done, setDone] = useState<MoneyRecordRef>()
  const { isBusy, error, submit } = useSubmit()

  const save = () =>
    submit(async () => {
      if (!money.passes()) return
      const { amount, foreign } = money
      const { method, bankAccountId } = tender
      const expenseId = await saveExpense({
        id,
        date: isoDay(),
        amount,
        method,
        bankAccountId,
        supplierId,
        note,
        projectId: projectId || undefined,
        ...(foreign && { ...foreign, rateSource: rateSource || undefined }),
      })
      setDone({ kind: 'expense', expenseId })
    })

  return {
    /** In the currency in which he is being paid. */
    owed: money.isForeign ? owedIn(money.currency) : ledger.owed,
    money,
    rateSource,
    setRateSource,
    note,
    setNote,
    isSubcontractor: workedOn.size > 0,
    projectId,
    setProject,
    tender,
    done,
    isBusy,
    error,
    save,
  }
}
