/** The list of machines: entering one, moving it about, taking it off. */

import { refuseUntilArrived } from '@/books/frame/arrival'
import { putRebuilt } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { plannedSupplier } from '@/books/parties/suppliers'
import type { SupplierInput } from '@/core/parties/parties'
import { equipmentProblem, type Machine } from '@/core/projects/machines/equipment'
import { daysOfMachine } from '@/core/projects/machines/machineMeter'
import { type MachineInput, machineRecord, planFields } from '@/core/projects/machines/machineRecord'
import { cleanText, newId, type RecordId } from '@/core/records/record'
import { isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'

type MachineSave = MachineInput & {
  /** The form of a new one makes it when it opens, so that a second press adds no other. */
  readonly id?: RecordId
  /** For a lessor whom the business did not know: he is added together with the machine, under `supplierId`. */
  readonly newSupplier?: Pick<SupplierInput, 'name'>
}

/** What the input does not name stays as it is stored; what it names without a value is cleared. */
export function saveEquipment({ id = newId(), newSupplier, ...input }: MachineSave): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    refuseIf(equipmentProblem(input) ?? amountLimitProblem(input.dailyRate, 'سعر اليوم'))
    if (newSupplier && !cleanText(newSupplier.name)) throw new LedgerRefusal('اكتب اسم المؤجر.')
    const moment = { now: isoTime(), today: isoDay() }
    const lessor =
      newSupplier && input.supplierId ? plannedSupplier(input.supplierId, newSupplier) : undefined
    const { equipmentDays, suppliers } = getData()
    const lists = { equipmentDays, suppliers: lessor ? [lessor.supplier] : suppliers }
    const typed = lessor ? { ...input, supplierId: lessor.supplier.id } : input
    const stored = storedRow('equipment', id)
    await together((writes) => {
      if (lessor) putRebuilt(writes, 'suppliers', lessor.supplier, lessor.stored)
      putRebuilt(writes, 'equipment', machineRecord(id, typed, stored, lists, moment), stored)
    })
    return id
  })
}

/** A field that is named without a value is cleared, and so is a status of "working". */
export async function setEquipmentStatus(
  id: RecordId,
  change: Pick<Machine, 'status' | 'projectId' | 'location'>,
): Promise<void> {
  requireUid()
  storedMachine(id)
  await mergeDoc(userDoc('equipment', id), planFields(change))
}

export function storedMachine(id: RecordId): Machine {
  const machine = storedRow('equipment', id)
  if (!machine) throw new LedgerRefusal('لم تعد هذه المعدة في القائمة.')
  return machine
}

export function deleteEquipment(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const machine = storedRow('equipment', id)
    if (!machine) return
    refuseUntilArrived(['equipmentDays'], 'لم تكتمل قراءة أيام المعدات بعد. حاول بعد لحظة.')
    if (daysOfMachine(machine, getData().equipmentDays).length > 0) {
      throw new LedgerRefusal('لهذه المعدة أيام مسجلة. أخرجها من الخدمة بدل الحذف، وتبقى أيامها.')
    }
    await together((writes) => deleteWithTrail(writes, 'equipment', machine))
  })
}
