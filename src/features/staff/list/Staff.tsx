/** Everybody who works for the business: what each earns, when he was paid last, and what he still owes. */
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Employee } from '@/core/staff/employee'
import { advanceOutstanding, lastSalaryDate, staffSummary } from '@/core/staff/payroll'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { EmployeeForm, type EmployeeFormHandle } from '@/features/staff/form/EmployeeForm'
import { useCapabilities } from '@/store/team/capabilities'
import { useSettingsLoaded } from '@/store/views/settings'
import { useEmployees, usePayroll } from '@/store/views/staff'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { EmptyState } from '@/ui/page/EmptyState'
import { Gated } from '@/ui/page/Gated'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { PanelList } from '@/ui/panels/PanelList'
import type { ListHandle } from '@/ui/rows/RecordList'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { EmployeeRow } from './EmployeeRow'
import { StaffTiles } from './StaffTiles'
import { useEmployeeActions } from './useEmployeeActions'

/**
 * What Gated is given to show to a role without manageExpenses.
 */
const LOCKED = {
  icon: 'lock',
  title: 'الموظفون لصاحب النشاط',
  body: 'دورك يسجّل البيع، ولا يشمل رواتب الموظفين.',
} as const

const idOf = ({ id }: Employee) => id

/**
 * The gate stands around StaffList, so the hooks that read employees and payroll belong to the
 * gated child and not to the page itself.
 */
export function Staff() {
  return (
    <Gated can="manageExpenses" title="الموظفون" locked={LOCKED}>
      <StaffList />
    </Gated>
  )
}

/**
 * Joins employees and payroll into rows. The add form sits in the head of the list, is opened by
 * state here, and is closed through its ref.
 */
function StaffList() {
  const { c } = useTheme()
  const { manageSettings } = useCapabilities()
  const employees = useEmployees()
  const payroll = usePayroll()
  const hasSettings = useSettingsLoaded()
  const recordOf = useEmployeeActions()
  const [isAdding, setAdding] = useState(false)
  // Null while the form is not mounted, hence the optional call in the button.
  const form = useRef<EmployeeFormHandle>(null)
  const list = useRef<ListHandle>(null)

  // Until both lists and the settings are in, rows is undefined rather than empty, so the list is
  // not told that nobody works here, and the tiles get no figures.
  const isLoaded = employees && payroll && hasSettings
  // Worked out from the payroll on each call, once for an employee's amount and once for his row.
  const standingOf = ({ id }: Employee) => ({
    advance: advanceOutstanding(payroll, id),
    lastPaid: lastSalaryDate(payroll, id),
  })
  const add = () => {
    setAdding(true)
    // The form opens above the list, which may have been scrolled far down.
    list.current?.scrollToTop()
  }

  // Adding needs manageSettings, beyond the manageExpenses that opens the page. While the form is
  // open, the button goes through the form's own close; setting isAdding to false directly would
  // unmount the form and skip the question about typed text.
  const formButton = manageSettings && (
    <TourAnchor id="staff.new">
      <IconButton
        label={isAdding ? 'إغلاق' : 'إضافة موظف'}
        onPress={isAdding ? () => form.current?.close() : add}
      >
        <LineIcon name={isAdding ? 'close' : 'plus'} size={20} color={c.inkSoft} />
      </IconButton>
    </TourAnchor>
  )
  const head = (
    <View style={styles.head}>
      <StaffTiles {...(isLoaded && staffSummary(employees, payroll))} />
      {isAdding && hasSettings && <EmployeeForm ref={form} onDone={() => setAdding(false)} />}
    </View>
  )
  // False while the form is open, so that an empty list does not invite adding below a form that
  // already does it. Without manageSettings the text stays but the action has no handler.
  const nobody = !isAdding && (
    <EmptyState
      icon="girl"
      title="لا يوجد موظفون بعد"
      body="أضف من يعمل معك، وسجّل رواتبهم وسلفهم من صفحة كل واحد منهم."
      action="إضافة موظف"
      onAction={manageSettings ? add : undefined}
    />
  )

  return (
    <Screen>
      <PageHeader title="الموظفون" subtitle="الرواتب والسلف، لكل موظف" back action={formButton} />
      <PanelList
        ref={list}
        hasFields
        rows={isLoaded ? employees : undefined}
        keyOf={idOf}
        amountOf={(employee) => Math.max(0, standingOf(employee).advance)}
        tourId="staff.list"
        head={head}
        empty={nobody || null}
      >
        {(employee) => {
          // Shared by the row and its record, so the advance in the row and the one in the preview
          // come from the same reading.
          const standing = standingOf(employee)
          return <EmployeeRow employee={employee} standing={standing} record={recordOf(employee, standing)} />
        }}
      </PanelList>
      {isLoaded && <ModuleTour id="staff" />}
    </Screen>
  )
}

const styles = StyleSheet.create({ head: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 } })
