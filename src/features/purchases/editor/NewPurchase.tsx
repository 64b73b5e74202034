/*
 * Gates, loads and lays out the purchase form. Someone without the cost capability gets a locked
 * page; otherwise the address is turned into an opening form and matched against a stored draft
 * before any field appears. The chosen starting form goes into one cell, shared through context,
 * which the page reads the record id from. The opening form travels beside it unchanged, for
 * saving and for the page header.
 */
import { type PropsWithChildren, useState } from 'react'
import { StyleSheet } from 'react-native'
import { discardFilesOf } from '@/books/attachments/openDocument'
import { docRef } from '@/core/records/attachment'
import { Attachments } from '@/features/attachments/Attachments'
import { createCell } from '@/store/base/cell'
import { useCapabilities } from '@/store/team/capabilities'
import { useWords } from '@/store/views/settings'
import { IconButton } from '@/ui/controls/IconButton'
import { useDraftOffer } from '@/ui/forms/useDrafts'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { EmptyState } from '@/ui/page/EmptyState'
import { goBack } from '@/ui/page/goBack'
import { Loading } from '@/ui/page/Loading'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { BillFields } from './BillFields'
import { begunBill } from './begunBill'
import { ExtraCosts } from './ExtraCosts'
import { PURCHASE_DRAFT } from './formDraft'
import { HeldFormContext, useFormValue } from './heldForm'
import { Lines } from './Lines'
import { PaymentFields, ProjectFields } from './PaymentFields'
import { PurchaseDraftCard } from './PurchaseDraftCard'
import type { PurchaseForm } from './purchaseForm'
import { SaveBar } from './SaveBar'
import { type PurchaseAddress, useOpeningForm } from './useOpeningForm'
import { useSaving } from './useSaving'

const TITLE = 'فاتورة شراء'

/** The screen through which goods that were bought enter the books, or a saved purchase is changed. */
export function NewPurchase(address: PurchaseAddress) {
  const { seeCost } = useCapabilities()
  const [attempt, setAttempt] = useState(0)
  // Returning here keeps the editor unmounted, so its hooks neither open the purchase nor look for
  // a draft.
  if (!seeCost) return <CostsWithheld />
  // Raising the key from 0 to 1 makes React unmount the editor and mount a new one, which discards
  // the held cell and all other state below it and runs the opening again.
  return <PurchaseEditor key={attempt} address={address} onReopen={() => setAttempt(attempt + 1)} />
}

function CostsWithheld() {
  const { owner } = useWords()
  return (
    <StatePage
      title={TITLE}
      empty={{
        icon: 'lock',
        title: 'الوارد لمن يرى التكلفة',
        body: `فاتورة الشراء فيها أسعار الشراء، فهي لمن عنده صلاحية «التكلفة والربح». اطلبها من ${owner}.`,
      }}
    />
  )
}

/** `onReopen` lets go of what was typed, and reads the purchase as it is stored now. */
function PurchaseEditor({ address, onReopen }: { address: PurchaseAddress; onReopen: () => void }) {
  const opening = useOpeningForm(address)
  const { isLooking, resumed, draft, resume, drop } = useDraftOffer(PURCHASE_DRAFT, opening)
  // The form waits for the draft lookup too, because its starting value is read just once, at
  // mount.
  if (opening && !isLooking) {
    const dropDraft = () => {
      drop()
      // The draft's attachments are filed under its own id, so they are discarded along with it.
      // The call is not awaited, and with no draft there is nothing to discard.
      if (draft) void discardFilesOf('purchase', draft.id)
    }
    // A resumed draft wins over a bill begun elsewhere, which wins over the opening form. Resuming
    // changes the key from undefined to the draft's id, and that remount is what puts the draft's
    // values into the fields.
    return (
      <Form
        key={resumed?.id}
        start={resumed ?? begunBill(address.begun) ?? opening}
        opening={opening}
        onReopen={onReopen}
      >
        {draft && <PurchaseDraftCard draft={draft} opening={opening} onResume={resume} onDrop={dropDraft} />}
      </Form>
    )
  }
  // Null means the purchase was not found. Any other value here, including a ready opening whose
  // draft lookup is still running, shows the loading state.
  return (
    <Screen>
      <PageHeader back title={TITLE} />
      {opening !== null ? (
        <Loading />
      ) : (
        <EmptyState
          icon="file"
          title="لم نعد نجد هذه الفاتورة."
          body="ربما حُذفت."
          action="رجوع"
          onAction={() => goBack()}
        />
      )}
    </Screen>
  )
}

type FormProps = PropsWithChildren<{ opening: PurchaseForm; onReopen: () => void }>

/** `start` is the opening form, or what was written before and never saved. */
function Form({ start, ...props }: FormProps & { start: PurchaseForm }) {
  // The initializer runs once per mount, so a later change of `start` has no effect unless the key
  // changes as well.
  const [held] = useState(() => createCell(start))
  return (
    <HeldFormContext value={held}>
      <FormPage {...props} />
    </HeldFormContext>
  )
}

function FormPage({ opening, onReopen, children }: FormProps) {
  const { c } = useTheme()
  // The delete button and the save bar share this one object, so `busy` disables deletion as well.
  const saving = useSaving(opening)
  // A purchase without `saved` gets no delete button; one saved without a serial keeps the plain
  // title but can still be deleted.
  const { saved } = opening
  // Not the opening's: a form that was taken up again keeps the id under which it will be saved.
  const id = useFormValue((form) => form.id)
  return (
    <Screen>
      <PageHeader
        back
        title={saved?.serial ? `${TITLE} ${saved.serial}` : TITLE}
        action={
          saved && (
            <IconButton label="حذف الفاتورة" disabled={saving.busy} onPress={saving.remove}>
              <FlatIcon name="trash-bin-trash" size={18} color={c.debt} />
            </IconButton>
          )
        }
      />
      <FormScroll
        contentContainerStyle={styles.form}
        footer={<SaveBar saving={saving} onReopen={onReopen} />}
      >
        {children}
        <BillFields />
        <Lines />
        <ExtraCosts />
        <PaymentFields />
        <ProjectFields />
        <Attachments recordRef={docRef('purchase', id)} />
      </FormScroll>
    </Screen>
  )
}

const styles = StyleSheet.create({ form: { gap: 16, paddingHorizontal: 16, paddingBottom: 24 } })
