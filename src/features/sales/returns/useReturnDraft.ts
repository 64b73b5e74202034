import { router } from 'expo-router'
import { useMemo, useState } from 'react'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { discountBack } from '@/core/parties/discountOnAccount'
import type { CustomerRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { Rows } from '@/core/records/lists'
import {
  isTooMany,
  type OfferedGroup,
  pickedGoods,
  proposedRefund,
  type ReturnBooks,
  type ReturnPick,
  returnTotals,
  unpaidOf,
  worthBySale,
} from '@/core/sales/returnPicks'
import type { ReturnableGroup } from '@/core/sales/returns'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { LedgerRefusal } from '@/core/values/refusal'
import { type TenderChoice, useTender } from '@/features/parties/useTender'
import { useSetting } from '@/store/views/settings'
import { useKeptTyping } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import type { DiscountAnswer } from './DiscountQuestion'

export type ReturnAccount = ReturnBooks & {
  /** Without an id he is a walk-in customer, and gets back all that is his at once. */
  readonly customer: Pick<CustomerRecord, 'name' | 'phone'> & Partial<Pick<CustomerRecord, 'id'>>
  readonly owed: MoneyAmount
  /** What is written onto his account. */
  readonly entries?: Rows<PartyEntry>
}

const whyApart = (group: ReturnableGroup, other: ReturnableGroup): string | undefined => {
  if (group.taxRate !== other.taxRate) return 'نسبة ضريبة مختلفة، سجّل له راجعًا منفصلًا.'
  return group.projectId === other.projectId ? undefined : 'ليس من المشروع نفسه، سجّل له راجعًا منفصلًا.'
}

export type ReturnDraft = ReturnType<typeof useReturnDraft>

type Settlement = TenderChoice & {
  /** Absent until he types one: the amount then follows the goods. */
  readonly typedRefund?: string
  readonly discount?: DiscountAnswer
  readonly reason: string
}

/** A return before it is written: the goods that come back, the money that goes back, and the saving. */
export function useReturnDraft(
  { customer, rows, payments, entries, owed }: ReturnAccount,
  offered: readonly OfferedGroup[],
) {
  const decimals = useSetting('decimals')
  const [picks, setPicks] = useState<ReadonlyMap<string, ReturnPick>>(new Map())
  const [settlement, setSettlement] = useState<Settlement>({ reason: '' })
  const typed = useMemo(
    () => (picks.size > 0 || settlement.reason ? { picks: [...picks], settlement } : undefined),
    [picks, settlement],
  )
  // The same for a second press, which returns nothing more.
  const returnId = useKeptTyping(`return ${customer.id ?? rows[0]?.id}`, typed, (kept) => {
    setPicks(new Map(kept.picks))
    setSettlement(kept.settlement)
  })
  const { isBusy, error, setError, submit } = useSubmit()

  const goods = useMemo(() => pickedGoods(offered, picks), [offered, picks])
  const totals = useMemo(
    () => returnTotals(goods.allocations, offered, rows, decimals),
    [goods, offered, rows, decimals],
  )
  const { unpaid, discount } = useMemo(() => {
    const worths = worthBySale(goods.allocations, offered, rows, decimals)
    return {
      unpaid: unpaidOf(worths, { rows, payments }),
      discount: discountBack(worths, { invoices: rows, payments, entries }, decimals),
    }
  }, [goods, offered, rows, payments, entries, decimals])
  const { discount: answer = 'stays' } = settlement
  const isUnanswered = discount.left > 0 && !settlement.discount
  const endedDiscount = answer === 'stays' ? 0 : discount[answer]
  const proposed = proposedRefund(totals.total, unpaid, { debt: owed, endedDiscount })
  const refundText = settlement.typedRefund ?? toDecimalString(proposed, decimals)
  const hasAccount = Boolean(customer.id)
  const refund = hasAccount ? parseFilled(refundText, decimals, proposed, totals.total) : proposed
  const waivedBack = Math.min(endedDiscount, totals.total - refund)
  const settle = (fields: Partial<Settlement>) => {
    setError(undefined)
    setSettlement((before) => ({ ...before, ...fields }))
  }
  // It goes back the way the money came: what goes back to a card leaves no bank account.
  const tender = useTender('in', settlement, settle, { asksDrawer: true })

  const pickedFirst = offered.find(({ group }) => picks.get(group.key)?.qty)?.group
  const tooMany = offered.find((offer) => isTooMany(picks.get(offer.group.key), offer))
  const hasGoods = goods.allocations.length > 0
  const leave = useLeaveQuestion(hasGoods || tooMany !== undefined || settlement.reason.trim() !== '')

  const save = () =>
    submit(async () => {
      if (tooMany) throw new LedgerRefusal(`صحّح أولًا كمية «${tooMany.group.name}».`)
      if (refund > totals.total) throw new LedgerRefusal('المبلغ المُعاد أكبر من قيمة الراجع.')
      if (isUnanswered) throw new LedgerRefusal('قل أولًا: هل كانت التسوية خصمًا على هذه البضاعة؟')
      const id = await createCustomerReturn(
        { customerId: customer.id, customerName: customer.name, customerPhone: customer.phone },
        {
          ...goods,
          id: returnId,
          refundCash: refund,
          waivedBack,
          method: tender.method,
          bankAccountId: tender.bankAccountId,
          drawerOf: tender.drawerOf,
          reason: settlement.reason,
        },
      )
      if (!id) throw new LedgerRefusal('تعذّر إنشاء الراجع.')
      leave(() => router.replace({ pathname: '/invoice/[id]', params: { id, saved: '1' } }))
    })

  return {
    picks,
    setPick(key: string, pick: ReturnPick) {
      setError(undefined)
      setPicks((before) => new Map(before).set(key, pick))
    },
    /** One return carries one tax rate, and belongs to one project: those of the goods picked so far. */
    whyApart: (group: ReturnableGroup) => pickedFirst && whyApart(group, pickedFirst),
    hasAccount,
    hasDebt: owed > 0,
    hasGoods,
    totals,
    refundText,
    refund,
    /** What adjustments of his account may have taken off the sales of these goods. */
    discount,
    /** Until he says what the discount was on, nobody knows what goes back to the customer. */
    isUnanswered,
    /** What of the discount is taken back with the goods. */
    waivedBack,
    tender,
    settlement,
    settle,
    isBusy,
    error,
    save,
  }
}
