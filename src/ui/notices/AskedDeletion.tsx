/*
 * Deletes a record in two steps: a danger button, then a card that asks and names the consequence.
 * `beforeAsking` stands between the two and decides whether the question appears, while `remove`
 * is run only from the card. A failure is alerted with the card still open, so the user can try
 * again or go back.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { Button } from '@/ui/controls/Button'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { alertRefusal } from './refusals'

type AskedDeletionProps = {
  label: string
  question: string
  consequence: string
  /** Passes on to the question, or tells why there is none. */
  beforeAsking?: (ask: () => void) => void
  /**
   * Has to reject when the deletion fails, since any fulfilment leads to `onDeleted`.
   */
  remove: () => Promise<unknown>
  /**
   * The card doesn't close itself after a success, so what follows is up to this callback.
   */
  onDeleted: () => void
}

/** The button at the foot of a page that deletes its record, and the question that takes its place. */
export function AskedDeletion({
  label,
  question,
  consequence,
  beforeAsking = (ask) => ask(),
  remove,
  onDeleted,
}: AskedDeletionProps) {
  const { c } = useTheme()
  const [isAsking, setAsking] = useState(false)
  const { isBusy, run } = useOneAtATime()
  // Both handlers belong to one `then`, so an error thrown by `onDeleted` is not announced as a
  // failed deletion.
  const confirm = () => run(() => remove().then(onDeleted, (error) => alertRefusal(error, 'تعذّر الحذف')))

  if (!isAsking) {
    const bin = <FlatIcon name="trash-bin-trash" size={18} color={c.debt} />
    return (
      <Button variant="danger" icon={bin} onPress={() => beforeAsking(() => setAsking(true))}>
        {label}
      </Button>
    )
  }
  return (
    <Card role="alert" style={[styles.card, { borderColor: c.debt }]}>
      <Text bold>{question}</Text>
      <Muted>{consequence}</Muted>
      <View style={styles.pair}>
        <Button variant="danger" busy={isBusy} onPress={confirm} style={styles.half}>
          نعم، احذف
        </Button>
        <Button variant="secondary" disabled={isBusy} onPress={() => setAsking(false)} style={styles.half}>
          رجوع
        </Button>
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8, borderWidth: 1 },
  pair: { flexDirection: 'row', gap: 10, marginTop: 4 },
  half: { flex: 1 },
})
