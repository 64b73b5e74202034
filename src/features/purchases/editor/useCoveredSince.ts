import { useEffect } from 'react'

import { recordsAfter } from '@/books/frame/foreignSettlements'
import type { returnsToldAnew } from '@/books/purchases/purchaseReturns'
import { foreignFace } from '@/core/parties/foreignPayables'
import { coveredOf, openBillsOf, openDebtsOf, type SupplierBooks } from '@/core/parties/openBills'
import { entriesByParty } from '@/core/parties/partyEntry'
import type { Purchase, PurchaseReturn } from '@/core/purchases/purchase'
import { byId } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { reportAllowed } from '@/core/reports/reportKinds'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { isFixed } from '@/features/expenses/editor/expenseForm'
import { useCapabilities } from '@/store/team/capabilities'
import { useOpenBill } from '@/store/views/parties'
import { viewHook } from '@/store/views/view'
import type { Changes } from '@/store/writes/batch'
import { changeForm } from '@/ui/forms/heldForm'
import { formFigures, paidBefore, typedBill } from './formFigures'
import { useFormValue, useHeldForm } from './heldForm'
import { useBillBefore, useReturnsAlong, useReturnsFollowing } from './useReturnsFollowing'

const NOTHING = { home: 0, foreign: 0 }

function useIsGivenAway(): boolean {
  const before = useBillBefore()
  return useFormValue(({ supplier }) => before?.supplierId !== supplier?.id)
}

/** What was paid or sent back since the bill was stored, unless another supplier is chosen. */
export function useCoveredSince(): typeof NOTHING {
  const saved = useFormValue((form) => form.saved)
  const open = useOpenBill(saved?.id, useCapabilities())
  const isGivenAway = useIsGivenAway()
  return saved?.supplierId && !isGivenAway ? coveredOf(saved, open) : NOTHING
}

/** What the supplier holds of ours. */
const creditIn = (supplierId: RecordId, books: SupplierBooks) =>
  Math.max(0, -sumOf(openDebtsOf(supplierId, books), ({ amount }) => amount))

type LeftWithFormer = {
  /** What he then holds of ours. None where other debts of his use it all up. */
  readonly credit: MoneyAmount
  /** Some of his payments can't be given to another supplier: they paid a debt in dollars, or are ahead in them. */
  readonly isFixed: boolean
}

/** The goods that go `along` with the bill were sent back after it was paid: they had covered none of it. */
const useLeftBehind = viewHook(
  (books, bill: Purchase | undefined, along: readonly PurchaseReturn[]): LeftWithFormer | undefined => {
    if (!bill?.supplierId) return undefined
    const { id, supplierId } = bill
    const entries = new Map(along.map(({ entryId }) => [entryId, {}]))
    const recordsWith = (purchases: Changes<Purchase>) =>
      recordsAfter(supplierId, { purchases, entries, expenses: new Map() }, books)
    // As the bill stood, though it may be deleted by now.
    const open = openBillsOf(supplierId, recordsWith(new Map([[id, { after: bill }]]))).get(id)
    if (coveredOf(bill, open).home <= 0) return undefined
    const after = recordsWith(new Map([[id, {}]]))
    return { credit: creditIn(supplierId, after), isFixed: after.expenses.some(isFixed) }
  },
)

/** What stays with the former supplier once he isn't chosen. Nobody knows whether it was for this bill. */
export function useLeftWithFormer(): LeftWithFormer | undefined {
  const before = useBillBefore()
  const maySee = reportAllowed('supplier_statement', useCapabilities())
  const isGivenAway = useIsGivenAway()
  return useLeftBehind(maySee && isGivenAway ? before : undefined, useReturnsAlong())
}

const useRefundsSince = viewHook(({ entries }, supplierId: RecordId | undefined, since: IsoDay) =>
  sumOf(entriesByParty(entries).get(supplierId ?? ''), ({ party, kind, amount, date, bounces }) =>
    party === 'supplier' && kind === 'credit' && !bounces && date >= since ? Math.max(0, amount) : 0,
  ),
)

