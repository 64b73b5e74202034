/*
 * Lays out a confirmation: a round tick, a bold title and a trailing slot in one row, with the
 * children below. Only that row has the `status` role, so the steps passed as children stay
 * outside what is announced.
 */
import type { PropsWithChildren, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * An empty `subtitle` is treated like an absent one and leaves no blank line.
 */
type DoneCardProps = PropsWithChildren<{ title: string; subtitle?: string; trailing?: ReactNode }>

/**
 * Half of it, 18, is the corner radius, which makes the square a circle.
 */
const MARK = 36

/** Confirms what has just been written, under a tick, and holds the steps that may follow. */
export function DoneCard({ title, subtitle, trailing, children }: DoneCardProps) {
  const { c } = useTheme()
  return (
    <Card style={[styles.card, { borderColor: c.paidSoft }]}>
      <View role="status" style={styles.head}>
        <View style={[styles.mark, { backgroundColor: c.paidSoft }]}>
          <LineIcon name="check" size={20} stroke={2.6} color={c.paid} />
        </View>
        <View style={styles.titles}>
          <Text bold size={16}>
            {title}
          </Text>
          {subtitle ? <Muted numberOfLines={1}>{subtitle}</Muted> : null}
        </View>
        {trailing}
      </View>
      {children}
    </Card>
  )
}

/**
 * `titles` takes the width left over, which pushes `trailing` to the end of the row.
 */
const styles = StyleSheet.create({
  card: { gap: 10, borderWidth: 1.5 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  mark: { width: MARK, height: MARK, borderRadius: MARK / 2, alignItems: 'center', justifyContent: 'center' },
  titles: { flex: 1 },
})
