import { StyleSheet, View } from 'react-native'

import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

/** The question of one step on the newcomer's road, and the line that says what it is for. */
export function StepHeading({ title, line }: { title: string; line: string }) {
  return (
    <View aria-live="polite" style={styles.heading}>
      <Text role="heading" aria-level={1} bold size={24}>
        {title}
      </Text>
      <Muted size={14}>{line}</Muted>
    </View>
  )
}

const styles = StyleSheet.create({ heading: { gap: 2 } })
