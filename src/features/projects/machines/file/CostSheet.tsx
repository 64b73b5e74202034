/*
 * Records money spent on one machine, as fuel or as one of the other kinds of cost. All that is
 * typed sits in one set of fields, which the tender hook also reads and changes through the same
 * callback. The chosen kind decides which extra fields are shown and, on saving, which of them are
 * sent. For a service, the plan worked out from the typed or known meter is shown beside the
 * fields that may replace it.
 */
import { logEquipmentCost } from '@/books/projects/machines/runningCosts'
import type { Machine } from '@/core/projects/machines/equipment'
import { EQUIPMENT_LOG_KINDS, type EquipmentLogKind } from '@/core/projects/machines/machineCosts'
import { nextService } from '@/core/projects/machines/machineService'
import { formatCount } from '@/core/values/counted'
import { formatDayShort, type IsoDay, isoDay } from '@/core/values/days'
import { parseMoney } from '@/core/values/money'
import { roundTo } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { TenderFields } from '@/features/parties/TenderFields'
import { type TenderChoice, useTender } from '@/features/parties/useTender'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

/**
 * Figures stay as the text that was typed and are parsed when needed, so an empty field can still
 * be told from a 0.
 */
type CostFields = TenderChoice & {
  readonly kind: EquipmentLogKind
  readonly amount: string
  readonly date: IsoDay
  readonly liters: string
  readonly meter: string
  readonly nextHours: string
  readonly nextOn: IsoDay | undefined
}

/**
 * Passed as a function, so the date is taken when the fields are first made and not when the
 * module loads.
 */
const openCost = (): CostFields => ({
  kind: 'fuel',
  amount: '',
  date: isoDay(),
  liters: '',
  meter: '',
  nextHours: '',
  nextOn: undefined,
})

/** An empty field stands for no figure, and not for 0. */
const figureOf = (text: string) => (text.trim() ? parseQty(text) : undefined)

type CostSheetProps = {
  machine: Machine
  /** What its meter reads now, as far as it is known. */
  meter: number | undefined
  onClose: () => void
}

export function CostSheet({ machine, meter, onClose }: CostSheetProps) {
  const decimals = useSetting('decimals')
  // The machine's id is in the key, which keeps the fields of one machine apart from those of
  // another. The id returned here goes to the saved cost.
  const { fields, type, isTyped, id } = useTypedFields(openCost, `machine cost ${machine.id}`)
  const tender = useTender('out', fields, type, { asksDrawer: true })
  const saving = useSubmit()
  const { kind, amount, date, liters, nextOn } = fields

  // The sheet closes only after the write has succeeded. A failed write skips onClose, so the
  // sheet stays open with what was typed.
  const save = () =>
    saving.submit(async () => {
      // Liters and the next service follow the kind at the moment of saving, since a hidden field
      // keeps its text. With 40 liters typed under fuel and the kind then changed to service,
      // liters go as undefined. A service sends a next object even when both of its parts are
      // undefined.
      const { method, bankAccountId, drawerOf } = tender
      await logEquipmentCost({
        id,
        machine,
        kind,
        amount: parseMoney(amount, decimals),
        date,
        method,
        bankAccountId,
        drawerOf,
        meter: figureOf(fields.meter),
        liters: kind === 'fuel' ? figureOf(liters) : undefined,
        next: kind === 'service' ? { hours: figureOf(fields.nextHours), on: nextOn } : undefined,
      })
      onClose()
    })

  // The plan is counted from the meter typed here, or from the known one while that field is
  // empty. With a known 1200 and 1250 typed it starts at 1250, and clearing the field takes it
  // back to 1200.
  return (
    <FormSheet title="وقود / صيانة" saving={saving} isTyped={isTyped} onSave={save} onClose={onClose}>
      <Picker
        label="النوع"
        title="نوع التكلفة"
        flow={false}
        value={kind}
        options={EQUIPMENT_LOG_KINDS}
        onChange={(chosen) => type({ kind: chosen })}
      />
      <Field label="المبلغ">
        <NumericInput
          autoFocus
          placeholder="0"
          value={amount}
          onChangeText={(text) => type({ amount: text })}
        />
      </Field>
      <TenderFields label="يُدفع من" tender={tender} />
      <DayField label="اليوم" value={date} onChange={(day) => type({ date: day })} />
      {kind === 'fuel' && (
        <Field label="الكمية باللتر" hint="اختيارية">
          <NumericInput placeholder="0" value={liters} onChangeText={(text) => type({ liters: text })} />
        </Field>
      )}
      <Field
        label="قراءة العداد"
        hint={
          meter === undefined ? 'اختيارية' : `اختيارية. العداد الآن ${formatCount(roundTo(meter, 2))} ساعة.`
        }
      >
        <NumericInput placeholder="0" value={fields.meter} onChangeText={(text) => type({ meter: text })} />
      </Field>
      {kind === 'service' && (
        <NextService
          planned={nextService(machine, figureOf(fields.meter) ?? meter, date)}
          fields={fields}
          type={type}
        />
      )}
      <Muted size={12}>
        تُسجَّل مصروفًا على المعدة، ولا تُحسب على أي مشروع: المشروع يحمل ساعات المعدة بسعرها.
      </Muted>
    </FormSheet>
  )
}

type NextServiceProps = {
  /** What the machine's plan says. */
  planned: ReturnType<typeof nextService>
  fields: CostFields
  type: (change: Partial<CostFields>) => void
}

/**
 * Shows what the plan would give and takes a figure or a day in its place. The state stays in the
 * sheet above, and each change passes up only the field it touches.
 */
function NextService({ planned, fields: { nextHours, nextOn }, type }: NextServiceProps) {
  const { serviceDueHours, serviceDueOn } = planned
  // Zero, one or two parts are left once the missing ones are filtered out. Hours are compared
  // with undefined, so a due reading of 0 is still written. An empty list switches the text to the
  // one for a machine without a plan.
  const due = [
    serviceDueHours !== undefined && `عند ${formatCount(serviceDueHours)} ساعة على العداد`,
    serviceDueOn && `يوم ${formatDayShort(serviceDueOn)}`,
  ].filter(Boolean)
  return (
    <>
      <Text role="heading" aria-level={3} bold size={14}>
        الصيانة القادمة
      </Text>
      <Muted size={12.5}>
        {due.length > 0
          ? `اتركها فارغة لتُحسب من خطة الصيانة: ${due.join(' أو ')}`
          : 'لا خطة صيانة لهذه المعدة. اكتب موعد الصيانة القادمة إن كان معروفًا، أو اتركها.'}
      </Muted>
      <Field label="عند كم ساعة على العداد" hint="اختيارية">
        <NumericInput placeholder="0" value={nextHours} onChangeText={(text) => type({ nextHours: text })} />
      </Field>
      <DayField
        label="أو في يوم"
        hint="اختياري"
        placeholder="بدون يوم"
        future
        value={nextOn}
        onChange={(day) => type({ nextOn: day })}
        onClear={() => type({ nextOn: undefined })}
      />
    </>
  )
}
