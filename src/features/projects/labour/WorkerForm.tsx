/** A day labourer is entered once, by his name and his wage. */
import { StyleSheet, View } from 'react-native'

import { saveWorker } from '@/books/projects/labour/workers'
import type { Worker } from '@/core/projects/site/labour'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { Card } from '@/ui/page/Card'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'

/**
 * Holds the state and the saving for both the new worker and the edited one. `worker` is undefined
 * for a new one, and then the fields start empty. The second argument to useTypedFields carries
 * the worker's id, which tells the forms of different workers apart.
 */
function useWorkerForm(worker: Worker | undefined, onDone: () => void) {
  const decimals = useSetting('decimals')
  const {
    fields,
    type,
    isTyped,
    id: idOfNew,
  } = useTypedFields(
    () => ({
      name: worker?.name ?? '',
      wage: worker ? toDecimalString(worker.dailyWage, decimals) : '',
    }),
    `worker ${worker?.id}`,
  )
  const { isBusy, error, submit } = useSubmit()

  // Called without an argument it keeps his standing, which for a new worker is undefined. The
  // button in EditWorker passes the opposite standing instead.
  const save = (active = worker?.active) =>
    submit(async () => {
      const { name, wage } = fields
      // An empty field is no wage of nothing.
      const dailyWage = wage.trim() ? parseFilled(wage, decimals, worker?.dailyWage) : Number.NaN
      // An edited worker keeps his id, so saving changes his record. A new one takes the id that
      // came with the form's fields.
      const id = worker?.id ?? idOfNew
      // The form has no fields for the phone and the note, so they are passed on as they were.
      // Left out, they would be missing from the worker that is saved.
      await saveWorker({ id, name, dailyWage, active, phone: worker?.phone, note: worker?.note })
      // Reached only when the save went through. After a refusal the form stays open with what was
      // typed, and `error` tells why.
      onDone()
    })

  return { fields, type, isTyped, isBusy, error, save }
}

type WorkerFormState = ReturnType<typeof useWorkerForm>

/**
 * The inputs shared by both forms. The keyboard opens by itself only for a new worker, and the
 * hint that recorded days keep their rate is shown only for an existing one.
 */
function Fields({ form, worker }: { form: WorkerFormState; worker?: Worker }) {
  return (
    <>
      <Field label="اسم العامل">
        <Input
          autoFocus={!worker}
          placeholder="مثال: محمد العماري"
          value={form.fields.name}
          onChangeText={(name) => form.type({ name })}
        />
      </Field>
      <Field
        label="اليومية"
        hint={worker && 'اليومية الجديدة تُحسب من الأيام القادمة، والأيام المسجلة تبقى بسعرها'}
      >
        <NumericInput placeholder="0" value={form.fields.wage} onChangeText={(wage) => form.type({ wage })} />
      </Field>
    </>
  )
}

/**
 * A card within the page and not a sheet, so it draws its own refusal and buttons.
 */
export function NewWorker({ onDone }: { onDone: () => void }) {
  const form = useWorkerForm(undefined, onDone)
  // The card has no sheet around it to be told of unsaved typing, so it passes isTyped on itself.
  // EditWorker hands the same flag to FormSheet.
  useLeaveQuestion(form.isTyped)
  return (
    <Card style={styles.form}>
      <Fields form={form} />
      <RefusalNote text={form.error} />
      <View style={styles.buttons}>
        <Button busy={form.isBusy} onPress={() => form.save()} style={styles.main}>
          أضف
        </Button>
        <Button variant="secondary" disabled={form.isBusy} onPress={onDone}>
          إلغاء
        </Button>
      </View>
    </Card>
  )
}

/**
 * Edits a worker in a sheet, which also stops him or calls him back. That button goes through the
 * same `save`, so a name or wage typed just before is saved along with the new standing.
 */
export function EditWorker({ worker, onDone }: { worker: Worker; onDone: () => void }) {
  const form = useWorkerForm(worker, onDone)
  return (
    <FormSheet
      title={worker.name}
      saving={form}
      isTyped={form.isTyped}
      onSave={() => form.save()}
      onClose={onDone}
    >
      <Fields form={form} worker={worker} />
      <View style={styles.standing}>
        <Button variant="secondary" disabled={form.isBusy} onPress={() => form.save(!worker.active)}>
          {worker.active ? 'أوقفه عن العمل' : 'أرجعه للعمل'}
        </Button>
        <Muted size={12}>
          {worker.active
            ? 'يخرج من قائمة الحضور، وتبقى أيامه المسجلة في الحساب.'
            : 'يرجع إلى قائمة الحضور من جديد.'}
        </Muted>
      </View>
    </FormSheet>
  )
}

const styles = StyleSheet.create({
  form: { gap: 14 },
  buttons: { flexDirection: 'row', gap: 10 },
  main: { flex: 1 },
  standing: { gap: 6, marginTop: 8 },
})
