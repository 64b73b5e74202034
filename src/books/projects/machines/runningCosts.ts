/** What a machine costs to run, logged as expenses that name it and no project. */

import { putBuiltInCategory } from '@/books/expenses/categories'
import { plannedExpense, putExpense } from '@/books/expenses/saveExpense'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { Machine } from '@/core/projects/machines/equipment'
import {
  type EquipmentLogKind,
  equipmentLogCategory,
  equipmentLogLabel,
  equipmentLogProblem,
} from '@/core/projects/machines/machineCosts'
import { machineMeter } from '@/core/projects/machines/machineMeter'
import { nextService } from '@/core/projects/machines/machineService'
import { cleanText, newId, type RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { storedMachine } from './machines'

export type MachineCost = {
  /** Made by the form when it opens, so that a second press spends nothing more. */
  readonly id?: RecordId
  readonly machine: Pick<Machine, 'id'>
  readonly kind: EquipmentLogKind
  readonly amount: MoneyAmount
  readonly date: IsoDay
  readonly method: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
  readonly note?: string
  /** The reading at the time. It stays with the expense: the machine's meter goes by its days. */
  readonly meter?: number
  readonly liters?: number
  /** When the service after this one falls due, where it is known better than the plan. */
  readonly next?: { readonly hours?: number; readonly on?: IsoDay }
}

export function logEquipmentCost(cost: MachineCost): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { id = newId(), kind, amount, date, method, bankAccountId, drawerOf, meter, liters } = cost
    refuseIf(equipmentLogProblem(cost))
    if (storedRow('expenses', id)) return id
    const machine = storedMachine(cost.machine.id)
    const expense = await plannedExpense({
      id,
      date,
      amount,
      categoryId: equipmentLogCategory(kind).id,
      method,
      bankAccountId,
      drawerOf,
      note: cleanText(cost.note) ?? `${equipmentLogLabel(kind)} ${machine.name}`,
      equipmentId: machine.id,
      equipmentLog: kind,
      equipmentMeter: meter,
      fuelLiters: liters,
    })
    await together((writes) => {
      putExpense(writes, expense)
      putBuiltInCategory(writes, equipmentLogCategory(kind))
      if (kind === 'service') batchMerge(writes, 'equipment', machine.id, afterService(machine, cost))
    })
    return id
  })
}

/** A due that is neither given nor planned is named without a value, which clears the old one. */
function afterService(machine: Machine, { meter, date, next }: MachineCost): Partial<Machine> {
  const reading = meter ?? machineMeter(machine, getData().equipmentDays).meter
  const planned = nextService(machine, reading, date)
  return {
    serviceDueHours: next?.hours ?? planned.serviceDueHours,
    serviceDueOn: next?.on ?? planned.serviceDueOn,
    ...(machine.status === 'maintenance' && { status: undefined }),
  }
}
