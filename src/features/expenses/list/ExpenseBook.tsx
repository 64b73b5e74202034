/** The business's expense book: what was spent, a new expense, and the correction of each. */
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { type DeletedOccurrence, deleteOccurrence } from '@/books/expenses/deleteRun'
import type { Expense } from '@/core/expenses/expense'
import { scheduleIdOf } from '@/core/expenses/recordedRuns'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { ExpenseForm } from '@/features/expenses/editor/ExpenseForm'
import type { SavedExpense } from '@/features/expenses/editor/useExpenseForm'
import { RunCards } from '@/features/expenses/runs/RunCards'
import { DeleteOccurrenceSheet } from '@/features/expenses/sheets/DeleteOccurrenceSheet'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { MoneyDoneCard } from '@/features/parties/MoneyDoneCard'
import { useExpenseSchedules } from '@/store/views/lists'
import { useScheduleContext } from '@/store/views/schedules'
import { useSetting } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { UndoBar } from '@/ui/notices/UndoBar'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { type ListHandle, RecordList } from '@/ui/rows/RecordList'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { askToDeleteExpense } from './askToDeleteExpense'
import { ExpenseRow } from './ExpenseRow'
import type { ExpensesAddress } from './Expenses'
import { ExpensesHead } from './ExpensesHead'
import { openPayoutVoucher } from './expenseActions'
import { NO_FILTERS, supplierOf } from './expenseList'
import { type FollowUp, FollowUpSheet, followUpOf } from './FollowUps'
import { useExpenseChanges } from './useExpenseChanges'
import { type ExpenseListState, useExpenseList } from './useExpenseList'
import { useOpenForm } from './useOpenForm'

/**
 * Stands outside the component, so the list gets the same function on every render.
 */
const idOf = ({ id }: Expense) => id

/**
 * Ties the list of expenses to one form that serves new expenses, edits and runs. The open state
 * holds what the form is for, the changes object holds the notice with its undo, and each save or
 * deletion passes through finish or showDeleted, which close the form where needed and then tell
 * the user. Questions that follow a save or precede the deletion of a run wait in state for their
 * sheets.
 */
