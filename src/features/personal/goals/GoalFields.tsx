/*
 * Draws the inputs of the savings goal form but holds none of their values: each one reads from
 * `form` and reports a partial change through `change`, so the screen above stays the single
 * owner. SavedIn ties the account to the currency, and the label of the amount below it follows
 * the currency chosen there. `saved` is the goal under edit, or undefined for a new one; it
 * decides the first focus and which account id is passed on as `keep`.
 */
import { currencyOptions, pfCurrency } from '@/core/personal/currencies'
import type { PersonalGoal } from '@/core/personal/goals'
import { goalIcon, pfIcon } from '@/core/personal/icons'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { useAccountOptions } from '@/features/personal/pieces/options'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { PictureField } from '@/features/personal/pieces/PictureField'
import { usePersonalBooks, usePersonalCurrencies } from '@/store/views/personal'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { useArrivalFocus } from '@/ui/keyboard/useArrivalFocus'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import type { GoalForm } from './goalForm'

type PartProps = { form: GoalForm; change: (fields: Partial<GoalForm>) => void }

export function GoalFields({ form, change, saved }: PartProps & { saved: PersonalGoal | undefined }) {
  // Counts only without a saved goal: opening an existing one to change its date must not put the
  // cursor in its name.
  const mayFocus = useArrivalFocus()
  return (
    <>
      <PictureField
        label="صورة الهدف"
        icon={goalIcon(form)}
        value={form.icon}
        fallback={goalIcon({ name: form.name })}
        onChange={(icon) => change({ icon })}
      />
      <Field label="على ماذا تدّخر؟">
        <Input
          autoFocus={!saved && mayFocus}
          placeholder="مثل: سيارة، عمرة"
          maxLength={60}
          value={form.name}
          onChangeText={(name) => change({ name })}
        />
      </Field>
      <SavedIn form={form} change={change} keep={saved?.accountId} />
      <Field label={`كم تحتاج؟ (${pfCurrency(form.currency).name})`}>
        <NumericInput
          aria-label="المبلغ المستهدف"
          placeholder="0"
          value={form.target}
          onChangeText={(target) => change({ target })}
        />
      </Field>
      <DayField
        future
        label="متى تريده؟"
        hint="اختياري. به نقول لك كم تضع كل شهر."
        placeholder="بلا موعد"
        value={form.dueOn}
        onChange={(dueOn) => change({ dueOn })}
        onClear={() => change({ dueOn: undefined })}
      />
    </>
  )
}

/**
 * The empty value equals the `accountId` a new goal's form starts with, so this option is the one
 * selected at first. goalInputOf reads an empty id as the wish for a new account and sends
 * `newAccountId` instead; any other value here would be sent as the id of an account.
 */
const NEW_ACCOUNT = {
  value: '',
  label: 'حصّالة جديدة باسم الهدف',
  leading: <PfTile icon={pfIcon('safe-2')} size={32} />,
}

/** What is saved is the balance of an account. A goal may still be counted in another currency than that. */
function SavedIn({ form, change, keep }: PartProps & { keep: RecordId | undefined }) {
  const { currencies } = usePersonalCurrencies()
  const accounts = byId(usePersonalBooks()?.pfAccounts)
  const isSavings = (id: RecordId) => accounts.get(id)?.kind === 'savings'
  const options = useAccountOptions({ keep })
  // Sorts a copy, since sort works in place and the array belongs to the hook. With b a savings
  // account and a not, 1 - 0 is positive and b goes first; two of the same sort give 0 and keep
  // their order.
  const savingsFirst = [...options].sort((a, b) => Number(isSavings(b.value)) - Number(isSavings(a.value)))
  const choose = (accountId: RecordId) => {
    // Chosen once more, it must not turn a goal of 500 dollars into one of 500 dinars.
    if (accountId === form.accountId) return
    // The currency follows the account, but the typed target is not converted: "500" stays "500"
    // in the new currency. The choice of a new account has no record to look up, so the form's
    // currency stays as it was.
    change({ accountId, currency: accounts.get(accountId)?.currency ?? form.currency })
  }
  return (
    <>
      <Picker
        label="أين تجمعه؟"
        hint={form.accountId ? 'رصيد هذا الحساب هو ما ادّخرته للهدف.' : 'يُفتح حساب ادخار باسم الهدف.'}
        value={form.accountId}
        options={[NEW_ACCOUNT, ...savingsFirst]}
        showLeading
        onChange={choose}
      />
      <Picker
        label="العملة"
        value={form.currency}
        options={currencyOptions(currencies)}
        onChange={(currency) => change({ currency })}
      />
    </>
  )
}
