/** Stacks the cards of a form's lines, so that a browser lays out and paints only those near the screen. */
import type { ReactElement } from 'react'
import { Platform, View } from 'react-native'

const CARDS_IN_A_RUN = 10

/** That of a plain line, with the gap below it. It counts only until the run has been seen once. */
const CARD_HEIGHT = 148

/** The form's own margin: a run cuts off what reaches beyond it, as the shadows of its cards do. */
const SHADOW_ROOM = 16

/** A browser skips what is inside a card off the screen, but would still visit every card at each keystroke. */
export function LineStack({ children: cards }: { children: readonly ReactElement[] }) {
  if (Platform.OS !== 'web') return cards

  const starts = cards.map((_, place) => place).filter((place) => place % CARDS_IN_A_RUN === 0)
  return starts.map((start) => {
    const run = cards.slice(start, start + CARDS_IN_A_RUN)
    return (
      <View key={start} style={skippedOffScreen(run.length)}>
        {run}
      </View>
    )
  })
}

function skippedOffScreen(cardCount: number): object {
  return {
    display: 'block',
    contentVisibility: 'auto',
    containIntrinsicHeight: `auto ${cardCount * CARD_HEIGHT}px`,
    marginHorizontal: -SHADOW_ROOM,
    paddingHorizontal: SHADOW_ROOM,
    overflowClipMargin: `${SHADOW_ROOM}px`,
  }
}