export function ExpenseBook(address: ExpensesAddress) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  // False while a view-as is set. The form button, the run cards and the editing and deleting of
  // rows are then withheld, though the list can still be read and filtered.
  const writes = useViewAs() === null
  const list = useExpenseList({ categoryId: address.category ?? '', supplierId: address.supplierId ?? '' })
  const changes = useExpenseChanges()
  const page = useRef<ListHandle>(null)
  // showTop reads the ref when it is called, not now: on the first render the list is not mounted
  // yet.
  const open = useOpenForm(address, writes, {
    showTop: () => page.current?.scrollToTop(),
    say: changes.say,
  })
  const schedules = useExpenseSchedules()
  const context = useScheduleContext()
  const [followUp, setFollowUp] = useState<FollowUp>()
  // The run payment that the deletion sheet is asking about; undefined keeps the sheet without an
  // expense.
  const [toDelete, setToDelete] = useState<Expense>()
  /** The payment on a supplier's account that was just recorded. */
  const [paidId, setPaidId] = useState<RecordId>()

  const openNew = () => open.show({ kind: 'new' })
  // Closes the form and picks one of two endings. The expense as it stood before an edit is handed
  // on together with the saved result, so that showSaved has both states.
  const finish = (saved: SavedExpense) => {
    const before = open.mode?.kind === 'edit' ? open.mode.expense : undefined
    open.close()
    // A new single expense with a supplier gets its own card at the top of the page. Any earlier
    // notice is dismissed and no follow-up is asked. One that also created a schedule, or that
    // records a run, goes the usual way below.
    if (saved.kind === 'new' && saved.expense.supplierId && !saved.createdScheduleId) {
      changes.dismiss()
      setPaidId(saved.id)
      page.current?.scrollToTop()
      return
    }
    changes.showSaved(saved, before)
    // Replaces the former follow-up even when there is none now, so an old question does not
    // linger.
    setFollowUp(followUpOf(saved, schedules, context))
  }
  // If the deleted expense is open for editing, its form is dropped first, since the form refuses
  // to save an expense that is no longer stored.
  const showDeleted = (deleted: DeletedOccurrence) => {
    if (open.mode?.kind === 'edit' && open.mode.expense.id === deleted.expense.id) open.drop()
    changes.showDeleted(deleted)
  }
  // A payment that belongs to a schedule goes to the sheet, which also gets that schedule. Any
  // other is confirmed by askToDeleteExpense and deleted in its callback; when deleteOccurrence
  // returns nothing, no notice is shown.
  const remove = (expense: Expense) => {
    if (scheduleIdOf(expense)) return setToDelete(expense)
    return askToDeleteExpense(expense, async () => {
      const deleted = await deleteOccurrence(expense.id)
      if (deleted) showDeleted(deleted)
    })
  }

  // One button opens and closes. Closing goes through open.leave, which is given open.close as the
  // step to take, whereas finish closes directly because the work is already saved.
  const formButton = writes && (
    <TourAnchor id="expenses.new">
      <IconButton
        label={open.mode ? 'إغلاق' : 'مصروف جديد'}
        onPress={open.mode ? () => open.leave(open.close) : openNew}
      >
        <LineIcon name={open.mode ? 'close' : 'plus'} size={20} color={c.inkSoft} />
      </IconButton>
    </TourAnchor>
  )
  // Passed as the list's head, so the form and the cards belong to the same scrolling page as the
  // rows. The form is keyed by open.count: a new count mounts it afresh, and nothing typed for one
  // expense carries over to the next. Run cards are hidden while a filter is on.
  const head = (
    <View style={styles.head}>
      {paidId && (
        <MoneyDoneCard
          key={paidId}
          record={{ kind: 'expense', expenseId: paidId }}
          onClose={() => setPaidId(undefined)}
        />
      )}
      {open.mode && (
        <ExpenseForm
          key={open.count}
          ref={open.form}
          mode={open.mode}
          onSaved={finish}
          onCancel={open.close}
        />
      )}
      {writes && !list.isFiltering && (
        <RunCards
          changes={changes}
          onOpen={(schedule, occ) => open.show({ kind: 'record', schedule, occ })}
        />
      )}
      <ExpensesHead list={list} />
    </View>
  )
  const { notice } = changes

  // The two sheets stay mounted and are driven by their props: clearing followUp or toDelete is
  // what closes them. The tour is rendered only once list.listed has a value.
  return (
    <Screen>
      <PageHeader title="المصروفات" subtitle="ما خرج من الصندوق والمصرف" back action={formButton} />
      <RecordList
        ref={page}
        hasFields
        rows={list.listed}
        keyOf={idOf}
        tourId="expenses.list"
        head={head}
        foot={<View style={styles.undoRoom} />}
        empty={<NothingListed list={list} onAdd={writes && !open.mode ? openNew : undefined} />}
      >
        {(expense) => (
          <View style={styles.row}>
            <ExpenseRow
              expense={expense}
              decimals={decimals}
              supplier={list.suppliers.get(supplierOf(expense) ?? '')?.name}
              category={list.categories.get(expense.categoryId ?? '')?.name}
              recurring={scheduleIdOf(expense) !== undefined}
              writes={writes}
              onOpen={() => open.show({ kind: 'edit', expense })}
              onRemove={() => remove(expense)}
              onToggleStock={() => changes.toggleStock(expense)}
            />
          </View>
        )}
      </RecordList>
      <FollowUpSheet followUp={followUp} onClose={() => setFollowUp(undefined)} changes={changes} />
      <DeleteOccurrenceSheet
        expense={toDelete}
        schedule={byId(schedules).get((toDelete && scheduleIdOf(toDelete)) ?? '')}
        onClose={() => setToDelete(undefined)}
        onDeleted={showDeleted}
      />
      {notice && (
        <UndoBar
          message={notice.message}
          onUndo={notice.undo}
          onDismiss={changes.dismiss}
          action={
            notice.receipt
              ? { label: 'إيصال صرف', onPress: () => openPayoutVoucher(notice.receipt ?? '') }
              : undefined
          }
        />
      )}
      {list.listed && <ModuleTour id="expenses" />}
    </Screen>
  )
}

/**
 * Tells an empty result from an empty book. While filtering, the way out is to clear the filters,
 * which needs no right to write.
 */
function NothingListed({ list, onAdd }: { list: ExpenseListState; onAdd: (() => void) | undefined }) {
  if (list.isFiltering) {
    return (
      <EmptyState
        icon="wallet"
        title="لا توجد نتائج"
        body="جرّب كلمة أخرى أو امسح التصفية."
        action="مسح التصفية"
        onAction={() => list.changeFilters(NO_FILTERS)}
      />
    )
  }
  // onAdd is undefined when the book is read-only or a form is already open, so a second form is
  // not offered over the first.
  return (
    <EmptyState
      icon="wallet"
      title="لا مصروفات بعد"
      body="سجّل ما تدفعه، مثل الإيجار ونافطة المولد، لتعرف ربحك على حقيقته."
      action="مصروف جديد"
      onAction={onAdd}
    />
  )
}

const styles = StyleSheet.create({
  head: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 },
  row: { paddingBottom: 12 },
  // The last row must come clear of the undo bar.
  undoRoom: { height: 114 },
})
