/*
 * Lets those who manage the settings decide how money, sale numbers and dates are written. There
 * is no save button: typed fields go through bindings that store the text by themselves, while
 * toggles, segments and the picker write as soon as a choice is made. Each group reads its own
 * settings, so the page itself only checks the role and sets the order of the sections.
 */
import { Redirect } from 'expo-router'
import { StyleSheet } from 'react-native'

import { DATE_FORMATS } from '@/core/settings/dateFormats'
import { isolate } from '@/core/values/arabicText'
import { changeSettings } from '@/features/settings/changeSettings'
import { SavesItselfNote, SettingsPage } from '@/features/settings/SettingsPage'
import { useSettingText } from '@/features/settings/useSettingText'
import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { Segmented } from '@/ui/controls/Segmented'
import { Input, NumericInput } from '@/ui/forms/Input'
import { Picker } from '@/ui/pickers/Picker'
import { Group, Section } from '@/ui/settings/Group'
import { inlineFieldStyle, Row, Stacked, Toggle } from '@/ui/settings/rows'
import { useNextNumberField, useTaxField } from './numberFields'

/**
 * Built once outside the component, as the options never change. The value stays a number, which
 * is what `decimals` stores, and only the label is text.
 */
const DECIMALS = [0, 2, 3].map((value) => ({ value, label: String(value) }))

/**
 * The sample date is the main label and the format's name the smaller detail, so the owner picks
 * by what will be seen.
 */
const DATE_OPTIONS = DATE_FORMATS.map(({ value, sample, label }) => ({ value, label: sample, detail: label }))

/** How amounts, the numbers of sales and days are written. */
export function MoneySettings() {
  const { roleKnown } = useActingRole()
  const { manageSettings } = useCapabilities()
  // Redirects only once the role is known. Without that condition, an owner who opens the page
  // while the role is still loading could be sent away from it.
  if (roleKnown && !manageSettings) return <Redirect href="/account" />
  return (
    <SettingsPage title="العملة والترقيم">
      <Section>المال</Section>
      <MoneyRows />
      <Section>الأسعار</Section>
      <PriceRows />
      <Section>الترقيم</Section>
      <NumberingRows />
      <SavesItselfNote />
    </SettingsPage>
  )
}

/**
 * The symbol and the tax are typed, so their bindings are spread into the inputs. The decimals are
 * read and written directly, since a tap leaves nothing half typed.
 */
function MoneyRows() {
  const symbol = useSettingText('currencySymbol')
  const tax = useTaxField()
  const decimals = useSetting('decimals')
  return (
    <Group>
      <Row label="رمز العملة">
        <Input {...symbol} placeholder="د.ل" autoCorrect={false} style={inlineFieldStyle} />
      </Row>
      <Row divided label="الضريبة الافتراضية" unit="%">
        <NumericInput {...tax} placeholder="0" style={inlineFieldStyle} />
      </Row>
      <Stacked divided label="الخانات العشرية" hint="طريقة العرض فقط، لا تغيّر أي مبلغ مسجَّل.">
        <Segmented
          options={DECIMALS}
          value={decimals}
          onChange={(chosen) => changeSettings({ decimals: chosen })}
        />
      </Stacked>
    </Group>
  )
}

function PriceRows() {
  // A business without this setting counts as having wholesale prices off.
  const isOn = useSetting('wholesalePrices') ?? false
  return (
    <Group>
      <Toggle
        label="سعر الجملة"
        hint="سعر ثانٍ لكل صنف. يأخذه الزبون الذي فئته «جملة»، وأي فاتورة تختار فيها «بسعر الجملة»."
        value={isOn}
        onChange={(wholesalePrices) => changeSettings({ wholesalePrices })}
      />
    </Group>
  )
}

/**
 * The prefix is stored as text, while the next number is checked and turned into a number by its
 * own hook before it is saved.
 */
function NumberingRows() {
  const prefix = useSettingText('numberPrefix')
  const nextNumber = useNextNumberField()
  // Only a default for showing: until a format is picked, the picker stands on this one and
  // nothing is stored.
  const dateFormat = useSetting('dateFormat') ?? 'dmy-slash'
  return (
    <Group>
      <Row label="بادئة الرقم" hint={`مثال: ${isolate('INV-')}`}>
        <Input
          {...prefix}
          placeholder="بدون"
          autoCorrect={false}
          style={[inlineFieldStyle, styles.leftToRight]}
        />
      </Row>
      <Row divided label="الرقم القادم">
        <NumericInput {...nextNumber} style={inlineFieldStyle} />
      </Row>
      <Stacked divided label="شكل التاريخ">
        <Picker
          title="شكل التاريخ"
          flow={false}
          options={DATE_OPTIONS}
          value={dateFormat}
          onChange={(chosen) => changeSettings({ dateFormat: chosen })}
        />
      </Stacked>
    </Group>
  )
}

/**
 * Keeps the end of a prefix such as "INV-" in place. In a right-to-left line, the hyphen would be
 * drawn to the left of the letters.
 */
const styles = StyleSheet.create({ leftToRight: { writingDirection: 'ltr' } })
