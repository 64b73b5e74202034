/*
 * The page on which money is moved from one account to another. Transfer puts the form behind a
 * permission, and TransferForm draws the fields from the state that useTransferForm holds, sending
 * each edit back through change. The balance of the chosen source is read here and serves twice:
 * written under the picker, and compared with the typed amount. That comparison only warns, since
 * whether saving is possible is decided by the hook alone.
 */
import { StyleSheet, View } from 'react-native'

import { ACCOUNT } from '@/core/money/chart'
import { formatMoney } from '@/core/values/money'
import { CashDrawerField } from '@/features/till/shift/CashDrawerField'
import { useSetting } from '@/store/views/settings'
import { useAccountBalance, useMoneyAccounts } from '@/store/views/statements'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { FormBar } from '@/ui/forms/FormBar'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { useArrivalFocus } from '@/ui/keyboard/useArrivalFocus'
import { Card } from '@/ui/page/Card'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { useTransferForm } from './useTransferForm'

const TITLE = 'تحويل بين الحسابات'

/** `from` is the account that the money leaves, until another is chosen. */
export function Transfer({ from }: { from?: string }) {
  // The form is a component of its own inside the gate, so Transfer itself runs none of the form's
  // hooks.
  return (
    <Gated can="seeReports" title={TITLE}>
      <TransferForm from={from} />
    </Gated>
  )
}

function TransferForm({ from }: { from: string | undefined }) {
  const { c } = useTheme()
  const symbol = useSetting('currencySymbol')
  const accounts = useMoneyAccounts().map(({ id, name }) => ({ value: id, label: name }))
  const { form, amount, change, drawer, canSave, isBusy, error, save } = useTransferForm(from)
  // Follows the form and not the `from` property, so choosing another source changes both the
  // written balance and the warning.
  const balance = useAccountBalance(form.from)
  const mayFocus = useArrivalFocus()

  // Handed to FormScroll as its footer, apart from the scrolled fields. The button obeys canSave,
  // while the note shows what a failed try has left in error.
  const bar = (
    <FormBar>
      <RefusalNote text={error} />
      <Button busy={isBusy} disabled={!canSave} onPress={save}>
        احفظ التحويل
      </Button>
    </FormBar>
  )
  return (
    <Screen>
      <PageHeader title={TITLE} subtitle="نقل المال من حساب إلى آخر" back />
      <FormScroll footer={bar} contentContainerStyle={styles.page}>
        <Card style={styles.card}>
          <View style={styles.source}>
            <Picker label="من" value={form.from} options={accounts} onChange={(id) => change({ from: id })} />
            <Held balance={balance} />
          </View>
          <Picker label="إلى" value={form.to} options={accounts} onChange={(id) => change({ to: id })} />
          <CashDrawerField drawer={drawer} comesIn={form.to === ACCOUNT.cash} />
        </Card>
        <Card style={styles.card}>
          <Field
            label={`المبلغ (${symbol})`}
            hint={amount > Math.max(0, balance) && <Hint tone={c.debt}>{tooMuch(balance)}</Hint>}
          >
            <NumericInput
              autoFocus={mayFocus}
              placeholder="0"
              value={form.typed}
              onChangeText={(typed) => change({ typed })}
            />
          </Field>
          <DayField label="التاريخ" value={form.date} onChange={(date) => change({ date })} />
        </Card>
        <Muted align="center">لا يزيد مال المحل ولا ينقص، ينتقل من مكان إلى مكان فقط.</Muted>
      </FormScroll>
    </Screen>
  )
}

/**
 * Shown when the amount exceeds the balance, with a negative balance counted as zero. With 300
 * held, typing 500 brings the second text and the transfer can still be saved. With -50 held, any
 * amount above zero brings the first, and an empty field brings none.
 */
const tooMuch = (balance: number) =>
  balance < 0
    ? 'رصيد الحساب بالسالب أصلًا. راجعه قبل ما تحوّل منه.'
    : 'أكبر من رصيد الحساب. احفظه إذا كنت متأكدًا.'

/**
 * A balance of -50 is written as 50 with a word for the sign and in the debt colour. Zero counts
 * as an ordinary balance.
 */
function Held({ balance }: { balance: number }) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const written = formatMoney(Math.abs(balance), decimals)
  return (
    <Muted size={12} tone={balance < 0 ? c.debt : c.muted}>
      {balance < 0 ? `الرصيد ${written} بالسالب` : `الرصيد ${written}`}
    </Muted>
  )
}

const styles = StyleSheet.create({
  page: { gap: 14, paddingHorizontal: 16, paddingBottom: 16 },
  card: { gap: 14 },
  source: { gap: 6 },
})
