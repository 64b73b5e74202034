import { router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'

import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

const MARK = 40

export function WalletNudgeCard({ onDismiss }: { onDismiss: () => void }) {
  const { c } = useTheme()
  return (
    <Card style={styles.pill}>
      <Pressable
        role="button"
        aria-label="جديد: محفظتي. مصروفك الشخصي وحساباتك في مساحة خاصة."
        onPress={() => router.push('/wallet-intro')}
        style={({ pressed }) => [styles.main, pressed && styles.pressed]}
      >
        <View style={[styles.mark, { backgroundColor: c.accent }]}>
          <FlatIcon name="wallet" size={22} color={c.accentInk} />
        </View>
        <View style={styles.words}>
          <View style={styles.title}>
            <Text bold size={14} numberOfLines={1}>
              محفظتي
            </Text>
            <Text bold size={10} tone={c.accentFg} style={[styles.chip, { backgroundColor: c.accentSoft }]}>
              جديد
            </Text>
          </View>
          <Muted size={12} numberOfLines={1}>
            مالك الشخصي بعيدًا عن دفاتر نشاطك
          </Muted>
        </View>
        <View style={[styles.more, { backgroundColor: c.accent }]}>
          <Text bold size={12.5} tone={c.accentInk}>
            تعرّف
          </Text>
        </View>
      </Pressable>
      <Pressable
        role="button"
        aria-label="إخفاء"
        onPress={onDismiss}
        style={({ pressed }) => [styles.close, pressed && styles.pressed]}
      >
        <View style={[styles.cross, { backgroundColor: c.paperAlt }]}>
          <LineIcon name="close" size={11} stroke={3} color={c.muted} />
        </View>
      </Pressable>
    </Card>
  )
}

const styles = StyleSheet.create({
  pill: { flexDirection: 'row', alignItems: 'center', padding: 8, paddingEnd: 0, borderRadius: 30 },
  main: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: TOUCH_TARGET },
  pressed: { opacity: 0.7 },
  mark: { width: MARK, height: MARK, alignItems: 'center', justifyContent: 'center', borderRadius: MARK / 2 },
  words: { flex: 1 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  chip: { paddingHorizontal: 6, borderRadius: 8 },
  more: { justifyContent: 'center', height: 30, paddingHorizontal: 14, borderRadius: 15 },
  close: { width: TOUCH_TARGET, height: TOUCH_TARGET, alignItems: 'center', justifyContent: 'center' },
  cross: { width: 22, height: 22, alignItems: 'center', justifyContent: 'center', borderRadius: 11 },
})
