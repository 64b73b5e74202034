/** One employee: what he owes, paying him, what is known of him, and all that he was paid. */
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { docRef } from '@/core/records/attachment'
import type { Employee } from '@/core/staff/employee'
import { employeeFacts } from '@/core/staff/employeeDetails'
import { advanceOutstanding, lastSalaryDate, type PayrollEntry } from '@/core/staff/payroll'
import { Attachments } from '@/features/attachments/Attachments'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { FactsCard } from '@/features/parties/facts/FactsCard'
import { HrFileSection } from '@/features/staff/file/HrFileSection'
import { EmployeeForm, type EmployeeFormHandle } from '@/features/staff/form/EmployeeForm'
import { leavingAction } from '@/features/staff/leaving'
import { PayActions } from '@/features/staff/pay/PayActions'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { UndoBar } from '@/ui/notices/UndoBar'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { PanelList } from '@/ui/panels/PanelList'
import type { ListHandle } from '@/ui/rows/RecordList'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AdvanceCard } from './AdvanceCard'
import { MonthAttendance } from './MonthAttendance'
import { PayrollRow } from './PayrollRow'
import { usePayrollDeletion } from './usePayrollDeletion'

/**
 * Both are plain texts and are compared exactly. An `edit` other than "1" opens no form, and a
 * `pay` other than the two named is passed on as `undefined`.
 */
export type EmployeeOpening = {
  /** "salary" or "advance": with that payment open. */
  readonly pay?: string
  /** "1": with the form of his details open. */
  readonly edit?: string
}

type EmployeePageProps = {
  employee: Employee
  /** His own, the newest first. */
  payroll: readonly PayrollEntry[]
  opening: EmployeeOpening
}

/**
 * This and `paidOut` stand outside the component, so the list receives the same functions at every
 * drawing.
 */
const idOf = ({ id }: PayrollEntry) => id

/**
 * The list's amounts are the net sums, the same figure each row shows in bold.
 */
const paidOut = ({ net }: PayrollEntry) => net

/**
 * The one `payroll` list feeds the history rows, the outstanding advance and the last salary day,
 * so all three change together when an entry is added or removed. Everything above the history is
 * built as `head` and given to the list.
 */
export function EmployeePage({ employee, payroll, opening: { pay, edit: opensForm } }: EmployeePageProps) {
  const { c } = useTheme()
  const { manageSettings } = useCapabilities()
  const dateFormat = useSetting('dateFormat')
  // The opening is read once, at mounting; a later change to it does not open the form. A user
  // without `manageSettings` gets no form even when the opening asks for it.
  const [isEditing, setEditing] = useState(opensForm === '1' && manageSettings)
  // Closing is asked of the form through this handle, and `isEditing` falls only when the form
  // calls `onDone`. The handle is null while no form is drawn, which is why its uses have `?.`.
  const form = useRef<EmployeeFormHandle>(null)
  const page = useRef<ListHandle>(null)
  const { ask, undoable } = usePayrollDeletion()
  const { id, name, title, salary, active } = employee
  // Held at zero from below, so a computed balance of -50 is shown and passed on as 0. The balance
  // card and the pay actions share this value and must agree on it.
  const outstanding = Math.max(0, advanceOutstanding(payroll, id))

  // The form is the first thing in `head`, while the facts card that can also call this lies
  // further down. Without the scroll the form could open out of sight.
  const edit = () => {
    setEditing(true)
    page.current?.scrollToTop()
  }
  // The action is given a way to close the form, since its button is drawn only beside the open
  // form.
  const leaving = leavingAction(employee, () => form.current?.close())

  // The same button opens and closes. Without the capability the value is `false`, which draws
  // nothing.
  const formButton = manageSettings && (
    <IconButton label="تعديل بيانات الموظف" onPress={isEditing ? () => form.current?.close() : edit}>
      <FlatIcon name="pen-new-square" size={20} color={c.inkSoft} />
    </IconButton>
  )
  // The facts card loses its edit action while the form is open, so `edit` is not offered twice
  // for a form already shown.
  const head = (
    <View style={styles.head}>
      {isEditing && (
        <>
          <EmployeeForm ref={form} employee={employee} onDone={() => setEditing(false)} />
          <Button variant="secondary" onPress={leaving.onPress}>
            {leaving.label}
          </Button>
        </>
      )}
      <AdvanceCard employee={employee} outstanding={outstanding} lastPaid={lastSalaryDate(payroll, id)} />
      <TourAnchor id="employee.pay">
        <PayActions
          payee={{ employeeId: id, salary, outstanding }}
          active={active}
          startWith={pay === 'salary' || pay === 'advance' ? pay : undefined}
        />
      </TourAnchor>
      <FactsCard
        title="بيانات الموظف"
        facts={employeeFacts(employee, dateFormat)}
        onEdit={manageSettings && !isEditing ? edit : undefined}
      />
      <MonthAttendance employeeId={id} />
      <HrFileSection employeeId={id} />
      <Attachments recordRef={docRef('employee', id)} />
    </View>
  )

  // A row only asks for deletion; the question and the removal are the hook's work. The undo bar
  // is keyed by the deleted entry's id, so deleting a second entry mounts a new bar instead of
  // carrying over the state of the first.
  return (
    <Screen>
      <PageHeader title={name} subtitle={title ?? 'موظف'} back action={formButton} />
      <PanelList
        ref={page}
        hasFields
        rows={payroll}
        keyOf={idOf}
        amountOf={paidOut}
        tourId="employee.history"
        panel={{ title: 'السجل' }}
        head={head}
        empty={<EmptyState icon="money" title="لا حركات بعد" body="أول سلفة أو راتب يظهر هنا." />}
      >
        {(entry) => <PayrollRow entry={entry} onDelete={() => ask(entry)} />}
      </PanelList>
      {undoable && (
        <UndoBar
          key={undoable.id}
          message={undoable.message}
          onUndo={undoable.undo}
          onDismiss={undoable.forget}
        />
      )}
      <ModuleTour id="employee" />
    </Screen>
  )
}

const styles = StyleSheet.create({ head: { gap: 14, paddingHorizontal: 16, paddingBottom: 14 } })
