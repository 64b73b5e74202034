import { useState } from 'react'

import { saveExpense } from '@/books/expenses/saveExpense'
import { isHome } from '@/core/money/currencies'
import { hasSoldGoods } from '@/core/parties/billKind'
import { owedByCurrency } from '@/core/parties/foreignPayables'
import { blankAmount } from '@/core/parties/typedAmount'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import type { RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { useTypedAmount } from '@/features/parties/useTypedAmount'
import { useSubcontracts } from '@/store/views/holds'
import { usePeriodLock } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import type { SupplierLedger } from './SupplierPage'

const IN_DINARS = 'ما له بالدينار'
const IN_FOREIGN = 'ما له بعملة أخرى بسعر فاتورته'

/** Money that is paid on a supplier's account, as it is typed, and its recording. */
export function useSupplierPayment(ledger: SupplierLedger) {
  const { id: supplierId, currency } = ledger.supplier
  // Each in its own currency: dinars would pay off a debt in dollars at its old rate.
  const debts = owedByCurrency(ledger).filter(({ owed }) => owed > 0)
  const foreignDebts = debts.filter((debt) => !isHome(debt.currency))
  const only = debts.length === 1 ? debts[0] : undefined
  const startsIn = (debts.find((debt) => debt.currency === currency) ?? only)?.currency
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
  const { isBusy, error, submit } = useSubmit(refusalText, usePeriodLock(isoDay()))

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

  const owed = debts.find((debt) => debt.currency === money.currency)?.owed ?? 0
  const paysAll = !money.isForeign && money.amount > ledger.owed
  const otherDebts = money.isForeign
    ? foreignDebts.length < debts.length && IN_DINARS
    : foreignDebts.length > 0 && IN_FOREIGN

  return {
    debts,
    /** What the money pays off in its own currency. */
    owed: paysAll ? ledger.owed : owed,
    /** What it goes to after that, before any of it is paid ahead. */
    paysToo: !paysAll && otherDebts,
    /** In that currency too. Nothing until a foreign amount has its rate. */
    paid: money.foreign?.amountForeign ?? money.amount,
    /** The one foreign currency in which he is owed. */
    usualForeign: foreignDebts.length === 1 ? foreignDebts[0]?.currency : undefined,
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
