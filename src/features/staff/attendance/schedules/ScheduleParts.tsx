/** The parts of a work schedule's form: its week, its rules, and those who work by it. */
import { StyleSheet, View } from 'react-native'

import type { Employee } from '@/core/staff/employee'
import { HR_DEFAULTS, type HrFile } from '@/core/staff/hrFile'
import {
  type MissingOutPolicy,
  type OvertimePolicy,
  WEEKDAY_LABEL,
  WEEKDAYS,
  type Weekday,
  type WorkSchedule,
} from '@/core/staff/workSchedules'
import { PeriodFields } from '@/features/staff/attendance/time/PeriodFields'
import { useTimeSheet } from '@/features/staff/attendance/time/useTimeSheet'
import { figureFieldStyle, Input } from '@/ui/forms/Input'
import { Picker } from '@/ui/pickers/Picker'
import { Group, Section } from '@/ui/settings/Group'
import { Row, Stacked, shortFieldStyle, Toggle } from '@/ui/settings/rows'
import type { MinuteField, TypedDay } from './scheduleForm'
import type { useScheduleForm } from './useScheduleForm'

/**
 * The parts keep no copy of the form. They read it from the one state passed in and send edits
 * back through its change, so they all show the same values.
 */
type PartProps = { state: ReturnType<typeof useScheduleForm>; readOnly: boolean }

/**
 * Passed to PeriodFields as the hours for a second period, an afternoon after a break.
 */
const SECOND_PERIOD = { start: '16:00', end: '20:00' }

/**
 * Shows the seven days, with the period fields only under those that are worked. All days share
 * one time sheet, drawn once below the group.
 */
export function Week({ state: { form, change }, readOnly }: PartProps) {
  const time = useTimeSheet()
  // Merges a partial edit into one weekday and leaves the other six as they were. Switching a day
  // off changes only works, so its periods stay in the form and come back if it is switched on
  // again.
  const changeDay = (weekday: Weekday, day: Partial<TypedDay>) =>
    change({ week: { ...form.week, [weekday]: { ...form.week[weekday], ...day } } })
  return (
    <View>
      <Section>أيام العمل وأوقاته</Section>
      <Group>
        {WEEKDAYS.map((weekday, place) => {
          const { works, periods } = form.week[weekday]
          const name = WEEKDAY_LABEL[weekday]
          return (
            <View key={weekday}>
              <Toggle
                label={name}
                hint={works ? undefined : 'راحة'}
                divided={place > 0}
                value={works}
                disabled={readOnly}
                onChange={(next) => changeDay(weekday, { works: next })}
              />
              {works && (
                <View style={styles.periods}>
                  <PeriodFields
                    title={name}
                    periods={periods}
                    onChange={(next) => changeDay(weekday, { periods: next })}
                    second={SECOND_PERIOD}
                    open={time.open}
                    readOnly={readOnly}
                  />
                </View>
              )}
            </View>
          )
        })}
      </Group>
      {time.sheet}
    </View>
  )
}

/**
 * The value is what the form stores, and the label and detail are what the manager reads. The
 * detail must keep saying what the policy does, as it is the explanation given beside the choice.
 */
const MISSING_OUT: readonly { value: MissingOutPolicy; label: string; detail: string }[] = [
  { value: 'manager', label: 'يقرّر المدير', detail: 'لا يُحسب اليوم حتى يصحّحه المدير' },
  { value: 'scheduleEnd', label: 'تُحسب حتى نهاية الدوام', detail: 'كأنه خرج في موعد الانصراف' },
  { value: 'none', label: 'لا تُحسب', detail: 'ساعات ذلك اليوم لا تُحسب' },
]

/**
 * Choosing off also hides the threshold row in Rules, since there is then no overtime for it to
 * limit.
 */
const OVERTIME: readonly { value: OvertimePolicy; label: string; detail: string }[] = [
  { value: 'approval', label: 'بعد موافقة المدير', detail: 'يُعرض الإضافي، ولا يُحسب إلا بموافقة' },
  { value: 'auto', label: 'يُحسب تلقائيًا', detail: 'كل ما زاد على الدوام بعد الحد' },
  { value: 'off', label: 'لا يُحسب', detail: 'لا إضافي في هذا الجدول' },
]

/**
 * Four minute fields and two policies, all written straight to the form. Hiding the overtime
 * threshold does not clear it: what was typed is still there when another policy is chosen.
 */
