/*
 * Sets a bold title over its explanation in a box coloured by `tone`.
 */
import { StyleSheet, View } from 'react-native'

import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'
import { type Tone, toneColors } from '@/ui/theme/tones'

type TitledNoteProps = { title: string; tone?: Tone; children: string }

/** A tinted box that says one thing in bold and explains it. */
export function TitledNote({ title, tone, children }: TitledNoteProps) {
  const { c } = useTheme()
  // The tone reaches the box and the title only; the explanation keeps the theme's `inkSoft`
  // whichever tone is given.
  const { bg, fg } = toneColors(c, tone)
  return (
    <View style={[styles.note, { backgroundColor: bg }]}>
      <Text bold size={14} tone={fg}>
        {title}
      </Text>
      <Text size={13} tone={c.inkSoft}>
        {children}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({ note: { gap: 2, padding: 14, borderRadius: radius } })
