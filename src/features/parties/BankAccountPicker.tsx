import { bankAccountLabel, type MoneyDirection, pickBankAccount } from '@/core/money/paymentMethods'
import type { RecordId } from '@/core/records/record'
import { useSetting } from '@/store/views/settings'
import { Picker } from '@/ui/pickers/Picker'

type BankAccountPickerProps = {
  method: string | undefined
  /** Until one is chosen the first account shows: write `pickBankAccount` of this, never this itself. */
  value: RecordId | undefined
  onChange: (bankAccountId: RecordId) => void
  direction?: MoneyDirection
  label?: string
}

const LABELS = { in: 'إلى أي حساب', out: 'من أي حساب' }

/** Asks which bank account the money goes through, and only where there is a choice to make. */
export function BankAccountPicker({
  method,
  value,
  onChange,
  direction = 'in',
  label,
}: BankAccountPickerProps) {
  const accounts = useSetting('bankAccounts') ?? []
  const shown = pickBankAccount(method, value, accounts, direction)
  if (!shown || accounts.length < 2) return null
  return (
    <Picker
      label={label ?? LABELS[direction]}
      value={shown}
      options={accounts.map((account) => ({ value: account.id, label: bankAccountLabel(account) }))}
      onChange={onChange}
    />
  )
}
