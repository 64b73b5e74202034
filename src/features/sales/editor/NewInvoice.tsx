/*
 * Opens one document for editing: the outer component owns an attempt counter, the editor settles
 * which form to start from, and the inner form shares a held form with its fields through context.
 * The opening form passes through three states: undefined draws the loading view, null the
 * not-found view, and a form the fields. While a draft is on offer, its card stands above the
 * fields. A sale ends with payment fields, another document with its validity day.
 */
import { type PropsWithChildren, useState } from 'react'
import { StyleSheet } from 'react-native'

import { docTypeLabel } from '@/core/sales/invoice'
import { useDraftOffer } from '@/ui/forms/useDrafts'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { EmptyState } from '@/ui/page/EmptyState'
import { goBack } from '@/ui/page/goBack'
import { Loading } from '@/ui/page/Loading'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { ClaimSection } from './ClaimSection'
import { Extras } from './Extras'
import { INVOICE_DRAFT } from './formDraft'
import { createHeldForm, HeldFormContext } from './heldForm'
import { InvoiceDraftCard } from './InvoiceDraftCard'
import type { InvoiceForm } from './invoiceForm'
import { Lines } from './Lines'
import { PartyFields } from './PartyFields'
import { PaymentFields, ValidityField } from './PaymentFields'
import { SaveBar, type SaveBarProps } from './SaveBar'
import { DOCUMENT_NOT_FOUND } from './saveForm'
import { type EditorAddress, useOpeningForm } from './useOpeningForm'

/** The one screen through which a sale, a quote or a sales order enters the books, or is changed. */
export function NewInvoice({ address }: { address: EditorAddress }) {
  const [attempt, setAttempt] = useState(0)
  // A new key unmounts the editor with all state below it, so the held form is built again instead
  // of keeping its old values.
  return <Editor key={attempt} address={address} onReopen={() => setAttempt(attempt + 1)} />
}

/** `onReopen` lets go of what was typed, and reads the document as it is stored now. */
function Editor({ address, onReopen }: { address: EditorAddress; onReopen: () => void }) {
  const opening = useOpeningForm(address)
  const { isLooking, resumed, draft, resume, drop } = useDraftOffer(INVOICE_DRAFT, opening)
  const start = resumed ?? opening
  // Null does not count as loading: a document that was not found says so at once, without waiting
  // for the draft lookup.
  const isLoading = opening === undefined || (opening && isLooking)
  return (
    <Screen>
      <PageHeader back title={start ? titleOf(start) : 'المستند'} />
      {isLoading && <Loading />}
      {opening === null && (
        <EmptyState
          icon="file"
          title={DOCUMENT_NOT_FOUND}
          body="ربما حُذف."
          action="رجوع"
          onAction={() => goBack()}
        />
      )}
      {opening && start && !isLoading && (
        <Form key={resumed?.id} start={start} opening={opening} onReopen={onReopen}>
          {draft && <InvoiceDraftCard draft={draft} opening={opening} onResume={resume} onDrop={drop} />}
        </Form>
      )}
    </Screen>
  )
}

function titleOf(form: InvoiceForm): string {
  if (form.saved) return `تعديل ${docTypeLabel(form)} ${form.saved.invoice.number}`
  if (form.type === 'sale') return 'فاتورة جديدة'
  // What is neither saved nor a sale is told apart by its `salesOrder` flag alone.
  return form.salesOrder ? 'طلبية جديدة' : 'عرض سعر جديد'
}

type FormProps = PropsWithChildren<SaveBarProps & { start: InvoiceForm }>

/** `start` is the opening form, or what was written on it before and never saved. */
function Form({ start, opening, onReopen, children }: FormProps) {
  // The initializer runs once per mount, so later changes to `start` do not reach the held form.
  // Resuming a draft works because its id becomes the key of this component and mounts it afresh.
  const [held] = useState(() => createHeldForm(start))
  return (
    <HeldFormContext value={held}>
      <FormScroll
        contentContainerStyle={styles.form}
        footer={<SaveBar opening={opening} onReopen={onReopen} />}
      >
        {children}
        <PartyFields />
        <Lines />
        <Extras />
        <ClaimSection />
        {start.type === 'sale' ? <PaymentFields /> : <ValidityField />}
      </FormScroll>
    </HeldFormContext>
  )
}

const styles = StyleSheet.create({ form: { gap: 16, paddingHorizontal: 16, paddingBottom: 24 } })
