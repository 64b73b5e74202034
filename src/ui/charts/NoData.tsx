import { StyleSheet } from 'react-native'

import { Muted } from '@/ui/text/Muted'

/** Stands in the place of a chart that has nothing to draw. */
export function NoData({ label = 'لا توجد بيانات' }: { label?: string }) {
  return (
    <Muted align="center" style={styles.line}>
      {label}
    </Muted>
  )
}

const styles = StyleSheet.create({ line: { marginVertical: 24 } })