export function Rules({ state, readOnly }: PartProps) {
  const { form, change } = state
  // Called as a function and not used as a component. A component defined inside the render would
  // be a new type each time, and its input would be remounted and lose focus at every keystroke.
  const minutes = (field: MinuteField) => <Minutes field={field} state={state} readOnly={readOnly} />
  return (
    <View>
      <Section>السماح والتصحيح</Section>
      <Group>
        <Row
          label="سماح التأخير"
          hint={`بالدقائق، بعد بداية الدوام. الافتراضي ${HR_DEFAULTS.graceLateMin}`}
          unit="دقيقة"
        >
          {minutes('graceLateMin')}
        </Row>
        <Row
          divided
          label="سماح الخروج المبكر"
          hint={`قبل نهاية الدوام. الافتراضي ${HR_DEFAULTS.graceEarlyMin}`}
          unit="دقيقة"
        >
          {minutes('graceEarlyMin')}
        </Row>
        <Row divided label="البصمة المكررة" hint="بصمتان أقرب من هذا تُحسبان واحدة" unit="دقيقة">
          {minutes('duplicateWindowMin')}
        </Row>
        <Stacked divided label="إذا نسي بصمة الخروج" hint="يظهر اليوم «بصمة ناقصة» في كل الأحوال.">
          <Picker
            flow={false}
            value={form.missingOut}
            options={MISSING_OUT}
            readOnly={readOnly}
            onChange={(missingOut) => change({ missingOut })}
          />
        </Stacked>
      </Group>
      <Section>الإضافي</Section>
      <Group>
        <Stacked label="حساب الإضافي">
          <Picker
            flow={false}
            value={form.overtime}
            options={OVERTIME}
            readOnly={readOnly}
            onChange={(overtime) => change({ overtime })}
          />
        </Stacked>
        {form.overtime !== 'off' && (
          <Row
            divided
            label="يبدأ الإضافي بعد"
            hint="ما زاد على الدوام أقل من هذا لا يُعد إضافيًا"
            unit="دقيقة"
          >
            {minutes('overtimeAfterMin')}
          </Row>
        )}
      </Group>
    </View>
  )
}

/**
 * Keeps the minutes as typed text and does not parse or limit them here, so a field can be empty
 * while it is edited. An empty field shows the default as its placeholder. The number pad is only
 * a keyboard choice and does not stop other characters from being pasted.
 */
function Minutes({ field, state: { form, change }, readOnly }: PartProps & { field: MinuteField }) {
  return (
    <Input
      keyboardType="number-pad"
      selectTextOnFocus
      placeholder={String(HR_DEFAULTS[field])}
      readOnly={readOnly}
      value={form[field]}
      onChangeText={(text) => change({ [field]: text })}
      style={[figureFieldStyle, shortFieldStyle]}
    />
  )
}

type MembersProps = PartProps & {
  employees: readonly Employee[]
  schedules: readonly WorkSchedule[]
  files: readonly HrFile[]
}

/**
 * Lists who works by this schedule, below the switch that makes it the default. Ticks change only
 * the member list in the form, while the hints about other schedules come from the employees'
 * files.
 */
export function Members({ state: { form, change }, readOnly, employees, schedules, files }: MembersProps) {
  // Gives each employee's schedule by id, so the hints need not search the files for every row.
  const scheduleIds = new Map(files.map(({ employeeId, scheduleId }) => [employeeId, scheduleId]))
  const hintFor = ({ id, title }: Employee) => {
    // False for someone ticked here, and undefined when his file names no known schedule. In both
    // cases the hint falls back to his job title.
    const other = !form.members.includes(id) && schedules.find((one) => one.id === scheduleIds.get(id))
    return other ? `يعمل الآن بجدول «${other.name}»` : title
  }
  // Someone inactive is still listed while he is a member, so that he can be taken off. Once
  // switched off he leaves the list.
  const shown = employees.filter(({ id, active }) => active || form.members.includes(id))
  return (
    <View>
      <Section>من يعمل بهذا الجدول</Section>
      <Group>
        <Toggle
          label="الجدول الافتراضي"
          hint="لكل موظف ليس في ملفه جدول آخر"
          value={form.isDefault}
          disabled={readOnly}
          onChange={(isDefault) => change({ isDefault })}
        />
        {shown.map((employee) => {
          const { id, name } = employee
          // Everyone but this employee. Adding him to this list, not to the full one, means that
          // he can never be in it twice: with members a and b, switching b on gives a and b, and
          // switching it off gives a.
          const others = form.members.filter((member) => member !== id)
          return (
            <Toggle
              key={id}
              divided
              label={name}
              hint={hintFor(employee)}
              value={form.members.includes(id)}
              disabled={readOnly}
              onChange={(isMember) => change({ members: isMember ? [...others, id] : others })}
            />
          )
        })}
      </Group>
    </View>
  )
}

const styles = StyleSheet.create({ periods: { paddingHorizontal: 14, paddingBottom: 14 } })
