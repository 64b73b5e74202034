import type { PropsWithChildren, ReactNode } from 'react'
import { Platform, StyleSheet, View } from 'react-native'

/** Keeps a screen reader from what is covered, and in a browser the Tab key too. */
const OUT_OF_REACH: object = { 'aria-hidden': true, ...(Platform.OS === 'web' && { inert: true }) }

/** Pages that stay mounted, but out of reach, for as long as something lies over them. */
export function Covered({ by, children }: PropsWithChildren<{ by: ReactNode }>) {
  return (
    <>
      <View collapsable={false} style={styles.pages} {...(by ? OUT_OF_REACH : undefined)}>
        {children}
      </View>
      {by}
    </>
  )
}

const styles = StyleSheet.create({ pages: { flex: 1 } })
