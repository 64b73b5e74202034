/*
 * Shows what was agreed, received, returned, used for rent and kept of a lease's deposit, along
 * with its incomplete moves, and offers the moves that make sense now. DepositPanel reads the
 * totals from the view and decides once whether this user may move deposits, for both the tiles
 * and the removal buttons. A tile writes nothing itself: it passes its kind to open, which picks
 * the page's sheet. The one write started here is the removal of an incomplete move, after a
 * question.
 */
import { StyleSheet, View } from 'react-native'

import { removeDepositMove } from '@/books/rentals/deposits'
import type { RecordId } from '@/core/records/record'
import { DEPOSIT_MOVE_LABEL, type DepositMove, type DepositMoveKind } from '@/core/rentals/leaseDeposits'
import { formatDayShort } from '@/core/values/days'
import { FactsCard } from '@/features/parties/facts/FactsCard'
import { depositFacts, moneyLine } from '@/features/rentals/leaseFacts'
import { showAlert } from '@/platform/device/alerts'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import type { LeaseView } from '@/store/views/rentals'
import { useSettings } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { HeaderPill } from '@/ui/controls/HeaderPill'
import { type PageAction, ProjectActions } from '@/ui/controls/ProjectActions'
import { alertRefusal } from '@/ui/notices/refusals'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { LeaseSheetName } from './LeasePage'

type DepositPanelProps = { view: LeaseView; open: (sheet: LeaseSheetName) => void }

/** The tenant's money that the owner holds in trust. */
export function DepositPanel({ view, open }: DepositPanelProps) {
  const settings = useSettings()
  const mayMove = useMayMoveDeposits()
  const { lease, deposit } = view
  const { received, returned, toRent, kept, held, incomplete } = deposit
  const agreed = lease.deposit ?? 0
  // The panel disappears only if nothing was agreed, nothing was recorded and the user may not
  // move deposits. Whoever may still sees it empty, to record a first one.
  if (agreed === 0 && Object.keys(lease.deposits ?? {}).length === 0 && !mayMove) return null

  const moved = [
    [DEPOSIT_MOVE_LABEL.in, received],
    [DEPOSIT_MOVE_LABEL.out, returned],
    [DEPOSIT_MOVE_LABEL.rent, toRent],
    [DEPOSIT_MOVE_LABEL.kept, kept],
  ] as const
  // The agreed and held amounts lead. Of the four totals only those that are not zero follow: 1000
  // received and 200 kept, with the rest at zero, add two lines.
  const facts = [
    ...depositFacts({ deposit: agreed, depositHeld: held }, settings),
    ...moved.flatMap(([label, amount]) => (amount === 0 ? [] : moneyLine(label, amount, settings))),
  ]
  return (
    <TourAnchor id="lease.deposit">
      <FactsCard title="التأمين" icon="safe-square" facts={facts}>
        {incomplete.map(({ id, move }) => (
          <IncompleteMove key={id} leaseId={lease.id} id={id} move={move} mayRemove={mayMove} />
        ))}
        {mayMove && <DepositTiles view={view} open={open} />}
      </FactsCard>
    </TourAnchor>
  )
}

/** Whoever keeps the books moves deposits. A damage is a sale as well. */
function useMayMoveDeposits(): boolean {
  const { manageExpenses, seeReports } = useCapabilities()
  // useViewAs is a hook, so it stands first; behind an && it would be skipped on some renders.
  return useViewAs() === null && manageExpenses && seeReports
}

function DepositTiles({ view: { lease, deposit, owed }, open }: DepositPanelProps) {
  const { sell } = useCapabilities()
  const { held, received } = deposit
  // The kind serves as key, as index of the label and as name of the sheet, which works because
  // LeaseSheetName includes the kinds of moves.
  const tile = (kind: DepositMoveKind, icon: PageAction['icon']): PageAction => ({
    key: kind,
    label: DEPOSIT_MOVE_LABEL[kind],
    icon,
    onPress: () => open(kind),
  })
  // Makes receiving stand out while a deposit was agreed and none has come in. With 500 agreed, a
  // first 100 received ends that.
  const isAwaited = received === 0 && (lease.deposit ?? 0) > 0
  // Receiving is offered at any time; the other moves need money in hand. With 300 held, nothing
  // owed and no right to sell, the tiles are receiving and returning.
  const tiles = [
    { ...tile('in', 'import'), strong: isAwaited },
    ...(held > 0 ? [tile('out', 'export')] : []),
    ...(held > 0 && owed > 0 ? [tile('rent', 'bill-check')] : []),
    ...(held > 0 && sell ? [tile('kept', 'danger-triangle')] : []),
  ]
  return (
    <View style={styles.tiles}>
      <ProjectActions tiles={tiles} />
    </View>
  )
}

type IncompleteMoveProps = { leaseId: RecordId; id: RecordId; move: DepositMove; mayRemove: boolean }

function IncompleteMove({ leaseId, id, move, mayRemove }: IncompleteMoveProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  // A failed removal is caught here and shown, since the button that starts it does not wait for
  // the result.
  const remove = () => removeDepositMove(leaseId, id).catch((error) => alertRefusal(error, 'تعذّر الحذف'))
  // Only the second button removes anything; the first just closes the question.
  const ask = () =>
    showAlert({
      title: 'إزالة السجل؟',
      message: 'هذا السجل لا يُحسب في شيء، لأن مستنده حُذف أو لم يُحفظ.',
      buttons: [
        { text: 'رجوع', style: 'cancel' },
        { text: 'إزالة', style: 'destructive', onPress: remove },
      ],
    })
  const { kind, date, amount } = move
  return (
    <View style={[styles.incomplete, { borderColor: c.ruleSoft }]}>
      <View style={styles.words}>
        <Text bold>سجل غير مكتمل</Text>
        <Text size={12.5} tone={c.warn}>
          {[DEPOSIT_MOVE_LABEL[kind], formatDayShort(date), written(amount)].join(' · ')}
        </Text>
      </View>
      {mayRemove && <HeaderPill icon="trash-bin-trash" label="إزالة" onPress={ask} />}
    </View>
  )
}

const styles = StyleSheet.create({
  tiles: { padding: 12 },
  incomplete: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1 },
})
