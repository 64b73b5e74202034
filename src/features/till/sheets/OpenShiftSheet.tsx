/*
 * Opens a shift with the cash that is in the drawer now. The keypad's text is read as money only
 * when the button is pressed, then handed to onOpenShift. Success closes the sheet; a failure
 * keeps it open and shows its message above the button.
 */
import { StyleSheet } from 'react-native'

import { type MoneyAmount, parseMoney } from '@/core/values/money'
import { messageOf } from '@/features/till/messageOf'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Keypad } from '@/ui/keypad/Keypad'
import { useKeypadValue } from '@/ui/keypad/useKeypadValue'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Display } from './Display'

type OpenShiftFormProps = {
  decimals: number
  symbol: string
  /** Fails with an error whose message is the Arabic sentence to show. */
  onOpenShift: (float: MoneyAmount) => Promise<void>
  onClose: () => void
}

type OpenShiftSheetProps = OpenShiftFormProps & {
  visible: boolean
  round: number
  /** The till sells nothing until a shift is open. */
  required: boolean
}

/** Counts the cash in the drawer before the first sale. */
export function OpenShiftSheet({ visible, round, required, ...form }: OpenShiftSheetProps) {
  // Being required changes only the explanation; onClose is passed on either way, so holding the
  // till shut is up to the caller. A new round clears the typed sum and an old refusal.
  return (
    <ExpenseSheet
      visible={visible}
      onClose={form.onClose}
      title="افتح الوردية"
      description={
        required
          ? 'لا بيع قبل فتح الوردية. اكتب المبلغ الموجود في الدرج الآن.'
          : 'اكتب المبلغ الموجود في الدرج الآن، ليُعدّ النقد عند الإقفال.'
      }
    >
      <OpenShiftForm key={round} {...form} />
    </ExpenseSheet>
  )
}

function OpenShiftForm({ decimals, symbol, onOpenShift, onClose }: OpenShiftFormProps) {
  const { c } = useTheme()
  const typed = useKeypadValue()
  // The error is the text that messageOf makes of a failure, and the note below shows it.
  const { isBusy, error, submit } = useSubmit(messageOf)
  const open = () =>
    submit(async () => {
      // Empty text counts as zero, so a shift can open with an empty drawer. Closing must come
      // after the await: a rejection then skips it, and the typed sum is still there for another
      // try.
      await onOpenShift(parseMoney(typed.value, decimals))
      onClose()
    })
  return (
    <>
      <Display label="رصيد البداية" value={typed.value || '0'} suffix={symbol} />
      <Keypad onPress={typed.press} />
      <RefusalNote text={error} />
      <Button
        busy={isBusy}
        icon={<FlatIcon name="cash-out" color={c.accentInk} />}
        onPress={open}
        style={styles.button}
      >
        افتح الوردية وابدأ البيع
      </Button>
    </>
  )
}

const styles = StyleSheet.create({ button: { minHeight: 52 } })
