/*
 * Draws a card that invites the user to watch one film, or nothing when the hook gives none. The
 * hook supplies both the film and what happens when the user puts it off, so the card keeps no
 * state of its own. The poster and the first button share one handler and lead to the same film.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { Button } from '@/ui/controls/Button'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { walkthroughLength } from './catalogue'
import { useWalkthroughOffer } from './films'
import { openWalkthrough } from './openWalkthrough'
import { WalkthroughPoster } from './WalkthroughPoster'

/** Offers, on the home of a new business, the film of its trade. */
export function WalkthroughOffer() {
  const { video, later } = useWalkthroughOffer()
  // Comes after the hook, since hooks must run on each render whether or not there is a film.
  if (!video) return null

  const { id, title, seconds } = video
  const open = () => openWalkthrough(id)
  return (
    <Card style={styles.card}>
      <Pressable
        role="button"
        aria-label={`شاهد ${title}`}
        onPress={open}
        style={({ pressed }) => pressed && styles.pressed}
      >
        <WalkthroughPoster clock video={video} width={96} />
      </Pressable>
      <View style={styles.words}>
        <Text role="heading" aria-level={2} bold size={16}>
          جولة سريعة بالفيديو
        </Text>
        <Muted>{`${title} في ${walkthroughLength(seconds)}. تجدها أيضًا في حسابي.`}</Muted>
        <View style={styles.buttons}>
          <Button onPress={open} style={styles.half}>
            شاهد
          </Button>
          <Button variant="ghost" onPress={later} style={styles.half}>
            لاحقًا
          </Button>
        </View>
      </View>
    </Card>
  )
}

/**
 * The words take the width that the poster leaves, and the automatic margin pushes the buttons to
 * the foot of the card when the poster is the taller.
 */
const styles = StyleSheet.create({
  card: { flexDirection: 'row', gap: 14, padding: 14, borderRadius: 20 },
  pressed: { opacity: 0.7 },
  words: { flex: 1, gap: 2 },
  buttons: { flexDirection: 'row', gap: 8, marginTop: 'auto' },
  half: { flex: 1 },
})
