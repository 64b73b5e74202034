/** The register of cheques: what is pending and when it falls due, a new one, and the end of each. */
import { useMemo, useRef, useState } from 'react'
import { type ScrollView, StyleSheet } from 'react-native'

import { type Cheque, chequeSummary } from '@/core/money/cheques'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { AccountPaymentSheet } from '@/features/parties/AccountPaymentSheet'
import { IssuedChequeSheet } from '@/features/parties/IssuedChequeSheet'
import { useCurrentDay } from '@/store/views/currentDay'
import { useCheques } from '@/store/views/lists'
import { IconButton } from '@/ui/controls/IconButton'
import { Segmented } from '@/ui/controls/Segmented'
import { LineIcon } from '@/ui/icons/LineIcon'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { UndoBar } from '@/ui/notices/UndoBar'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { closeSwipes } from '@/ui/rows/openRow'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ChequeForm } from './ChequeForm'
import { ChequeRow } from './ChequeRow'
import { ChequeTiles } from './ChequeTiles'
import { CHEQUE_TABS, type ChequeTab, chequesOnTab } from './chequeTabs'
import { PartyChooser } from './PartyChooser'
import { useClearing } from './useClearing'
import { type ChequeActions, useRegisterActions } from './useRegisterActions'

export function Cheques({ toClear }: { toClear?: RecordId }) {
  const { c } = useTheme()
  const today = useCurrentDay()
  const cheques = useCheques()
  const summary = useMemo(() => chequeSummary(cheques, today), [cheques, today])
  const [tab, setTab] = useState<ChequeTab>('pending')
  const [isAdding, setAdding] = useState(false)

  // The form and the chooser open above the list, which may have been scrolled far down.
  const scroll = useRef<ScrollView>(null)
  const showTop = () => scroll.current?.scrollTo({ y: 0 })
  const { clearing, start, chooseParty, end } = useClearing(toClear, showTop)
  const { actionsOf, deleted, restore, forgetDeleted } = useRegisterActions(start)

  const openForm = () => {
    setAdding(true)
    showTop()
  }
  const closeForm = () => setAdding(false)
  const showSaved = () => {
    closeForm()
    if (tab !== 'all') setTab('pending')
  }

  const formButton = (
    <TourAnchor id="cheques.new">
      <IconButton label={isAdding ? 'إغلاق' : 'تسجيل صك'} onPress={isAdding ? closeForm : openForm}>
        <LineIcon name={isAdding ? 'close' : 'plus'} size={20} color={c.inkSoft} />
      </IconButton>
    </TourAnchor>
  )

  return (
    <Screen>
      <PageHeader title="الصكوك" subtitle="أوراق القبض والدفع، ومتى تُصرف" back action={formButton} />
      <FormScroll ref={scroll} onScrollBeginDrag={closeSwipes} contentContainerStyle={styles.page}>
        <ChequeTiles summary={summary} />
        {isAdding && <ChequeForm onSaved={showSaved} onClose={closeForm} />}
        {clearing && !clearing.partyId && (
          <PartyChooser
            key={clearing.cheque.id}
            kind={clearing.cheque.kind}
            onChoose={chooseParty}
            onClose={end}
          />
        )}
        <Segmented options={CHEQUE_TABS} value={tab} onChange={setTab} />
        {cheques ? (
          <ChequeList
            cheques={cheques}
            tab={tab}
            today={today}
            actionsOf={actionsOf}
            onAdd={isAdding ? undefined : openForm}
          />
        ) : (
          <LoadingCard />
        )}
      </FormScroll>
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
    </Screen>
  )
}

type ChequeListProps = {
  cheques: readonly Cheque[]
  tab: ChequeTab
  today: IsoDay
  actionsOf: (cheque: Cheque) => ChequeActions
  onAdd: (() => void) | undefined
}

function ChequeList({ cheques, tab, today, actionsOf, onAdd }: ChequeListProps) {
  const listed = useMemo(() => chequesOnTab(cheques, tab), [cheques, tab])
  if (cheques.length === 0) {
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
  if (listed.length === 0) return <EmptyState icon="calendar" title="لا صكوك هنا" body="لا صك بهذه الحالة." />

  return listed.map((cheque, place) => {
    const row = <ChequeRow key={cheque.id} cheque={cheque} today={today} actions={actionsOf(cheque)} />
    if (place > 0) return row
    return (
      <TourAnchor key={cheque.id} id="cheques.list">
        {row}
      </TourAnchor>
    )
  })
}

function ClearingSheet({ partyId, ...sheet }: { cheque: Cheque; partyId: RecordId; onClose: () => void }) {
  if (sheet.cheque.kind === 'received') return <AccountPaymentSheet customerId={partyId} {...sheet} />
  return <IssuedChequeSheet supplierId={partyId} {...sheet} />
}

// The last row must come clear of the undo bar.
const styles = StyleSheet.create({ page: { gap: 12, paddingHorizontal: 16, paddingBottom: 150 } })
