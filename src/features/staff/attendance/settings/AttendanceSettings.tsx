/** The rules of attendance that no single schedule holds: holidays, Ramadan, and what overtime pays. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { saveHrSettings } from '@/books/staff/attendance/hrSettings'
import { HR_DEFAULTS, type HrRules, writesHrRules } from '@/core/staff/hrFile'
import { dayParts } from '@/core/values/days'
import { toLatinDigits } from '@/core/values/typedNumbers'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { ManagersOnly } from '@/features/staff/attendance/ManagersOnly'
import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import { useHrSettings, useTripoliNow } from '@/store/views/attendance'
import { useSchedules } from '@/store/views/staff'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { LineIcon } from '@/ui/icons/LineIcon'
import { alertRefusal, refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { Picker } from '@/ui/pickers/Picker'
import { Group, Section } from '@/ui/settings/Group'
import { Row, Stacked, shortFieldStyle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { HolidaysPanel } from './HolidaysPanel'
import { RamadanCard } from './RamadanCard'

const TITLE = 'إعدادات الحضور'

export function AttendanceSettings() {
  return (
    <ManagersOnly title={TITLE}>
      <SettingsPage title={TITLE} subtitle="العطل الرسمية، ودوام رمضان، وأجر الإضافي">
        <Rules />
      </SettingsPage>
    </ManagersOnly>
  )
}

/**
 * Holds the year that the holidays and the Ramadan card share; the rates and the default schedule
 * do not depend on it.
 */
function Rules() {
  const { role } = useActingRole()
  const mayEdit = writesHrRules(role, useCapabilities())
  const hr = useHrSettings()
  // The first ten characters hold the day, as in 2030-01-31, and the time after them is cut off
  // before the year is read.
  const thisYear = dayParts(useTripoliNow().slice(0, 10)).year
  // The current year is just the starting point. If the year turns while the page is open, the
  // chosen one stays.
  const [year, setYear] = useState(thisYear)
  // Stands after the hooks, which must run in the same order on each render. It also keeps
  // `RatesCard` from mounting early: that card copies the rates once and would otherwise start out
  // blank.
  if (!hr) return null
  // The year is part of the two keys, so moving to another year mounts both cards afresh. A
  // half-typed holiday for one year therefore cannot be carried over and saved under the next. The
  // rates have no such key and keep what was typed while the year changes.
  return (
    <View style={styles.page}>
      {!mayEdit && <Muted>تعديل إعدادات الحضور لصاحب النشاط والشريك والمدير.</Muted>}
      <YearBar year={year} onChange={setYear} />
      <HolidaysPanel key={`holidays ${year}`} year={year} hr={hr} editable={mayEdit} />
      <RamadanCard key={`ramadan ${year}`} year={year} hr={hr} editable={mayEdit} />
      <RatesCard hr={hr} editable={mayEdit} />
      <DefaultSchedule hr={hr} editable={mayEdit} />
    </View>
  )
}

/**
 * Keeps no state of its own: it reports the year before or after the one given, and the parent
 * redraws it. It sets no lower or upper bound.
 */
function YearBar({ year, onChange }: { year: number; onChange: (year: number) => void }) {
  const { c } = useTheme()
  return (
    <Card style={styles.bar}>
      <IconButton label="السنة السابقة" onPress={() => onChange(year - 1)}>
        <LineIcon name="back" color={c.inkSoft} />
      </IconButton>
      <View style={styles.year}>
        <Muted size={12}>السنة</Muted>
        <Num bold size={18} aria-live="polite">
          {year}
        </Num>
      </View>
      <IconButton label="السنة التالية" onPress={() => onChange(year + 1)}>
        <LineIcon name="forward" color={c.inkSoft} />
      </IconButton>
    </Card>
  )
}

type PartProps = { hr: HrRules; editable: boolean }

/**
 * Multiples of the hourly wage. `as const` keeps each `field` a literal name, which lets it index
 * both the defaults and the typed values without a cast.
 */
