/*
 * Holds the answers of the void sheet and carries out the void. The plan for the sale decides
 * which questions apply and whether cash moves; confirm then checks the answers, obtains an
 * approval, calls voidSale and passes the new return's id to onDone. A failure lands in state for
 * the sheet to show, and the answers are kept for another try.
 */
import { useState } from 'react'
import { voidSale } from '@/books/sales/voidSale'
import type { AuditApproval } from '@/core/activity/auditEvent'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { VoidedGoods } from '@/core/sales/voidPlan'
import { refusalCode } from '@/core/values/refusal'
import type { DiscountAnswer } from '@/features/sales/returns/DiscountQuestion'
import type { useApproval } from '@/features/till/approval/useApproval'
import { useCashDrawer } from '@/features/till/shift/useCashDrawer'
import { storedRow } from '@/store/state/snapshot'
import { inContact } from '@/store/sync/progress'
import { useDiscountOnAccount, useVoidPlan } from '@/store/views/invoices'
import { useSaveInside } from '@/ui/forms/saveInside'
import { refusalText } from '@/ui/notices/refusals'

type Failure = {
  readonly text: string
  /** No manager can be asked without a line, and the customer cannot wait for one. */
  readonly mayGoOn?: boolean
}

const WITHOUT_A_LINE: Failure = {
  text: 'هذا البيع فوق الحدّ الذي وضعه المحل، ولا اتصال الآن. يمكنك المتابعة، ويُكتب في السجل الموثّق أنها تمّت بلا موافقة.',
  mayGoOn: true,
}

function failureOf(error: unknown): Failure {
  // Both conditions must hold. With a connection, the same refusal is shown as ordinary text and
  // offers no way on.
  if (refusalCode(error) === 'void_needs_approval' && !inContact()) return WITHOUT_A_LINE
  return { text: refusalText(error, 'تعذّر إلغاء البيع. حاول مجددًا.') }
}

type VoidSteps = {
  askManager: ReturnType<typeof useApproval>['ask']
  onDone: (returnId: RecordId) => void
}

/** What the void sheet holds. */
export function useVoidForm(saleId: RecordId, { askManager, onDone }: VoidSteps) {
  const [reason, setReason] = useState('')
  // What is built or cooked for a customer is begun soon, and a slip of the finger is rather deleted.
  const [made, setMade] = useState(true)
  const [restock, setRestock] = useState(true)
  const discount = useDiscountOnAccount(saleId)
  const [discountAnswer, answerDiscount] = useState<DiscountAnswer>()
  const [drawerOf, setDrawerOf] = useState<string>()
  // Spreading an undefined plan gives an empty object, so both lists fall back to NO_ROWS.
  const { allocations = NO_ROWS, refunds = NO_ROWS } = { ...useVoidPlan(saleId) }
  const takesBack = (kind: VoidedGoods) => allocations.some(({ goods }) => goods === kind)
  const cash = { moves: refunds.some(({ method }) => method === 'cash'), chosen: drawerOf }
  const drawer = useCashDrawer(cash, (chosen) => setDrawerOf(chosen.drawerOf))
  const [isBusy, setBusy] = useState(false)
  useSaveInside(isBusy)
  const [failure, setFailure] = useState<Failure>()
  // A reason of spaces alone does not count, and a discount other than zero must have an answer.
  const canConfirm = reason.trim() !== '' && (discount === 0 || discountAnswer !== undefined)

  // Typing also clears the last failure, and with it the button for going on without approval.
  function typeReason(text: string) {
    setReason(text)
    setFailure(undefined)
  }

  async function confirm(given?: AuditApproval) {
    if (!canConfirm || isBusy) return
    setFailure(undefined)
    const amount = storedRow('invoices', saleId)?.total ?? 0
    // An approval passed in skips the question. A null answer stops here with the form unchanged;
    // other values go on to voidSale.
    const approval = given ?? (await askManager('void', { amount, ref: saleId }))
    if (approval === null) return

    setBusy(true)
    try {
      const endsDiscount = discountAnswer === 'ends'
      const options = { approval, made, restock, endsDiscount, drawerOf: drawer.drawerOf }
      onDone((await voidSale(saleId, reason, options)).id)
    } catch (error) {
      // Busy is cleared only on failure. After a success it stays set, so the same form cannot
      // void twice.
      setFailure(failureOf(error))
      setBusy(false)
    }
  }

  return {
    reason,
    typeReason,
    made,
    setMade,
    restock,
    setRestock,
    takesBack,
    discount,
    discountAnswer,
    answerDiscount,
    refunds,
    drawer,
    isBusy,
    failure,
    canConfirm,
    confirm,
  }
}
