/*
 * Stacks the office home: three figures on top, then the actions, then the panels of what is
 * waiting or coming up. The day is passed in and handed on to the figures and the dated panels, so
 * they agree on what is late. The figures read their own data from the store, and the business
 * type decides which actions appear and whether quotes do.
 */
import { StyleSheet, View } from 'react-native'

import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { ComingRunsPanel } from '@/features/parties/recurring/ComingRunsPanel'
import { RepHomeCard } from '@/features/wholesale/RepHomeCard'
import { DueChequesPanel } from '@/shell/home/DueChequesPanel'
import { DueRunsPanel } from '@/shell/home/DueRunsPanel'
import { LatestInvoicesPanel } from '@/shell/home/LatestInvoicesPanel'
import { OnTheWayRows } from '@/shell/home/OnTheWayRows'
import { openDebts } from '@/shell/home/openDebts'
import { ProjectsPanel } from '@/shell/home/ProjectsPanel'
import { useBilledThisMonth, useOwedByCustomers } from '@/store/views/home'
import { useUnpaidInvoices } from '@/store/views/invoices'
import { useSetting, useWords } from '@/store/views/settings'
import { Card } from '@/ui/page/Card'
import { TourAnchor } from '@/ui/page/tourSlots'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Figure } from './Figure'
import { OfficeActions } from './OfficeActions'
import { RentalsPanel } from './RentalsPanel'
import { UnpaidPanel, WaitingQuotesPanel } from './waitingPanels'

/** The home of a business that bills a few clients and waits for them. */
export function OfficeHome({ today }: { today: IsoDay }) {
  // Rentals get their own set of actions and no panel for waiting quotes. The rentals panel is
  // placed for both kinds, as it checks for itself whether it applies.
  const isRentals = useSetting('businessType') === 'rentals'
  return (
    <>
      <TourAnchor id="home.hero">
        <OfficeFigures today={today} />
      </TourAnchor>
      <OfficeActions isRentals={isRentals} />
      <RepHomeCard />
      <OnTheWayRows />
      <ProjectsPanel />
      <UnpaidPanel today={today} />
      {!isRentals && <WaitingQuotesPanel today={today} />}
      <ComingRunsPanel shown={4} />
      <RentalsPanel />
      <DueChequesPanel today={today} />
      <DueRunsPanel today={today} />
      <LatestInvoicesPanel />
    </>
  )
}

/**
 * Only the amount owed can be pressed; it leads to the customers. The other two are plain figures.
 */
function OfficeFigures({ today }: { today: IsoDay }) {
  const { c } = useTheme()
  const currency = { decimals: useSetting('decimals'), symbol: useSetting('currencySymbol') }
  const owed = useOwedByCustomers()
  const unpaid = useUnpaidInvoices(today)
  // Stays undefined while the invoices load, so the figure shows as loading and not as zero. Only
  // the uncovered part of late invoices counts: with 100 open two days late and 50 not late yet,
  // the sum is 100.
  const overdue = unpaid && sumOf(unpaid, ({ invoice, lateDays }) => (lateDays > 0 ? invoice.uncovered : 0))
  // Zero takes the plain ink colour, since nothing owed is no warning.
  const debtTone = (amount: MoneyAmount | undefined) => (amount ? c.debt : c.ink)
  const hairline = <View style={[styles.hairline, { backgroundColor: c.rule }]} />
  return (
    <Card style={styles.figures}>
      <Figure
        {...currency}
        label={`لك عند ${useWords().customers}`}
        value={owed}
        tone={debtTone(owed)}
        onPress={openDebts}
      />
      {hairline}
      <Figure {...currency} label="تأخّر سداده" value={overdue} tone={debtTone(overdue)} />
      {hairline}
      <Figure {...currency} label="فوترت هذا الشهر" value={useBilledThisMonth(today)} tone={c.ink} />
    </Card>
  )
}

const styles = StyleSheet.create({
  figures: { flexDirection: 'row', paddingHorizontal: 4, paddingVertical: 16, borderRadius: 22 },
  hairline: { width: StyleSheet.hairlineWidth },
})
