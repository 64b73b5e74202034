/*
 * Draws the round picture of a business with a smaller one of the person on its lower corner. Each
 * disc can also be used alone and falls back step by step: the business from logo to first letter,
 * the person from photo to first letter to a plain icon. All measures are fractions of the one
 * `size`, so the whole scales together.
 */
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'

import { initialOf } from '@/core/values/arabicText'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ShopLogoAvatar, useLogoAvatar } from './ShopLogoAvatar'

type IdentityAvatarProps = {
  /** An image as a data URL. */
  logo?: string
  business: string
  person: string
  photo?: string
  size: number
  /** The colour of what lies behind the avatar. */
  ring: string
  /**
   * Shows a wallet in place of both the logo and the letter.
   */
  wallet?: boolean
}

const circle = (size: number) => ({ width: size, height: size, borderRadius: size / 2 })

/** The business, with the person who is in it as a badge on its corner. */
export function IdentityAvatar(props: IdentityAvatarProps) {
  const { person, photo, size, ring } = props
  // For a size of 58 this is 25.52, rounded to 26. The plate behind it is 30, which leaves a ring
  // of 2 on every side in the colour of the background.
  const badge = Math.round(size * 0.44)
  return (
    <View aria-hidden>
      <BusinessDisc {...props} />
      <View style={[styles.centred, styles.plate, circle(badge + 4), { backgroundColor: ring }]}>
        <PersonDisc person={person} photo={photo} size={badge} />
      </View>
    </View>
  )
}

export function BusinessDisc({ logo, business, size, wallet }: Omit<IdentityAvatarProps, 'person' | 'ring'>) {
  const { c } = useTheme()
  // The hook has to run on every render, so for a wallet it is given no logo instead of being
  // skipped. Until there is an analysis, the letter stands in for the logo.
  const analysis = useLogoAvatar(wallet ? undefined : logo)
  if (logo && analysis) return <ShopLogoAvatar logo={logo} analysis={analysis} size={size} />
  return (
    <View style={[styles.centred, circle(size), { backgroundColor: c.accent }]}>
      {wallet ? (
        <FlatIcon name="wallet" size={Math.round(size * 0.56)} color={c.accentInk} />
      ) : (
        <Letter of={business} size={size * 0.4} tone={c.accentInk} />
      )}
    </View>
  )
}

export function PersonDisc({ person, photo, size }: Pick<IdentityAvatarProps, 'person' | 'photo' | 'size'>) {
  const { c } = useTheme()
  if (photo) return <Image source={photo} accessibilityLabel="" style={circle(size)} />
  return (
    <View style={[styles.centred, circle(size), { backgroundColor: c.paperAlt }]}>
      {person.trim() ? (
        <Letter of={person} size={size * 0.48} tone={c.inkSoft} />
      ) : (
        <FlatIcon name="user-rounded" size={Math.round(size * 0.78)} color={c.inkSoft} />
      )}
    </View>
  )
}

/**
 * The bottom margin counts when the disc centres its content, so the letter rises by half of it:
 * at size 20 the margin is 6 and the lift 3. Font scaling is off because the disc does not grow
 * with the text.
 */
function Letter({ of, size, tone }: { of: string; size: number; tone: string }) {
  return (
    // Many Arabic letters hang below the line, where the badge would cover them.
    <Text
      bold
      size={size}
      align="center"
      tone={tone}
      allowFontScaling={false}
      style={{ marginBottom: size * 0.3 }}
    >
      {initialOf(of)}
    </Text>
  )
}

/**
 * `end` follows the reading direction, so the badge changes sides between right-to-left and
 * left-to-right.
 */
const styles = StyleSheet.create({
  centred: { alignItems: 'center', justifyContent: 'center' },
  plate: { position: 'absolute', bottom: -3, end: -3 },
})
