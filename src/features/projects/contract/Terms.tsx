import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { FigureRow, Labelled } from '@/ui/panels/figures'
import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

/** A row of figures in a panel, which share its width, and what is to be known of them all. */
export function Terms({ note, children }: PropsWithChildren<{ note?: string }>) {
  return (
    <View style={styles.terms}>
      {note ? <Muted size={12}>{note}</Muted> : null}
      <FigureRow>{children}</FigureRow>
    </View>
  )
}

type TermProps = {
  label: string
  /** Absent where the contract has none. */
  figure: string | undefined
  hint?: string
}

export function Term({ label, figure, hint }: TermProps) {
  return (
    <Labelled label={label}>
      {figure === undefined ? (
        <Text bold size={16} align="center">
          لا يوجد
        </Text>
      ) : (
        <FittedNum bold size={18} align="center" style={styles.figure}>
          {figure}
        </FittedNum>
      )}
      {hint ? <Muted size={11.5}>{hint}</Muted> : null}
    </Labelled>
  )
}

const styles = StyleSheet.create({
  terms: { gap: 10, paddingHorizontal: 14, paddingBottom: 14 },
  figure: { alignSelf: 'stretch' },
})
