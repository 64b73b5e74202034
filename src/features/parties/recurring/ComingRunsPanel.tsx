/*
 * Lists the next recurring invoices, each with its date, customer, rhythm and amount. The runs,
 * their totals, the leases and the closing date come from store hooks, and each row combines them
 * for one run. A tap leads to the lease or to the customer, depending on the run and on the user's
 * rights.
 */
import { router } from 'expo-router'

import type { RecordId } from '@/core/records/record'
import { type RecurringInvoice, runProblem } from '@/core/sales/recurring'
import { describeCadence } from '@/core/sales/rhythm'
import { openLease } from '@/features/rentals/rentalPages'
import { useCapabilities } from '@/store/team/capabilities'
import { useCurrentDay } from '@/store/views/currentDay'
import { useComingRuns } from '@/store/views/lists'
import { useRunTotal } from '@/store/views/prices'
import { useLeaseRowIds } from '@/store/views/rentals'
import { useSetting } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { DateBadge } from '@/ui/panels/DateBadge'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'

const openCustomer = (id: RecordId) => router.push({ pathname: '/customer/[id]', params: { id } })

/** The invoices that write themselves next. */
export function ComingRunsPanel({ shown = 5 }: { shown?: number }) {
  const runs = useComingRuns(shown)
  const totalOf = useRunTotal()
  const leases = useLeaseRowIds()
  const { closeAccounts } = useCapabilities()
  const closedThrough = useSetting('booksClosedThrough')
  const today = useCurrentDay()
  // Covers both a list that is not there yet and an empty one. It stands after the hooks, which
  // must run in the same order on each render.
  if (!runs?.length) return null

  /** The rent of a lease is changed on the lease. */
  const wayTo = ({ id, customerId }: RecurringInvoice) => {
    // Without the right to close accounts, the run of a lease falls through to its customer.
    if (leases.has(id) && closeAccounts) return () => openLease(id)
    // A name typed without a customer leads nowhere, so its row gets no press handler.
    return customerId ? () => openCustomer(customerId) : undefined
  }
  return (
    <Panel title="الفوترة الدورية القادمة" icon="clock-circle" count={runs.length}>
      {runs.map((run) => {
        // Being blocked outranks the chip for today. That one also marks a run whose date has
        // already passed, since it compares with "on or before".
        const isBlocked = runProblem(run, closedThrough) !== null
        return (
          <PanelRow
            key={run.id}
            onPress={wayTo(run)}
            leading={<DateBadge iso={run.nextRunOn} />}
            title={run.customerName || 'بدون اسم'}
            subtitle={describeCadence(run)}
            trailing={
              <>
                {isBlocked && <Chip tone="warn">لن تُنشأ</Chip>}
                {!isBlocked && run.nextRunOn <= today && <Chip tone="accent">اليوم</Chip>}
                {totalOf && <Amount value={totalOf(run)} />}
              </>
            }
          />
        )
      })}
    </Panel>
  )
}
