/** Everything on the shelf that has expired or soon will, and what to do about it. */
import { router } from 'expo-router'
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { EXPIRY_WINDOWS, type ExpiringBatch, expirySummary } from '@/core/stock/expiry'
import { expiryCounts } from '@/core/stock/expiryWords'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { changeSettings } from '@/features/settings/changeSettings'
import { WriteOffSheet } from '@/features/stock/WriteOffSheet'
import { useCapabilities } from '@/store/team/capabilities'
import { useBatches, useExpiringBatches, useExpiryWindow } from '@/store/views/batches'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { PanelHead, type PanelHeadProps, PanelSlice } from '@/ui/panels/Panel'
import { Picker } from '@/ui/pickers/Picker'
import { RecordList } from '@/ui/rows/RecordList'
import { ExpiryRow } from './ExpiryRow'
import { type ExpiryGroup, type ExpiryItem, expiryItems } from './expiryItems'
import { WriteOffAll } from './WriteOffAll'
import { WriteOffUndo, type WrittenOff } from './WriteOffUndo'

/**
 * Keys have to be unique in the whole list. A group has at most one head, and there is at most one
 * write-off item, so the name of the group or kind is enough for those.
 */
const keyOf = (item: ExpiryItem) => {
  if (item.kind === 'row') return item.row.batch.id
  return item.kind === 'head' ? item.group : item.kind
}

const kindOf = ({ kind }: ExpiryItem) => kind

/**
 * Only a batch has a worth. Heads and the write-off bar give undefined, so they add no amount to
 * the list.
 */
const amountOf = (item: ExpiryItem) => (item.kind === 'row' ? item.row.value : undefined)

/** It follows the head of its panel. */
const FIRST_ROW = 1

export function Expiry() {
  const { manageSettings } = useCapabilities()
  // Counted in days. Below zero the page offers no picker, and the empty page speaks of having no
  // expiry days at all.
  const window = useExpiryWindow()
  const rows = useExpiringBatches()
  // Stays undefined while the batches load, so the list can tell loading from empty. The memo
  // keeps the same items when only a sheet or the undo bar changes.
  const items = useMemo(() => rows && expiryItems(rows), [rows])
  // The row whose sheet is open. Its quantity and days left fill the sheet in beforehand.
  const [writingOff, setWritingOff] = useState<ExpiringBatch>()
  // Set by the sheet for one batch and by the bar for all expired ones alike, so a later write-off
  // takes the place of an earlier one in the undo bar.
  const [writtenOff, setWrittenOff] = useState<WrittenOff>()

  // Each item draws its own slice of a panel, and the slices must join up: a head opens the panel,
  // and its last item closes it and adds the space below. The expired panel is closed by the
  // write-off bar, the other one by its last row.
  const draw = (item: ExpiryItem) => {
    if (item.kind === 'head') {
      return (
        <PanelSlice first>
          <PanelHead {...headOf(item.group, window)} count={item.count} />
        </PanelSlice>
      )
    }
    if (item.kind === 'writeOffAll') {
      return (
        <View style={styles.endOfPanel}>
          <PanelSlice last>
            <WriteOffAll rows={item.rows} onDone={setWrittenOff} />
          </PanelSlice>
        </View>
      )
    }
    return (
      <View style={item.isLast && styles.endOfPanel}>
        <PanelSlice last={item.isLast}>
          <ExpiryRow row={item.row} onWriteOff={() => setWritingOff(item.row)} />
        </PanelSlice>
      </View>
    )
  }

  // A batch is written off as expired only once its day has passed. With 0 days left it still
  // counts as damaged. The key on the undo bar changes with each write-off, so a new one starts a
  // fresh bar instead of taking over the state of the old.
  return (
    <Screen>
      <PageHeader title="قارب على الانتهاء" subtitle={rows && expiryCounts(expirySummary(rows))} back />
      <RecordList
        rows={items}
        keyOf={keyOf}
        kindOf={kindOf}
        amountOf={amountOf}
        tourId="expiry.list"
        firstRow={FIRST_ROW}
        head={manageSettings && window >= 0 ? <WindowPicker window={window} /> : null}
        empty={<NothingExpires window={window} />}
      >
        {draw}
      </RecordList>
      <WriteOffSheet
        visible={writingOff !== undefined}
        product={writingOff?.product}
        batchId={writingOff?.batch.id}
        qty={writingOff?.left}
        kind={writingOff && writingOff.daysLeft < 0 ? 'expired' : 'damaged'}
        onClose={() => setWritingOff(undefined)}
        onDone={setWrittenOff}
      />
      {writtenOff && (
        <WriteOffUndo key={writtenOff.moveIds[0]} {...writtenOff} onClose={() => setWrittenOff(undefined)} />
      )}
      {rows && <ModuleTour id="expiry" />}
    </Screen>
  )
}

/**
 * Only the second title depends on the window, as expired goods are listed however long ago their
 * day was.
 */
function headOf(group: ExpiryGroup, window: number): PanelHeadProps {
  if (group === 'expired') return { title: 'منتهي الصلاحية', icon: 'danger-triangle', tone: 'debt' }
  return { title: `ينتهي خلال ${window} يومًا`, icon: 'clock-circle', tone: 'warn' }
}

/** How long before its day a batch is listed here and warned of. */
function WindowPicker({ window }: { window: number }) {
  // The current window is added in case it is not among the offered ones, as the picker could not
  // show it otherwise, and the set drops it if it is. The comparison keeps the order numeric:
  // sorted as text, 100 would come before 30.
  const lengths = [...new Set([...EXPIRY_WINDOWS, window])].sort((a, b) => a - b)
  // The picker deals in text, so the days are turned into strings for it and back into a number
  // for the setting.
  return (
    <TourAnchor id="expiry.window" style={styles.head}>
      <Picker
        label="التنبيه قبل الانتهاء"
        flow={false}
        value={String(window)}
        options={lengths.map((days) => ({ value: String(days), label: `${days} يومًا` }))}
        onChange={(days) => changeSettings({ expiryWarnDays: Number(days) })}
      />
    </TourAnchor>
  )
}

function NothingExpires({ window }: { window: number }) {
  const batches = useBatches()
  const { seeCost } = useCapabilities()
  // While the batches still load, their length is undefined and not 0, so this text does not show
  // too early. The button for a new purchase is left out for whoever may not see costs.
  if (window < 0 || batches?.length === 0) {
    return (
      <EmptyState
        icon="calendar"
        title="لا تواريخ انتهاء بعد"
        body="اكتب تاريخ الانتهاء في فاتورة الشراء."
        action="فاتورة شراء جديدة"
        onAction={seeCost ? () => router.push('/purchase') : undefined}
      />
    )
  }
  return (
    <EmptyState
      icon="calendar"
      title="لا شيء قارب على الانتهاء"
      body={`لا يوجد صنف منتهي الصلاحية أو ينتهي خلال ${window} يومًا.`}
    />
  )
}

const styles = StyleSheet.create({
  head: { paddingHorizontal: 16, paddingBottom: 12 },
  endOfPanel: { paddingBottom: 12 },
})
