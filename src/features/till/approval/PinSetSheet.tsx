/*
 * Lets a manager choose an approval PIN by typing it twice, then stores it through the service.
 * One body serves both rounds: while `first` is undefined the PIN is being chosen, and afterwards
 * it is being confirmed. A repeated digit, a mismatch or a failed save leads back to the first
 * round with a reason shown.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { setMyPin } from '@/store/webService/approvals'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSaveInside } from '@/ui/forms/saveInside'
import { LineIcon } from '@/ui/icons/LineIcon'
import { ExpenseSheet, sheetStyles } from '@/ui/sheets/ExpenseSheet'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { pinSetError } from './approvalErrors'
import { LEAST_DIGITS, PinEntry } from './PinEntry'

type PinSetBodyProps = {
  /** How the sellers' phones will name him. */
  name: string | undefined
  /**
   * Turns back; nothing has been sent unless a save is already under way.
   */
  onClose: () => void
  /**
   * Called only after the service has accepted the PIN.
   */
  onDone: () => void
}

type PinSetSheetProps = PinSetBodyProps & { visible: boolean; replacing: boolean }

/** A manager sets his own PIN. */
export function PinSetSheet({ visible, replacing, ...body }: PinSetSheetProps) {
  return (
    <ExpenseSheet
      visible={visible}
      title={replacing ? 'غيّر رمز موافقتي' : 'ضع رمز موافقتي'}
      onClose={body.onClose}
    >
      <PinSetBody {...body} />
    </ExpenseSheet>
  )
}

function PinSetBody({ name, onClose, onDone }: PinSetBodyProps) {
  const { c } = useTheme()
  const [pin, setPin] = useState('')
  /** What he typed first. While there is none, he types for the first time. */
  const [first, setFirst] = useState<string>()
  const [error, setError] = useState<string>()
  const [isBusy, setBusy] = useState(false)
  useSaveInside(isBusy)

  function type(typed: string) {
    setPin(typed)
    setError(undefined)
  }

  // Forgets both rounds, because a mismatch does not tell which of the two was mistyped. The
  // reason is set directly, not through `type`, which would clear it.
  function startOver(reason: string) {
    setFirst(undefined)
    setPin('')
    setError(reason)
  }

  // Serves the one button in both rounds. The first press only remembers the PIN and empties the
  // dots, which disables the button until enough digits are typed again; the second compares and
  // saves.
  async function goOn() {
    if (first === undefined) {
      // Matches one character repeated to the end: "1111" is turned down and "1112" passes. It is
      // tested in the first round only, since the second must equal a PIN that has passed.
      if (/^(.)\1*$/.test(pin)) return startOver('رمز من رقم واحد مكرر سهل التخمين. اختر غيره.')
      setFirst(pin)
      setPin('')
      return
    }
    if (pin !== first) return startOver('الرمزان مختلفان. اكتبه من جديد.')
    // Set back only on failure. After a success the buttons stay disabled until the caller closes
    // the sheet.
    setBusy(true)
    try {
      await setMyPin(pin, name)
      onDone()
    } catch (failure) {
      // A failed save also needs both rounds again, as `startOver` drops the confirmed PIN
      // together with the first one.
      startOver(pinSetError(failure))
      setBusy(false)
    }
  }

  return (
    <>
      <Muted>
        {first === undefined
          ? 'من 4 إلى 6 أرقام. يكتبه المدير على شاشة البائع ليوافق على ما فوق حدود المحل. لا تعطه لأحد.'
          : 'اكتبه مرة ثانية للتأكد.'}
      </Muted>
      <PinEntry pin={pin} onChange={type} />
      <RefusalNote text={error} />
      <View style={sheetStyles.buttons}>
        <Button variant="secondary" disabled={isBusy} onPress={onClose} style={styles.half}>
          تراجع
        </Button>
        <Button
          busy={isBusy}
          disabled={pin.length < LEAST_DIGITS}
          icon={first !== undefined && <LineIcon name="check" color={c.accentInk} />}
          onPress={goOn}
          style={styles.half}
        >
          {first === undefined ? 'التالي' : 'احفظ الرمز'}
        </Button>
      </View>
    </>
  )
}

const styles = StyleSheet.create({ half: { flex: 1 } })
