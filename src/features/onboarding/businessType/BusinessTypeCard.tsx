/*
 * Shows a card that asks for the trade, for as long as the store's hook says that it is to be
 * asked. Picking a trade or putting the question off just saves a setting; nothing here closes the
 * card by itself. That is why a failed save needs no handling beyond being swallowed.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { type SettingsPatch, saveSettings } from '@/books/frame/settings'
import { isoTime } from '@/core/values/days'
import { useAsksBusinessType } from '@/store/views/prompts'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { IconTile } from '@/ui/icons/IconTile'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { BusinessTypePicker } from './BusinessTypePicker'

/**
 * Shared by the cross and the ghost button, which do the same.
 */
const NOT_NOW = 'ليس الآن'

/** A save that fails leaves the card standing, which says all there is to say. */
const save = (patch: SettingsPatch) => void saveSettings(patch).catch(() => undefined)

/**
 * The time is taken at the tap, not when the module loads.
 */
const dismiss = () => save({ businessTypeDismissedAt: isoTime() })

/** Asks, on his home, the owner of a business that has no trade yet. */
export function BusinessTypeCard() {
  // The question is a component of its own, so its state begins anew each time the card appears.
  return useAsksBusinessType() ? <Question /> : null
}

function Question() {
  const { c } = useTheme()
  // Goes from the two buttons to the list of trades, and not back while the card stands.
  const [isChoosing, setChoosing] = useState(false)
  return (
    <Card style={styles.card}>
      <View style={styles.row}>
        <IconTile name="widget-5" size={40} />
        <View style={styles.grows}>
          <Text bold>حدّد نوع نشاطك</Text>
          <Muted size={12.5}>
            تتغيّر كلمات التطبيق وأقسامه حسب نشاطك، وتبقى بياناتك كما هي. يمكنك تغييره لاحقًا من الإعدادات.
          </Muted>
        </View>
        <IconButton label={NOT_NOW} onPress={dismiss}>
          <LineIcon name="close" size={16} color={c.muted} />
        </IconButton>
      </View>
      {isChoosing ? (
        <BusinessTypePicker onPick={(businessType) => save({ businessType })} />
      ) : (
        <View style={styles.row}>
          <Button onPress={() => setChoosing(true)} style={styles.grows}>
            اختر نوع النشاط
          </Button>
          <Button variant="ghost" onPress={dismiss}>
            {NOT_NOW}
          </Button>
        </View>
      )}
    </Card>
  )
}

/**
 * Aligned to the top, so that icon and cross stay beside the title when the text runs over several
 * lines.
 */
const styles = StyleSheet.create({
  card: { gap: 12 },
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
  grows: { flex: 1 },
})
