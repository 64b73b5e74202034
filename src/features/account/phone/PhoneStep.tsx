/*
 * Sets a heading, the verification form and the way to sign out in one scrolling page. The shared
 * `skip` is handed to the form, which decides when to offer it. `PhoneIntro` reads no phone state
 * and needs just its two texts, so it can stand on another page too.
 */
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { IconTile } from '@/ui/icons/IconTile'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useAccountPhone } from './accountPhone'
import { PhoneVerifyForm } from './PhoneVerifyForm'
import { SignOutLink } from './SignOutLink'

type IntroProps = { title: string; body: string }

/** All that a page shows while the phone must be confirmed. Confirming it ends the need, and with it the step. */
export function PhoneStep(intro: IntroProps) {
  // Added to the fixed 40 so that the last link clears the system's bar: an inset of 34 gives 74.
  const { bottom } = useSafeAreaInsets()
  const { skip } = useAccountPhone()
  return (
    <FormScroll contentContainerStyle={[styles.page, { paddingBottom: bottom + 40 }]}>
      <PhoneIntro {...intro} />
      <PhoneVerifyForm onSkip={skip} />
      <SignOutLink />
    </FormScroll>
  )
}

export function PhoneIntro({ title, body }: IntroProps) {
  return (
    <View style={styles.intro}>
      <IconTile name="shield-check" size={48} />
      <Text role="heading" aria-level={1} bold size={26}>
        {title}
      </Text>
      <Muted size={14}>{body}</Muted>
    </View>
  )
}

const styles = StyleSheet.create({ page: { gap: 18, padding: 20, paddingTop: 32 }, intro: { gap: 6 } })
