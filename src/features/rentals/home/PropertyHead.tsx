/*
 * Heads a property's units with its name, kind and address, opens the property on a press, and
 * counts the let units from the views it is given. The count is derived at each render and not
 * stored, so it follows those views.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { propertyKindLabel, type RentalProperty } from '@/core/rentals/leases'
import type { UnitView } from '@/core/rentals/occupancy'
import { openProperty } from '@/features/rentals/rentalPages'
import { Chip } from '@/ui/controls/Chip'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type PropertyHeadProps = { property: RentalProperty; views: readonly UnitView[] }

/** Heads the units of a property, and opens it. */
export function PropertyHead({ property, views }: PropertyHeadProps) {
  const { c } = useTheme()
  const { id, name, kind, address } = property
  // With 3 of 4 units occupied the chip reads 3 of 4 in a neutral tone; at 4 of 4 it turns to the
  // paid tone. A unit in another state still counts in the total. Without units there is no chip,
  // which also keeps 0 of 0 from passing as fully let.
  const occupied = views.filter(({ state }) => state === 'occupied').length
  return (
    <Pressable
      role="button"
      aria-label={name}
      onPress={() => openProperty(id)}
      style={({ pressed }) => [styles.head, pressed && { backgroundColor: c.cardAlt }]}
    >
      <View style={styles.words}>
        <Text bold size={16} numberOfLines={1}>
          {name}
        </Text>
        <Muted size={12.5} numberOfLines={1}>
          {[propertyKindLabel(kind), address].filter(Boolean).join(' · ')}
        </Muted>
      </View>
      {views.length > 0 && (
        <Chip tone={occupied === views.length ? 'paid' : 'neutral'}>
          {`${occupied} من ${views.length} مؤجرة`}
        </Chip>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 14, paddingVertical: 12 },
  words: { flex: 1 },
})
