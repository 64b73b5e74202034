/*
 * Draws the palette as a group of radio buttons, one round swatch for each entry of `DOC_PALETTE`.
 * It holds no state: `value` decides which swatch is marked, and a press only hands the code to
 * `onPick`. The mark therefore moves once the parent passes the new value back. A colour that is
 * not in the palette leaves all of them unmarked.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { DOC_PALETTE } from '@/core/settings/documentDesign'
import { onFill } from '@/features/print/kit/ink'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type AccentPaletteProps = { value: string; onPick: (code: string) => void }

/** The colours that look well on paper, each with its name. */
export function AccentPalette({ value, onPick }: AccentPaletteProps) {
  const { c } = useTheme()
  return (
    <View role="radiogroup" aria-label="لون المستندات" style={styles.swatches}>
      {DOC_PALETTE.map(({ name, hex, label }) => {
        // Only `value` is lowered, so the codes in the palette must be written in small letters,
        // or their swatch is never marked.
        const isChosen = value.toLowerCase() === hex
        return (
          <Pressable
            key={name}
            role="radio"
            aria-label={label}
            aria-checked={isChosen}
            onPress={() => onPick(hex)}
            style={({ pressed }) => [styles.swatch, pressed && styles.pressed]}
          >
            <View style={[styles.ring, { borderColor: isChosen ? c.ink : 'transparent' }]}>
              <View style={[styles.disc, { backgroundColor: hex }]}>
                {isChosen && <LineIcon name="check" size={16} color={onFill(hex)} />}
              </View>
            </View>
            <Text
              size={11}
              bold={isChosen}
              align="center"
              numberOfLines={1}
              tone={isChosen ? c.ink : c.muted}
            >
              {label}
            </Text>
          </Pressable>
        )
      })}
    </View>
  )
}

/**
 * The ring is always there and turns transparent when not chosen, so a choice doesn't shift the
 * row. Inside its border 40 are left for a disc of 34, a gap of 3 all round.
 */
const styles = StyleSheet.create({
  // On the narrowest phone, six of them need the card's own margin to be wide enough for a thumb.
  swatches: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 10, marginHorizontal: -8 },
  swatch: { width: `${100 / 6}%`, alignItems: 'center' },
  pressed: { opacity: 0.6 },
  ring: {
    width: 44,
    height: 44,
    borderWidth: 2,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
  },
  disc: { width: 34, height: 34, borderRadius: 17, alignItems: 'center', justifyContent: 'center' },
})