const RATES = [
  {
    field: 'overtimeRate',
    label: 'ساعة الإضافي في يوم عمل',
    hint: `أضعاف أجر الساعة. الافتراضي ${HR_DEFAULTS.overtimeRate}`,
  },
  {
    field: 'restDayRate',
    label: 'العمل في يوم راحة أو عطلة',
    hint: `الافتراضي ${HR_DEFAULTS.restDayRate}`,
  },
] as const

/**
 * Unlike the default schedule below, the rates are stored only when the button is pressed, since a
 * half-typed number such as "1." should not be saved.
 */
function RatesCard({ hr, editable }: PartProps) {
  // Copied from the settings once, so a later change to them does not overwrite typing in
  // progress. A rate that was never set stays blank and lets the placeholder show the default.
  const [typed, setTyped] = useState({
    overtimeRate: hr.overtimeRate?.toString() ?? '',
    restDayRate: hr.restDayRate?.toString() ?? '',
  })
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر الحفظ، حاول مجددًا.'))
  // Blank text means no rate of its own and gives undefined; it must be tested first, because
  // `Number` would turn it into 0. Typed "1.5" gives 1.5.
  const rateOf = (text: string) => (text.trim() ? Number(toLatinDigits(text)) : undefined)
  // Sends both rates each time, even if one alone was changed, so clearing a field reaches the
  // save as undefined.
  const save = () =>
    submit(() =>
      saveHrSettings({
        overtimeRate: rateOf(typed.overtimeRate),
        restDayRate: rateOf(typed.restDayRate),
      }),
    )
  // The placeholder comes from the same defaults as the hints, so the two cannot disagree. Without
  // the right to edit, the fields remain readable and the button is left out.
  return (
    <View>
      <Section>أجر الإضافي</Section>
      <Group>
        {RATES.map(({ field, label, hint }, place) => (
          <Row key={field} divided={place > 0} label={label} hint={hint} unit="ضعف">
            <NumericInput
              placeholder={String(HR_DEFAULTS[field])}
              readOnly={!editable}
              value={typed[field]}
              onChangeText={(text) => setTyped({ ...typed, [field]: text })}
              style={shortFieldStyle}
            />
          </Row>
        ))}
      </Group>
      {editable && (
        <View style={styles.below}>
          <RefusalNote text={error} />
          <Button variant="secondary" busy={isBusy} onPress={save}>
            حفظ الأجر
          </Button>
        </View>
      )}
    </View>
  )
}

/**
 * Has no local state: the picker shows what the settings hold, so a refused choice is not left
 * standing as if it had been saved.
 */
function DefaultSchedule({ hr, editable }: PartProps) {
  // While the schedules load, the picker offers only the choice of having no default.
  const schedules = useSchedules() ?? []
  const choose = (defaultScheduleId: string) => {
    // Saves at once on choosing. There is no form here to hold an error, so a refusal is shown as
    // an alert.
    saveHrSettings({ defaultScheduleId }).catch((error) => alertRefusal(error))
  }
  return (
    <View>
      <Section>جدول الدوام الافتراضي</Section>
      <Group>
        <Stacked label="لكل موظف ليس في ملفه جدول" hint="غيّر جدول موظف بعينه من صفحة جدوله أو من ملفه.">
          <Picker
            flow={false}
            title="الجدول الافتراضي"
            readOnly={!editable}
            value={hr.defaultScheduleId ?? ''}
            options={[
              { value: '', label: 'بلا جدول افتراضي' },
              ...schedules.map(({ id, name }) => ({ value: id, label: name })),
            ]}
            onChange={choose}
          />
        </Stacked>
      </Group>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { gap: 12 },
  bar: { flexDirection: 'row', alignItems: 'center', padding: 6, paddingHorizontal: 10 },
  year: { flex: 1, alignItems: 'center' },
  below: { gap: 10, marginTop: 10 },
})
