/*
 * Asks when a recurring expense should end, by a last date or by a number of payments, and saves
 * the schedule with that answer. Both answers are kept in state side by side, and the chosen way
 * decides which of them is sent. A failed save leaves the card open with the reason above the
 * buttons.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { saveExpenseSchedule } from '@/books/expenses/schedules'
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import { isoDay } from '@/core/values/days'
import { Button } from '@/ui/controls/Button'
import { Hint } from '@/ui/forms/Hint'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { Text } from '@/ui/text/Text'
import { CountField } from './RepeatFields'

/**
 * The literal types kept by "as const" let the picker hand its value straight to setEnds.
 */
const WAYS = [
  { value: 'date', label: 'في تاريخ', detail: 'آخر موعد يُحسب هو هذا اليوم أو ما قبله.' },
  { value: 'count', label: 'بعد عدد من المرات', detail: 'تُعدّ من أول موعد، والمتخطّاة منها.' },
] as const

type EndCardProps = { schedule: ExpenseSchedule; onClose: () => void; onDone: () => void }

export function EndCard({ schedule, onClose, onDone }: EndCardProps) {
  const [ends, setEnds] = useState<'date' | 'count'>('date')
  // The function itself is passed, so React calls it once, on the first render, and the field
  // starts with today.
  const [endsOn, setEndsOn] = useState(isoDay)
  // Kept as text while it is typed and turned into a number on saving, so "12" is sent as 12.
  const [count, setCount] = useState('')
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر الحفظ. حاول مجددًا.'))
  const save = () =>
    submit(async () => {
      // The name, rhythm, amount and method are sent back as they were; only the end differs. The
      // id makes it a save of this schedule.
      const { id, name, every, interval, startsOn, amount, method, bankAccountId } = schedule
      // Exactly one of endsOn and count is filled from the card and the other is passed as
      // undefined, even if the user had entered something there before he switched.
      await saveExpenseSchedule({
        id,
        name,
        every,
        interval,
        startsOn,
        amount,
        method,
        bankAccountId,
        endsOn: ends === 'date' ? endsOn : undefined,
        count: ends === 'count' ? Number(count) : undefined,
      })
      // Reached only after the save has gone through. An error thrown above skips it and ends up
      // in the text of the refusal note.
      onDone()
    })
  return (
    <Card style={styles.card}>
      <Text role="heading" aria-level={2} bold size={16}>
        {`إنهاء ${schedule.name}`}
      </Text>
      <Hint>الدفعات المسجّلة لا تتغيّر.</Hint>
      <Picker label="ينتهي" flow={false} value={ends} options={WAYS} onChange={setEnds} />
      {ends === 'date' ? (
        <DayField future label="آخر موعد" value={endsOn} onChange={setEndsOn} />
      ) : (
        <CountField count={count} setCount={setCount} />
      )}
      <RefusalNote text={error} />
      <View style={styles.pair}>
        <Button busy={isBusy} onPress={save} style={styles.main}>
          حفظ
        </Button>
        <Button variant="secondary" disabled={isBusy} onPress={onClose}>
          إلغاء
        </Button>
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  main: { flex: 1 },
})
