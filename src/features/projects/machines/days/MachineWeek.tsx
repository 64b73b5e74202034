/** What the machines charged a project this week, and what of it the lessors are still to bill or be paid. */
import { StyleSheet, View } from 'react-native'

import { billEquipment, payEquipment, unbillEquipment } from '@/books/projects/machines/rent'
import { dayCount, type Machine, type MachineTotals } from '@/core/projects/machines/equipment'
import type { Project } from '@/core/projects/project'
import { byId } from '@/core/records/lists'
import { formatDayShort, type IsoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { TenderFields } from '@/features/parties/TenderFields'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { type Recorded, useRecordedTap } from '@/features/projects/daybook/useRecordedTap'
import { EarlierHeading, WeekSum } from '@/features/projects/daybook/weekSums'
import { useCapabilities } from '@/store/team/capabilities'
import { useMachineWeek } from '@/store/views/machines'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

type MachineWeekProps = {
  project: Project
  day: IsoDay
  /** Its notice floats over the whole page, which draws it. */
  settlement: ReturnType<typeof useSettlement>
}

export function MachineWeek({ project, day, settlement }: MachineWeekProps) {
  const { manageExpenses } = useCapabilities()
  // Both are needed to settle: the right to manage expenses, and null from useViewAs, which
  // MachinesPage also requires before it lets anything be written.
  const maySettle = useViewAs() === null && manageExpenses
  const week = useMachineWeek(project.id, day)
  // Only this panel waits for the week. The settlement lives in the page, so its tender and notice
  // are not lost meanwhile.
  if (!week) return <LoadingCard />

  const { from, to, earlier } = week
  // This week's rows alone. What is open from before is not in this sum, which is why the tender
  // fields below also ask whether there are earlier rows.
  const open = sumOf(week.machines, ({ unbilled }) => unbilled)
  // Spreading false adds no props, so a row gets neither bill nor pay when the user may not settle
  // or when nothing is unbilled.
  const rowsOf = (rows: readonly MachineTotals[], isEarlier: boolean) =>
    rows.map((row) => (
      <RentRow
        key={row.equipmentId}
        row={row}
        isEarlier={isEarlier}
        {...(maySettle && row.unbilled > 0 && settlement.waysFor(row, isEarlier))}
      />
    ))

  return (
    <Panel
      title="هذا الأسبوع"
      icon="calendar-date"
      hint={`${formatDayShort(from)} إلى ${formatDayShort(to)}`}
    >
      {maySettle && (open > 0 || earlier.length > 0) && (
        <View style={styles.fields}>
          <TenderFields label="يُدفع من" tender={settlement.tender} />
          <RefusalNote text={settlement.error} />
        </View>
      )}
      {week.machines.length === 0 ? (
        <Quiet>لا أيام مسجلة هذا الأسبوع على هذا المشروع.</Quiet>
      ) : (
        <>
          {rowsOf(week.machines, false)}
          <WeekSum total={sumOf(week.machines, ({ total }) => total)} open={open} openWord="غير مسجّل" />
        </>
      )}
      {earlier.length > 0 && (
        <>
          <EarlierHeading>لم تُسجّل من أسابيع سابقة</EarlierHeading>
          {rowsOf(earlier, true)}
        </>
      )}
    </Panel>
  )
}

/**
 * isBusy is true for the one button whose write is running, not for its neighbours.
 */
type Way = { readonly isBusy: boolean; readonly onPress: () => void }

type RentRowProps = {
  row: MachineTotals
  /** Of the weeks before only the days count that are still to be billed. */
  isEarlier: boolean
  /** Absent where there is nobody to bill it, or nothing to settle. */
  bill?: Way
  pay?: Way
}

/**
 * The company's own machine gets its chip before the unbilled amount is looked at, as it has no
 * lessor to owe.
 */
function RentRow({ row, isEarlier, bill, pay }: RentRowProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const { name, owned, days, total, unbilled, unbilledDays } = row
  // A machine with 5 days for 500_000, 2 of them unbilled at 200_000, reads "5 days, 500_000" in
  // this week's list and "2 days, 200_000" in the earlier one.
  const worked = isEarlier
    ? `${dayCount(unbilledDays.length)} · ${formatMoney(unbilled, decimals)}`
    : `${dayCount(days)} · ${formatMoney(total, decimals)}`
  return (
    <View>
      <PanelRow
        title={name}
        subtitle={owned ? `${worked} · تحميل على المشروع` : worked}
        trailing={
          owned ? (
            <Chip>معدة الشركة</Chip>
          ) : unbilled > 0 ? (
            <Amount value={unbilled} tone={c.debt} />
          ) : (
            <Chip tone="paid">مسجّل</Chip>
          )
        }
      />
      {(bill || pay) && (
        <View style={styles.ways}>
          {bill && (
            <Button variant="secondary" busy={bill.isBusy} onPress={bill.onPress} style={styles.way}>
              سجّل على المؤجر
            </Button>
          )}
          {pay && (
            <Button variant="soft" busy={pay.isBusy} onPress={pay.onPress} style={styles.way}>
              ادفع
            </Button>
          )}
        </View>
      )}
    </View>
  )
}

/**
 * One settlement serves all rows: they share the tender, the error and the notice. The page calls
 * it and hands it to MachineWeek, so it outlives the panel, which is mounted anew for each
 * project.
 */
export function useSettlement(project: Project, machines: readonly Machine[]) {
  const written = useMoneyText()
  const { fields, type } = useTypedFields(() => USUAL_TENDER)
  const tender = useTender('out', fields, type, { asksDrawer: true })
  const { record, busyKey, error, notice } = useRecordedTap('تعذّر التسجيل. حاول مجددًا.')

  /** The ways to settle what a row leaves open. */
  const waysFor = (
    { equipmentId, name, unbilled, unbilledDays: days }: MachineTotals,
    isEarlier: boolean,
  ) => {
    // A row can name a machine that is not in the list. Its name then stands in for it, and with
    // no supplierId it can be paid but not billed.
    const machine: Pick<Machine, 'name' | 'supplierId'> = byId(machines).get(equipmentId) ?? { name }
    // Both ways get the row's unbilled days and no others, so a day that was settled before is not
    // settled again.
    const rented = { machine, days, project }
    const way = (kind: string, write: () => Promise<Recorded>): Way => {
      // One machine can have a row in both lists, each with two buttons. 'pay false m1' and 'pay
      // true m1' stay apart; without isEarlier both rows would look busy at once.
      const key = `${kind} ${isEarlier} ${equipmentId}`
      return { isBusy: busyKey === key, onPress: () => record(key, write) }
    }
    // The write comes first, since its id is what undo needs. If it fails, no message is made and
    // the rejection goes on to `record`.
    const bill = async (): Promise<Recorded> => {
      const id = await billEquipment(rented)
      const message = `سُجّل ${written(unbilled)} على حساب المؤجر`
      return { id, message, undo: () => unbillEquipment({ entryId: id }) }
    }
    // Undo goes through unbillEquipment here too, but names the id as an expense, where billing
    // names it as an entry. Mixing up the two would point undo at the wrong kind of record.
    const pay = async (): Promise<Recorded> => {
      const { method, bankAccountId, drawer, drawerOf } = tender
      // The drawer choice is cleared only after this succeeds, so a refused payment keeps it for
      // another try.
      const id = await payEquipment({ ...rented, method, bankAccountId, drawerOf })
      // For one payment. The page may stay open into the next shift.
      drawer.choose('')
      const message = `سُجّل دفع ${written(unbilled)} إيجار ${name}`
      return { id, message, undo: () => unbillEquipment({ expenseId: id }) }
    }
    // Billing needs a lessor on record whose account can take it. Paying does not, so it is
    // offered for each row that gets here.
    return { bill: machine.supplierId ? way('bill', bill) : undefined, pay: way('pay', pay) }
  }

  // MachineWeek draws the tender fields and the error, and the page draws the notice outside its
  // scroll.
  return { tender, error, notice, waysFor }
}

const styles = StyleSheet.create({
  fields: { gap: 12, paddingHorizontal: 14, paddingBottom: 14 },
  ways: { flexDirection: 'row', gap: 8, paddingHorizontal: 14, paddingBottom: 12 },
  way: { flex: 1 },
})
