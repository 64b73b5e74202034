/*
 * Lists the public holidays of one year and lets those who may edit add, remove or fill them in.
 * What is drawn comes from the settings passed in, but each change starts from a fresh read of the
 * store and writes back the whole list of that year. Adding runs through the form's submit, which
 * shows a refusal beside the fields; removing and filling in have no form and report by alert.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { saveHrSettings } from '@/books/staff/attendance/hrSettings'
import { type Holiday, suggestedHolidays } from '@/core/staff/holidays'
import type { HrRules } from '@/core/staff/hrFile'
import { compareText } from '@/core/values/arabicText'
import { dayOf, formatDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { useSubmit } from '@/ui/forms/useSubmit'
import { alertRefusal, refusalText } from '@/ui/notices/refusals'
import { DateBadge } from '@/ui/panels/DateBadge'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { DayField } from '@/ui/pickers/DayField'
import { openRowMenu } from '@/ui/rows/menu'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

type HolidaysPanelProps = { year: number; hr: HrRules; editable: boolean }

/** As they are stored now: the page may not have been drawn since the last change. */
function storedHolidays(year: number): readonly Holiday[] {
  // A gap at any level, from the settings down to the year, reads as an empty list.
  return getData().settings?.hr?.holidays?.[year] ?? []
}

/** A year without holidays has no entry. */
function saveHolidays(year: number, holidays: readonly Holiday[]): Promise<void> {
  // Hands over the full list for the year, so callers must build on `storedHolidays`; passing only
  // the new entry would drop the others.
  return saveHrSettings({ holidays: { [year]: holidays.length > 0 ? holidays : undefined } })
}

/**
 * Holidays carry no id, so the three fields together identify one. A holiday without `to` matches
 * only another without it.
 */
const isSame = (a: Holiday, b: Holiday) => a.from === b.from && a.to === b.to && a.name === b.name

async function removeHoliday(year: number, holiday: Holiday): Promise<void> {
  const stored = storedHolidays(year)
  // Takes the position of the first match, so that of two identical entries just one is removed.
  // If the holiday is already gone, the position is -1, no index equals it and the list is saved
  // unchanged.
  const place = stored.findIndex((other) => isSame(other, holiday))
  await saveHolidays(
    year,
    stored.filter((_, at) => at !== place),
  )
}

/**
 * Safe to repeat in effect: what is already there is not added again, and a second press with
 * nothing missing writes nothing.
 */
async function addNationalHolidays(year: number): Promise<void> {
  const stored = storedHolidays(year)
  // Compared by first day alone. A holiday entered by hand on the same date under another name
  // therefore keeps its place, and the suggestion for that day is left out.
  const missing = suggestedHolidays(year).filter(({ from }) => !stored.some((other) => other.from === from))
  if (missing.length > 0) await saveHolidays(year, [...stored, ...missing])
}

