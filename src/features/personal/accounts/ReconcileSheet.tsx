/*
 * Asks what an account really holds and books the gap between that and the app's balance. The
 * typed text is parsed at each render into the actual amount, which drives the preview of the
 * difference, the state of the button and what is saved. Only the actual balance is handed to the
 * books, not the difference shown.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { reconcilePfAccount } from '@/books/personal/accounts'
import type { PersonalAccount } from '@/core/personal/accounts'
import { pfDecimals, pfMoneyText } from '@/core/personal/moneyText'
import { type MoneyAmount, parseFilled } from '@/core/values/money'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type ReconcileSheetProps = {
  visible: boolean
  account: PersonalAccount
  /** What the app says that it holds. */
  balance: MoneyAmount
  onClose: () => void
}

/** Compares an account with what it really holds, and books the difference. What was typed stays until then. */
export function ReconcileSheet({ visible, account, balance, onClose }: ReconcileSheetProps) {
  const { id, name, currency } = account
  // Kept as text, so that a blank field stays apart from a typed 0: blank gives no actual amount
  // and disables the button, while 0 says that the account is empty. It outlives closing as long
  // as the sheet stays mounted.
  const [typed, setTyped] = useState('')
  const { isBusy, error, submit } = useSubmit()
  // An exchange leaves thousandths of a dollar that no screen shows. Who types what he sees has no difference.
  const actual = typed.trim() ? parseFilled(typed, pfDecimals(currency), balance) : undefined

  // The booking is awaited before the field is cleared and the sheet closed. If it fails, neither
  // happens, and the number is still there for another try.
  const save = () =>
    submit(async () => {
      if (actual === undefined) return
      await reconcilePfAccount(id, actual)
      setTyped('')
      onClose()
    })

  return (
    <CardSheet visible={visible} label="طابق الرصيد" isTyped={false} busy={isBusy} onClose={onClose}>
      <View style={styles.body}>
        <Text role="heading" aria-level={2} bold size={18}>
          طابق الرصيد
        </Text>
        <Muted size={12}>
          {`في التطبيق ${pfMoneyText(balance, currency)}. اكتب ما في «${name}» فعلًا اليوم، ويُسجَّل الفرق «فرقًا غير مسجّل».`}
        </Muted>
        <Field label="الرصيد الفعلي">
          <NumericInput autoFocus placeholder="0" value={typed} onChangeText={setTyped} />
        </Field>
        {actual !== undefined && <Difference amount={actual - balance} currency={currency} />}
        <RefusalNote text={error} />
        <Button busy={isBusy} disabled={actual === undefined || actual === balance} onPress={save}>
          سجّل الفرق
        </Button>
      </View>
    </CardSheet>
  )
}

/**
 * The amount is the actual balance less the app's. With 50_000 in the app and 48_000 typed it is
 * -2_000, announced as a shortage of 2_000 to be booked as an expense; above zero it is income.
 * Zero is handled apart, as it would otherwise read as a surplus of nothing.
 */
function Difference({ amount, currency }: { amount: MoneyAmount; currency: string }) {
  const { c } = useTheme()
  const written = pfMoneyText(Math.abs(amount), currency)
  const booked =
    amount < 0 ? `ناقص ${written}: يُسجَّل مصروفًا غير مسجّل.` : `زائد ${written}: يُسجَّل دخلًا غير مسجّل.`
  return (
    <Text bold size={13} tone={amount === 0 ? c.paid : c.warn}>
      {amount === 0 ? 'مطابق، لا فرق.' : booked}
    </Text>
  )
}

const styles = StyleSheet.create({ body: { gap: 12, paddingBottom: 8 } })
