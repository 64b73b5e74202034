/** What each batch of a client's money was meant for, and what became of it. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { FundFigures } from '@/core/projects/fund/fundFigures'
import { type FundRoundItem, type FundRoundRow, fundRounds } from '@/core/projects/fund/fundRounds'
import { NO_WORK_ITEM } from '@/core/projects/fund/fundSheet'
import type { RecordId } from '@/core/records/record'
import { formatCount } from '@/core/values/counted'
import { formatDayShort } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { formatNumber } from '@/core/values/numbers'
import { useSetting } from '@/store/views/settings'
import { TextLink } from '@/ui/forms/TextLink'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { LabelledAmount } from '@/ui/panels/figures'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { RoundEditor } from './RoundEditor'

type FundRoundsProps = { fund: FundFigures; canEdit: boolean }

/** The latest are being spent. Each carries on what those before it left. */
const MOST_AT_FIRST = 3

export function FundRounds({ fund, canEdit }: FundRoundsProps) {
  // The rounds are worked out again on each render, so a batch saved through RoundEditor shows its
  // new work as soon as the fund handed in has changed.
  const rounds = fundRounds(fund, useSetting('decimals'))
  // One id is held for the whole list, so opening the editor of one batch closes that of another.
  const [edited, setEdited] = useState<RecordId>()
  const [isUnfolded, setUnfolded] = useState(false)
  // The return stands below the hooks because React needs them to run in the same order on each
  // render, with or without rounds.
  if (rounds.length === 0) return null
  // The count is of all the rounds, not of the hidden ones: with 5 rounds and 3 showing, the link
  // still says 5.
  const fold = (
    <TextLink
      label={isUnfolded ? 'أقل' : `عرض الكل (${formatCount(rounds.length)})`}
      onPress={() => setUnfolded(!isUnfolded)}
    />
  )
  // Folded, slice(-3) keeps the end of the list: of 5 rounds it shows the third to the fifth, and
  // of 2 it shows both. isLast is measured against the full list, so a round keeps its wording
  // whether the list is folded or not.
  return (
    <View>
      <SectionTitle action={rounds.length > MOST_AT_FIRST && fold}>بنود العمل في كل عهدة</SectionTitle>
      <View style={styles.rounds}>
        {(isUnfolded ? rounds : rounds.slice(-MOST_AT_FIRST)).map((round) => (
          <Round
            key={round.batchId}
            round={round}
            isLast={round === rounds.at(-1)}
            isEdited={round.batchId === edited}
            onEdit={canEdit ? () => setEdited(round.batchId) : undefined}
            onDone={() => setEdited(undefined)}
          />
        ))}
      </View>
    </View>
  )
}

type RoundProps = {
  round: FundRoundRow
  isLast: boolean
  isEdited: boolean
  /**
   * Undefined when canEdit is false, and then the panel offers no action.
   */
  onEdit: (() => void) | undefined
  onDone: () => void
}

function Round({ round, isLast, isEdited, onEdit, onDone }: RoundProps) {
  const { number, date, items, untagged, untaggedSpent } = round
  const label = items.length > 0 ? 'عدّل البنود' : 'أضف بنود العمل'
  // The action goes away while the editor is open, which brings its own save and cancel. The row
  // for spending under no work item shows only beside named items: without them it would stand
  // alone and split nothing.
  return (
    <Panel
      title={`عهدة رقم ${number}`}
      hint={formatDayShort(date)}
      action={onEdit && !isEdited ? { label, onPress: onEdit } : undefined}
    >
      <RoundFigures round={round} isLast={isLast} />
      {isEdited ? (
        <RoundEditor round={round} onDone={onDone} />
      ) : (
        items.map((item) => <WorkItemLine key={item.id} item={item} />)
      )}
      {!isEdited && items.length > 0 && untagged.length > 0 && (
        <PanelRow title={NO_WORK_ITEM} trailing={<Amount value={untaggedSpent} />} />
      )}
    </Panel>
  )
}

function RoundFigures({ round, isLast }: Pick<RoundProps, 'round' | 'isLast'>) {
  const { c } = useTheme()
  // carried and closing are signed, and below zero means a shortfall. They are shown without the
  // sign, so the label has to say which of the two it is.
  const { carried, received, returned, spent, earned, closing } = round
  const left = isLast ? 'الفائض' : 'فائض رُحّل للتالية'
  const missing = isLast ? 'العجز على العميل' : 'عجز رُحّل للتالية'
  // Earned and returned money take a place only when above zero, while received, spent and closing
  // always show. A closing of -200 is written as 200 under the shortfall label, in the debt
  // colour.
  const figures = [
    { label: 'المستلم', amount: received },
    { label: 'المصروف الفعلي', amount: spent },
    ...(earned > 0 ? [{ label: 'أتعابك', amount: earned }] : []),
    ...(returned > 0 ? [{ label: 'أُعيد إلى العميل', amount: returned }] : []),
    {
      label: closing < 0 ? missing : left,
      amount: Math.abs(closing),
      tone: closing < 0 ? c.debt : undefined,
    },
  ]
  // What came from the round before is put in front, so the figures read from the opening balance
  // to the closing one. A carried 0 is left out.
  if (carried !== 0) {
    figures.unshift({ label: carried > 0 ? 'مرحّل من قبلها' : 'عجز من قبلها', amount: Math.abs(carried) })
  }
  // Three figures share one row, and from the fourth on they go two to a row. The label serves as
  // the key, so no two figures of a round may have the same one.
  return (
    <View style={styles.figures}>
      {figures.map((figure) => (
        <View key={figure.label} style={[styles.figure, figures.length > 3 && styles.half]}>
          <LabelledAmount {...figure} />
        </View>
      ))}
    </View>
  )
}

function WorkItemLine({ item }: { item: FundRoundItem }) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const written = (amount: MoneyAmount) => formatMoney(amount, decimals)
  const { name, qty, unit = '', planned, spent, left } = item
  // A missing quantity or plan yields false and is filtered out before joining, so an item with
  // neither shows only what was spent. The trim drops the space left after a quantity without a
  // unit.
  const parts = [
    qty !== undefined && `${formatNumber(qty)} ${unit}`.trim(),
    planned !== undefined && `المخطط ${written(planned)}`,
    `صُرف ${written(spent)}`,
  ]
  // Without a plan there is nothing to compare with, so nothing trails. A plan of 0 still counts
  // as one. With 1000 planned and 1200 spent, a left of -200 is written as 200 over.
  return (
    <PanelRow
      title={name}
      subtitle={parts.filter(Boolean).join(' · ')}
      subtitleLines={2}
      trailing={
        planned === undefined ? undefined : (
          <Text bold size={13} tone={left < 0 ? c.debt : c.inkSoft}>
            {left < 0 ? `زاد بـ ${written(-left)}` : `باقٍ ${written(left)}`}
          </Text>
        )
      }
    />
  )
}

/**
 * At a basis of 40% two figures fit in a row and a third would need 120%, so it wraps. flexGrow
 * then stretches the two over the full width.
 */
const styles = StyleSheet.create({
  rounds: { gap: 14 },
  figures: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, paddingHorizontal: 14, paddingBottom: 14 },
  figure: { flexDirection: 'row', flexGrow: 1, flexBasis: 0 },
  half: { flexBasis: '40%' },
})
