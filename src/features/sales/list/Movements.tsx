/*
 * Shows the sales documents in day panels, with a head above them for searching and selecting.
 * `useMovements` holds the rows and filters, and the head, the list and the empty state all read
 * that one state. Selecting, tagging and deleting are kept here, because a row and the bar of
 * selected documents can both start a tagging, and the undo bar must outlast the row that was
 * deleted.
 */
import { router } from 'expo-router'
import { useState } from 'react'

import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { InvoiceRow } from '@/features/sales/rows/InvoiceRow'
import { useInvoiceActions } from '@/features/sales/rows/useInvoiceActions'
import { TagSheet } from '@/features/sales/tags/TagSheet'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { UndoBar } from '@/ui/notices/UndoBar'
import { EmptyState } from '@/ui/page/EmptyState'
import { FadeTop } from '@/ui/page/FadeTop'
import { Screen } from '@/ui/page/Screen'
import { DayPanels } from '@/ui/panels/DayPanels'
import { useSelection } from '@/ui/rows/useSelection'
import { Muted } from '@/ui/text/Muted'
import { MovementsHead } from './MovementsHead'
import { isFiltering, NO_FILTERS } from './movementList'
import { SelectedDocumentsBar, useMaySelectDocuments } from './SelectedDocumentsBar'
import { useHeldDeletion } from './useHeldDeletion'
import { MOST_LISTED, type MovementsState, useMovements } from './useMovements'

/**
 * These three stand outside the component so that they are the same functions at every render.
 */
const idOf = ({ id }: DueInvoice) => id
const dayOf = ({ date }: DueInvoice) => date
const amountOf = ({ total }: DueInvoice) => total

const LOADING = (
  <Muted align="center" style={{ padding: 48 }}>
    جارٍ التحميل…
  </Muted>
)

/** The business's sales documents, day by day. */
export function Movements() {
  const movements = useMovements()
  const selection = useSelection()
  // Takes `selection.active` from the selection itself and not from `ticks`, which may be absent.
  const deletion = useHeldDeletion(selection.active)
  // The documents that the tag sheet is open for. A row's action or the bar fills it, and closing
  // the sheet empties it again.
  const [toTag, setToTag] = useState<readonly RecordId[]>(NO_ROWS)
  // A deleted document is handed to `deletion.hold`, and the undo bar shows for as long as it is
  // held.
  const recordOf = useInvoiceActions({ onTag: setToTag, onDeleted: deletion.hold })
  // Undefined for a user who may not select. The head, the panels and the rows then get no
  // selection, and the bar isn't drawn.
  const ticks = useMaySelectDocuments() ? selection : undefined
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')

  return (
    <Screen>
      <FadeTop>
        <DayPanels
          rows={movements.listed}
          keyOf={idOf}
          dayOf={dayOf}
          amountOf={amountOf}
          selection={ticks}
          aboveTabs
          tourId="invoices.list"
          head={<MovementsHead movements={movements} selection={ticks} />}
          loading={LOADING}
          empty={<NothingListed movements={movements} />}
        >
          {(invoice) => (
            <InvoiceRow
              {...{ invoice, decimals, symbol }}
              selection={ticks}
              record={recordOf(invoice)}
              hideDate
              divided
            />
          )}
        </DayPanels>
      </FadeTop>
      {deletion.held && (
        <UndoBar
          message={`حُذفت الفاتورة #${deletion.held.invoice.number}`}
          onUndo={deletion.undo}
          onDismiss={deletion.drop}
        />
      )}
      {ticks && <SelectedDocumentsBar selection={ticks} shown={movements.ids} onTag={setToTag} aboveTabs />}
      <TagSheet invoiceIds={toTag} onClose={() => setToTag(NO_ROWS)} />
      {movements.listed && <ModuleTour id="invoices" />}
    </Screen>
  )
}

/**
 * Tells a search without results from a business without documents, since the first needs its
 * filters cleared and the second a first sale.
 */
function NothingListed({ movements }: { movements: MovementsState }) {
  const { filters, isFull, changeFilters } = movements
  // Both hooks run before the early return below, as hooks must be called in the same order at
  // every render.
  const { sell } = useCapabilities()
  const isViewing = useViewAs() !== null
  // `isFull` decides the advice: a list cut at `MOST_LISTED` may lack an older document that does
  // exist, so the user is sent to the full documents page. Otherwise a change of the search is all
  // there is to suggest.
  if (isFiltering(filters)) {
    return (
      <EmptyState
        icon="file-text"
        title="لا توجد نتائج"
        body={
          isFull
            ? `هنا أحدث ${MOST_LISTED} مستند. ما قبلها تجده في «المستندات» أعلى الصفحة.`
            : 'جرّب تغيير كلمة البحث أو مسح التصفية.'
        }
        action="مسح التصفية"
        onAction={() => changeFilters(NO_FILTERS)}
      />
    )
  }
  // The button's label is given only to someone who may sell and isn't viewing as another, so
  // nobody else is invited to write an invoice.
  return (
    <EmptyState
      icon="file-text"
      title="لا توجد حركة بعد"
      body="كل بيع تكتبه يُحفظ هنا برقمه."
      action={sell && !isViewing ? 'فاتورة جديدة' : undefined}
      onAction={() => router.push('/new')}
    />
  )
}
