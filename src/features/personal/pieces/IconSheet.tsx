/*
 * Shows a sheet with one wide button for the automatic picture and, below it, the pictures in
 * their groups. The choice is kept by the caller: a tap goes out through `onPick` and the marks
 * follow `value`. Picking does not call `onClose`, so a caller who wants the sheet gone after a
 * choice has to hide it himself.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { PF_ICON_GROUPS, type PfIcon, type PfIconId } from '@/core/personal/icons'
import { chosenState } from '@/ui/controls/chosenState'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { hueColors } from './hues'
import { PfTile, type TileIcon } from './PfTile'

type IconSheetProps = {
  visible: boolean
  /**
   * Serves both as the visible heading and as the label of the sheet.
   */
  title: string
  /** Absent while the picture is the one that follows from the name. */
  value: string | undefined
  /** That one. */
  fallback: TileIcon
  /** With nothing: the picture follows from the name again. */
  onPick: (icon?: PfIconId) => void
  onClose: () => void
}

/** Chooses the picture of an account, a category or a goal. */
export function IconSheet({ visible, title, value, fallback, onPick, onClose }: IconSheetProps) {
  const { c } = useTheme()
  // An empty text counts as automatic too. An id that is in none of the groups marks nothing,
  // neither this button nor a cell.
  const isAutomatic = !value
  // The automatic button calls `onPick()` through a function of its own. Handed over directly,
  // `onPick` would receive the press event in the place of an icon id.
  return (
    <CardSheet visible={visible} label={title} onClose={onClose}>
      <Text role="heading" aria-level={2} bold size={18}>
        {title}
      </Text>
      <Pressable
        role="button"
        {...chosenState(isAutomatic)}
        onPress={() => onPick()}
        style={({ pressed }) => [
          styles.automatic,
          { backgroundColor: isAutomatic ? c.accentSoft : c.cardAlt },
          pressed && styles.pressed,
        ]}
      >
        <PfTile icon={fallback} size={34} />
        <Text bold tone={isAutomatic ? c.accentFg : c.ink}>
          كما يقترحه الاسم
        </Text>
      </Pressable>
      {PF_ICON_GROUPS.map((group) => (
        <View key={group.title} style={styles.group}>
          <Muted role="heading" aria-level={3} bold size={12}>
            {group.title}
          </Muted>
          <View style={styles.grid}>
            {group.icons.map((icon) => (
              <IconCell
                key={icon.id}
                icon={icon}
                isChosen={icon.id === value}
                onPress={() => onPick(icon.id)}
              />
            ))}
          </View>
        </View>
      ))}
    </CardSheet>
  )
}

/**
 * One picture in the grid. It has no visible text, so the label of the icon is all that a screen
 * reader can say of it.
 */
function IconCell({ icon, isChosen, onPress }: { icon: PfIcon; isChosen: boolean; onPress: () => void }) {
  const { isDark } = useTheme()
  // The unchosen ring is transparent rather than absent: the border keeps its width, and the grid
  // does not move when the choice does.
  const ring = isChosen ? hueColors(icon.hue, isDark).fg : 'transparent'
  return (
    <Pressable
      role="button"
      aria-label={icon.label}
      {...chosenState(isChosen)}
      onPress={onPress}
      style={({ pressed }) => [styles.cell, { borderColor: ring }, pressed && styles.pressed]}
    >
      <PfTile icon={icon} size={42} />
    </Pressable>
  )
}

/**
 * Around a picture of 42, the padding of 3 and the border of 2 on both sides make a cell 52 wide.
 * Cells wrap to as many rows as the sheet needs.
 */
const styles = StyleSheet.create({
  automatic: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 52,
    marginTop: 10,
    paddingHorizontal: 10,
    borderRadius: 14,
  },
  group: { gap: 6, marginTop: 16 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  cell: { padding: 3, borderWidth: 2, borderRadius: 19 },
  pressed: { opacity: 0.6 },
})
