/*
 * Draws the question, the amount field and the currency symbol for cash in the drawer. It holds no
 * text of its own: the value and its change handler pass straight through to the input, so the
 * parent owns and parses what is typed. The symbol comes from the settings.
 */
import { StyleSheet, View } from 'react-native'

import { useSetting } from '@/store/views/settings'
import { NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type CashCardProps = {
  /** What the amount is called where it cannot be seen. */
  label: string
  question: string
  value: string
  onChangeText: (text: string) => void
  /**
   * Runs when the keyboard's submit key is pressed in the field.
   */
  onDone: () => void
  /**
   * Locks the field and gives it another background, while the value stays visible.
   */
  readOnly?: boolean
}

/** Asks for the cash that lies in the drawer. */
export function CashCard({ label, question, onDone, readOnly, ...field }: CashCardProps) {
  const { c } = useTheme()
  return (
    <Card style={styles.card}>
      <Text size={14} tone={c.inkSoft}>
        {question}
      </Text>
      <View style={styles.line}>
        <NumericInput
          {...field}
          aria-label={label}
          placeholder="0"
          readOnly={readOnly}
          onSubmitEditing={onDone}
          style={[styles.field, readOnly && { backgroundColor: c.paperAlt }]}
        />
        <Muted size={15}>{useSetting('currencySymbol')}</Muted>
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  field: { flex: 1, fontSize: 24, minHeight: 56 },
})
