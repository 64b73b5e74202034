/** The fields of how an expense repeats. The expense's own form and that of a recurring one share them. */
import { StyleSheet, View } from 'react-native'

import { INTERVAL_MAX } from '@/core/expenses/expenseSchedule'
import { EVERY_OPTIONS, RHYTHMS } from '@/core/expenses/runWords'
import type { RunUnit } from '@/core/sales/runDays'
import type { IsoDay } from '@/core/values/days'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { SwitchLine } from '@/ui/forms/SwitchLine'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { Text } from '@/ui/text/Text'
import { ENDS, type Ending, type Repeat } from './repeat'

type RepeatFieldsProps = {
  repeat: Repeat
  /**
   * Gets a whole new Repeat, not just the changed field, so the owner can store it as it comes.
   */
  onChange: (repeat: Repeat) => void
  /** Why the runs cannot be recorded by themselves, or null. */
  autoProblem: string | null
  /** It repeats in any case. */
  always?: boolean
}

/**
 * Holds no state: what shows follows from repeat alone. A custom rhythm adds its unit and
 * interval, and any rhythm but 'none' adds the end and the automatic recording.
 */
export function RepeatFields({ repeat, onChange, autoProblem, always }: RepeatFieldsProps) {
  // Merges into the repeat of this render. Two calls before the owner renders again would both
  // start from the same value, and the second would undo the first, so fields that change together
  // belong in one call.
  const change = (fields: Partial<Repeat>) => onChange({ ...repeat, ...fields })
  // With always set, 'none' is not on offer, so the owner must start from another rhythm;
  // blankSchedule starts from 'm1'.
  const rhythms = RHYTHMS.filter(({ id }) => !always || id !== 'none')
  // Hiding the fields does not empty them. Going to 'none' and back brings the earlier end, count
  // and switch back.
  const repeats = repeat.rhythm !== 'none'
  return (
    <>
      <Picker
        label="التكرار"
        flow={false}
        value={repeat.rhythm}
        options={rhythms.map(({ id, label }) => ({ value: id, label }))}
        onChange={(rhythm) => change({ rhythm })}
      />
      {repeat.rhythm === 'custom' && (
        <CustomRhythm
          every={repeat.every}
          setEvery={(every) => change({ every })}
          interval={repeat.interval}
          setInterval={(interval) => change({ interval })}
        />
      )}
      {repeats && (
        <>
          <EndsFields
            ends={repeat.ends}
            setEnds={(ends) => change({ ends })}
            endsOn={repeat.endsOn}
            setEndsOn={(endsOn) => change({ endsOn })}
            count={repeat.count}
            setCount={(count) => change({ count })}
          />
          <AutoRow checked={repeat.auto} onChange={(auto) => change({ auto })} problem={autoProblem} />
        </>
      )}
    </>
  )
}

/**
 * The interval stays the typed text here. patternOf turns it into a number, and only for a rhythm
 * that has no interval of its own.
 */
type CustomRhythmProps = {
  every: RunUnit
  setEvery: (every: RunUnit) => void
  interval: string
  setInterval: (interval: string) => void
}

/**
 * The upper bound in the hint follows the chosen unit. Changing the unit leaves the typed interval
 * as it was, so a number that suited one unit may lie beyond the bound of the next.
 */
function CustomRhythm({ every, setEvery, interval, setInterval }: CustomRhythmProps) {
  return (
    <View style={styles.pair}>
      <View style={styles.half}>
        <Field label="كل" hint={`من 1 إلى ${INTERVAL_MAX[every]}`}>
          <NumericInput placeholder="2" value={interval} onChangeText={setInterval} />
        </Field>
      </View>
      <View style={styles.half}>
        <Picker label="الوحدة" flow={false} value={every} options={EVERY_OPTIONS} onChange={setEvery} />
      </View>
    </View>
  )
}

/**
 * The const assertion keeps the values as literals, so that the picker's choice fits Ending
 * without a cast.
 */
const ENDINGS = [
  { value: ENDS.NEVER, label: 'لا ينتهي' },
  { value: ENDS.ON_DATE, label: 'في تاريخ' },
  { value: ENDS.AFTER_COUNT, label: 'بعد عدد من المرات' },
] as const

type EndsFieldsProps = {
  ends: Ending
  setEnds: (ends: Ending) => void
  endsOn: IsoDay | undefined
  setEndsOn: (endsOn: IsoDay) => void
  count: string
  setCount: (count: string) => void
}

/**
 * Shows the field of the chosen end only, while the other value stays in the form. With a count of
 * 12 typed and the end then moved to a date, '12' is still held, but patternOf gives no count.
 */
function EndsFields({ ends, setEnds, endsOn, setEndsOn, count, setCount }: EndsFieldsProps) {
  return (
    <>
      <Picker label="ينتهي" flow={false} value={ends} options={ENDINGS} onChange={setEnds} />
      {ends === ENDS.ON_DATE && <DayField future label="آخر موعد" value={endsOn} onChange={setEndsOn} />}
      {ends === ENDS.AFTER_COUNT && <CountField count={count} setCount={setCount} />}
    </>
  )
}

/**
 * Takes only the two props it needs, so it can be used without the rest of the end's fields. Text
 * left blank becomes no count in patternOf, not zero.
 */
export function CountField({ count, setCount }: Pick<EndsFieldsProps, 'count' | 'setCount'>) {
  return (
    <Field label="عدد المرات">
      <NumericInput placeholder="12" value={count} onChangeText={setCount} />
    </Field>
  )
}

type AutoRowProps = {
  checked: boolean
  onChange: (checked: boolean) => void
  problem: string | null
}

/**
 * A problem takes the place of the switch but does not change checked. Once the problem is gone
 * the switch returns as it was left; until then scheduleInputOf saves no auto, whatever the form
 * holds.
 */
function AutoRow({ checked, onChange, problem }: AutoRowProps) {
  const label = 'سجّلها تلقائيًا في موعدها'
  if (problem) {
    return (
      <View>
        <Text bold>{label}</Text>
        <Hint>{problem}</Hint>
      </View>
    )
  }
  const hint = 'يُسجَّل في يومه دون أن تؤكّده، وتصلك رسالة بذلك.'
  return <SwitchLine label={label} hint={hint} checked={checked} onChange={onChange} />
}

const styles = StyleSheet.create({
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
