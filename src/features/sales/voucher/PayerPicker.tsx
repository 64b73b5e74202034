import { router } from 'expo-router'

import { movePayment } from '@/books/sales/movePayment'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import { type CustomerChoice, CustomerPicker } from '@/features/sales/editor/CustomerPicker'
import { useSetting } from '@/store/views/settings'
import { alertRefusal } from '@/ui/notices/refusals'
import { voucherHref } from './voucherAddress'

/** Chooses who has truly paid, for money that was recorded on the wrong account. Its voucher is then his. */
export function PayerPicker({ record, onClose }: { record: MoneyRecordRef; onClose: () => void }) {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const move = async ({ customer }: CustomerChoice) => {
    onClose()
    try {
      const groupId = customer && (await movePayment(record, customer.id))
      if (groupId) router.replace(voucherHref({ kind: 'group', groupId }))
    } catch (error) {
      alertRefusal(error, 'تعذّر نقل الدفعة')
    }
  }
  return (
    <CustomerPicker
      initialQuery=""
      flow={false}
      allowNew={false}
      decimals={decimals}
      symbol={symbol}
      onPick={move}
      onClose={onClose}
    />
  )
}
