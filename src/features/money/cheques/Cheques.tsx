/** The register of cheques: what is pending and when it falls due, a new one, and the end of each. */
import { router } from 'expo-router'
import { useMemo, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { type Cheque, chequeSummary } from '@/core/money/cheques'
import type { RecordId } from '@/core/records/record'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { AccountPaymentSheet } from '@/features/parties/AccountPaymentSheet'
import { IssuedChequeSheet } from '@/features/parties/IssuedChequeSheet'
import { useCurrentDay } from '@/store/views/currentDay'
import { useCheques } from '@/store/views/lists'
import { IconButton } from '@/ui/controls/IconButton'
import { Segmented } from '@/ui/controls/Segmented'
import { LineIcon } from '@/ui/icons/LineIcon'
import { UndoBar } from '@/ui/notices/UndoBar'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { type ListHandle, RecordList } from '@/ui/rows/RecordList'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ChequeForm, type ChequeFormHandle } from './ChequeForm'
import { ChequeRow } from './ChequeRow'
import { ChequeTiles } from './ChequeTiles'
import { CHEQUE_TABS, type ChequeTab, chequesOnTab } from './chequeTabs'
import { PartyChooser } from './PartyChooser'
import type { BegunCheque } from './useChequeForm'
import { useClearing } from './useClearing'
import { useRegisterActions } from './useRegisterActions'

type ChequesProps = {
  /**
   * A cheque that another page wants cleared. `useClearing` starts on it once its record is found,
   * and only if it is still open.
   */
  toClear?: RecordId
  /** Opens the form with it. */
  begun?: BegunCheque
}

/**
 * Brings the register together: the tab, the form, the clearing and the last deletion each have
 * their own state, and the list is redrawn from them. Clearing runs in two steps. Without a party,
 * PartyChooser stands above the list; as soon as `clearing` has a `partyId`, the chooser goes and
 * ClearingSheet opens in its place.
 */
export function Cheques({ toClear, begun }: ChequesProps) {
  const { c } = useTheme()
  const today = useCurrentDay()
  const cheques = useCheques()
  // Depends on the day as well as on the cheques, since overdue and due this week shift when the
  // day turns, even if no cheque changes.
  const summary = useMemo(() => chequeSummary(cheques, today), [cheques, today])
  const [tab, setTab] = useState<ChequeTab>('pending')
  // Holds the starting values of the form and tells whether it is open: undefined is closed, `{}`
  // is open and blank. `begun` is read on the first render only, so a later change of the prop
  // does not open the form.
  const [adding, setAdding] = useState(begun)
  const isAdding = adding !== undefined

  // The form and the chooser open above the list, which may have been scrolled far down.
  const list = useRef<ListHandle>(null)
  const showTop = () => list.current?.scrollToTop()
  const { clearing, start, chooseParty, end } = useClearing(toClear, showTop)
  // Takes `start` from `useClearing`, so the button in a row and a cheque sent from another page
  // go the same way, with the same check of permissions.
  const { actionsOf, deleted, restore, forgetDeleted } = useRegisterActions(start)

  const openForm = () => {
    // A blank object rather than `begun`, so a form opened by hand does not bring back what
    // another page had sent.
    setAdding({})
    showTop()
  }
  const form = useRef<ChequeFormHandle>(null)
  const closeForm = () => {
    setAdding(undefined)
    // Loading the page again would begin the same one anew.
    if (begun) router.setParams({ kind: undefined, partyId: undefined, amount: undefined })
  }
  const showSaved = () => {
    closeForm()
    // The tabs of ended cheques give way to the pending one. `all` may stay, since it filters
    // nothing out.
    if (tab !== 'all') setTab('pending')
  }

  // One button opens and closes. Closing goes through the form's own handle and not straight to
  // `closeForm`, which would drop the form without asking it.
  const formButton = (
    <TourAnchor id="cheques.new">
      <IconButton
        label={isAdding ? 'إغلاق' : 'تسجيل صك'}
        onPress={isAdding ? () => form.current?.close() : openForm}
      >
        <LineIcon name={isAdding ? 'close' : 'plus'} size={20} color={c.inkSoft} />
      </IconButton>
    </TourAnchor>
  )

  // An undefined `cheques` is passed on as undefined, not as an empty list.
  const listed = useMemo(() => cheques && chequesOnTab(cheques, tab), [cheques, tab])
  // The form and the chooser scroll with the list as part of its head, which is why opening them
  // calls `showTop`. The chooser is keyed by the cheque, so starting on another cheque discards a
  // party picked for the one before.
  const head = (
    <View style={styles.head}>
      <ChequeTiles summary={summary} />
      {isAdding && <ChequeForm ref={form} begun={adding} onSaved={showSaved} onClose={closeForm} />}
      {clearing && !clearing.partyId && (
        <PartyChooser
          key={clearing.cheque.id}
          kind={clearing.cheque.kind}
          onChoose={chooseParty}
          onClose={end}
        />
      )}
      <Segmented options={CHEQUE_TABS} value={tab} onChange={setTab} />
    </View>
  )

  // `isFirst` is true only for a register known to hold nothing: an undefined list compares false
  // with 0. The undo bar is keyed by the deleted cheque, so a second deletion mounts a new bar
  // instead of reusing the one on show.
  return (
    <Screen>
      <PageHeader title="الصكوك" subtitle="أوراق القبض والدفع، ومتى تُصرف" back action={formButton} />
      <RecordList
        ref={list}
        hasFields
        rows={listed}
        keyOf={({ id }) => id}
        tourId="cheques.list"
        head={head}
        foot={<View style={styles.undoRoom} />}
        empty={<NoCheques isFirst={cheques?.length === 0} onAdd={isAdding ? undefined : openForm} />}
      >
        {(cheque) => (
          <View style={styles.row}>
            <ChequeRow cheque={cheque} today={today} actions={actionsOf(cheque)} />
          </View>
        )}
      </RecordList>
      {clearing?.partyId && (
        <ClearingSheet cheque={clearing.cheque} partyId={clearing.partyId} onClose={end} />
      )}
      {deleted && (
        <UndoBar
          key={deleted.id}
          message="حُذف الصك"
          onUndo={() => restore(deleted)}
          onDismiss={forgetDeleted}
        />
      )}
      {cheques && <ModuleTour id="cheques" />}
    </Screen>
  )
}

/**
 * Tells an empty register from an empty tab. Only the first invites a new cheque, and `onAdd` is
 * undefined while the form is already open.
 */
function NoCheques({ isFirst, onAdd }: { isFirst: boolean; onAdd: (() => void) | undefined }) {
  if (!isFirst) return <EmptyState icon="calendar" title="لا صكوك هنا" body="لا صك بهذه الحالة." />
  return (
    <EmptyState
      icon="calendar"
      title="لا صكوك بعد"
      body="سجّل صكوكك، ويذكّرك التطبيق بمواعيدها."
      action="تسجيل صك"
      onAction={onAdd}
    />
  )
}

/**
 * `partyId` must belong to the side that the kind implies, as it is passed on as a customer for a
 * received cheque and as a supplier for an issued one. The cheque and `onClose` go through
 * unchanged.
 */
function ClearingSheet({ partyId, ...sheet }: { cheque: Cheque; partyId: RecordId; onClose: () => void }) {
  if (sheet.cheque.kind === 'received') return <AccountPaymentSheet customerId={partyId} {...sheet} />
  return <IssuedChequeSheet supplierId={partyId} {...sheet} />
}

const styles = StyleSheet.create({
  head: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 },
  row: { paddingBottom: 12 },
  // The last row must come clear of the undo bar.
  undoRoom: { height: 114 },
})
