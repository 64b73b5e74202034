/*
 * Lists the films that the hook gives, one card for each, in the order in which they come. Each
 * card opens its film by id, and the film's page does the playing. The list keeps no state, and
 * without films the header stands alone.
 */
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { walkthroughLength } from './catalogue'
import { useWalkthroughList } from './films'
import { openWalkthrough } from './openWalkthrough'
import { WalkthroughPoster } from './WalkthroughPoster'
import type { Walkthrough } from './walkthrough'

/**
 * The film's page uses it as well, as its heading when there is no such film.
 */
export const WALKTHROUGHS_TITLE = 'شروحات بالفيديو'

/** All films that can be watched. */
export function Walkthroughs() {
  // Added to the padding under the list, so that the last card can be scrolled clear of the
  // system's bar at the foot of the screen.
  const { bottom } = useSafeAreaInsets()
  return (
    <Screen>
      <PageHeader back title={WALKTHROUGHS_TITLE} subtitle="جولات قصيرة في سابرل لكل نشاط" />
      <ScrollView contentContainerStyle={[styles.list, { paddingBottom: bottom + 24 }]}>
        {useWalkthroughList().map((video) => (
          <WalkthroughCard key={video.id} video={video} />
        ))}
      </ScrollView>
    </Screen>
  )
}

function WalkthroughCard({ video }: { video: Walkthrough }) {
  const { c } = useTheme()
  const { id, title, blurb, seconds } = video
  // Used twice, in the spoken label and in the text. An empty blurb is left out altogether, as a
  // film that is new to the app may come without one.
  const length = walkthroughLength(seconds)
  return (
    <Pressable
      role="button"
      aria-label={`${title}، ${length}`}
      onPress={() => openWalkthrough(id)}
      style={({ pressed }) => pressed && styles.pressed}
    >
      <Card style={styles.card}>
        <WalkthroughPoster video={video} width={80} />
        <View style={styles.words}>
          <Text bold numberOfLines={2}>
            {title}
          </Text>
          {blurb !== '' && <Muted numberOfLines={2}>{blurb}</Muted>}
          <Text size={13} tone={c.accentFg}>
            {length}
          </Text>
        </View>
      </Card>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  list: { gap: 12, paddingHorizontal: 16 },
  pressed: { opacity: 0.7 },
  card: { flexDirection: 'row', alignItems: 'center', gap: 14, padding: 12 },
  words: { flex: 1, gap: 2 },
})
