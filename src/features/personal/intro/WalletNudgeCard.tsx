/*
 * Draws the invitation to the personal wallet as a pill with a round icon. A press pushes the
 * intro route, while closing goes to the caller through onDismiss, so the card holds no state and
 * does not decide when it shows.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { FlatIcon } from '@/ui/icons/FlatIcon'
import { InvitePill } from '@/ui/notices/InvitePill'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * Half of it serves as the radius, so the 40 by 40 square becomes a circle with a radius of 20.
 */
const MARK = 40

export function WalletNudgeCard({ onDismiss }: { onDismiss: () => void }) {
  const { c } = useTheme()
  return (
    <InvitePill
      label="جديد: محفظتي. مصروفك الشخصي وحساباتك في مساحة خاصة."
      mark={
        <View style={[styles.mark, { backgroundColor: c.accent }]}>
          <FlatIcon name="wallet" size={22} color={c.accentInk} />
        </View>
      }
      title="محفظتي"
      line="مالك الشخصي بعيدًا عن دفاتر نشاطك"
      action="تعرّف"
      onPress={() => router.push('/wallet-intro')}
      onDismiss={onDismiss}
    />
  )
}

const styles = StyleSheet.create({
  mark: { width: MARK, height: MARK, alignItems: 'center', justifyContent: 'center', borderRadius: MARK / 2 },
})
