/** What every document says of the business, at its head and at its foot. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { emailProblem } from '@/core/records/fieldCleaners'
import { LIMITS } from '@/core/sales/formChoices'
import { type TextBinding, type TextSetting, useSettingText } from '@/features/settings/useSettingText'
import { useWords } from '@/store/views/settings'
import type { FlowTextInputProps } from '@/ui/flow/FlowTextInput'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { figureFieldStyle, Input } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * Everything an input accepts, plus the stored text it edits and the words around it.
 */
type SettingFieldProps = FlowTextInputProps & { setting: TextSetting; label: string; hint?: string }

const OPTIONAL = 'اختياري'

/**
 * Keeps the keyboard from altering addresses and page names. The const assertion holds 'none' as a
 * literal type, which a plain string would not satisfy when spread into an input.
 */
const AS_TYPED = { autoCapitalize: 'none', autoCorrect: false } as const

const PHONE = { placeholder: OPTIONAL, keyboardType: 'phone-pad', style: figureFieldStyle } as const

/**
 * Shared by the tax number and the commercial register, so a change to LIMITS.taxNumber changes
 * the length allowed in both.
 */
const REFERENCE = {
  placeholder: OPTIONAL,
  maxLength: LIMITS.taxNumber,
  autoCapitalize: 'characters',
  autoCorrect: false,
} as const

/**
 * The name and city bindings come from the caller, which shows the same text elsewhere. Calling
 * useSettingText for them here would make separate bindings that the caller does not follow. The
 * other fields have no second reader and bind themselves through SettingField.
 */
export function HeadFields({ name, city }: { name: TextBinding; city: TextBinding }) {
  const { placeName, placeNameExample } = useWords()
  return (
    <Card style={styles.card}>
      <Field label={placeName}>
        <Input {...name} placeholder={placeNameExample} />
      </Field>
      <View style={styles.pair}>
        <View style={styles.half}>
          <SettingField setting="merchantPhone" label="رقم الهاتف" {...PHONE} />
        </View>
        <View style={styles.half}>
          <SettingField setting="merchantPhone2" label="هاتف آخر" {...PHONE} />
        </View>
      </View>
      <Field label="المدينة">
        <Input {...city} placeholder="مثال: طرابلس" maxLength={LIMITS.city} />
      </Field>
      <SettingField
        setting="merchantAddress"
        label="العنوان"
        hint="سطر واحد تحت الهاتف."
        placeholder="الحي، الشارع، أقرب معلم"
        maxLength={LIMITS.address}
      />
    </Card>
  )
}

export function OfficialFields() {
  return (
    <Card style={styles.card}>
      <SettingField setting="merchantTaxNumber" label="الرقم الضريبي" {...REFERENCE} />
      <SettingField setting="merchantCommercialReg" label="رقم السجل التجاري" {...REFERENCE} />
      <Hint>لمن يتعامل مع شركات تطلب الرقم الضريبي والسجل على الفاتورة.</Hint>
    </Card>
  )
}

/**
 * The page name is entered exactly as typed, while the note keeps the keyboard's usual help, being
 * ordinary prose.
 */
export function FootFields() {
  return (
    <Card style={styles.card}>
      <SettingField setting="merchantNote" label="ملاحظة" placeholder="مثال: شكرًا لتعاملكم معنا" />
      <EmailField />
      <SettingField
        setting="merchantSocial"
        label="صفحتك على الإنترنت"
        placeholder="فيسبوك أو إنستغرام"
        {...AS_TYPED}
      />
    </Card>
  )
}

/**
 * Ties one stored text to a labelled input. Label and hint go to the Field, and what remains goes
 * to the Input. The binding is spread last, so its props win over any of the same name passed by
 * the caller.
 */
function SettingField({ setting, label, hint, ...input }: SettingFieldProps) {
  const text = useSettingText(setting)
  return (
    <Field label={label} hint={hint}>
      <Input {...input} {...text} />
    </Field>
  )
}

/** It only warns, and only once it has been left: every address is wrong while it is half typed. */
function EmailField() {
  const { c } = useTheme()
  const email = useSettingText('merchantEmail')
  // Set when the field is first left and not set back while it is mounted. From then on the check
  // runs at each keystroke, so a warning goes away as soon as the address is mended.
  const [wasLeft, setLeft] = useState(false)
  // Undefined before the field is left and also when nothing is wrong. The hint and the border
  // colour both depend on it, so they come and go together.
  const problem = wasLeft ? emailProblem(email.value) : undefined
  return (
    <Field label="البريد الإلكتروني" hint={problem && <Hint tone={c.debt}>{problem}</Hint>}>
      <Input
        {...email}
        {...AS_TYPED}
        placeholder="name@example.com"
        keyboardType="email-address"
        autoComplete="off"
        onBlur={() => setLeft(true)}
        style={problem !== undefined && { borderColor: c.debt }}
      />
    </Field>
  )
}

/**
 * The two halves take equal shares of the row, whatever the length of their labels.
 */
const styles = StyleSheet.create({
  card: { gap: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
