/*
 * Keeps a supplier's bill as a draft while it is typed and writes it to the books on save. The
 * amount goes through useTypedAmount, which writes back into the same draft as the kind, the note
 * and the goods. Saving turns them into one addSupplierBill call, and onSaved follows when that
 * has succeeded.
 */
import { addSupplierBill } from '@/books/parties/entries'
import { nameTypedGoods } from '@/books/stock/typedGoods'
import { asksBillKind, type BillKind, billKindStart } from '@/core/parties/billKind'
import { billingCurrency } from '@/core/parties/supplierLedger'
import { blankAmount } from '@/core/parties/typedAmount'
import type { RecordId } from '@/core/records/record'
import { sellsGoods } from '@/core/reports/costCoverage'
import { isoDay } from '@/core/values/days'
import { useTypedAmount } from '@/features/parties/useTypedAmount'
import { usePeriodLock, useSettings } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import type { SupplierLedger } from './SupplierPage'

/** A supplier's bill as it is typed, and its saving. */
export function useSupplierBill(ledger: SupplierLedger, onSaved: () => void) {
  const { supplier } = ledger
  const isKindAsked = asksBillKind(supplier.id, sellsGoods(useSettings()), ledger)
  // The draft is keyed by the supplier, so bills typed for two suppliers stay apart. Its id goes
  // into the bill as givenId.
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({
      amount: blankAmount(billingCurrency(supplier, ledger)),
      kind: billKindStart(supplier, isKindAsked),
      note: '',
      goodsIds: undefined as readonly RecordId[] | undefined,
      isAllTheirs: false,
    }),
    `supplier bill ${supplier.id}`,
  )
  const { kind, note, goodsIds, isAllTheirs } = fields
  const money = useTypedAmount(fields.amount, (typed) => type({ amount: typed }))
  const { isBusy, error, submit } = useSubmit(refusalText, usePeriodLock(isoDay()))

  const save = () =>
    submit(async () => {
      // Without a kind, or with an amount that does not pass, nothing is written and onSaved is
      // not called.
      if (!kind || !money.passes()) return
      const { amount, foreign } = money
      const isGoods = { stockPurchase: kind === 'goods' }
      // A kind that the user was not asked for still decides stockPurchase above, but is not
      // recorded as his answer: billKind is then undefined.
      const answer = isKindAsked ? kind : undefined
      // Goods are named only where at least one was chosen; undefined and an empty list both leave
      // nameGoods out. The callback gets the writes and the bill from addSupplierBill.
      await addSupplierBill(supplier.id, amount, isoDay(), note, isGoods, foreign, {
        givenId: id,
        billKind: answer,
        nameGoods: goodsIds?.length
          ? (writes, bill) => nameTypedGoods(writes, bill, { goodsIds, isAllTheirs })
          : undefined,
      })
      // A failed write throws before this, so the caller does not take an unsaved bill for a saved
      // one.
      onSaved()
    })

  return {
    id,
    money,
    isKindAsked,
    kind,
    setKind: (chosen: BillKind) => type({ kind: chosen }),
    note,
    setNote: (text: string) => type({ note: text }),
    goodsIds,
    setGoods: (chosen: readonly RecordId[]) => type({ goodsIds: chosen }),
    allTheirs: { value: isAllTheirs, onChange: (isSaid: boolean) => type({ isAllTheirs: isSaid }) },
    isTyped,
    isReady: money.isTyped && kind !== undefined,
    isBusy,
    error,
    save,
  }
}
