/*
 * Lays out the account of a supplier as a ledger of his movements, with the balance, the actions
 * and the aging above the rows. The ledger comes in ready from the page, and the parts below it
 * take what they need from that one object. Sheets are not opened here: each action names a sheet
 * through onOpen and the page decides. The cards travel inside the ledger's head, so they belong
 * to the same list as the rows.
 */
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import { supplierBalanceReading } from '@/core/money/balanceReadings'
import { payablesOf } from '@/core/parties/foreignPayables'
import { NOUNS, subjectForms } from '@/core/values/counted'
import { AgingStrip } from '@/features/parties/facts/AgingStrip'
import { AccountLedger } from '@/features/parties/ledger/AccountLedger'
import { useLedgerLineActions } from '@/features/parties/ledger/useLedgerLineActions'
import { useSupplierAges } from '@/store/views/parties'
import { useSetting } from '@/store/views/settings'
import { EmptyState } from '@/ui/page/EmptyState'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Count } from '@/ui/text/Count'
import { OwedCard } from './OwedCard'
import { SubcontractorCard } from './SubcontractorCard'
import { SupplierEntries } from './SupplierEntries'
import type { SupplierLedger, SupplierSheet } from './SupplierPage'
import { ReturnsElsewhere } from './SupplierReturns'

type SupplierAccountProps = { ledger: SupplierLedger; onOpen: (sheet: SupplierSheet) => void }

export function SupplierAccount({ ledger, onOpen }: SupplierAccountProps) {
  // The balance on the card is the ledger's own owed and is not added up again from the lines.
  const { supplier, lines, owed } = ledger
  const { id } = supplier
  const decimals = useSetting('decimals')
  // The opening balance has no document of its own to go to from here, so its line opens the sheet
  // for it.
  const recordFor = useLedgerLineActions('supplier', { onOpening: () => onOpen('opening') })
  // Worked out once for each ledger object and shared, so the currencies on the card and the offer
  // to clear an exchange difference rest on the same figures.
  const payables = useMemo(() => payablesOf(ledger), [ledger])
  const ages = useSupplierAges(id)

  // The reader is passed as a function, for the ledger to apply to its amounts. The title with its
  // count is left out when there are no lines, so that the empty state does not stand under a
  // count of zero.
  return (
    <AccountLedger
      lines={lines}
      decimals={decimals}
      reading={supplierBalanceReading}
      recordFor={recordFor}
      head={
        <View style={styles.head}>
          <TourAnchor id="supplier.balance">
            <OwedCard supplierId={id} owed={owed} payables={payables} />
          </TourAnchor>
          <ReturnsElsewhere supplierId={id} />
          <SubcontractorCard supplier={supplier} />
          <TourAnchor id="supplier.actions">
            <SupplierEntries ledger={ledger} payables={payables} onOpen={onOpen} />
          </TourAnchor>
          <AgingStrip
            buckets={ages}
            tone="warn"
            hint="من تاريخ الفاتورة، فلا موعد استحقاق على فواتير المورّدين"
          />
          {lines.length > 0 && (
            <TourAnchor id="supplier.lines">
              <SectionTitle action={<Count n={lines.length} of={subjectForms(NOUNS.entry)} />}>
                الحركات
              </SectionTitle>
            </TourAnchor>
          )}
        </View>
      }
      empty={
        <EmptyState
          icon="bag"
          title="لا توجد حركات بعد"
          body="أول فاتورة أو رصيد سابق يظهر هنا مع الرصيد الجاري."
        />
      }
    />
  )
}

const styles = StyleSheet.create({ head: { gap: 14, paddingTop: 12 } })
