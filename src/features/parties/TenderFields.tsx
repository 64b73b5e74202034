import { Picker } from '@/ui/pickers/Picker'
import { BankAccountPicker } from './BankAccountPicker'
import type { Tender } from './useTender'

type TenderFieldsProps = {
  label: string
  /** Over the list of methods; the label without one. */
  title?: string
  tender: Tender
}

export function TenderFields({ label, title, tender }: TenderFieldsProps) {
  return (
    <>
      <Picker
        label={label}
        title={title}
        value={tender.method}
        options={tender.methods.map((method) => ({ value: method.id, label: method.label }))}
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
