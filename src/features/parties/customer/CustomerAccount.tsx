/*
 * Lays out the account side of a customer's page: one list of his movements, with his standing,
 * actions, notices and other sections as its head, so that it all scrolls together. The ledger
 * comes ready from the page and is passed down in parts. Two pieces of state live here, the ticked
 * documents and the documents to tag, because the lines, the bar and the tag sheet share them.
 */
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { ageDebts } from '@/core/parties/debtors'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { NOUNS, subjectForms } from '@/core/values/counted'
import { MemberSubCard } from '@/features/memberships/card/MemberSubCard'
import { AgingStrip } from '@/features/parties/facts/AgingStrip'
import { AccountLedger } from '@/features/parties/ledger/AccountLedger'
import { useLedgerLineActions } from '@/features/parties/ledger/useLedgerLineActions'
import { CustomerDuplicateNotice } from '@/features/sales/duplicates/duplicateNotices'
import { SelectedDocumentsBar, useMaySelectDocuments } from '@/features/sales/list/SelectedDocumentsBar'
import { TagSheet } from '@/features/sales/tags/TagSheet'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { EmptyState } from '@/ui/page/EmptyState'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { useSelection } from '@/ui/rows/useSelection'
import { Count } from '@/ui/text/Count'
import { AccountActions } from './AccountActions'
import type { CustomerLedger, CustomerSheet } from './CustomerPage'
import { LeasesSection } from './LeasesSection'
import { ProjectsSection } from './ProjectsSection'
import { StandingCard } from './StandingCard'

type CustomerAccountProps = { ledger: CustomerLedger; onOpen: (sheet: CustomerSheet) => void }

export function CustomerAccount({ ledger, onOpen }: CustomerAccountProps) {
  const { rows, entries, lines } = ledger
  const today = useCurrentDay()
  const decimals = useSetting('decimals')
  // The ids that the tag sheet works on. Both the action of a single line and the bar for the
  // ticked ones fill it, and closing the sheet puts back the empty list.
  const [toTag, setToTag] = useState<readonly RecordId[]>(NO_ROWS)
  // A line's actions need sheets that live elsewhere: tagging is answered by the state above, and
  // the opening balance by the page's own sheet.
  const recordFor = useLedgerLineActions('customer', {
    rows,
    onTag: setToTag,
    onOpening: () => onOpen('opening'),
  })
  // Called whether or not he may select, since hooks have to run in the same order on each render.
  // The right is applied on the next line, where `undefined` takes away the ticks and the bar at
  // once.
  const selection = useSelection()
  const ticks = useMaySelectDocuments() ? selection : undefined
  // Ages depend on the day as well as on the rows, so a new day reckons them again although
  // nothing was written.
  const ages = useMemo(() => ageDebts(rows, entries, today), [rows, entries, today])

  // The bar is told only of lines that have an invoice. `flatMap` drops the others, as an empty
  // list adds nothing: lines with the invoices x, none and y give [x, y]. The heading with the
  // count is left out when there are no lines, so that it does not stand over the empty state.
  return (
    <>
      <AccountLedger
        lines={lines}
        decimals={decimals}
        recordFor={recordFor}
        selection={ticks}
        head={
          <View style={styles.head}>
            <StandingCard ledger={ledger} />
            <AccountActions ledger={ledger} onOpen={onOpen} />
            <CustomerDuplicateNotice customerId={ledger.customer.id} />
            <AgingStrip buckets={ages} />
            <MemberSubCard customerId={ledger.customer.id} />
            <LeasesSection customerId={ledger.customer.id} />
            <ProjectsSection customerId={ledger.customer.id} rows={rows} spent={ledger.spent} />
            {lines.length > 0 && (
              <SectionTitle action={<Count n={lines.length} of={subjectForms(NOUNS.entry)} />}>
                الحركات
              </SectionTitle>
            )}
          </View>
        }
        empty={<EmptyState icon="file-text" title="لا حركات بعد" body="كل فاتورة ودفعة له تظهر هنا." />}
      />
      {ticks && (
        <SelectedDocumentsBar
          selection={ticks}
          shown={lines.flatMap(({ invoiceId }) => invoiceId ?? NO_ROWS)}
          onTag={setToTag}
        />
      )}
      <TagSheet invoiceIds={toTag} onClose={() => setToTag(NO_ROWS)} />
    </>
  )
}

const styles = StyleSheet.create({ head: { gap: 14, paddingTop: 12 } })
