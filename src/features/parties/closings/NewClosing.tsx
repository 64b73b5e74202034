/** Issues a final invoice over a customer's account, or over one of his projects. */
import { useMemo } from 'react'
import { ScrollView, StyleSheet } from 'react-native'

import { openDocuments } from '@/core/parties/reckoning'
import type { RecordId } from '@/core/records/record'
import { isLedgerDoc } from '@/core/sales/invoice'
import { useClosings } from '@/store/views/lists'
import { useCustomerLedger } from '@/store/views/parties'
import { useProjects } from '@/store/views/projects'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { ClosingForm } from './ClosingForm'
import { type ClosingAccount, useClosingDraft } from './useClosingDraft'

const TITLE = 'فاتورة نهائية'

const NO_CUSTOMER = {
  icon: 'zoom',
  title: 'هذا الزبون غير موجود',
  body: 'الفاتورة النهائية تبدأ من حساب زبون.',
} as const

export function NewClosing({ customerId, projectId }: { customerId: RecordId; projectId?: RecordId }) {
  const ledger = useCustomerLedger(customerId)
  const closings = useClosings()
  const projects = useProjects(customerId)
  // Undefined without a `projectId`, and also while the projects load or where the id is not among
  // this customer's; the page waits for the projects before it shows a form.
  const project = projects?.find(({ id }) => id === projectId)
  const rows = ledger?.rows
  // Runs before the early returns, as hooks must, so it has to cope with a ledger that is not
  // there yet. Memoized because the list in the form is rebuilt whenever `open` is a new array.
  const open = useMemo(() => openDocuments(rows ?? [], closings, project?.id), [rows, closings, project?.id])

  // Undefined is still loading, null is a customer who does not exist. The order of the two checks
  // leaves a real ledger for the line after them.
  if (ledger === undefined || !closings || !projects) return <StatePage title={TITLE} />
  if (ledger === null) return <StatePage title={TITLE} empty={NO_CUSTOMER} />
  const { customer, payments, spent, owed } = ledger
  return (
    <Issuing
      account={{ customer, project, open, payments, spent, owed }}
      hasDocuments={ledger.rows.some(isLedgerDoc)}
    />
  )
}

/** It outlives the open documents, which leave with the saving: a failure after that can still be told. */
function Issuing({ account, hasDocuments }: { account: ClosingAccount; hasDocuments: boolean }) {
  // Held here and not in the form, since the form is taken away once nothing is open.
  const draft = useClosingDraft(account)
  const { customer, project, open } = account
  // Saving takes the documents out of `open` before it has finished. `isBusy` keeps the form in
  // place until then, so the empty state does not flash up in between.
  const isOffered = open.length > 0 || draft.isBusy
  // Tells apart the two reasons for an empty list: all documents are gathered already, or there
  // were none to begin with.
  const whyNot = hasDocuments
    ? 'كل مستندات هذا الزبون مشمولة بفاتورة نهائية سابقة.'
    : 'لا فواتير لهذا الزبون بعد.'
  return (
    <Screen>
      <PageHeader
        title={TITLE}
        subtitle={project && isOffered ? `${customer.name} · ${project.name}` : customer.name}
        back
      />
      {isOffered ? (
        <ClosingForm account={account} draft={draft} />
      ) : (
        <ScrollView contentContainerStyle={styles.page}>
          <RefusalNote text={draft.error} />
          <EmptyState icon="tick" title="لا يوجد ما يُجمَع" body={whyNot} />
        </ScrollView>
      )}
    </Screen>
  )
}

const styles = StyleSheet.create({ page: { gap: 12, paddingHorizontal: 16, paddingBottom: 48 } })
