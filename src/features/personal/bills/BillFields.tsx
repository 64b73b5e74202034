/*
 * Lays out the fields of a recurring bill without keeping any of their values. Each control shows
 * what the form holds and reports only the field it touched through change, so the owner of the
 * form has to merge that into the rest. The choice of account also decides whether a currency is
 * asked for, and the currency that labels the amount comes in from outside.
 */
import { type PersonalBill, PF_RHYTHMS } from '@/core/personal/bills'
import { currencyOptions, pfCurrency } from '@/core/personal/currencies'
import { pfIcon } from '@/core/personal/icons'
import { counted, NOUNS } from '@/core/values/counted'
import { useAccountOptions, useCategoryOptions } from '@/features/personal/pieces/options'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { usePersonalCurrencies } from '@/store/views/personal'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { useArrivalFocus } from '@/ui/keyboard/useArrivalFocus'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import type { BillForm } from './billForm'

type BillFieldsProps = {
  form: BillForm
  change: (fields: Partial<BillForm>) => void
  /** In which the bill is paid. */
  currency: string
  /**
   * Undefined for a new bill. It supplies the category and account that the bill was stored with,
   * whatever the form has been changed to since.
   */
  saved: PersonalBill | undefined
}

/**
 * Put before the real accounts in the picker, but not part of the list that PaidFrom searches, so
 * choosing it brings up the currency picker.
 */
const ANY_ACCOUNT = {
  value: '',
  label: 'أختاره عند الدفع',
  leading: <PfTile icon={pfIcon('wallet')} size={32} />,
}

const RHYTHMS = PF_RHYTHMS.map(({ id, label }) => ({ value: id, label }))

/**
 * The days are kept as text, to match remindDays in the form: 3 becomes '3', labelled as three
 * days before. 0 has wording of its own, as it means the due day itself.
 */
const REMINDERS = [0, 1, 2, 3, 5, 7, 10, 14].map((days) => ({
  value: String(days),
  label: days === 0 ? 'يوم الموعد نفسه' : `${counted(days, NOUNS.day)} قبله`,
}))

export function BillFields({ form, change, currency, saved }: BillFieldsProps) {
  // Focus goes to the name only for a new bill, so opening a saved one does not start typing over
  // it.
  const mayFocus = useArrivalFocus()
  const categories = useCategoryOptions('expense', saved?.categoryId)
  return (
    <>
      <Field label="ما الذي تدفعه بانتظام؟">
        <Input
          autoFocus={!saved && mayFocus}
          placeholder="مثل: الإيجار، الإنترنت"
          maxLength={60}
          value={form.name}
          onChangeText={(name) => change({ name })}
        />
      </Field>
      <PaidFrom form={form} change={change} keep={saved?.accountId} />
      <Field
        label={`المبلغ المعتاد (${pfCurrency(currency).name})`}
        hint="يُقترح عند كل دفعة، وتغيّره إن اختلف."
      >
        <NumericInput
          aria-label="المبلغ المعتاد"
          placeholder="0"
          value={form.amount}
          onChangeText={(amount) => change({ amount })}
        />
      </Field>
      <Picker
        label="على ماذا؟"
        value={form.categoryId}
        options={categories}
        showLeading
        onChange={(categoryId) => change({ categoryId })}
      />
      <DueDays form={form} change={change} />
      <Picker
        label="ذكّرني قبل الموعد"
        value={form.remindDays}
        options={REMINDERS}
        onChange={(remindDays) => change({ remindDays })}
      />
      <Field label="ملاحظة">
        <Input multiline placeholder="اختياري" value={form.note} onChangeText={(note) => change({ note })} />
      </Field>
    </>
  )
}

/**
 * What each part of the form needs: the values, and the way to change them.
 */
type PartProps = Pick<BillFieldsProps, 'form' | 'change'>

/** An account has its currency. Without one, the bill needs a currency of its own. */
function PaidFrom({ form, change, keep }: PartProps & { keep: string | undefined }) {
  const { currencies } = usePersonalCurrencies()
  const accounts = useAccountOptions({ keep })
  // Looks for the account among the options instead of asking whether one is set. An id that is no
  // longer offered therefore counts as no account, and the currency can still be chosen.
  const hasAccount = accounts.some(({ value }) => value === form.accountId)
  return (
    <>
      <Picker
        label="تُدفع من حساب"
        value={form.accountId}
        options={[ANY_ACCOUNT, ...accounts]}
        showLeading
        onChange={(accountId) => change({ accountId })}
      />
      {!hasAccount && (
        <Picker
          label="العملة"
          value={form.currency}
          options={currencyOptions(currencies)}
          onChange={(currency) => change({ currency })}
        />
      )}
    </>
  )
}

/**
 * The first day anchors the rhythm and cannot be cleared, while the last one can. Clearing sends
 * endOn with the value undefined and not an empty object, because a merge by spreading overwrites
 * the old day only if the key is there.
 */
function DueDays({ form, change }: PartProps) {
  return (
    <>
      <Picker label="تتكرر" value={form.rhythm} options={RHYTHMS} onChange={(rhythm) => change({ rhythm })} />
      <DayField
        future
        label="أول استحقاق"
        hint="كل موعد بعده يتبعه بالتكرار الذي اخترته."
        placeholder="اختر التاريخ"
        value={form.startOn}
        onChange={(startOn) => change({ startOn })}
      />
      <DayField
        future
        label="آخر استحقاق"
        hint="اختياري، لاشتراك ينتهي في موعد معروف."
        placeholder="بلا نهاية"
        value={form.endOn}
        onChange={(endOn) => change({ endOn })}
        onClear={() => change({ endOn: undefined })}
      />
    </>
  )
}
