/*
 * Draws a row of buttons, each a picture over its label, from a list that the caller supplies. It
 * holds no state: a press goes straight to the `onPress` of its item.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { Text } from '@/ui/text/Text'
import { PfTile, type TileIcon } from './PfTile'

/**
 * `key` has to be unique within one row, as React tells the tiles apart by it.
 */
export type TileAction = {
  readonly key: string
  readonly label: string
  readonly icon: TileIcon
  readonly onPress: () => void
}

/** What can be done from here, side by side. */
export function ActionTiles({ items }: { items: readonly TileAction[] }) {
  return (
    <View style={styles.row}>
      {items.map(({ key, label, icon, onPress }) => (
        <Pressable
          key={key}
          role="button"
          aria-label={label}
          onPress={onPress}
          style={({ pressed }) => [styles.tile, pressed && styles.pressed]}
        >
          <PfTile icon={icon} />
          <Text bold size={12} align="center" numberOfLines={1}>
            {label}
          </Text>
        </Pressable>
      ))}
    </View>
  )
}

/**
 * `flex: 1` gives the tiles equal widths however many there are, so a long label is cut to its one
 * line.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  tile: { flex: 1, alignItems: 'center', gap: 4, paddingVertical: 6, borderRadius: 12 },
  pressed: { opacity: 0.6 },
})
