/**
 * Which drawers a member's write may name on a purchase bill: his own, and those that it named before. Its first money leaves that of
 * its author, or the one that it names, and each later payment that of whoever paid it.
 */
import type { PaidLater, Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { isEqual } from '@/core/records/unchanged'
import { allOf, anyOf, type Condition, can, keeps, signsHimself } from './accessWords'

type Bill = Partial<Purchase>

/** Of the trash. */
type Item = { readonly docId?: string; readonly payload?: { readonly purchase?: Bill } }

/** An edit takes off what was paid last, or adds one payment from the writer's drawer. Those before stay as they were. */
function paysFromHisDrawer(
  uid: string,
  paid: readonly PaidLater[] = NO_ROWS,
  known: readonly PaidLater[] = NO_ROWS,
): boolean {
  const [last, was] = [paid.at(-1), known[paid.length - 1]]
  if (!last) return true
  const isCutOff = was !== undefined && last.by === was.by && last.amount <= was.amount
  return (last.by === uid || isCutOff) && isEqual(paid.slice(0, -1), known.slice(0, paid.length - 1))
}

/** Whoever puts a bill back from the trash, or types it anew, edits the one that lies there. Any other new one names only him. */
export const keepsDrawersOfBill = anyOf(can('adjustAccounts'), (question) => {
  const { member, id, before, after, read } = question
  const bill: Bill = after ?? {}
  const inTrash = (billId: unknown) =>
    (read(`users/${member.shop}/trash/purchase-${billId}`) as Item | undefined)?.payload?.purchase
  const known: Bill | undefined = before ?? inTrash(id)
  const { paidLater, extrasLater }: Bill = known ?? inTrash(bill.inPlaceOf) ?? {}
  return (
    allOf(signsHimself, keeps('drawerOf'))({ ...question, before: known ?? {} }) &&
    paysFromHisDrawer(member.uid, bill.paidLater, paidLater) &&
    paysFromHisDrawer(member.uid, bill.extrasLater, extrasLater)
  )
})

/** A bill that goes into the trash is the one that the books had, since it comes back as it lies there. */
export const trashesBillAsItWas: Condition = (question) => {
  const { docId, payload }: Item = question.after ?? {}
  if (!payload?.purchase) return true
  const before = question.read(`users/${question.member.shop}/purchases/${docId}`)
  return (
    question.id === `purchase-${docId}` &&
    keepsDrawersOfBill({ ...question, id: docId, before, after: payload.purchase })
  )
}
