/*
 * Holds back an irreversible action until the typed text satisfies the caller's test, then runs it
 * through useSubmit and shows any failure as text above the buttons.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { Button } from '@/ui/controls/Button'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { Card } from '@/ui/page/Card'
import { goBack } from '@/ui/page/goBack'
import { Text } from '@/ui/text/Text'

type TypedConfirmationProps = {
  /** What is to be typed, as the question shows it. */
  asked: string
  placeholder: string
  /**
   * Gets the raw text on each render, so trimming or any other leniency is up to the caller. It
   * should be quick and free of side effects.
   */
  confirms: (typed: string) => boolean
  action: string
  describe: (failure: unknown) => string
  /**
   * Gets the same raw text that confirms accepted. It must reject in order to report a failure,
   * which describe then turns into the text shown.
   */
  onConfirm: (typed: string) => Promise<void>
}

/** The last step before a deletion without a way back. */
export function TypedConfirmation(props: TypedConfirmationProps) {
  const { asked, placeholder, confirms, action, describe, onConfirm } = props
  const [typed, setTyped] = useState('')
  // While the action runs, cancelling is disabled too, so he cannot leave by that button halfway
  // through a deletion.
  const { isBusy, error, submit } = useSubmit(describe)
  const question = `اكتب «${asked}» للتأكيد`
  return (
    <Card style={styles.card}>
      <Text role="heading" aria-level={2} bold>
        {question}
      </Text>
      <Input
        aria-label={question}
        placeholder={placeholder}
        autoCapitalize="none"
        autoCorrect={false}
        value={typed}
        onChangeText={setTyped}
      />
      <RefusalNote text={error} />
      <Button
        variant="danger"
        busy={isBusy}
        disabled={!confirms(typed)}
        onPress={() => submit(() => onConfirm(typed))}
      >
        {action}
      </Button>
      <Button variant="secondary" disabled={isBusy} onPress={() => goBack('/account')}>
        إلغاء
      </Button>
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 10 } })
