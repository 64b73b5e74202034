import { CashDrawerField } from '@/features/till/shift/CashDrawerField'
import { Hint } from '@/ui/forms/Hint'
import { Picker } from '@/ui/pickers/Picker'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { BankAccountPicker } from './BankAccountPicker'
import type { Tender } from './useTender'

type TenderFieldsProps = {
  label: string
  /** Over the list of methods; the label without one. */
  title?: string
  /** Over the bank accounts, where the direction does not name them. */
  bankLabel?: string
  /** Where the direction does not tell it. */
  comesIn?: boolean
  tender: Tender
  /** Whether the method takes its turn among the fields that the keyboard leads through. */
  flow?: boolean
}

export function TenderFields({ label, title, bankLabel, comesIn, tender, flow }: TenderFieldsProps) {
  return (
    <>
      <Picker
        label={label}
        title={title}
        flow={flow}
        value={tender.method}
        options={tender.methods.map((method) => ({ value: method.id, label: method.label }))}
        onChange={tender.setMethod}
      />
      <BankAccountPicker
        label={bankLabel}
        method={tender.method}
        value={tender.chosenBank}
        direction={tender.direction}
        onChange={tender.setChosenBank}
      />
      <SubstituteNote tender={tender} />
      <CashDrawerField drawer={tender.drawer} comesIn={comesIn ?? tender.direction === 'in'} />
    </>
  )
}

/** Nobody's money goes another way than he chose without a word. */
export function SubstituteNote({ tender: { substitute } }: Pick<TenderFieldsProps, 'tender'>) {
  const { c } = useTheme()
  if (!substitute) return null
  return <Hint tone={c.warn}>{`ما اخترته لم يعد متاحًا، فيُسجَّل المبلغ الآن: ${substitute}.`}</Hint>
}
