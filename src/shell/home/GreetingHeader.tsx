/*
 * Draws the avatar, the greeting, the name and the date line as one button, with room for
 * something beside it. The wording comes from greetingLines, and everything else arrives through
 * props, so the component keeps no state.
 */
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { IdentityAvatar } from '@/features/account/tab/IdentityAvatar'
import type { User } from '@/platform/signIn/types'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { greetingLines } from './greeting'

type GreetingHeaderProps = {
  user?: Pick<User, 'displayName' | 'photoURL'> | null
  shopName: string
  logo?: string
  dateLabel: string
  hour: number
  /**
   * It is drawn beside the button and not inside it, so it stays out of the area that calls
   * onPress.
   */
  trailing?: ReactNode
  /** Opens the business switcher: the app's texts send people to this picture for it. */
  onPress: () => void
  wallet?: boolean
}

/** The head of every home screen. */
export function GreetingHeader(props: GreetingHeaderProps) {
  const { user, shopName, logo, dateLabel, hour, trailing, onPress, wallet } = props
  const { c } = useTheme()
  // A missing user, a missing name and a blank one all become the empty string, which
  // greetingLines takes as a person it does not know.
  const person = user?.displayName?.trim() ?? ''
  // With both names known the business is the name and the person moves to the meta line. With
  // neither, name is empty and its line is left out below.
  const { greeting, name, meta } = greetingLines({ person, shopName, dateLabel, hour })
  return (
    <View style={styles.row}>
      <Pressable
        role="button"
        aria-label={`${name}. النشاط والحساب`}
        onPress={onPress}
        style={({ pressed }) => [styles.row, styles.rest, pressed && styles.pressed]}
      >
        <IdentityAvatar
          logo={logo}
          business={shopName}
          person={person}
          photo={user?.photoURL ?? undefined}
          size={46}
          ring={c.paper}
          wallet={wallet}
        />
        <View style={styles.rest}>
          <Muted size={12} numberOfLines={1}>
            {greeting}
          </Muted>
          {name ? (
            <Text bold size={18} numberOfLines={1} style={styles.name}>
              {name}
            </Text>
          ) : null}
          <Muted size={11.5} numberOfLines={1}>
            {meta}
          </Muted>
        </View>
      </Pressable>
      {trailing}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  rest: { flex: 1 },
  name: { marginVertical: -3 },
  pressed: { opacity: 0.7 },
})
