/*
 * Draws one business as a row with two separate buttons: a wide one that opens it and, where the
 * user is not the owner, a narrow one that leaves it. It keeps no state; the list tells it whether
 * it is open or being left, and receives the presses. The open business is marked by its accent
 * colour, a check and the state given to assistive technology.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import type { ShopEntry } from '@/store/views/shops'
import { chosenState } from '@/ui/controls/chosenState'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { businessIcon, standingIn } from './identity'

type BusinessRowProps = {
  shop: ShopEntry
  isOpen: boolean
  isBeingLeft: boolean
  divided: boolean
  onChoose: () => void
  onLeave: () => void
}

/** One business in the switcher. One that the user only works for can be left. */
export function BusinessRow({ shop, isOpen, isBeingLeft, divided, onChoose, onLeave }: BusinessRowProps) {
  const { c } = useTheme()
  // Used twice, as the visible second line and in the spoken label, so the two cannot drift apart.
  const standing = standingIn(shop)
  return (
    <View
      style={[styles.row, divided && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft }]}
    >
      <Pressable
        role="button"
        aria-label={`${shop.name}، ${standing}`}
        {...chosenState(isOpen)}
        onPress={onChoose}
        style={({ pressed }) => [styles.choice, pressed && { backgroundColor: c.cardAlt }]}
      >
        <View style={[styles.mark, { backgroundColor: isOpen ? c.accent : c.paperAlt }]}>
          <FlatIcon name={businessIcon(shop)} size={20} color={isOpen ? c.accentInk : c.muted} />
        </View>
        <View style={styles.words}>
          <Text bold numberOfLines={1}>
            {shop.name}
          </Text>
          <Muted size={12}>{standing}</Muted>
        </View>
        {isOpen && <LineIcon name="check" size={20} stroke={2.6} color={c.accentFg} />}
      </Pressable>
      {!shop.own && (
        <Pressable
          role="button"
          aria-label={`اخرج من ${shop.name}`}
          disabled={isBeingLeft}
          onPress={onLeave}
          style={({ pressed }) => [styles.leave, (pressed || isBeingLeft) && styles.dimmed]}
        >
          <FlatIcon name="logout-2" color={c.debt} />
        </Pressable>
      )}
    </View>
  )
}

/**
 * The buttons are siblings, not nested, so a press on one never counts for the other. The row sets
 * no alignItems, so both stretch to its full height: `choice` takes the width that is left beside
 * the fixed 52 of `leave`. `dimmed` serves a press as well as a leaving in progress, during which
 * the button is also disabled.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  choice: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 9,
  },
  mark: { width: 38, height: 38, borderRadius: 11, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1 },
  leave: { width: 52, alignItems: 'center', justifyContent: 'center' },
  dimmed: { opacity: 0.5 },
})
