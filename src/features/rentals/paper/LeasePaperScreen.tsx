/** A lease in short, as it is printed: the parties and the unit, the terms, and when each payment falls due. */
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { LEASE_SHEET_TITLE, leaseSheetView } from '@/core/rentals/leaseSheet'
import { formatDayShort } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { FactsCard } from '@/features/parties/facts/FactsCard'
import { DocSendBar } from '@/features/print/DocSendBar'
import { leaseJob } from '@/features/print/tradeJobs'
import { usePrinting } from '@/features/print/usePrinting'
import { LEASE_GONE } from '@/features/rentals/lease/leaseGone'
import { depositFacts, partyFacts, termFacts } from '@/features/rentals/leaseFacts'
import { openLease } from '@/features/rentals/rentalPages'
import { type LeaseView, useLeaseView } from '@/store/views/rentals'
import { useSettings } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { PanelStack, type StackedPanel } from '@/ui/panels/PanelStack'
import { StatementRow } from '@/ui/panels/statement'
import { Muted } from '@/ui/text/Muted'

/**
 * The lease is read inside the gate, in `PaperOf`, and not in this component.
 */
export function LeasePaperScreen({ id }: { id: RecordId }) {
  return (
    <Gated can="closeAccounts" title={LEASE_SHEET_TITLE}>
      <PaperOf id={id} />
    </Gated>
  )
}

/**
 * Kept apart from `Paper` so that the hooks there run with a lease at hand. Returning early in one
 * joint component would change the number of hooks between renders.
 */
function PaperOf({ id }: { id: RecordId }) {
  const view = useLeaseView(id)
  // Null means there is no such lease and brings the words for that. An undefined view gets the
  // page without them.
  if (!view) return <StatePage title={LEASE_SHEET_TITLE} empty={view === null ? LEASE_GONE : undefined} />
  return <Paper view={view} />
}

function Paper({ view: { lease, unit, property, title, deposit } }: { view: LeaseView }) {
  const settings = useSettings()
  // The cards, the payments and the renewals below are all drawn from this one sheet, so they
  // agree with each other. What is held of the deposit is passed in from the view.
  const sheet = leaseSheetView(lease, unit, property, deposit.held)
  // The print job is given the lease's id and the target, not the sheet drawn here.
  const printing = usePrinting((target) => leaseJob(lease.id, target), 'مشاركة ملخص العقد')
  const money = (amount: number) => formatMoney(amount, settings.decimals)

  // One row for each period, keyed by the period's own index, with their number in the heading.
  const payments: StackedPanel = {
    key: 'periods',
    head: { title: 'جدول الدفعات', icon: 'calendar-date', count: sheet.periods.length },
    rows: sheet.periods.map(({ index, start, end, amount }) => ({
      key: String(index),
      draw: () => (
        <StatementRow
          label={`${formatDayShort(start)} إلى ${formatDayShort(end)}`}
          value={money(amount)}
          divided
        />
      ),
    })),
  }
  // A renewal is keyed by its place in the list, as none of the fields used here is an index. Its
  // row runs from `on` to `toEnd` at the rent agreed for it.
  const renewals: StackedPanel = {
    key: 'renewals',
    head: { title: 'التجديدات', icon: 'refresh-circle' },
    rows: sheet.renewals.map(({ on, toEnd, rent }, place) => ({
      key: String(place),
      // Unlike the payment rows, these show the currency symbol beside the amount.
      draw: () => (
        <StatementRow
          label={`${formatDayShort(on)} إلى ${formatDayShort(toEnd)}`}
          value={money(rent)}
          symbol={settings.currencySymbol}
          divided
        />
      ),
    })),
  }
  // A panel without rows is dropped, so a lease that was never renewed shows no empty renewals
  // heading. The subtitle likewise skips an empty name, so no separator is left hanging.
  return (
    <Screen>
      <PageHeader
        title={LEASE_SHEET_TITLE}
        subtitle={[sheet.tenantName, title].filter(Boolean).join(' · ')}
        back
      />
      <PanelStack
        panels={[payments, renewals].filter(({ rows }) => rows.length > 0)}
        head={
          <View style={styles.part}>
            <DocSendBar paper="a4" printing={printing} failure="تعذّر تجهيز ملخص العقد. حاول مجددًا." />
            <FactsCard title="الطرفان والوحدة" icon="users-group-rounded" facts={partyFacts(title, sheet)} />
            <FactsCard title="المدة والإيجار" icon="document-text" facts={termFacts(sheet, settings)} />
            <FactsCard title="التأمين" icon="safe-square" facts={depositFacts(sheet, settings)} />
          </View>
        }
        foot={
          <View style={styles.part}>
            {sheet.note ? <Muted size={12.5}>{sheet.note}</Muted> : null}
            <Button variant="ghost" onPress={() => openLease(lease.id)}>
              {`عقد الإيجار: ${title}`}
            </Button>
          </View>
        }
      />
    </Screen>
  )
}

/**
 * Shared by the head and the foot of the panels, which keeps their side margins equal.
 */
const styles = StyleSheet.create({ part: { gap: 14, paddingHorizontal: 16, paddingBottom: 14 } })
