/*
 * Edits the first day, last day and working periods kept for one year's Ramadan inside the HR
 * settings. The fields start from what is stored for that year and then live in local state, so
 * nothing reaches the settings until one of the two buttons is pressed. Both buttons go through
 * the same `submit`, which supplies the busy flag and the refusal text drawn above them. One time
 * sheet is shared by all the time fields: its `open` goes down to them, and its `sheet` is placed
 * once in the panel.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { saveHrSettings } from '@/books/staff/attendance/hrSettings'
import type { HrRules } from '@/core/staff/hrFile'
import type { WorkPeriod } from '@/core/staff/workSchedules'
import type { IsoDay } from '@/core/values/days'
import { PeriodFields } from '@/features/staff/attendance/time/PeriodFields'
import { useTimeSheet } from '@/features/staff/attendance/time/useTimeSheet'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { Panel } from '@/ui/panels/Panel'
import { DayField } from '@/ui/pickers/DayField'

/**
 * Used only when the year has no stored periods, so a stored list is never mixed with it.
 */
const USUAL: readonly WorkPeriod[] = [{ start: '10:00', end: '15:00' }]

/**
 * Appended as it stands when a second period is added: the usual hours then become 10:00 to 15:00
 * and 20:00 to 23:00.
 */
const SECOND_PERIOD = { start: '20:00', end: '23:00' }

/** The working hours of one year's Ramadan. It is drawn afresh for each year. */
export function RamadanCard({ year, hr, editable }: { year: number; hr: HrRules; editable: boolean }) {
  const stored = hr.ramadan?.[year]
  // `useState` reads its starting value on the first drawing only. A change in `hr` or `year` on a
  // mounted card would not reach these fields, hence the need for a fresh card per year.
  const [from, setFrom] = useState<IsoDay | undefined>(stored?.from)
  const [to, setTo] = useState<IsoDay | undefined>(stored?.to)
  const [periods, setPeriods] = useState(stored?.periods ?? USUAL)
  const time = useTimeSheet()
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر الحفظ، حاول مجددًا.'))

  const save = () =>
    submit(async () => {
      // The button is disabled until both days are set. The check here also narrows them from
      // `undefined`, as the saved record takes definite days.
      if (from && to) await saveHrSettings({ ramadan: { [year]: { from, to, periods } } })
    })
  const remove = () =>
    submit(async () => {
      // The year is named with `undefined` instead of being left out, so that the request says
      // which year is to go. The two days are emptied only after the save has succeeded; a refusal
      // throws at the `await` and leaves them on screen.
      await saveHrSettings({ ramadan: { [year]: undefined } })
      setFrom(undefined)
      setTo(undefined)
    })

  return (
    <Panel
      title={`دوام رمضان ${year}`}
      icon="moon-stars"
      hint="يأخذ مكان أوقات كل يوم عمل، وأيام الراحة تبقى راحة"
    >
      <View style={styles.form}>
        <View style={styles.pair}>
          <View style={styles.half}>
            <DayField
              future
              flow={false}
              label="أول رمضان"
              value={from}
              readOnly={!editable}
              onChange={setFrom}
            />
          </View>
          <View style={styles.half}>
            <DayField
              future
              flow={false}
              label="آخر رمضان"
              value={to}
              readOnly={!editable}
              onChange={setTo}
            />
          </View>
        </View>
        <PeriodFields
          title="رمضان"
          periods={periods}
          onChange={setPeriods}
          second={SECOND_PERIOD}
          open={time.open}
          readOnly={!editable}
        />
        {editable && (
          <>
            <RefusalNote text={error} />
            <View style={styles.pair}>
              <Button busy={isBusy} disabled={!from || !to} onPress={save} style={styles.half}>
                حفظ دوام رمضان
              </Button>
              {stored && (
                <Button variant="danger" disabled={isBusy} onPress={remove}>
                  حذف
                </Button>
              )}
            </View>
          </>
        )}
      </View>
      {time.sheet}
    </Panel>
  )
}

const styles = StyleSheet.create({
  form: { gap: 14, paddingHorizontal: 14, paddingBottom: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
