/*
 * Offers the batches from which a line of the bill can be sold, under a first row that leaves the
 * choice to the till. The sheet keeps no choice of its own: a press is reported through
 * `onChoose`, and the mark follows the `chosen` that the parent passes in. Names and the colour of
 * expired batches are worked out against the current day.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import { isExpired, type LiveBatch } from '@/core/stock/batches'
import { ALL_EXPIRED, batchName, batchRow } from '@/core/stock/expiryWords'
import { goodsDrawn } from '@/core/till/lineBatch'
import type { DateFormat } from '@/core/values/days'
import { ListSheet } from '@/features/till/sheets/ListSheet'
import { useCurrentDay } from '@/store/views/currentDay'
import { chosenState } from '@/ui/controls/chosenState'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type BatchSheetProps = {
  visible: boolean
  /**
   * When undefined, the rows show the batch's name without what is left of it.
   */
  product: Product | undefined
  /** The product's batches that hold stock, the soonest to expire first. */
  live: readonly LiveBatch[]
  /**
   * The batch set on the line, or undefined where the till chooses.
   */
  chosen: RecordId | undefined
  dateFormat: DateFormat | undefined
  /** Without an id, the till takes what expires first. */
  onChoose: (batchId?: RecordId) => void
  onClose: () => void
}

/** From which batch a line of the bill is sold. */
export function BatchSheet(props: BatchSheetProps) {
  const { visible, product, live, chosen, dateFormat, onChoose, onClose } = props
  const today = useCurrentDay()
  // Passing undefined as the chosen batch asks what the till would take by itself, whatever the
  // line holds now. When nothing comes back, the row says that all have expired.
  const automatic = goodsDrawn(product, live, undefined, today)
  // Looks for the id among the live batches instead of testing it for undefined. A line whose
  // batch is no longer listed is thus marked as automatic, and some row is marked in any case.
  const isAutomatic = !live.some(({ batch }) => batch.id === chosen)
  // There is no step to confirm: the press is reported and the sheet closes, even if that row was
  // already chosen. The automatic row calls it without an id.
  const choose = (batchId?: RecordId) => {
    onChoose(batchId)
    onClose()
  }
  return (
    <ListSheet visible={visible} title="تاريخ الانتهاء" onClose={onClose}>
      <View style={styles.rows}>
        <BatchRow
          title="الأقرب انتهاءً (تلقائي)"
          subtitle={automatic ? batchName(automatic, dateFormat, today) : ALL_EXPIRED}
          isChosen={isAutomatic}
          onPress={() => choose()}
        />
        {live.map(({ batch, left }) => (
          <BatchRow
            key={batch.id}
            title={
              product
                ? batchRow(batch, left, product, dateFormat, today)
                : batchName(batch, dateFormat, today)
            }
            isExpired={isExpired(batch, today)}
            isChosen={batch.id === chosen}
            onPress={() => choose(batch.id)}
          />
        ))}
      </View>
    </ListSheet>
  )
}

type BatchRowProps = {
  title: string
  subtitle?: string
  /**
   * Only colours the title. An expired batch can still be pressed and chosen.
   */
  isExpired?: boolean
  isChosen: boolean
  onPress: () => void
}

/**
 * The prop is renamed because `isExpired` is also the imported function. The border keeps its
 * width and only changes colour with the choice, and the tick and `chosenState` tell the choice as
 * well.
 */
function BatchRow({ title, subtitle, isExpired: hasExpired, isChosen, onPress }: BatchRowProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      {...chosenState(isChosen)}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        { borderColor: isChosen ? c.accent : c.ruleSoft },
        pressed && { backgroundColor: c.paperAlt },
      ]}
    >
      <View style={styles.words}>
        <Text bold tone={hasExpired ? c.debt : c.ink}>
          {title}
        </Text>
        {subtitle && <Muted size={12}>{subtitle}</Muted>}
      </View>
      {isChosen && <LineIcon name="check" color={c.accentFg} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  rows: { gap: 8 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 52,
    paddingHorizontal: 14,
    paddingVertical: 6,
    borderWidth: 1.5,
    borderRadius: 12,
  },
  words: { flex: 1 },
})
