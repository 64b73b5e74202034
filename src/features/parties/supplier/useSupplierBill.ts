import { useState } from 'react'

import { addSupplierBill } from '@/books/parties/entries'
import { asksBillKind, type BillKind, billKindStart } from '@/core/parties/billKind'
import { newId } from '@/core/records/record'
import { sellsGoods } from '@/core/reports/costCoverage'
import { isoDay } from '@/core/values/days'
import { useTypedAmount } from '@/features/parties/useTypedAmount'
import { useSettings } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import type { SupplierLedger } from './SupplierPage'

/** A supplier's bill as it is typed, and its saving. */
export function useSupplierBill(ledger: SupplierLedger, onSaved: () => void) {
  const { supplier } = ledger
  const isKindAsked = asksBillKind(supplier.id, sellsGoods(useSettings()), ledger)
  const [id] = useState(newId)
  const money = useTypedAmount({ currency: supplier.currency })
  const [kind, setKind] = useState<BillKind | undefined>(() => billKindStart(supplier, isKindAsked))
  const [note, setNote] = useState('')
  const { isBusy, error, submit } = useSubmit()

  const save = () =>
    submit(async () => {
      if (!kind || !money.passes()) return
      const { amount, foreign } = money
      const isGoods = { stockPurchase: kind === 'goods' }
      const answer = isKindAsked ? kind : undefined
      await addSupplierBill(supplier.id, amount, isoDay(), note, isGoods, foreign, {
        givenId: id,
        billKind: answer,
      })
      onSaved()
    })

  return {
    money,
    isKindAsked,
    kind,
    setKind,
    note,
    setNote,
    isReady: money.isTyped && kind !== undefined,
    isBusy,
    error,
    save,
  }
}
