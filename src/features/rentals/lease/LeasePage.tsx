/** One lease from the owner's side: what the tenant owes, what was agreed, his deposit, and his rent bills. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { DepositMoveKind } from '@/core/rentals/leaseDeposits'
import { LEASE_STATE_LABEL, type LeaseState, leaseState } from '@/core/rentals/leases'
import { formatDay } from '@/core/values/days'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { FactsCard } from '@/features/parties/facts/FactsCard'
import { openProperty, openTenant } from '@/features/rentals/rentalPages'
import { useMayManageRentals } from '@/features/rentals/useMayManageRentals'
import { useCurrentDay } from '@/store/views/currentDay'
import { useMoneyText } from '@/store/views/moneyText'
import type { LeaseView } from '@/store/views/rentals'
import { useSettings } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { BalanceCard } from '@/ui/panels/figures'
import { Quiet } from '@/ui/panels/Panel'
import { PanelStack, type StackedPanel } from '@/ui/panels/PanelStack'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Tone } from '@/ui/theme/tones'
import { BillRow } from './BillRow'
import { DepositPanel } from './DepositPanel'
import { LeaseActions } from './LeaseActions'
import { leaseTerms } from './leaseTerms'
import { DepositSheet } from './sheets/DepositSheet'
import { EndSheet } from './sheets/EndSheet'
import { RenewSheet } from './sheets/RenewSheet'

/**
 * The kinds of deposit moves are names of sheets themselves, so a deposit tile can open its sheet
 * by its kind.
 */
export type LeaseSheetName = 'renew' | 'end' | DepositMoveKind

/**
 * Typed over the whole of LeaseState, so a new state does not compile until it has a tone.
 */
const STATE_TONE: Readonly<Record<LeaseState, Tone>> = {
  upcoming: 'neutral',
  active: 'paid',
  ending: 'warn',
  overrun: 'debt',
  ended: 'neutral',
}

/**
 * Holds the one piece of state of the page: which sheet is open. LeaseActions and DepositPanel set
 * it through open, and the sheets clear it through close, so two sheets are never open together.
 * The deposit sheet is keyed by its kind, so that another kind starts with a fresh form.
 * useBillsPanel is called within the markup but is a hook, so it must stay unconditional.
 */
export function LeasePage({ view, asksToRenew }: { view: LeaseView; asksToRenew: boolean }) {
  const mayManage = useMayManageRentals()
  // The wish to renew is read only as the first value. Closing the sheet therefore keeps it
  // closed, though the prop is still true. Without the right to manage, the page starts with no
  // sheet.
  const [sheet, open] = useState<LeaseSheetName | undefined>(asksToRenew && mayManage ? 'renew' : undefined)
  const close = () => open(undefined)
  const { lease, title } = view
  return (
    <Screen>
      <PageHeader title={lease.customerName} subtitle={title} back />
      <PanelStack
        panels={[useBillsPanel(view)]}
        head={
          <View style={styles.head}>
            <Standing view={view} />
            <TourAnchor id="lease.actions">
              <LeaseActions view={view} open={open} />
            </TourAnchor>
            <Terms view={view} />
            <DepositPanel view={view} open={open} />
          </View>
        }
      />
      {sheet === 'renew' && <RenewSheet lease={lease} onClose={close} />}
      {sheet === 'end' && <EndSheet lease={lease} onClose={close} />}
      {sheet && sheet !== 'renew' && sheet !== 'end' && (
        <DepositSheet key={sheet} kind={sheet} view={view} onClose={close} />
      )}
      <ModuleTour id="lease" />
    </Screen>
  )
}

/**
 * The late rent is worded as a part of what is owed, not as an addition to it. It appears only
 * above zero, and the problem of a held rent only if there is one.
 */
function Standing({ view: { lease, owed, late, heldProblem } }: { view: LeaseView }) {
  const { c } = useTheme()
  const written = useMoneyText()
  // The state is worked out for the current day, not read from the lease, so a lease can change
  // its chip without being written.
  const state = leaseState(lease, useCurrentDay())
  return (
    <TourAnchor id="lease.tiles">
      <BalanceCard
        head={<Chip tone={STATE_TONE[state]}>{LEASE_STATE_LABEL[state]}</Chip>}
        label="المستحق على المستأجر"
        amount={owed}
        tone={owed > 0 ? c.debt : c.ink}
      >
        {late > 0 && (
          <Text bold size={13} tone={c.debt}>
            {`منها إيجار متأخر ${written(late)}`}
          </Text>
        )}
        {heldProblem && (
          <Text size={13} tone={c.warn}>
            {`${heldProblem} افتح الفترة من «بداية الدفاتر وإقفالها» لتصدر.`}
          </Text>
        )}
      </BalanceCard>
    </TourAnchor>
  )
}

function Terms({ view }: { view: LeaseView }) {
  const settings = useSettings()
  const today = useCurrentDay()
  const { lease, property } = view
  // Drops notes that are missing or empty, so that the card adds no blank line. The reason for
  // ending comes before the general note.
  const notes = [lease.endNote && `سبب الإنهاء: ${lease.endNote}`, lease.note].filter(Boolean)
  return (
    <FactsCard
      title="عقد الإيجار"
      icon="home-smile"
      facts={leaseTerms(view, today, settings)}
      links={{
        // The tenant's link is always given. The unit's is made only if the view has a property,
        // because its handler reads that property's id.
        المستأجر: () => openTenant(lease.customerId),
        الوحدة: property && (() => openProperty(property.id)),
      }}
    >
      {notes.length > 0 && <Quiet>{notes.join('\n')}</Quiet>}
    </FactsCard>
  )
}

/**
 * Gives the bills last to first. Copying with toReversed matters: reverse would turn round the
 * array inside the view, which LeaseActions also receives. A count of zero becomes undefined, so
 * the head is given no number. The empty text promises a date only if a next rent exists and no
 * problem holds it back.
 */
function useBillsPanel({ bills, next, heldProblem }: LeaseView): StackedPanel {
  const { dateFormat } = useSettings()
  return {
    key: 'bills',
    tourId: 'lease.bills',
    head: { title: 'فواتير الإيجار', icon: 'bill-list', count: bills.length || undefined },
    rows: bills.toReversed().map((bill) => ({
      key: bill.invoice.id,
      draw: () => (
        <BillRow
          bill={bill}
          onOpen={() => router.push({ pathname: '/invoice/[id]', params: { id: bill.invoice.id } })}
        />
      ),
    })),
    empty: (
      <Quiet>
        {next && !heldProblem
          ? `تصدر أول فاتورة إيجار في ${formatDay(next.start, dateFormat)}.`
          : 'لا فواتير إيجار على هذا العقد.'}
      </Quiet>
    ),
  }
}

const styles = StyleSheet.create({ head: { gap: 14, paddingHorizontal: 16, paddingBottom: 14 } })
