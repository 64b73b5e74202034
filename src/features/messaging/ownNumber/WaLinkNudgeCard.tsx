/*
 * Invites the business to link its WhatsApp, as a pill that opens the WhatsApp settings when
 * pressed. It does not remember being dismissed: `onDismiss` leaves that, and the hiding, to the
 * caller.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { WHATSAPP_GREEN, WhatsAppMark } from '@/ui/brand/marks'
import { InvitePill } from '@/ui/notices/InvitePill'

/**
 * Width, height and radius all derive from this, so the mark stays a circle at any size: 32 gives
 * a radius of 16.
 */
const MARK = 32

export function WaLinkNudgeCard({ onDismiss }: { onDismiss: () => void }) {
  return (
    <InvitePill
      label="اربط واتساب نشاطك. أرسل فواتيرك وتذكيرات الديون من رقمك."
      mark={
        <View style={styles.mark}>
          <WhatsAppMark size={20} color="#ffffff" />
        </View>
      }
      title="واتساب نشاطك"
      line="فواتيرك وتذكيراتك من رقمك أنت"
      action="اربط"
      onPress={() => router.push('/settings/whatsapp')}
      onDismiss={onDismiss}
    />
  )
}

const styles = StyleSheet.create({
  mark: {
    width: MARK,
    height: MARK,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: MARK / 2,
    backgroundColor: WHATSAPP_GREEN,
  },
})
