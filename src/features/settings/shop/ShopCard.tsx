/*
 * Draws the business's logo, name, trade and city on one card. Name and city come in as props, so
 * the card can follow text that is still being typed, while the logo and trade are read from the
 * settings. Pressing the logo leads to the document settings.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'

import { businessTypeLabel, businessTypeOf } from '@/core/trade/businessTypes'
import { BusinessDisc } from '@/features/account/tab/IdentityAvatar'
import { useSetting, useWords } from '@/store/views/settings'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** The business at a glance, above the fields that describe it. */
export function ShopCard({ name, city }: { name: string; city: string }) {
  const { c } = useTheme()
  // Takes the place of an empty name, in the muted tone so that it does not pass for a real one.
  const { placeName } = useWords()
  const logo = useSetting('logo')
  const businessType = useSetting('businessType')
  // The stored type is tested before businessTypeOf is asked, so a business without a trade is
  // told so in words. When the city is empty, the trade stands alone without the dot.
  const trade = businessType ? businessTypeLabel(businessTypeOf({ businessType })) : 'لم يُحدَّد نوع النشاط'
  // Serves as both the caption and the accessible name, so the two agree.
  const logoWords = logo ? 'تغيير الشعار' : 'إضافة شعار'
  return (
    <Card style={styles.card}>
      <Pressable
        role="button"
        aria-label={logoWords}
        onPress={() => router.push('/settings/documents')}
        style={({ pressed }) => [styles.mark, pressed && styles.pressed]}
      >
        <BusinessDisc logo={logo} business={name} size={64} />
        <Text bold size={12} tone={c.accentFg}>
          {logoWords}
        </Text>
      </Pressable>
      <View style={styles.words}>
        <Text bold size={18} numberOfLines={2} tone={name ? c.ink : c.muted}>
          {name || placeName}
        </Text>
        <Muted numberOfLines={1}>{city ? `${trade} · ${city}` : trade}</Muted>
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  mark: { alignItems: 'center', gap: 4 },
  pressed: { opacity: 0.6 },
  words: { flex: 1 },
})
