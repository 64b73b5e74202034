import { router } from 'expo-router'
import { useMemo, useState } from 'react'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { defaultMethod, pickBankAccount } from '@/core/money/paymentMethods'
import type { CustomerRecord } from '@/core/parties/parties'
import { newId, type RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import {
  type OfferedGroup,
  pickedGoods,
  proposedRefund,
  type ReturnPick,
  returnTotals,
} from '@/core/sales/returnPicks'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { LedgerRefusal } from '@/core/values/refusal'
import { useSettings } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'

export type ReturnAccount = {
  readonly customer: CustomerRecord
  /** His documents. */
  readonly rows: readonly InvoiceRecord[]
  readonly owed: MoneyAmount
}

export type ReturnDraft = ReturnType<typeof useReturnDraft>

type Settlement = {
  /** Absent until he types one: the amount then follows the goods. */
  readonly typedRefund?: string
  readonly method?: string
  readonly bankAccountId?: RecordId
  readonly reason: string
}

/** A return before it is written: the goods that come back, the money that goes back, and the saving. */
export function useReturnDraft({ customer, rows, owed }: ReturnAccount, offered: readonly OfferedGroup[]) {
  const { decimals, paymentMethods, bankAccounts } = useSettings()
  const [picks, setPicks] = useState<ReadonlyMap<string, ReturnPick>>(new Map())
  const [settlement, setSettlement] = useState<Settlement>({ reason: '' })
  // Made with the draft, so that a second press returns nothing more.
  const [returnId] = useState(newId)
  const { isBusy, error, submit } = useSubmit()

  const goods = useMemo(() => pickedGoods(offered, picks), [offered, picks])
  const totals = useMemo(
    () => returnTotals(goods.allocations, offered, rows, decimals),
    [goods, offered, rows, decimals],
  )
  const proposed = proposedRefund(totals.total, owed)
  const refundText = settlement.typedRefund ?? toDecimalString(proposed, decimals)
  const refund = parseFilled(refundText, decimals, proposed, totals.total)
  const method = settlement.method ?? defaultMethod(paymentMethods)

  const leave = useLeaveQuestion(goods.allocations.length > 0 || settlement.reason.trim() !== '')

  const save = () =>
    submit(async () => {
      if (refund > totals.total) throw new LedgerRefusal('المبلغ المُعاد أكبر من قيمة الراجع.')
      const id = await createCustomerReturn(
        { customerId: customer.id, customerName: customer.name, customerPhone: customer.phone },
        {
          ...goods,
          id: returnId,
          refundCash: refund,
          method,
          bankAccountId: pickBankAccount(method, settlement.bankAccountId, bankAccounts, 'out'),
          reason: settlement.reason,
        },
      )
      if (!id) throw new LedgerRefusal('تعذّر إنشاء الراجع.')
      leave(() => router.replace({ pathname: '/invoice/[id]', params: { id, saved: '1' } }))
    })

  return {
    picks,
    setPick: (key: string, pick: ReturnPick) => setPicks((before) => new Map(before).set(key, pick)),
    /** One return carries one rate: that of the goods picked so far. */
    taxRate: offered.find(({ group }) => picks.get(group.key)?.qty)?.group.taxRate,
    hasGoods: goods.allocations.length > 0,
    totals,
    refundText,
    refund,
    method,
    settlement,
    settle: (fields: Partial<Settlement>) => setSettlement((before) => ({ ...before, ...fields })),
    isBusy,
    error,
    save,
  }
}
