/** The sheet that asks what to do: one group of rows, each with its icon and what to expect of it. */
import { type ReactNode, useCallback, useEffect, useRef } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { BottomSheet, type BottomSheetProps } from './BottomSheet'
import { Grabber } from './Grabber'
import { SheetScrollView } from './SheetScrollView'

type ActionSheetProps = Pick<BottomSheetProps, 'visible' | 'onClose'> & {
  title: string
  /** Under the title. Its line breaks are kept. */
  line?: string
  /** `ActionRow`s. Pressing one does not close the sheet by itself. */
  children: ReactNode
}

export function ActionSheet({ visible, onClose, title, line, children }: ActionSheetProps) {
  const { c } = useTheme()
  return (
    <BottomSheet
      visible={visible}
      onClose={onClose}
      label={title}
      style={[styles.sheet, { backgroundColor: c.paper }]}
    >
      <Grabber />
      <SheetScrollView contentContainerStyle={styles.content}>
        <Text role="heading" aria-level={2} bold size={17} numberOfLines={2}>
          {title}
        </Text>
        {line ? <Muted>{line}</Muted> : null}
        <View style={[styles.group, { backgroundColor: c.card, borderColor: c.ruleSoft }]}>{children}</View>
      </SheetScrollView>
    </BottomSheet>
  )
}

type ActionRowProps = {
  icon: FlatIconName
  title: string
  hint?: string
  onPress: () => void
  /** It is not the first of its group. */
  divided?: boolean
  danger?: boolean
}

export function ActionRow({ icon, title, hint, onPress, divided, danger }: ActionRowProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={title}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        divided && [styles.divided, { borderColor: c.ruleSoft }],
        pressed && { backgroundColor: c.cardAlt },
      ]}
    >
      <IconTile name={icon} size={40} tone={danger ? 'debt' : 'accent'} />
      <View style={styles.words}>
        <Text bold tone={danger ? c.debt : c.ink}>
          {title}
        </Text>
        {hint ? <Muted size={12.5}>{hint}</Muted> : null}
      </View>
      {!danger && <LineIcon name="forward" size={14} stroke={2.4} color={c.muted} />}
    </Pressable>
  )
}

/** So long after a sheet was closed, another window may open. */
export const SHEET_EXIT_MS = 380

/**
 * Starts what was chosen in a sheet once that has left. A newer choice takes the place of one that still waits, and
 * none starts when the screen is gone.
 */
export function useAfterSheet(): (action: () => void) => void {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])
  return useCallback((action) => {
    clearTimeout(timer.current)
    timer.current = setTimeout(action, SHEET_EXIT_MS)
  }, [])
}

const styles = StyleSheet.create({
  sheet: { paddingTop: 8 },
  content: { padding: 16, paddingTop: 4 },
  group: { marginTop: 12, borderRadius: 16, borderWidth: StyleSheet.hairlineWidth, overflow: 'hidden' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 64,
    paddingHorizontal: 14,
    paddingVertical: 10,
  },
  divided: { borderTopWidth: StyleSheet.hairlineWidth },
  words: { flex: 1 },
})
