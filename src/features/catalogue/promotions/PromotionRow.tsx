/*
 * Shows one promotion as a card: its percentage, name and state, then what it covers and for how
 * long. The state is worked out from the current day, while the particulars look up products,
 * garments and categories to count and name what the scope reaches. Opening the row and the
 * actions on it are left to the caller, which passes them in.
 */
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import {
  coveredProducts,
  PROMOTION_STATE_LABEL,
  type Promotion,
  promotionState,
  scopeLabel,
} from '@/core/catalogue/promotions'
import { NOUNS } from '@/core/values/counted'
import { useCurrentDay } from '@/store/views/currentDay'
import { useCategories, useProducts } from '@/store/views/lists'
import { useStyles } from '@/store/views/styles'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { Card } from '@/ui/page/Card'
import { RecordRow } from '@/ui/rows/RecordRow'
import { Count } from '@/ui/text/Count'
import { Day } from '@/ui/text/Day'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { PromotionActions } from './usePromotionActions'

type PromotionRowProps = { promotion: Promotion; actions: PromotionActions; onPress: () => void }

/**
 * One tone for each state that `promotionState` gives. It is used as an index below, so a new
 * state needs an entry here as well.
 */
const TONES = { running: 'paid', coming: 'accent', ended: 'neutral' } as const

export function PromotionRow({ promotion, actions: { record, stop }, onPress }: PromotionRowProps) {
  const { c } = useTheme()
  const state = promotionState(promotion, useCurrentDay())
  // The stop button stands outside `RecordRow`, so it is no part of the area that opens the
  // promotion. It is left out when the caller passes no `stop`.
  return (
    <Card role="group" aria-label={`تخفيض ${promotion.name}`} style={styles.card}>
      <RecordRow
        id={promotion.id}
        record={record}
        background={c.card}
        onPress={onPress}
        accessibilityLabel={promotion.name}
        style={styles.row}
        pressedStyle={styles.pressed}
      >
        <View style={styles.line}>
          <Num bold size={20} tone={c.accentFg}>
            {`${promotion.pct}%`}
          </Num>
          <Text bold numberOfLines={1} grow>
            {promotion.name}
          </Text>
          <Chip tone={TONES[state]}>{PROMOTION_STATE_LABEL[state]}</Chip>
        </View>
        <Particulars promotion={promotion} />
      </RecordRow>
      {stop && (
        <Button variant="ghost" onPress={stop.onPress}>
          {stop.label}
        </Button>
      )}
    </Card>
  )
}

/** What it covers, and for how long. */
function Particulars({ promotion: { scope, from, to, stoppedAt } }: { promotion: Promotion }) {
  const { c } = useTheme()
  const catalog = useProducts()
  const garments = useStyles()
  const categories = useCategories('product')
  // Only the number is needed here. It is counted again when the scope, the catalogue or the
  // garments change, not on every render of the list.
  const covered = useMemo(() => coveredProducts(scope, catalog, garments).length, [scope, catalog, garments])
  const figures = { size: 12, tone: c.muted }
  // Days are ISO texts, so `<` puts them in calendar order: '2024-04-20' comes before
  // '2024-05-01'. A promotion stopped before its first day never ran, and a period would end
  // before it began. One stopped on the first day itself still shows a period, from that day to
  // the same day.
  return (
    <Muted size={12}>
      {scopeLabel(scope, { categories, styles: garments, catalog })}
      {' · '}
      <Count n={covered} of={NOUNS.product} size={12} />
      {' · '}
      {stoppedAt && stoppedAt < from ? (
        <>
          {'أُوقف '}
          <Day of={stoppedAt} {...figures} />
          {' قبل أن يبدأ'}
        </>
      ) : (
        <>
          <Day of={from} {...figures} />
          {' إلى '}
          <Day of={stoppedAt ?? to} {...figures} />
        </>
      )}
    </Muted>
  )
}

/**
 * The card gives up its own padding so that the row reaches its edges. The row brings the padding
 * instead, and `overflow` cuts it off at the card's corners.
 */
const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden' },
  row: { gap: 6, padding: 14 },
  pressed: { opacity: 0.8 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
})
