/*
 * Edits a reminder policy through rows for the days before the due date, the day itself, the
 * interval after it and the number of reminders after it. It keeps no state: a changed row sends
 * the whole policy up, and the caller has to pass the new one back as `value` for the rows to show
 * it.
 */
import { beforeChoices, overdueEveryChoices, overdueMaxChoices } from '@/core/messaging/reminderPolicy'
import type { ReminderPolicy } from '@/core/settings/notifications'
import { NumberPicker } from '@/ui/pickers/NumberPicker'
import { Stacked, Toggle } from '@/ui/settings/rows'

type ReminderRowsProps = {
  value: ReminderPolicy
  onChange: (policy: ReminderPolicy) => void
  /** A line above the first row. */
  divided?: boolean
}

/** When a customer is reminded of what he owes, as rows of a settings group. */
export function ReminderRows({ value, onChange, divided }: ReminderRowsProps) {
  const { before, onDue, overdueEvery, overdueMax } = value
  // Lays the changed field over the policy of this render: from before 3 and overdueMax 4,
  // choosing 5 days hands over before 5 and still overdueMax 4.
  const change = (fields: Partial<ReminderPolicy>) => onChange({ ...value, ...fields })
  // At an `overdueEvery` of 0 the row for the count is not drawn, but `overdueMax` stays in the
  // policy, so a 4 is there again once an interval is chosen.
  return (
    <>
      <Stacked label="قبل الموعد" divided={divided}>
        <NumberPicker
          title="قبل الموعد"
          value={before}
          options={beforeChoices(before)}
          onChange={(days) => change({ before: days })}
        />
      </Stacked>
      <Toggle
        divided
        label="يوم الموعد"
        hint="تذكير صباح يوم الاستحقاق."
        value={onDue}
        onChange={(isOn) => change({ onDue: isOn })}
      />
      <Stacked divided label="بعد الموعد، ما دامت غير مسددة">
        <NumberPicker
          title="بعد الموعد"
          value={overdueEvery}
          options={overdueEveryChoices(overdueEvery)}
          onChange={(days) => change({ overdueEvery: days })}
        />
      </Stacked>
      {overdueEvery > 0 && (
        <Stacked divided label="عدد التذكيرات بعد الموعد">
          <NumberPicker
            title="عدد التذكيرات"
            value={overdueMax}
            options={overdueMaxChoices(overdueMax)}
            onChange={(times) => change({ overdueMax: times })}
          />
        </Stacked>
      )}
    </>
  )
}
