/** A machine is entered once, and changed or taken out of service in a sheet of its own. */
import { StyleSheet, View } from 'react-native'

import { deleteEquipment } from '@/books/projects/machines/machines'
import type { Machine } from '@/core/projects/machines/equipment'
import { showAlert } from '@/platform/device/alerts'
import { useMachine } from '@/store/views/machines'
import { Button } from '@/ui/controls/Button'
import { PanelForm } from '@/ui/forms/PanelForm'
import { refusalText } from '@/ui/notices/refusals'
import { Panel } from '@/ui/panels/Panel'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'
import { MachineFields } from './MachineFields'
import { type MachineFormState, useMachineForm } from './useMachineForm'

/**
 * Shown in a panel on the page. onDone serves both the cancel and the successful save, so the
 * parent cannot tell the two apart.
 */
export function NewMachine({ onDone }: { onDone: () => void }) {
  const form = useMachineForm(undefined, onDone)
  return (
    <Panel title="معدة جديدة" icon="toolbox">
      <PanelForm
        action="أضف"
        busy={form.isBusy}
        error={form.error}
        hasUnsavedWork={form.isTyped}
        onSave={() => form.save()}
        onCancel={onDone}
      >
        <MachineFields form={form} />
      </PanelForm>
    </Panel>
  )
}

type EditMachineProps = {
  machine: Machine
  onDone: () => void
  onDeleted?: () => void
}

/**
 * onDeleted falls back to onDone. A caller passes its own where closing the sheet is not enough,
 * such as on a page about the machine that is gone.
 */
export function EditMachine({ machine, onDone, onDeleted = onDone }: EditMachineProps) {
  // The form also serves as the sheet's saving, as it carries isBusy and error from useSubmit.
  // Both saves below are wrapped in arrow functions so that no argument of the press or sheet
  // reaches save, whose first parameter is active.
  const form = useMachineForm(machine, onDone)
  return (
    <FormSheet
      title={machine.name}
      saving={form}
      isTyped={form.isTyped}
      onSave={() => form.save()}
      onClose={onDone}
    >
      <MachineFields form={form} machine={machine} />
      <WayOut form={form} machine={machine} onDeleted={onDeleted} />
    </FormSheet>
  )
}

type WayOutProps = { form: MachineFormState; machine: Machine; onDeleted: () => void }

/** A machine that has worked leaves the list, and its days stay. One that never has is deleted. */
function WayOut({ form, machine, onDeleted }: WayOutProps) {
  // A last day in the machine's view decides between the two ways out: with one, the button
  // switches active; without one, it deletes the record.
  const hasWorked = Boolean(useMachine(machine.id)?.last)
  if (!hasWorked) {
    // The failure handler is the second argument of then, so it hears only a failed delete and not
    // an error thrown by onDeleted. The refusal goes into the form's error, where the sheet shows
    // it like that of a save.
    const remove = () =>
      deleteEquipment(machine.id).then(onDeleted, (error) =>
        form.setError(refusalText(error, 'تعذّر الحذف. حاول مجددًا.')),
      )
    // Deleting waits for the destructive button, while going in or out of service below is saved
    // at the first press.
    const ask = () =>
      showAlert({
        title: `حذف «${machine.name}»؟`,
        message: 'لا أيام مسجلة لها، فتُحذف من القائمة.',
        buttons: [
          { text: 'رجوع', style: 'cancel' },
          { text: 'احذف', style: 'destructive', onPress: remove },
        ],
      })
    return (
      <View style={styles.way}>
        <Button variant="danger" disabled={form.isBusy} onPress={ask}>
          احذف
        </Button>
        <Muted size={12}>لا أيام مسجلة لها بعد، فتُحذف.</Muted>
      </View>
    )
  }

  // The button saves the opposite of this through form.save, so whatever else is typed in the
  // sheet is saved with it.
  const { active } = machine
  return (
    <View style={styles.way}>
      <Button
        variant={active ? 'danger' : 'secondary'}
        disabled={form.isBusy}
        onPress={() => form.save(!active)}
      >
        {active ? 'أخرجها من الخدمة' : 'أعدها للخدمة'}
      </Button>
      <Muted size={12}>
        {active ? 'تخرج من قائمة اليوم، وتبقى أيامها المسجلة في الحساب.' : 'ترجع إلى قائمة اليوم من جديد.'}
      </Muted>
    </View>
  )
}

const styles = StyleSheet.create({ way: { gap: 6, marginTop: 8 } })
