import { visibleMethods } from '@/core/money/paymentMethods'
import { useSetting } from '@/store/views/settings'
import { Picker } from '@/ui/pickers/Picker'
import { BankAccountPicker } from './BankAccountPicker'
import type { Tender } from './useTender'

export function TenderFields({ label, tender }: { label: string; tender: Tender }) {
  const methods = visibleMethods(useSetting('paymentMethods'))
  return (
    <>
      <Picker
        label={label}
        value={tender.method}
        options={methods.map((method) => ({ value: method.id, label: method.label }))}
        onChange={tender.setMethod}
      />
      <BankAccountPicker
        method={tender.method}
        value={tender.chosenBank}
        direction={tender.direction}
        onChange={tender.setChosenBank}
      />
    </>
  )
}
