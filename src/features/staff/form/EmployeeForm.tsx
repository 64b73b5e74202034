/*
 * Draws the form that adds an employee, or edits the one it is given, with the main fields in view
 * and the extra ones inside MoreFields. The texts, the tracking of changes and the saving live in
 * useEmployeeForm; each input here sends its edit through change as a partial record.
 */
import { type Ref, useImperativeHandle } from 'react'
import { StyleSheet, View } from 'react-native'

import { LIMITS } from '@/core/sales/formChoices'
import type { Employee } from '@/core/staff/employee'
import { MoreFields } from '@/features/parties/fields/MoreFields'
import { PhoneField, TextField } from '@/features/parties/fields/partyInputs'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { DayField } from '@/ui/pickers/DayField'
import { EmployeeExtraFields } from './EmployeeExtraFields'
import { useEmployeeForm } from './useEmployeeForm'

/** Asks before it drops what was typed. */
export type EmployeeFormHandle = { readonly close: () => void }

type EmployeeFormProps = {
  /** Absent for a new one. */
  employee?: Employee
  /** Saved, or closed without saving. */
  onDone: () => void
  /**
   * The parent closes the form through this ref instead of unmounting it, so that typed text is
   * asked about first.
   */
  ref: Ref<EmployeeFormHandle>
}

/**
 * Saving needs a name: the button is off while the trimmed name is empty, so spaces alone do not
 * count. Cancel is off while a save runs.
 */
export function EmployeeForm({ employee, onDone, ref }: EmployeeFormProps) {
  const symbol = useSetting('currencySymbol')
  // filled counts the extras as they are now, while wasFilled tells whether there were any on
  // opening. The extra part starts open by the latter, which typing does not change.
  const { form, change, filled, wasFilled, isBusy, save, close } = useEmployeeForm(employee, onDone)
  // No dependency list is given, so the handle is renewed on each render and its close knows the
  // latest text. A close kept from the first render would find nothing written and drop the text
  // without asking.
  useImperativeHandle(ref, () => ({ close }))
  return (
    <FlowScope>
      <Card style={styles.form}>
        <TextField
          autoFocus
          label="الاسم"
          placeholder="اسم الموظف"
          maxLength={LIMITS.name}
          value={form.name}
          onChange={(name) => change({ name })}
        />
        <Field label={`الراتب الشهري (${symbol})`}>
          <NumericInput placeholder="0" value={form.salary} onChangeText={(salary) => change({ salary })} />
        </Field>
        <TextField
          label="الوظيفة"
          hint="اختيارية"
          placeholder="بائع، سائق، محاسب"
          value={form.title}
          onChange={(title) => change({ title })}
        />
        <PhoneField
          label="الهاتف"
          hint="اختياري"
          placeholder="09xxxxxxxx"
          value={form.phone}
          onChange={(phone) => change({ phone })}
        />
        <DayField label="يعمل منذ" value={form.startedAt} onChange={(startedAt) => change({ startedAt })} />
        <MoreFields
          filled={filled}
          startsOpen={wasFilled}
          summary="الرقم الوطني، العنوان، حساب الراتب، يوم الصرف، ملاحظة"
        >
          <EmployeeExtraFields form={form} onChange={(field, text) => change({ [field]: text })} />
        </MoreFields>
        <View style={styles.pair}>
          <Button busy={isBusy} disabled={!form.name.trim()} onPress={save} style={styles.half}>
            {employee ? 'حفظ التغييرات' : 'إضافة الموظف'}
          </Button>
          <Button variant="secondary" disabled={isBusy} onPress={close}>
            إلغاء
          </Button>
        </View>
      </Card>
    </FlowScope>
  )
}

const styles = StyleSheet.create({
  form: { gap: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
