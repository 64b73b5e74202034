/*
 * Draws a control between its label and hint, and also passes the label down through `FieldLabel`,
 * where a control such as `OptionRows` can read it for its accessible name.
 */
import type { PropsWithChildren, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { FieldLabel } from './fieldLabel'

type FieldProps = PropsWithChildren<{ label?: string; hint?: ReactNode }>

/** One control of a form, with its label above it and a hint below. */
export function Field({ label, hint, children }: FieldProps) {
  const { c } = useTheme()
  // An empty label or hint must become false, since React Native allows no bare string inside a
  // `View`.
  return (
    <View style={styles.field}>
      {Boolean(label) && (
        <Text bold size={12} tone={c.inkSoft}>
          {label}
        </Text>
      )}
      <FieldLabel value={label}>{children}</FieldLabel>
      {typeof hint === 'string' ? hint !== '' && <Muted size={11}>{hint}</Muted> : hint}
    </View>
  )
}

const styles = StyleSheet.create({ field: { gap: 6 } })
