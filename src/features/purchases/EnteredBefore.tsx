import { cleanBillRef } from '@/core/purchases/duplicates'
import type { Purchase } from '@/core/purchases/purchase'
import { dayAndMonth } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Caution } from '@/ui/notices/Caution'

/** Warns while he types a bill that may be in the books already, as this one. `typedRef` is the supplier's number for it. */
export function EnteredBefore({ bill, typedRef }: { bill: Purchase | undefined; typedRef: string }) {
  const decimals = useSetting('decimals')
  if (!bill) return null
  const ref = cleanBillRef(typedRef)
  const isSamePaper = ref !== '' && cleanBillRef(bill.supplierRef) === ref
  return (
    <Caution>
      {`قد تكون هذه الفاتورة مسجّلة من قبل: شراء${bill.serial ? ` ${bill.serial}` : ''} بتاريخ ${dayAndMonth(bill.date)} بقيمة ${formatMoney(bill.goodsTotal, decimals)}${isSamePaper ? '، برقم فاتورة المورّد نفسه' : ''}.`}
    </Caution>
  )
}
