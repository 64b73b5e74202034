/*
 * Turns one event of a machine's history into a row with a date badge, a line of details and an
 * amount. The event's kind picks between two rows that share the helpers for the meter reading and
 * for joining the details. Pressing a day opens the equipment page at its project and date, and
 * pressing a cost opens that expense for editing.
 */
import { router } from 'expo-router'

import type { Expense } from '@/core/expenses/expense'
import { dayCount, dayShare, type EquipmentDay, equipmentCharge } from '@/core/projects/machines/equipment'
import { equipmentLogLabel, type MachineEvent } from '@/core/projects/machines/machineCosts'
import { hoursText } from '@/core/projects/machines/machineMeter'
import type { RecordId } from '@/core/records/record'
import { formatCount } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import { useSetting } from '@/store/views/settings'
import { DateBadge } from '@/ui/panels/DateBadge'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

type EventRowProps = { event: MachineEvent; nameOf: (projectId: RecordId) => string }

/** A day's work, or money spent on the machine. Each leads to where it can be mended. */
export function EventRow({ event, nameOf }: EventRowProps) {
  return event.kind === 'day' ? (
    <DayRow day={event.day} project={nameOf(event.day.projectId)} />
  ) : (
    <CostRow log={event.log} />
  )
}

/**
 * Gives false for a missing reading, which joined then drops. A reading of 0 is still written.
 */
const readingOf = (meter: number | undefined) => meter !== undefined && `العداد ${formatCount(meter)}`

/**
 * Callers can put conditions straight into the list, as false, undefined and empty parts leave no
 * stray separator behind.
 */
const joined = (parts: readonly (string | false | undefined)[]) => parts.filter(Boolean).join(' · ')

/**
 * Hours are shown when there are some. Otherwise, with hours missing or 0, the row tells the share
 * of a day that was worked.
 */
function DayRow({ day, project }: { day: EquipmentDay; project: string }) {
  const { c } = useTheme()
  const format = useSetting('dateFormat')
  const { date, projectId, hours, hourlyRate, meter } = day
  return (
    <PanelRow
      leading={<DateBadge iso={date} />}
      title={project}
      subtitle={joined([
        formatDay(date, format),
        hours ? hoursText(hours) : dayCount(dayShare(day)),
        hourlyRate !== undefined && 'بالساعة',
        readingOf(meter),
      ])}
      subtitleLines={2}
      trailing={<Amount value={equipmentCharge(day)} tone={c.inkSoft} />}
      onPress={() => router.push({ pathname: '/equipment', params: { project: projectId, day: date } })}
    />
  )
}

/**
 * Liters are tested against undefined and not for truth, so the part is missing only where none
 * were recorded.
 */
function CostRow({ log }: { log: Expense }) {
  const { c } = useTheme()
  const format = useSetting('dateFormat')
  const { id, date, amount, equipmentLog, fuelLiters, equipmentMeter } = log
  return (
    <PanelRow
      leading={<DateBadge iso={date} />}
      title={equipmentLogLabel(equipmentLog)}
      subtitle={joined([
        formatDay(date, format),
        fuelLiters !== undefined && `${formatCount(fuelLiters)} لتر`,
        readingOf(equipmentMeter),
      ])}
      subtitleLines={2}
      trailing={<Amount value={amount} tone={c.debt} />}
      onPress={() => router.push({ pathname: '/expenses', params: { edit: id } })}
    />
  )
}
