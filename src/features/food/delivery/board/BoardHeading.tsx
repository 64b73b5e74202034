/*
 * Draws the heading above a group on the board, with its count when that is above zero. Given
 * folding, the whole line reacts to a press, grows to touch size and shows an arrow for the
 * current state; the open state itself belongs to the caller. Without it the line has no press
 * handler.
 */
import { StyleSheet } from 'react-native'

import { LineIcon } from '@/ui/icons/LineIcon'
import { RowPress } from '@/ui/rows/RecordRow'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type BoardHeadingProps = {
  title: string
  count: number
  /** What stands under it can be put away. */
  folding?: { readonly isOpen: boolean; readonly onFlip: () => void }
}

export function BoardHeading({ title, count, folding }: BoardHeadingProps) {
  const { c } = useTheme()
  return (
    <RowPress onPress={folding?.onFlip} style={[styles.line, folding && styles.target]}>
      <Text role="heading" aria-level={2} bold size={13} tone={c.muted}>
        {count > 0 ? `${title} · ${count}` : title}
      </Text>
      {folding && <LineIcon name={folding.isOpen ? 'up' : 'down'} size={14} color={c.muted} />}
    </RowPress>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 6, paddingHorizontal: 2 },
  target: { minHeight: TOUCH_TARGET },
})
