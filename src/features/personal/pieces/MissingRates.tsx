/*
 * Renders a warning strip that names the currencies in `codes` and, when pressed, pushes the rates
 * route. The strip does no check of rates itself: the caller decides which codes lack one and may
 * replace the words on the consequence through `what`. With an empty list it draws nothing, so it
 * can be placed without a condition around it.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet } from 'react-native'

import { pfCurrency } from '@/core/personal/currencies'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

type MissingRatesProps = {
  codes: readonly string[]
  /** What follows for their money. */
  what?: string
}

/** Names the currencies without a rate, and leads to where it is written. */
export function MissingRates({ codes, what = 'خارج المجموع' }: MissingRatesProps) {
  const { c } = useTheme()
  // Stands after `useTheme`, so that the hook runs on each render whether or not the list is
  // empty.
  if (codes.length === 0) return null
  // Order and duplicates of `codes` carry over into the sentence as they are.
  const names = codes.map((code) => pfCurrency(code).name).join('، ')
  return (
    <Pressable
      role="button"
      onPress={() => router.push('/personal/rates')}
      style={({ pressed }) => [styles.strip, { backgroundColor: c.warnSoft }, pressed && styles.pressed]}
    >
      <Text size={13} tone={c.warn} grow>
        {`بلا سعر صرف: ${names}، ${what}. اكتب سعرها في «أسعار الصرف».`}
      </Text>
      <LineIcon name="forward" size={16} stroke={2.6} color={c.warn} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 48,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: radius,
  },
  pressed: { opacity: 0.7 },
})
