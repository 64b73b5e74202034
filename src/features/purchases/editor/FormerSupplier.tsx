/** What a bill that is given to another supplier, or typed anew for him, leaves on the account of its former one. */
import { supplierNameNow } from '@/core/parties/nameNow'
import { useSuppliers } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { Caution } from '@/ui/notices/Caution'
import { useFormValue } from './heldForm'
import { useLeftWithFormer, useRefunds } from './useCoveredSince'
import { useBillBefore, useStayingReturn } from './useReturnsFollowing'

/** Beside the supplier, where he has just chosen the other one: he may save the bill without looking further down. */
export function FormerSupplier() {
  return (
    <>
      <LeftWithFormer />
      <Refunds />
      <StayingReturn />
    </>
  )
}

const useFormerName = () => supplierNameNow(useBillBefore() ?? {}, useSuppliers())

/** What was paid or sent back may have been of another bill, so only the user can say whether it follows this one. */
function LeftWithFormer() {
  const former = useFormerName()
  const hasAnother = useFormValue(({ supplier }) => supplier !== undefined)
  const left = useLeftWithFormer()
  const written = useMoneyText()
  if (!left) return null
  const { credit, isFixed } = left
  const kept = credit > 0 ? `${written(credit)} مما` : 'ما'
  const onEdit = 'فعدّل الدفعة من حسابه واختر فيها المورّد الصحيح، أو احذف الراجع وسجّله من جديد'
  const onDelete = `فاحذفه من حسابه${hasAnother ? ' وسجّله على حساب المورّد الصحيح' : ''}`
  const way = hasAnother && !isFixed ? onEdit : onDelete
  return (
    <Caution>
      {`يبقى عند ${former} ${kept} دفعته له أو أرجعته إليه. إن كان منه شيء لهذه الفاتورة، ${way}.`}
    </Caution>
  )
}

function Refunds() {
  const former = useFormerName()
  const refunds = useRefunds()
  const written = useMoneyText()
  if (refunds === 0) return null
  return (
    <Caution>
      {`يبقى على حساب ${former} ${written(refunds)} ردّها لك. إن كانت ثمن بضاعة رجعت من هذه الفاتورة، فاحذفها من حسابه وسجّلها على حساب المورّد الصحيح.`}
    </Caution>
  )
}

function StayingReturn() {
  const suppliers = useSuppliers()
  const sentBack = useStayingReturn()
  if (!sentBack) return null
  return (
    <Caution>
      {`يبقى على حساب ${supplierNameNow(sentBack, suppliers)} راجع فيه بضاعة من هذه الفاتورة. إن لم يأخذها هو، فاحذف الراجع من صفحته وسجّل لكل مورّد ما أخذه.`}
    </Caution>
  )
}
