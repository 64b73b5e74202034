/*
 * Lists the payment methods and lets the owner hide, delete or add one. The list lives in the
 * `paymentMethods` setting: each action builds a new list from the current one and saves it whole,
 * and the rows are drawn again from the setting. Only the name being typed for a new method is
 * local state.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { isAppMade, type PaymentMethodEntry } from '@/core/money/paymentMethods'
import { changeSettings } from '@/features/settings/changeSettings'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { now } from '@/platform/device/clock'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Input } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Group } from '@/ui/settings/Group'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { MethodRow } from './MethodRow'

const NEW_METHOD = 'أضف طريقة دفع'

/**
 * Replaces the whole stored list, so a caller has to pass the methods that are not on screen as
 * well.
 */
const save = (paymentMethods: readonly PaymentMethodEntry[]) => changeSettings({ paymentMethods })

/** Which payment methods the forms offer. Those that the app makes for itself are not the owner's to change. */
export function PaymentSettings() {
  const methods = useSetting('paymentMethods')
  // For display only. The actions below start from `methods`, because saving a list made from
  // `listed` would drop the methods that the app makes for itself.
  const listed = methods.filter(({ id }) => !isAppMade(id))

  // An entry without `hidden` is shown, so its first flip sets it to `true`. The order of the list
  // is kept.
  const flip = (id: string) =>
    save(methods.map((method) => (method.id === id ? { ...method, hidden: !method.hidden } : method)))
  const remove = (id: string) => save(methods.filter((method) => method.id !== id))
  // The id is the clock's reading in base 36, so a reading of 1000 would give "custom-rs". The new
  // method goes to the end, is shown at once and, having no `builtin`, can be deleted.
  const add = (label: string) => save([...methods, { id: `custom-${now().toString(36)}`, label }])

  return (
    <SettingsPage title="طرق الدفع">
      <View style={styles.page}>
        <Muted>هذه الطرق تظهر عند تسجيل دفعة أو مصروف. أخفِ ما لا تستخدمه، وأضف ما ينقص.</Muted>
        <Group>
          {listed.map((method, index) => (
            <MethodRow
              key={method.id}
              method={method}
              divided={index > 0}
              onFlip={() => flip(method.id)}
              onDelete={() => remove(method.id)}
            />
          ))}
        </Group>
        <NewMethod onAdd={add} />
      </View>
    </SettingsPage>
  )
}

/**
 * Keeps the typed name until the parent reports that it was saved.
 */
function NewMethod({ onAdd }: { onAdd: (label: string) => Promise<boolean> }) {
  const { c } = useTheme()
  const [text, setText] = useState('')
  const { submit } = useSubmit()
  const label = text.trim()

  // Called both by the button and by the keyboard's "done" key.
  const add = () =>
    submit(async () => {
      // The button is disabled for a blank name but the "done" key is not, so the label is tested
      // here too. The input is emptied only when the save answers `true`; otherwise the name stays
      // for another try.
      if (label && (await onAdd(label))) setText('')
    })

  return (
    <View style={styles.line}>
      <Input
        aria-label={NEW_METHOD}
        placeholder={NEW_METHOD}
        returnKeyType="done"
        value={text}
        onChangeText={setText}
        onSubmitEditing={add}
        style={styles.rest}
      />
      <Button icon={<LineIcon name="plus" color={c.accentInk} />} disabled={!label} onPress={add}>
        إضافة
      </Button>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { gap: 12 },
  line: { flexDirection: 'row', gap: 8 },
  rest: { flex: 1 },
})
