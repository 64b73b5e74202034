import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { goBack } from './goBack'
import { useHeaderHelp } from './tourSlots'

type PageHeaderProps = {
  title: string
  /** How many it may take, or 0 for as many as it needs. A name that somebody typed stands nowhere else in full. */
  titleLines?: number
  subtitle?: ReactNode
  back?: boolean
  /** Drawn before the title. */
  leading?: ReactNode
  action?: ReactNode
}

export function PageHeader({ title, titleLines = 1, subtitle, back, leading, action }: PageHeaderProps) {
  const { c } = useTheme()
  const { top } = useSafeAreaInsets()
  const help = useHeaderHelp()
  return (
    <View style={[styles.header, { paddingTop: top + 12 }]}>
      {back && (
        <IconButton label="رجوع" onPress={() => goBack()}>
          <LineIcon name="back" size={22} color={c.inkSoft} />
        </IconButton>
      )}
      {leading}
      <View style={styles.titles}>
        <Text role="heading" aria-level={1} bold size={22} numberOfLines={titleLines}>
          {title}
        </Text>
        <Subtitle>{subtitle}</Subtitle>
      </View>
      {help}
      {action && <View style={styles.action}>{action}</View>}
    </View>
  )
}

function Subtitle({ children }: { children: ReactNode }) {
  if (!children) return null
  if (typeof children === 'string') return <Muted size={14}>{children}</Muted>
  return <View style={styles.below}>{children}</View>
}

const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'flex-start',
    gap: 8,
    paddingHorizontal: 16,
    paddingBottom: 12,
  },
  // Where it finds less room, the action takes a line of its own.
  titles: { flex: 1, minWidth: 64 },
  action: { flexDirection: 'row', gap: 8 },
  below: { marginTop: 2 },
})
