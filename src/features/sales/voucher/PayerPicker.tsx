import { router } from 'expo-router'

import { movePayment } from '@/books/sales/movePayment'
import type { CustomerRecord } from '@/core/parties/parties'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import { KnownCustomerPicker } from '@/features/sales/editor/KnownCustomerPicker'
import { alertRefusal } from '@/ui/notices/refusals'
import { voucherHref } from './voucherAddress'

/** Chooses who has truly paid, for money that was recorded on the wrong account. Its voucher is then his. */
export function PayerPicker({ record, onClose }: { record: MoneyRecordRef; onClose: () => void }) {
  const move = async ({ id }: CustomerRecord) => {
    try {
      const groupId = await movePayment(record, id)
      if (groupId) router.replace(voucherHref({ kind: 'group', groupId }))
    } catch (error) {
      alertRefusal(error, 'تعذّر نقل الدفعة')
    }
  }
  return <KnownCustomerPicker onPick={move} onClose={onClose} />
}
