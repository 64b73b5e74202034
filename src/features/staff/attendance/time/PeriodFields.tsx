import { Fragment } from 'react'
import { StyleSheet, View } from 'react-native'

import { hmMinutes } from '@/core/staff/tripoliClock'
import type { WorkPeriod } from '@/core/staff/workSchedules'
import { Hint } from '@/ui/forms/Hint'
import { TextLink } from '@/ui/forms/TextLink'
import { TimeField } from './TimeField'
import type { TimeSheetOpener } from './useTimeSheet'

type PeriodFieldsProps = {
  /** Whose hours they are, over the sheet in which one is chosen. */
  title: string
  /** One or two. */
  periods: readonly WorkPeriod[]
  onChange: (periods: readonly WorkPeriod[]) => void
  /** What a second period begins with. */
  second: WorkPeriod
  open: TimeSheetOpener
  readOnly: boolean
}

const endsNextDay = ({ start, end }: WorkPeriod) => (hmMinutes(end) ?? 0) <= (hmMinutes(start) ?? 0)

/** The hours of a working day, in one period or two. */
export function PeriodFields({ title, periods, onChange, second, open, readOnly }: PeriodFieldsProps) {
  const hasSecond = periods.length > 1
  return (
    <View style={styles.periods}>
      {periods.map((period, place) => {
        const change = (times: Partial<WorkPeriod>) =>
          onChange(periods.map((other) => (other === period ? { ...period, ...times } : other)))
        return (
          // A period has nothing else by which it could be told from the other.
          // biome-ignore lint/suspicious/noArrayIndexKey: there are two at most, and they never change places
          <Fragment key={place}>
            <View style={styles.pair}>
              <View style={styles.half}>
                <TimeField
                  label={place === 0 ? 'من' : 'الفترة الثانية من'}
                  title={`${title}: البداية`}
                  value={period.start}
                  onChange={(start) => change({ start })}
                  open={open}
                  readOnly={readOnly}
                />
              </View>
              <View style={styles.half}>
                <TimeField
                  label="إلى"
                  title={`${title}: النهاية`}
                  value={period.end}
                  onChange={(end) => change({ end })}
                  open={open}
                  readOnly={readOnly}
                />
              </View>
            </View>
            {endsNextDay(period) && <Hint>وردية ليلية: تنتهي صباح اليوم التالي.</Hint>}
          </Fragment>
        )
      })}
      {!readOnly && (
        <TextLink
          label={hasSecond ? 'احذف الفترة الثانية' : 'أضف فترة ثانية'}
          onPress={() => onChange(hasSecond ? periods.slice(0, 1) : [...periods, second])}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  periods: { gap: 10 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
