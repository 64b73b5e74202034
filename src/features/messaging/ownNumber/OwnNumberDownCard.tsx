/*
 * Warns that nothing goes out from the business's own number, and leads those who can mend it to
 * the WhatsApp settings. `useOwnNumberDown` decides whether there is anything to warn of, and the
 * card turns the number it returns into words. Whether the card can be pressed depends on the
 * user's capabilities and on the number not being paused.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'

import type { WaLinkedNumber } from '@/core/messaging/ownNumber/ownNumber'
import { formatWaPhone, sinceWords } from '@/core/messaging/ownNumber/words'
import { useCapabilities } from '@/store/team/capabilities'
import { useWaOwnNumber } from '@/store/views/ownNumber'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** The business's own number while nothing goes out from it. */
export function useOwnNumberDown(): WaLinkedNumber | undefined {
  const number = useWaOwnNumber()
  // A paused number counts as down even when its status is connected. No number at all gives
  // undefined, just as a working one does.
  return number && (number.paused || number.status === 'disconnected') ? number : undefined
}

export function OwnNumberDownCard({ number }: { number: WaLinkedNumber }) {
  const { c } = useTheme()
  const { manageSettings } = useCapabilities()
  // A pause is not cured by linking again, so even somebody who manages the settings gets a card
  // without a button then.
  const canRelink = manageSettings && !number.paused
  const { title, body } = wordsOf(number, canRelink)
  const phone = formatWaPhone(number.phone)
  const colours = { backgroundColor: c.debtSoft, borderColor: c.debt }

  const content = (
    <>
      <View style={styles.words}>
        <Text bold size={14} tone={c.debt}>
          {title}
        </Text>
        <Text size={12.5}>{body}</Text>
        {phone !== '' && <Num size={12.5}>{phone}</Num>}
      </View>
      {canRelink && <LineIcon name="forward" size={16} stroke={2.4} color={c.debt} />}
    </>
  )

  // A plain view, so that screen readers do not announce a button that would do nothing.
  if (!canRelink) return <View style={[styles.card, colours]}>{content}</View>
  return (
    <Pressable
      role="button"
      onPress={() => router.push('/settings/whatsapp')}
      style={({ pressed }) => [styles.card, colours, pressed && styles.pressed]}
    >
      {content}
    </Pressable>
  )
}

function wordsOf({ paused, disconnectedAt }: WaLinkedNumber, canRelink: boolean) {
  // Tested first, so a number that is both paused and disconnected reads as paused, in keeping
  // with `canRelink` being false for it.
  if (paused) return { title: 'رقمك على واتساب موقوف مؤقتًا', body: 'رسائلك إلى زبائنك تنتظر حتى يُستأنف.' }
  // Without a known time of disconnection the words after the title can be empty, and the trim
  // drops the space left behind.
  return {
    title: `رقمك على واتساب غير متصل ${sinceWords(disconnectedAt)}`.trim(),
    body: canRelink
      ? 'رسائلك إلى زبائنك تنتظر. اضغط لإعادة الربط.'
      : 'رسائل الزبائن تنتظر حتى يعيد صاحب النشاط ربطه.',
  }
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 20,
  },
  words: { flex: 1, gap: 2 },
  pressed: { opacity: 0.7 },
})
