/*
 * Lists the records that a scope and its ids lead to, lets the user tick them, and hands the
 * ticked ones to a bulk run. The candidates are first cut down to what his capabilities allow, and
 * the ticks, the link for all and the count on the button work on those rows alone. The run
 * reports back as progress and then as a result: while there is progress the rows are locked and
 * the delete button gives way to the progress card, and when the run ends the ticks are cleared.
 */
import { router } from 'expo-router'
import { useEffect, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { DeleteCandidate } from '@/core/trash/deleteCandidates'
import { deletionLabel } from '@/core/trash/preflight'
import { leftToRight } from '@/core/values/arabicText'
import { formatDayShort } from '@/core/values/days'
import { useRecord } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useDeleteCandidates } from '@/store/views/deleteCandidates'
import { useSetting } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
import { TextLink } from '@/ui/forms/TextLink'
import { EmptyState } from '@/ui/page/EmptyState'
import { goBack } from '@/ui/page/goBack'
import { Loading } from '@/ui/page/Loading'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { PanelList } from '@/ui/panels/PanelList'
import { PanelRow } from '@/ui/panels/PanelRow'
import type { ListHandle } from '@/ui/rows/RecordList'
import { SelectMark } from '@/ui/rows/SelectMark'
import { useMoneyFigure } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { ProgressCard, ResultCard } from './runCards'
import { useBulkRun } from './useBulkRun'
import { useRowChoice } from './useRowChoice'

/**
 * Kept outside the component, so that the list is given the same function on each render.
 */
const amountOf = ({ amount }: DeleteCandidate) => amount

type DeleteManyProps = {
  scope: string | undefined
  /** Of the documents, or of the one customer. They are only ever looked up. */
  ids: readonly RecordId[]
  /** The user came to delete all of it, so all is ticked at first. Nothing runs before he taps and agrees. */
  startsChosen: boolean
}

/** Deletes a set of records in one go, into one group of the trash. */
export function DeleteMany({ scope, ids, startsChosen }: DeleteManyProps) {
  const candidates = useDeleteCandidates(scope, ids)
  // A hook has to be called on every render, so another scope passes undefined instead of skipping
  // the call. There is then no customer, and with him the subtitle and the group label fall away.
  const customer = useRecord('customers', scope === 'customer' ? ids[0] : undefined)
  const can = useCapabilities()
  // A candidate that names no capability in `needs` is shown to everyone; the others need the one
  // they name. Without candidates the rows are an empty list.
  const rows = candidates?.filter(({ needs }) => !needs || can[needs]) ?? NO_ROWS
  // While the candidates are missing this compares 0 with 0 and is false, so a list still loading
  // is not taken for one that was cut down.
  const isPart = rows.length < (candidates?.length ?? 0)
  // Who may not delete all of it would only take the payments off what stays.
  const choice = useRowChoice(startsChosen && !isPart)
  const groupLabel = customer ? `مسح سجل ${customer.name}` : undefined
  // The ticks are cleared after a failed run too. What is still in the list must be ticked again
  // before another deletion, and with no ticks left the button that leaves the page can appear.
  const { progress, result, ask, stop } = useBulkRun({ groupLabel, onEnded: () => choice.setAll(false) })
  const isViewing = useViewAs() !== null
  const { bottom } = useSafeAreaInsets()

  const list = useRef<ListHandle>(null)
  // The result card sits in the head of the list, which may be scrolled out of sight when a run
  // ends. Each new result object scrolls up again, even if it tells the same as the one before.
  useEffect(() => {
    if (result) list.current?.scrollToTop()
  }, [result])

  // Taken from the rows and not from the choice alone: the choice may stand for "all", which says
  // yes to keys that have no row, so only the rows decide what can be deleted.
  const targets = rows.filter(({ key }) => choice.has(key)).map(({ target }) => target)
  // This holds for an empty list too, but the link that reads it is then hidden by mayChoose.
  const hasAll = targets.length === rows.length
  const mayChoose = rows.length > 0 && !progress
  // After a run, or during one, an empty list is what the run left behind, so the text about
  // nothing to delete is held back.
  const hasRun = Boolean(progress || result)
  // The page behind this one may be his.
  const isGone = scope === 'customer' && !customer

  return (
    <Screen>
      <PageHeader
        title="حذف عدة مستندات"
        subtitle={customer?.name}
        back
        action={
          mayChoose && (
            <TextLink label={hasAll ? 'إلغاء الكل' : 'تحديد الكل'} onPress={() => choice.setAll(!hasAll)} />
          )
        }
      />
      {candidates ? (
        <PanelList
          ref={list}
          rows={rows}
          keyOf={({ key }) => key}
          amountOf={amountOf}
          head={
            <>
              {result && (
                <View style={styles.above}>
                  <ResultCard result={result} />
                </View>
              )}
              {isPart && <Muted style={styles.above}>يظهر هنا ما لديك صلاحية حذفه فقط.</Muted>}
            </>
          }
          empty={
            hasRun || isPart ? null : (
              <EmptyState icon="file-text" title="لا مستندات للحذف" body="لعلها حُذفت من قبل." />
            )
          }
        >
          {(candidate) => (
            <CandidateRow
              candidate={candidate}
              isChosen={choice.has(candidate.key)}
              disabled={!mayChoose}
              onPress={() => choice.toggle(candidate.key)}
            />
          )}
        </PanelList>
      ) : (
        <Loading />
      )}
      <View style={[styles.foot, { paddingBottom: bottom + 12 }]}>
        {progress && <ProgressCard progress={progress} onStop={stop} />}
        {!progress && result && targets.length === 0 && (
          <Button onPress={isGone ? leaveForList : () => goBack('/invoices')}>تم</Button>
        )}
        {mayChoose && targets.length > 0 && !isViewing && (
          <Button variant="danger" onPress={() => ask(targets)}>
            {deletionLabel(targets.length, targets[0]?.kind)}
          </Button>
        )}
      </View>
    </Screen>
  )
}

/**
 * dismissTo closes pages until it reaches the customer list, whereas a push would leave them all
 * underneath.
 */
const leaveForList = () => router.dismissTo('/customers')

type CandidateRowProps = {
  candidate: DeleteCandidate
  isChosen: boolean
  disabled: boolean
  onPress: () => void
}

function CandidateRow({ candidate, isChosen, disabled, onPress }: CandidateRowProps) {
  // An amount of 0 is still written; only an undefined one leaves its place empty.
  const { title, sub, date, amount } = candidate
  const write = useMoneyFigure(useSetting('decimals'))
  // The filter drops a missing part together with its separator. With neither a date nor a sub the
  // text is empty, and the row gets undefined instead.
  const subtitle = [date && formatDayShort(date), sub].filter(Boolean).join(' · ')
  // Only the shown title has its number passed through leftToRight, as "#12" would be in a title
  // that contains it. The accessibility label keeps the plain title.
  return (
    <PanelRow
      title={title.replace(/#\S+/, leftToRight)}
      subtitle={subtitle || undefined}
      accessibilityLabel={[title, subtitle].filter(Boolean).join('، ')}
      checked={isChosen}
      disabled={disabled}
      onPress={onPress}
      leading={<SelectMark on={isChosen} />}
      trailing={amount !== undefined && <Num bold>{write(amount)}</Num>}
    />
  )
}

const styles = StyleSheet.create({
  above: { paddingHorizontal: 16, paddingBottom: 12 },
  foot: { paddingHorizontal: 16, paddingTop: 12 },
})
