/*
 * Renders a button that opens a support chat with a greeting already written, and shows the number
 * beside it. The app's configuration supplies both the link and the number; without a link the
 * component renders nothing, so a page can place it unconditionally.
 */
import { StyleSheet, View } from 'react-native'

import { helpContactUrl, supportNumber } from '@/core/messaging/supportContact'
import { openLink } from '@/platform/device/links'
import { useAppConfig } from '@/store/views/settings'
import { WHATSAPP_GREEN, WHATSAPP_INK, WhatsAppMark } from '@/ui/brand/marks'
import { PressScale } from '@/ui/motion/SpringPressable'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { radius } from '@/ui/theme/tokens'

const TITLE = 'راسلنا على واتساب'

/**
 * An empty shop name makes the inner expression an empty string, so the brackets vanish with it.
 * The name "Noor" adds " (Noor)" before the full stop. The caller trims the name, as a blank one
 * would count as given.
 */
const greetingFrom = (shop: string) => `السلام عليكم، أحتاج مساعدة في تطبيق سابرل${shop && ` (${shop})`}.`

/** Opens a chat with support. There is none where no number has been published. */
export function WhatsAppButton({ shop }: { shop: string }) {
  const config = useAppConfig()
  const link = helpContactUrl(config, greetingFrom(shop))
  if (!link) return null

  const openWhatsApp = () => openLink(link)
  return (
    <PressScale aria-label={TITLE} onPress={openWhatsApp} style={styles.button}>
      <WhatsAppMark size={36} color={WHATSAPP_INK} />
      <View style={styles.words}>
        <Text bold tone={WHATSAPP_INK}>
          {TITLE}
        </Text>
        <Text size={11} tone={WHATSAPP_INK}>
          أسرع طريقة · نردّ خلال ساعات العمل
        </Text>
      </View>
      <Num size={12} tone={WHATSAPP_INK}>
        +{supportNumber(config)}
      </Num>
    </PressScale>
  )
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 14,
    borderRadius: radius,
    backgroundColor: WHATSAPP_GREEN,
  },
  words: { flex: 1 },
})
