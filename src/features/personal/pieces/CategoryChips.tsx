/*
 * Draws categories as a row that scrolls sideways, in which at most one is chosen. The choice
 * belongs to the caller: a tap only reports the new id through `onChoose`, and the mark moves once
 * `chosen` comes back changed. useChosenInView gets the place of each chip from its layout and
 * supplies the props of the scroller.
 */
import { useDeferredValue } from 'react'
import { type LayoutChangeEvent, Pressable, ScrollView, StyleSheet, View } from 'react-native'

import type { PersonalCategory } from '@/core/personal/categories'
import { categoryIcon } from '@/core/personal/icons'
import type { RecordId } from '@/core/records/record'
import { chosenState } from '@/ui/controls/chosenState'
import { useChosenInView } from '@/ui/controls/useChosenInView'
import { haptic } from '@/ui/motion/haptic'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { hueColors } from './hues'
import { PfTile } from './PfTile'

type CategoryChipsProps = {
  categories: readonly PersonalCategory[]
  /** The empty text for none. */
  chosen: RecordId
  /** A second tap takes the choice back. */
  onChoose: (id: RecordId) => void
  /** The room at both ends, where the row reaches to the edges of its surroundings. */
  inset?: number
}

/**
 * How many chips the first drawing holds. Six of 68 with five gaps of 4 take 428 across.
 */
const IN_SIGHT = 6

/** One category among many, by its picture, in a single tap. */
export function CategoryChips({ categories, chosen, onChoose, inset = 0 }: CategoryChipsProps) {
  // The page does not wait for the pictures that are out of sight.
  const drawn = useDeferredValue(categories, categories.slice(0, IN_SIGHT))
  // `placeOf` has to be handed to every chip by its id, as the place of a chip is known only once
  // it is laid out. A chosen category after the sixth is not laid out before the full list is
  // drawn.
  const { scroller, placeOf } = useChosenInView(chosen)
  return (
    <ScrollView
      {...scroller}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="always"
      style={{ marginHorizontal: -inset }}
      contentContainerStyle={[styles.row, { paddingHorizontal: inset }]}
    >
      {drawn.map((category) => (
        <Chip
          key={category.id}
          category={category}
          isChosen={category.id === chosen}
          onLayout={placeOf(category.id)}
          onPress={() => {
            haptic.toggle()
            // Tapping the chosen chip reports the empty text, which is how this row says "none".
            onChoose(category.id === chosen ? '' : category.id)
          }}
        />
      ))}
    </ScrollView>
  )
}

type ChipProps = {
  category: PersonalCategory
  isChosen: boolean
  onLayout: (event: LayoutChangeEvent) => void
  onPress: () => void
}

/**
 * Shows the choice by the ring, the weight and the tone of the name, and tells it to screen
 * readers through chosenState. The ring takes the hue of the category's own picture, in the shade
 * for the light or dark theme.
 */
function Chip({ category, isChosen, onLayout, onPress }: ChipProps) {
  const { c, isDark } = useTheme()
  const icon = categoryIcon(category)
  const { fg } = hueColors(icon.hue, isDark)
  return (
    <Pressable
      role="button"
      aria-label={category.name}
      {...chosenState(isChosen)}
      onPress={onPress}
      onLayout={onLayout}
      style={({ pressed }) => [styles.chip, pressed && styles.pressed]}
    >
      <View style={[styles.ring, { borderColor: isChosen ? fg : 'transparent' }]}>
        <PfTile icon={icon} size={44} />
      </View>
      <Text
        bold={isChosen}
        size={11}
        align="center"
        numberOfLines={2}
        tone={isChosen ? c.ink : c.inkSoft}
        style={styles.name}
      >
        {category.name}
      </Text>
    </Pressable>
  )
}

/**
 * The ring keeps its border of 2 when nothing is chosen, only transparent, so a choice does not
 * shift the row. The fixed width of a chip lets long names wrap to a second line instead of
 * widening it.
 */
const styles = StyleSheet.create({
  row: { gap: 4 },
  chip: { width: 68, alignItems: 'center', gap: 2 },
  pressed: { opacity: 0.6 },
  ring: { padding: 3, borderWidth: 2, borderRadius: 19 },
  name: { lineHeight: 16 },
})
