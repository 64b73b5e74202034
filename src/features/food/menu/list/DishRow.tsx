/*
 * Draws one dish of the menu as a row that can be pressed: its name, what is set for it, its tags
 * and its price. Everything shown comes ready in `dish`, which menuItems builds, so the row
 * decides nothing but the look. A hidden dish is still listed, with a muted name and a tag.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { Chip } from '@/ui/controls/Chip'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Dish } from './menuList'

export function DishRow({ dish, onPress }: { dish: Dish; onPress: () => void }) {
  const { c } = useTheme()
  // With `isLowest` the price is led by the word for "from": sizes at 8000, 4000 and 6000 show it
  // before 4000.
  const { product, facts, price, isLowest, isSoldOut, isHidden } = dish
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        { borderColor: c.ruleSoft },
        pressed && { backgroundColor: c.cardAlt },
      ]}
    >
      <View style={styles.words}>
        <Text bold numberOfLines={2} tone={isHidden ? c.muted : c.ink}>
          {product.name}
        </Text>
        {facts !== '' && (
          <Muted size={12.5} numberOfLines={2}>
            {facts}
          </Muted>
        )}
        {(isSoldOut || isHidden) && (
          <View style={styles.tags}>
            {isSoldOut && <Chip tone="debt">نفد اليوم</Chip>}
            {isHidden && <Chip>مخفي من المنيو</Chip>}
          </View>
        )}
      </View>
      {isLowest && <Muted size={12}>من</Muted>}
      <Amount value={price} />
      <LineIcon name="forward" color={c.muted} />
    </Pressable>
  )
}

/**
 * The least height keeps rows even when a dish has no facts, and the negative offset draws the
 * outline inside the row's edge.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 60,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
    outlineOffset: -2,
  },
  words: { flex: 1 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, marginTop: 4 },
})
