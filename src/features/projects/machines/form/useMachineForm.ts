/*
 * Holds the typed texts of a machine and turns them into a record on saving. The fields are opened
 * by openMachineForm, converted by machineInputOf and written by saveEquipment, with onDone called
 * only if that succeeds.
 */
import { saveEquipment } from '@/books/projects/machines/machines'
import type { Machine } from '@/core/projects/machines/equipment'
import { isoDay } from '@/core/values/days'
import { useMachine } from '@/store/views/machines'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { machineInputOf, NEW_LESSOR, openMachineForm } from './machineForm'

/** A machine as it is typed, and its saving. */
export function useMachineForm(machine: Machine | undefined, onDone: () => void) {
  const decimals = useSetting('decimals')
  const meter = useMachine(machine?.id ?? '')?.meter.meter
  const { fields, type, isTyped, id } = useTypedFields(
    () => openMachineForm(machine, decimals),
    `machine ${machine?.id}`,
  )
  const { isBusy, error, setError, submit } = useSubmit()

  // Keeps the machine's present active unless the caller passes another.
  const save = (active = machine?.active) =>
    submit(async () => {
      const input = machineInputOf(fields, { machine, meter, today: isoDay(), decimals })
      // Tests the converted input, not the fields, so a machine switched to the company's own
      // enters no lessor. The spread below comes after input to replace the marker with the new
      // supplier's id.
      const lessor = input.supplierId === NEW_LESSOR && {
        supplierId: `${id}-lessor`,
        newSupplier: { name: fields.lessorName },
      }
      await saveEquipment({ ...input, ...lessor, id: machine?.id ?? id, active })
      onDone()
    })

  return { fields, type, isTyped, meter, isBusy, error, setError, save }
}

export type MachineFormState = ReturnType<typeof useMachineForm>
