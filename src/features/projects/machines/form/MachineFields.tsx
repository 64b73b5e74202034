/*
 * Draws the inputs shared by adding and changing a machine, without any state of the saving. Each
 * input sends a partial change through the form's type function and reads its text back from
 * fields, so the parent's form hook stays the one owner of what is typed. Parts appear by what the
 * form holds: the lessor for a hired machine, the name of a new lessor once that choice is made,
 * and the service plan once it is opened or filled.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Machine } from '@/core/projects/machines/equipment'
import { compareNames } from '@/core/values/arabicText'
import { formatCount } from '@/core/values/counted'
import { roundTo } from '@/core/values/numbers'
import { useSuppliers } from '@/store/views/lists'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { TextLink } from '@/ui/forms/TextLink'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { NEW_LESSOR } from './machineForm'
import type { MachineFormState } from './useMachineForm'

/**
 * The values are the booleans of isOwn themselves, so a choice goes into the form without
 * translation.
 */
const KINDS = [
  { value: false, label: 'مؤجرة' },
  { value: true, label: 'معدة الشركة' },
] as const

/** Whose a machine is stands fast once it is entered. */
export function MachineFields({ form, machine }: { form: MachineFormState; machine?: Machine }) {
  // Without a machine the form is for a new one: the choice of owner shows and the name takes the
  // focus. Switching to an own machine hides the lessor but leaves supplierId in the fields, and
  // machineInputOf drops it on saving.
  const { fields, type } = form
  return (
    <>
      {!machine && <Segmented options={KINDS} value={fields.isOwn} onChange={(isOwn) => type({ isOwn })} />}
      <Field label="اسم المعدة">
        <Input
          autoFocus={!machine}
          placeholder="مثال: حفار، خلاطة، رافعة"
          maxLength={120}
          value={fields.name}
          onChangeText={(name) => type({ name })}
        />
      </Field>
      {fields.isOwn ? (
        <Muted size={12.5}>
          {`${machine ? 'معدة الشركة: ' : ''}يُحمَّل يومها على المشروع ليظهر في ربحه، ولا يُسجَّل مصروفًا.`}
        </Muted>
      ) : (
        <Lessor form={form} />
      )}
      <Field
        label="سعر اليوم"
        hint={machine && 'السعر الجديد يُحسب من الأيام القادمة، والأيام المسجلة تبقى بسعرها'}
      >
        <NumericInput
          placeholder="0"
          value={fields.dailyRate}
          onChangeText={(dailyRate) => type({ dailyRate })}
        />
      </Field>
      <Field
        label="سعر الساعة"
        hint="اختياري. به تُحسب الساعات المسجلة على المشروع، ولكل مشروع سعره من صفحة المعدة."
      >
        <NumericInput
          placeholder="0"
          value={fields.hourlyRate}
          onChangeText={(hourlyRate) => type({ hourlyRate })}
        />
      </Field>
      <ServicePlan form={form} />
    </>
  )
}

function Lessor({ form: { fields, type } }: { form: MachineFormState }) {
  // Sorting works in place, so the list is copied first to leave the store's own array in its
  // order. Until the suppliers are there, the picker still offers its two fixed choices.
  const suppliers = [...(useSuppliers() ?? [])].sort((a, b) => compareNames(a.name, b.name))
  return (
    <>
      <Picker
        label="المؤجر"
        flow={false}
        value={fields.supplierId}
        options={[
          { value: '', label: 'بدون، تُدفع نقدًا' },
          { value: NEW_LESSOR, label: 'مؤجر جديد…' },
          ...suppliers.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        onChange={(supplierId) => type({ supplierId })}
      />
      {fields.supplierId === NEW_LESSOR && (
        <Field label="اسم المؤجر">
          <Input
            autoFocus
            maxLength={120}
            value={fields.lessorName}
            onChangeText={(lessorName) => type({ lessorName })}
          />
        </Field>
      )}
    </>
  )
}

/**
 * A known meter is only shown, rounded to two places, so 812.456 reads as 812.46. With no known
 * meter the form asks for a reading, from which the next service in hours is counted.
 */
function ServicePlan({ form: { fields, type, meter } }: { form: MachineFormState }) {
  // Looks at the texts, not at numbers: a typed "0" keeps the plan open, although it is saved as
  // no interval.
  const isPlanned = Boolean(fields.everyHours || fields.everyDays)
  // Read only on the first render, so later changes of isPlanned need the check below. That check
  // sets state while rendering, which cannot loop because it runs only while closed. Nothing sets
  // it back to false, so clearing both intervals does not fold the fields away under the user's
  // hands.
  const [isOpen, setOpen] = useState(isPlanned)
  // What comes back after a reload must not be saved unseen.
  if (!isOpen && isPlanned) setOpen(true)
  if (!isOpen) return <TextLink label="الصيانة الدورية (اختيارية)" onPress={() => setOpen(true)} />
  return (
    <View style={styles.plan}>
      <View style={styles.pair}>
        <View style={styles.half}>
          <Field label="كل كم ساعة">
            <NumericInput
              placeholder="250"
              value={fields.everyHours}
              onChangeText={(everyHours) => type({ everyHours })}
            />
          </Field>
        </View>
        <View style={styles.half}>
          <Field label="كل كم يوم">
            <NumericInput
              placeholder="90"
              value={fields.everyDays}
              onChangeText={(everyDays) => type({ everyDays })}
            />
          </Field>
        </View>
      </View>
      {meter === undefined ? (
        <Field label="قراءة العداد الآن" hint="اختيارية. منها تُحسب ساعات التشغيل والصيانة القادمة.">
          <NumericInput
            placeholder="0"
            value={fields.meterNow}
            onChangeText={(meterNow) => type({ meterNow })}
          />
        </Field>
      ) : (
        <Muted size={12}>
          {`العداد الآن ${formatCount(roundTo(meter, 2))} ساعة. تُصحَّح القراءة مع ساعات اليوم في صفحة المعدة.`}
        </Muted>
      )}
      <Muted size={12}>الصيانة القادمة تُحسب من الآن، ثم من كل صيانة تُسجَّل.</Muted>
    </View>
  )
}

const styles = StyleSheet.create({
  plan: { gap: 12 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
