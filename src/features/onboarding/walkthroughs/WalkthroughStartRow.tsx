/*
 * Draws one row that opens the film the hook gives, or nothing when there is none. Whether the
 * film was seen changes the look and the spoken label, but not the action: a seen film can be
 * opened again.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { useWords } from '@/store/views/settings'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { walkthroughLength } from './catalogue'
import { useWalkthrough } from './films'
import { openWalkthrough } from './openWalkthrough'
import { WalkthroughPoster } from './WalkthroughPoster'

/** The film of the business's trade, above its first steps. */
export function WalkthroughStartRow() {
  const { c } = useTheme()
  const { placeYour } = useWords()
  const { video, seen } = useWalkthrough()
  if (!video) return null

  // Shown as the row's text and spoken as its label, in place of the film's own title. Once the
  // film is seen, the spoken form says so in words, since the muted colour and the tick tell that
  // to the eye alone.
  const label = `شاهد كيف تعمل سابرل مع ${placeYour}`
  return (
    <Pressable
      role="button"
      aria-label={seen ? `${label}، تمت المشاهدة` : label}
      onPress={() => openWalkthrough(video.id)}
      style={({ pressed }) => [
        styles.row,
        { borderColor: c.ruleSoft },
        pressed && { backgroundColor: c.cardAlt },
      ]}
    >
      <WalkthroughPoster video={video} width={48} />
      <View style={styles.words}>
        <Text bold size={14.5} numberOfLines={2} tone={seen ? c.muted : c.ink}>
          {label}
        </Text>
        <Muted size={12.5} numberOfLines={1}>{`فيديو · ${walkthroughLength(video.seconds)}`}</Muted>
      </View>
      {seen && (
        <View style={[styles.badge, { backgroundColor: c.paidSoft }]}>
          <LineIcon name="check" size={16} stroke={3} color={c.paid} />
        </View>
      )}
    </Pressable>
  )
}

/**
 * The words stretch over the free width, which keeps the badge at the end of the row and leaves
 * the title to wrap within two lines.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1 },
  badge: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
})
