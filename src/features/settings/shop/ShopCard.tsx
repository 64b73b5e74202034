import { StyleSheet, View } from 'react-native'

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
  const { placeName } = useWords()
  const logo = useSetting('logo')
  const businessType = useSetting('businessType')
  const trade = businessType ? businessTypeLabel(businessTypeOf({ businessType })) : 'لم يُحدَّد نوع النشاط'
  return (
    <Card style={styles.card}>
      <ShopMark logo={logo} name={name} />
      <View style={styles.words}>
        <Text bold size={18} numberOfLines={2} tone={name ? c.ink : c.muted}>
          {name || placeName}
        </Text>
        <Muted numberOfLines={1}>{city ? `${trade} · ${city}` : trade}</Muted>
      </View>
    </Card>
  )
}

export function ShopMark({ logo, name }: { logo: string | undefined; name: string }) {
  return (
    <View aria-hidden>
      <BusinessDisc logo={logo} business={name} size={64} />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  words: { flex: 1 },
})
