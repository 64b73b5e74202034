/*
 * Shows what merging `dropIds` into `keepId` would come to and asks for the go-ahead. The review
 * gives previews and perhaps a problem: the previews are summed into the figures on show, and a
 * problem is spelled out and shuts the button. Where the two seem to be counted in different
 * units, a caution appears with a way to recount boxes in pieces, which saves the product at once,
 * ahead of any merge. The merge itself is left to `onMerge`.
 */
import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { roundStock } from '@/core/catalogue/product'
import { inParts } from '@/core/catalogue/unitWords'
import type { RecordId } from '@/core/records/record'
import { NOUNS } from '@/core/values/counted'
import { useCapabilities } from '@/store/team/capabilities'
import { Button } from '@/ui/controls/Button'
import { Caution } from '@/ui/notices/Caution'
import { UnitAmount } from '@/ui/text/Amount'
import { Count } from '@/ui/text/Count'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CountInPieces } from './CountInPieces'
import { mergeFigures, unitsNote } from './mergeFigures'
import { useMergeReview } from './useMergeReview'

type MergeSummaryProps = {
  keepId: RecordId
  /**
   * May hold several products; the button hands them on together, in this order.
   */
  dropIds: readonly RecordId[]
  isBusy: boolean
  onMerge: (keepId: RecordId, dropIds: readonly RecordId[]) => void
  /**
   * Without it there is no cancel button, as for the pair picked by hand, which is changed in its
   * fields instead.
   */
  onCancel?: () => void
}

/** What the merge would come to, why it may not be done, and the button that does it. */
export function MergeSummary({ keepId, dropIds, isBusy, onMerge, onCancel }: MergeSummaryProps) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  // The button needs a review without a problem and with at least one preview, so nothing can be
  // merged while there is nothing to show for it.
  const { previews, problem } = useMergeReview(keepId, dropIds)
  // `stock` and `unitCost` may be undefined, and then their lines are left out. Several merges at
  // once have no single cost to tell, for example.
  const { stock, unitCost, moves, documents } = mergeFigures(previews)
  // What may not be merged at all needs no other unit for it.
  const inOtherUnits = problem ? undefined : previews.find(unitsNote)
  // Tells part of a unit in its smaller pack: 10 13/24 cartons of 24 cans read as 10 cartons and
  // 13 cans. Where there is no such wording, the rounded number is shown. The first preview will
  // do, since the product that stays is the same in all of them. Comparing with undefined lets a
  // stock of 0 through.
  const inCans = stock !== undefined && inParts(stock, previews[0]?.keep)
  return (
    <View style={[styles.panel, { backgroundColor: c.paperAlt }]}>
      {stock !== undefined && (
        <Line label="الكمية بعد الدمج">
          {inCans ? (
            <Text bold size={13}>
              {inCans}
            </Text>
          ) : (
            <Figure>{roundStock(stock)}</Figure>
          )}
        </Line>
      )}
      {seeCost && unitCost !== undefined && (
        <Line label="تكلفة الوحدة بعد الدمج">
          <UnitAmount value={unitCost} size={13} />
        </Line>
      )}
      <Line label="حركات مخزون تنتقل">
        <Figure>{moves}</Figure>
      </Line>
      <Line label="مستندات تشير إليه">
        <Count n={documents} of={NOUNS.document} tone={c.ink} />
      </Line>
      {inOtherUnits && <Caution>{unitsNote(inOtherUnits)}</Caution>}
      {inOtherUnits && <CountInPieces preview={inOtherUnits} />}
      {problem && (
        <Text role="alert" size={12.5} tone={c.debt}>
          {problem}
        </Text>
      )}
      <View style={styles.buttons}>
        <Button
          busy={isBusy}
          disabled={Boolean(problem) || previews.length === 0}
          onPress={() => onMerge(keepId, dropIds)}
          style={styles.button}
        >
          دمج
        </Button>
        {onCancel && (
          <Button variant="secondary" disabled={isBusy} onPress={onCancel} style={styles.button}>
            إلغاء
          </Button>
        )}
      </View>
    </View>
  )
}

function Line({ label, children }: PropsWithChildren<{ label: string }>) {
  return (
    <View style={styles.line}>
      <Muted size={12} style={styles.label}>
        {label}
      </Muted>
      {children}
    </View>
  )
}

/**
 * Takes numbers only; the worded stock is text and is drawn without it.
 */
function Figure({ children }: { children: number }) {
  return (
    <Num bold size={13}>
      {children}
    </Num>
  )
}

const styles = StyleSheet.create({
  panel: { gap: 6, padding: 12, borderRadius: 12 },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 8 },
  label: { flex: 1 },
  buttons: { flexDirection: 'row', gap: 8, marginTop: 6 },
  button: { flex: 1 },
})
