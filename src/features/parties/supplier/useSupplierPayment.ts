import { useState } from 'react'

import { saveExpense } from '@/books/expenses/saveExpense'
import { hasSoldGoods } from '@/core/parties/billKind'
import { payablesOf } from '@/core/parties/foreignPayables'
import { blankAmount } from '@/core/parties/typedAmount'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import type { RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { useTypedAmount } from '@/features/parties/useTypedAmount'
import { useSubcontracts } from '@/store/views/holds'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import type { SupplierLedger } from './SupplierPage'

/** Money that is paid on a supplier's account, as it is typed, and its recording. */
export function useSupplierPayment(ledger: SupplierLedger) {
  const { id: supplierId, currency } = ledger.supplier
  const payables = payablesOf(supplierId, ledger)
  const owedIn = (code?: string) => payables.find((payable) => payable.currency === code)?.owed ?? 0
  const owedAtHome = ledger.owed - sumOf(payables, ({ booked }) => booked)
  const [owedForeign, ...others] = payables.filter(({ owed }) => owed > 0)
  const usualForeign = others.length === 0 ? owedForeign?.currency : undefined
  // Dinars would pay off a debt in dollars at its old rate.
  const startsIn = owedIn(currency) > 0 ? currency : owedAtHome <= 0 ? usualForeign : undefined
  const [done, setDone] = useState<MoneyRecordRef>()
  // With its id, a second press pays nothing more.
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({
      amount: blankAmount(startsIn),
      rateSource: '',
      note: '',
      projectId: undefined as RecordId | undefined,
      ...USUAL_TENDER,
    }),
    done ? undefined : `supplier payment ${supplierId}`,
  )
  const { rateSource, note } = fields
  const money = useTypedAmount(fields.amount, (typed) => type({ amount: typed }))
  const contracts = useSubcontracts({ supplierId })
  const workedOn = new Set(contracts?.map((contract) => contract.projectId))
  // Left off the project, it would stay owed there.
  const projectId = fields.projectId ?? (workedOn.size === 1 ? [...workedOn].join() : '')
  const tender = useTender('out', fields, type, { asksDrawer: true })
  const { isBusy, error, submit } = useSubmit()

  const save = () =>
    submit(async () => {
      if (!money.passes()) return
      const { amount, foreign } = money
      const { method, bankAccountId, drawerOf } = tender
      const expenseId = await saveExpense({
        id,
        date: isoDay(),
        amount,
        method,
        bankAccountId,
        drawerOf,
        supplierId,
        stockPurchase: hasSoldGoods(supplierId, ledger) || undefined,
        note,
        projectId: projectId || undefined,
        ...(foreign && { ...foreign, rateSource: rateSource || undefined }),
      })
      setDone({ kind: 'expense', expenseId })
    })

  return {
    /** In the currency in which he is being paid. */
    owed: money.isForeign ? owedIn(money.currency) : ledger.owed,
    /** Foreign money beyond the debt in that currency pays off dinars before any of it is paid ahead. */
    paysDinarsToo: money.isForeign && owedAtHome > 0,
    /** In that currency too. Nothing until a foreign amount has its rate. */
    paid: money.foreign?.amountForeign ?? money.amount,
    /** The one foreign currency in which he is owed. */
    usualForeign,
    money,
    rateSource,
    setRateSource: (source: string) => type({ rateSource: source }),
    note,
    setNote: (text: string) => type({ note: text }),
    isSubcontractor: workedOn.size > 0,
    projectId,
    setProject: (chosen: RecordId) => type({ projectId: chosen }),
    tender,
    done,
    isTyped,
    isBusy,
    error,
    save,
  }
}