export function HolidaysPanel({ year, hr, editable }: HolidaysPanelProps) {
  const { c } = useTheme()
  const [isAdding, setAdding] = useState(false)
  // Copied first because `sort` reorders in place and would alter the array held in the settings.
  // The stored order itself is never changed by drawing.
  const holidays = [...(hr.holidays?.[year] ?? [])].sort((a, b) => compareText(a.from, b.from))
  const add = async (holiday: Holiday) => {
    await saveHolidays(year, [...storedHolidays(year), holiday])
    // Closes the form only after the save. If that fails, the error passes on to the form's
    // `submit`, and the typed name and days are still there to try again.
    setAdding(false)
  }
  const openMenu = (holiday: Holiday) =>
    openRowMenu({
      title: holiday.name,
      items: [
        {
          key: 'delete',
          label: 'احذف العطلة',
          icon: 'trash-bin-trash',
          danger: true,
          // The holiday itself is captured, not its row number, since the sorted rows need not
          // match the stored order.
          onPress: () => {
            removeHoliday(year, holiday).catch((error) => alertRefusal(error))
          },
        },
      ],
    })

  return (
    <Panel
      title="العطل الرسمية"
      icon="calendar-date"
      count={holidays.length}
      hint="لا تأخير ولا غياب فيها، والعمل فيها بأجر يوم الراحة"
      action={
        editable && !isAdding
          ? { label: 'عطلة', accessibilityLabel: 'إضافة عطلة', kind: 'add', onPress: () => setAdding(true) }
          : undefined
      }
    >
      {holidays.length === 0 && <Quiet>لا عطل مسجلة لهذه السنة بعد.</Quiet>}
      {holidays.map((holiday) => {
        const { from, to, name } = holiday
        // A range is written only when the last day differs from the first; a holiday with no last
        // day shows a single date.
        const span = to && to !== from ? `من ${formatDay(from)} إلى ${formatDay(to)}` : formatDay(from)
        return (
          <PanelRow
            key={`${from} ${name}`}
            leading={<DateBadge iso={from} />}
            title={name}
            subtitle={span}
            onPress={editable ? () => openMenu(holiday) : undefined}
          />
        )
      })}
      {editable && (
        <View style={[styles.foot, { borderColor: c.ruleSoft }]}>
          {isAdding && <HolidayForm year={year} onAdd={add} onCancel={() => setAdding(false)} />}
          <TextLink
            label="أضف الأعياد الوطنية الثابتة"
            onPress={() => {
              addNationalHolidays(year).catch((error) => alertRefusal(error))
            }}
          />
          <Muted size={12}>الأعياد الدينية تتغير كل سنة: أضفها بعد إعلانها.</Muted>
        </View>
      )}
    </Panel>
  )
}

type HolidayFormProps = { year: number; onAdd: (holiday: Holiday) => Promise<void>; onCancel: () => void }

/**
 * Starts empty each time it is opened, because the panel mounts it only while adding.
 */
function HolidayForm({ year, onAdd, onCancel }: HolidayFormProps) {
  const [name, setName] = useState('')
  // Opens on the first of January of the year shown, not on today, so that the picker starts in
  // the right year.
  const [from, setFrom] = useState(dayOf(year, 1, 1))
  // Undefined stands for a holiday of one day.
  const [to, setTo] = useState<string>()
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر الحفظ، حاول مجددًا.'))
  const begin = (day: string) => {
    setFrom(day)
    // Keeps the last day from falling before the first. With the 10th to the 12th chosen, moving
    // the start to the 11th keeps the end, while moving it to the 15th clears it.
    if (to && to < day) setTo(undefined)
  }
  // An end equal to the start is left out, so a one-day holiday is stored in one form whichever
  // way it was picked.
  const add = () => submit(() => onAdd({ name: name.trim(), from, ...(to && to !== from && { to }) }))

  // The last-day picker applies the same rule from its side: a day before `from` clears the choice
  // instead of being kept. Cancelling is disabled during a save, so the form stays to show a
  // refusal.
  return (
    <View style={styles.form}>
      <Field label="اسم العطلة">
        <Input autoFocus placeholder="عيد الفطر" maxLength={60} value={name} onChangeText={setName} />
      </Field>
      <View style={styles.pair}>
        <View style={styles.half}>
          <DayField future flow={false} label="أول يوم" value={from} onChange={begin} />
        </View>
        <View style={styles.half}>
          <DayField
            future
            flow={false}
            label="آخر يوم"
            placeholder="اليوم نفسه"
            value={to}
            onChange={(day) => setTo(day < from ? undefined : day)}
            onClear={() => setTo(undefined)}
          />
        </View>
      </View>
      <RefusalNote text={error} />
      <View style={styles.pair}>
        <Button busy={isBusy} disabled={!name.trim()} onPress={add} style={styles.half}>
          أضف العطلة
        </Button>
        <Button variant="secondary" disabled={isBusy} onPress={onCancel}>
          إلغاء
        </Button>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  foot: { gap: 6, padding: 14, borderTopWidth: StyleSheet.hairlineWidth },
  form: { gap: 14, paddingBottom: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