/** Money that the former supplier has given back since he took the goods that go along with the bill now. */
export function useRefunds(): MoneyAmount {
  const maySee = reportAllowed('supplier_statement', useCapabilities())
  const [first] = [...useReturnsAlong()].sort(oldestFirst)
  return useRefundsSince(maySee ? first?.supplierId : undefined, first?.date ?? '')
}

type Returns = ReturnType<typeof returnsToldAnew>

/** The supplier's account as it stands once the bill is saved, and what that leaves open of it. */
function onceSaved(books: SupplierBooks, bill: Purchase, returns: Returns) {
  const { id, supplierId = '' } = bill
  const entries = returns.flatMap(({ entryId, entry }) => {
    const before = byId(books.entries).get(entryId)
    return before ? [[entryId, { after: { ...before, ...entry } }] as const] : []
  })
  const changes = {
    purchases: new Map([[id, { after: bill }]]),
    entries: new Map(entries),
    expenses: new Map(),
  }
  const after = recordsAfter(supplierId, changes, books)
  return { after, left: openBillsOf(supplierId, after).get(id) }
}

/** What is left open of the bill then. That is below zero for what he then holds of ours beyond today's. */
const useOpenOnceSaved = viewHook((books, bill: Purchase | undefined, returns: Returns) => {
  if (!bill?.supplierId) return undefined
  const { after, left } = onceSaved(books, bill, returns)
  const open = left?.home ?? 0
  if (open > 0) return open
  const credit = creditIn(bill.supplierId, books) - creditIn(bill.supplierId, after)
  return Math.min(open, credit)
})

/**
 * What the account covers of the bill once the rest is paid with it. Dinars on the account pay off dollars at the average rate of all
 * that is owed, and so the payment itself changes what they cover.
 */
const useCoveredOncePaid = viewHook((books, bill: Purchase | undefined, returns: Returns) => {
  if (!bill?.supplierId) return undefined
  let paid = bill
  // Each round leaves a small part of what the last one had left.
  for (let round = 0; round < 9; round++) {
    const { left } = onceSaved(books, paid, returns)
    if (!left) break
    const paidForeign = foreignFace(paid).paid + left.foreign
    paid = { ...paid, paid: paid.paid + left.home, paidForeign }
  }
  return coveredOf(paid)
})

/** Holds the form to what the supplier's account pays of the bill as it is typed, so that it isn't paid again. */
export function useHeldToAccount(): void {
  const held = useHeldForm()
  const isCovered = useCoveredSince().home > 0
  const form = useFormValue((typed) => typed)
  // Nothing else asks for it, and the bills of years take long.
  const bill = isCovered && form.paidInFull ? { ...typedBill(form), ...paidBefore(form) } : undefined
  const covered = useCoveredOncePaid(bill, useReturnsFollowing())
  useEffect(() => {
    if (!isEqual(held.get().covered, covered)) changeForm(held, { covered })
  }, [held, covered])
}

type StillOwed = {
  /** Below zero where more was paid than the bill comes to. */
  readonly stillOwed: MoneyAmount
  /** What becomes of that. */
  readonly surplusGoes: string
}

/** Of the bill as it is typed. */
export function useStillOwed(): StillOwed {
  const { owed } = useFormValue(formFigures)
  // Below zero where other bills have used up what was paid beyond this one.
  const covered = Math.max(0, useCoveredSince().home)
  const maySee = reportAllowed('supplier_statement', useCapabilities())
  const bill = useFormValue(typedBill)
  const open = useOpenOnceSaved(maySee ? bill : undefined, useReturnsFollowing())
  if (open) return { stillOwed: open, surplusGoes: 'يبقى لك عنده' }
  // Who pays it twice is told so, even where other bills use the money up.
  const stillOwed = open === 0 && owed > 0 ? 0 : owed - covered
  return { stillOwed, surplusGoes: 'الزائد يُخصم من حسابه' }
}
