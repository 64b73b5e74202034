/*
 * Logs the hours that a machine ran on one project on one day, with a meter reading if there is
 * one. The typed fields hold the project's id, the day and two texts, and each render works out
 * from them the project in use, the hours already logged that day and the meter before it. The
 * hints and the price under the hours therefore follow each change before anything is saved.
 * Saving sends the same project that the picker shows.
 */
import { logEquipmentHours } from '@/books/projects/machines/machineDays'
import { dayRateFor, type EquipmentDay, type Machine } from '@/core/projects/machines/equipment'
import { hoursText, meterBefore } from '@/core/projects/machines/machineMeter'
import { isUnderWay } from '@/core/projects/project'
import type { RecordId } from '@/core/records/record'
import { formatCount } from '@/core/values/counted'
import { isoDay } from '@/core/values/days'
import { parseQty } from '@/core/values/typedNumbers'
import { projectOption } from '@/features/projects/projectOption'
import { useMoneyText } from '@/store/views/moneyText'
import { useProjects } from '@/store/views/projects'
import { useWords } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'

type HoursSheetProps = {
  machine: Machine
  /** All of its days. */
  days: readonly EquipmentDay[]
  /** Where it is likely to have run. */
  initialProject?: RecordId
  onClose: () => void
}

export function HoursSheet({ machine, days, initialProject, onClose }: HoursSheetProps) {
  const { project: projectWord, projectThe } = useWords()
  // Until the projects are there the list is empty, and the sheet shows its notice in place of the
  // picker.
  const offered = (useProjects() ?? []).filter(isUnderWay)
  const { fields, type, isTyped } = useTypedFields(
    () => ({ projectId: initialProject, date: isoDay(), hours: '', meter: '' }),
    `machine hours ${machine.id}`,
  )
  const { date } = fields
  // The project typed or passed in may have ended or be missing, and then the first one under way
  // stands in. Use this value and not fields.projectId, which can still hold the id that was not
  // found.
  const project = offered.find(({ id }) => id === fields.projectId) ?? offered[0]
  const saving = useSubmit()

  const hours = parseQty(fields.hours)
  // A day marked without hours, or with 0, does not count as logged, so the hint about replacing
  // hours stays away.
  const logged = days.find((day) => day.date === date && day.hours)
  const before = meterBefore(machine, days, date)

  // Without a project the save stops here with an error and nothing is submitted. An emptied meter
  // goes as undefined, so that it is not taken for a reading of 0. The sheet closes only once the
  // write has gone through.
  const save = () => {
    if (!project) return saving.setError(`اختر ${projectThe}.`)
    const meter = fields.meter.trim() ? parseQty(fields.meter) : undefined
    return saving.submit(async () => {
      await logEquipmentHours({ machine, projectId: project.id, date, hours, meter })
      onClose()
    })
  }

  // The price needs both a project and more than 0 hours. The meter hint tests for null, so an
  // earlier reading of 0 is still shown.
  return (
    <FormSheet title="سجّل ساعات" saving={saving} isTyped={isTyped} onSave={save} onClose={onClose}>
      {project ? (
        <Picker
          label={projectThe}
          flow={false}
          value={project.id}
          options={offered.map(projectOption)}
          onChange={(chosen) => type({ projectId: chosen })}
        />
      ) : (
        <Muted>{`لا ${projectWord} جارٍ تُسجَّل عليه الساعات.`}</Muted>
      )}
      <DayField label="اليوم" value={date} onChange={(day) => type({ date: day })} />
      <Field
        label="ساعات التشغيل"
        hint={logged?.hours && `مسجّل لهذا اليوم ${hoursText(logged.hours)}، والجديد يُكتب بدلها.`}
      >
        <NumericInput
          autoFocus
          placeholder="0"
          value={fields.hours}
          onChangeText={(text) => type({ hours: text })}
        />
      </Field>
      {project && hours > 0 && <Price machine={machine} projectId={project.id} hours={hours} />}
      <Field
        label="قراءة العداد"
        hint={
          before === null
            ? 'اختيارية، في آخر اليوم.'
            : `اختيارية. العداد قبل هذا اليوم ${formatCount(before)} ساعة.`
        }
      >
        <NumericInput placeholder="0" value={fields.meter} onChangeText={(text) => type({ meter: text })} />
      </Field>
    </FormSheet>
  )
}

type PriceProps = { machine: Machine; projectId: RecordId; hours: number }

/** What these hours will charge the project. */
function Price({ machine, projectId, hours }: PriceProps) {
  const { projectThe } = useWords()
  const written = useMoneyText()
  // The same rate is written in both texts. Where hourlyRate is undefined it is the price of a
  // whole day, whatever the hours. Otherwise it is shown as the hours times the hourly rate.
  const { rate, hourlyRate } = dayRateFor(machine, projectId, hours)
  return (
    <Muted size={12.5}>
      {hourlyRate === undefined
        ? `لا سعر ساعة لهذه المعدة على ${projectThe}، فيُحمَّل يوم كامل بسعر اليوم ${written(rate)}، وتُحفظ الساعات بجانبه.`
        : `يُحمَّل ${written(rate)}: ${hoursText(hours)} × ${written(hourlyRate)} للساعة`}
    </Muted>
  )
}
