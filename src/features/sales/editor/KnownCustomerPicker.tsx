import type { CustomerRecord } from '@/core/parties/parties'
import { useSetting } from '@/store/views/settings'
import { CustomerPicker } from './CustomerPicker'

type KnownCustomerPickerProps = { onPick: (customer: CustomerRecord) => void; onClose: () => void }

/** The same sheet where only a customer on record will do. It closes as he is chosen. */
export function KnownCustomerPicker({ onPick, onClose }: KnownCustomerPickerProps) {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  return (
    <CustomerPicker
      initialQuery=""
      flow={false}
      allowNew={false}
      decimals={decimals}
      symbol={symbol}
      onPick={({ customer }) => {
        onClose()
        if (customer) onPick(customer)
      }}
      onClose={onClose}
    />
  )
}
