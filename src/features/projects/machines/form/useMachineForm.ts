import { useState } from 'react'

import { saveEquipment } from '@/books/projects/machines/machines'
import type { Machine } from '@/core/projects/machines/equipment'
import { newId } from '@/core/records/record'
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
  const [ids] = useState(() => ({ machine: machine?.id ?? newId(), lessor: newId() }))
  const { fields, type, isTyped } = useTypedFields(() => openMachineForm(machine, decimals))
  const { isBusy, error, setError, submit } = useSubmit()

  const save = (active = machine?.active) =>
    submit(async () => {
      const input = machineInputOf(fields, { machine, meter, today: isoDay(), decimals })
      const lessor = input.supplierId === NEW_LESSOR && {
        supplierId: ids.lessor,
        newSupplier: { name: fields.lessorName },
      }
      await saveEquipment({ ...input, ...lessor, id: ids.machine, active })
      onDone()
    })

  return { fields, type, isTyped, meter, isBusy, error, setError, save }
}

export type MachineFormState = ReturnType<typeof useMachineForm>
