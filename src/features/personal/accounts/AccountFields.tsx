/*
 * Draws the fields of a personal account from a form that the caller holds, and hands what is
 * edited back through `change`, naming only the fields concerned. Name, money and custody are
 * pieces of their own that share the same form and the same `change`, so no value is kept here.
 * What the caller knows of the account alters the page: a used account keeps its currency, and one
 * that was asked for as custody shows that part first.
 */
import { StyleSheet } from 'react-native'

import { PF_ACCOUNT_KINDS, type PfAccountKind } from '@/core/personal/accounts'
import { currencyOptions, pfCurrency } from '@/core/personal/currencies'
import { accountIcon } from '@/core/personal/icons'
import { PfTile } from '@/features/personal/pieces/PfTile'
import { PictureField } from '@/features/personal/pieces/PictureField'
import { usePersonalCurrencies } from '@/store/views/personal'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { useArrivalFocus } from '@/ui/keyboard/useArrivalFocus'
import { Card } from '@/ui/page/Card'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import type { AccountForm } from './accountForm'

type FieldsProps = { form: AccountForm; change: (fields: Partial<AccountForm>) => void }

type AccountFieldsProps = FieldsProps & {
  /**
   * Matters only to the name field, which may take the focus when the account is new.
   */
  isNew: boolean
  /** Records name the account, so its currency stands. */
  isUsed: boolean
  /** A custody account was asked for: whose money it is comes first, and not out of sight. */
  asksWhose: boolean
}

/**
 * The last switch is hidden for custody money held for somebody else, which by its own description
 * is not counted as the user's. Hiding it does not change `form.excluded`, so a value set earlier
 * is still in the form.
 */
export function AccountFields({ form, change, isNew, isUsed, asksWhose }: AccountFieldsProps) {
  // Made once and placed either above the main card or below it, never in both places.
  const custody = <Custody form={form} change={change} />
  return (
    <>
      {asksWhose && custody}
      <Card style={styles.card}>
        <PictureField
          label="صورة الحساب"
          icon={accountIcon(form)}
          value={form.icon}
          fallback={accountIcon({ kind: form.kind })}
          onChange={(icon) => change({ icon })}
        />
        <NameField form={form} change={change} isNew={isNew} />
        <Picker
          label="أين المال؟"
          value={form.kind}
          options={KINDS}
          showLeading
          onChange={(kind) => change({ kind })}
        />
        <MoneyFields form={form} change={change} isFixed={isUsed} />
        <Field label="ملاحظة">
          <Input
            multiline
            placeholder="اختياري"
            value={form.note}
            onChangeText={(note) => change({ note })}
          />
        </Field>
      </Card>
      {!asksWhose && custody}
      {!(form.isCustody && form.side === 'held') && (
        <Group>
          <Toggle
            label="خارج «صافي ما تملك»"
            hint="لحساب ليس مالك حقًا: حد بطاقة، أو مال تحفظه لغيرك."
            value={form.excluded}
            onChange={(excluded) => change({ excluded })}
          />
        </Group>
      )}
    </>
  )
}

/**
 * Only a new account asks for the focus, and only if `useArrivalFocus` allows it. Opening an
 * existing one leaves the focus alone.
 */
function NameField({ form, change, isNew }: FieldsProps & { isNew: boolean }) {
  const mayFocus = useArrivalFocus()
  return (
    <Field label="اسم الحساب">
      <Input
        autoFocus={isNew && mayFocus}
        placeholder="مثل: مصرف الجمهورية، المحفظة"
        maxLength={60}
        value={form.name}
        onChangeText={(name) => change({ name })}
      />
    </Field>
  )
}

/**
 * The `Record` type demands a hint for each kind, so a kind added to `PfAccountKind` without one
 * does not compile.
 */
const KIND_HINTS: Readonly<Record<PfAccountKind, string>> = {
  cash: 'ما في جيبك أو في البيت',
  bank: 'حساب في مصرف',
  wallet: 'محفظة على الهاتف',
  card: 'بطاقة مسبقة الدفع أو ائتمان',
  savings: 'مال تجمعه لهدف',
}

/**
 * Built once when the module loads, as nothing in it depends on the form. The picker shows the
 * kinds in the order of `PF_ACCOUNT_KINDS`.
 */
const KINDS = PF_ACCOUNT_KINDS.map(({ id, label }) => ({
  value: id,
  label,
  detail: KIND_HINTS[id],
  leading: <PfTile icon={accountIcon({ kind: id })} size={32} />,
}))

const CURRENCY_STANDS = 'لا تتغير عملة حساب سُجّلت عليه حركات. افتح حسابًا جديدًا بالعملة الأخرى.'

/**
 * When the currency is fixed, the account's own is the only option. The picker then finds its
 * value even if the user's list of currencies does not contain it. The opening amount and its day
 * can still be edited.
 */
function MoneyFields({ form, change, isFixed }: FieldsProps & { isFixed: boolean | undefined }) {
  const { currencies } = usePersonalCurrencies()
  // The name follows the currency chosen in the form, so the label of the opening amount changes
  // with it. The amount is not converted: 500 typed before the change is still 500 after it.
  const { name } = pfCurrency(form.currency)
  return (
    <>
      <Picker
        label="العملة"
        hint={isFixed ? CURRENCY_STANDS : undefined}
        readOnly={isFixed}
        value={form.currency}
        options={currencyOptions(isFixed ? [form.currency] : currencies)}
        onChange={(currency) => change({ currency })}
      />
      <Field label={`كم كان فيه؟ (${name})`} hint="ما كان فيه يوم بدأت تسجّل. اتركه فارغًا إن كان صفرًا.">
        <NumericInput
          aria-label="الرصيد الافتتاحي"
          placeholder="0"
          value={form.opening}
          onChangeText={(opening) => change({ opening })}
        />
      </Field>
      <DayField
        label="في أي يوم؟"
        hint="اختياري. بدونه يُحسب من البداية."
        placeholder="من البداية"
        value={form.openingOn}
        onChange={(openingOn) => change({ openingOn })}
        onClear={() => change({ openingOn: undefined })}
      />
    </>
  )
}

/**
 * `as const` keeps the values as the literals 'held' and 'given', so that what the picker returns
 * fits `form.side`. 'held' also decides in `AccountFields` whether the last switch is shown.
 */
const SIDES = [
  { value: 'held', label: 'مال غيري عندي', detail: 'أصرف منه له، ولا يدخل في مالي ولا في مصروفي' },
  { value: 'given', label: 'مالي عند غيري', detail: 'يصرف منه لي، وما يصرفه من مصروفي' },
] as const

/**
 * Side and person appear only while the switch is on. Turning it off reports `isCustody` alone, so
 * a name typed before is still in the form and shows again when the switch is turned back on. The
 * label above the name follows the side: the owner of the money for 'held', its keeper for
 * 'given'.
 */
function Custody({ form, change }: FieldsProps) {
  return (
    <>
      <Group>
        <Toggle
          label="هذا الحساب عهدة"
          hint="مال لغيرك تصرف منه له، أو مالك عند غيرك يصرف منه لك."
          value={form.isCustody}
          onChange={(isCustody) => change({ isCustody })}
        />
      </Group>
      {form.isCustody && (
        <Card style={styles.card}>
          <Picker
            label="لمن المال؟"
            value={form.side}
            options={SIDES}
            onChange={(side) => change({ side })}
          />
          <Field label={form.side === 'held' ? 'صاحب المال' : 'عند من؟'}>
            <Input placeholder="الاسم" value={form.person} onChangeText={(person) => change({ person })} />
          </Field>
        </Card>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 14 },
})
