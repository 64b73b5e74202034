/** Machines as their screens show them: the days they work, what is yet to be billed, and their service. */
import {
  awaitsBill,
  type EquipmentDay,
  type Machine,
  machineTotals,
  settledEquipmentDays,
} from '@/core/projects/machines/equipment'
import { machineHistory } from '@/core/projects/machines/machineCosts'
import { daysOfMachine, lastWorked, machineMeter } from '@/core/projects/machines/machineMeter'
import { serviceAlerts, serviceState } from '@/core/projects/machines/machineService'
import { ofProject } from '@/core/projects/project'
import { rentByBill, rentByExpense } from '@/core/projects/settledDays'
import { labourWeek } from '@/core/projects/site/labour'
import { datedLists } from '@/core/records/dated'
import { byId, NO_ROWS, recordsWith } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { hasModule } from '@/core/trade/modules'
import { compareNames, compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay } from '@/core/values/days'
import type { DayWindow } from '@/core/values/periods'
import { keptRows } from './kept/keptRows'
import { type ViewBooks, viewHook } from './view'

/** Those that last worked on the project come first: they are the likeliest to be there again. */
export const useMachinesFor = viewHook(({ equipment, equipmentDays }, projectId: RecordId, day: IsoDay) => {
  const [there, elsewhere]: [Machine[], Machine[]] = [[], []]
  for (const machine of equipment ?? NO_ROWS) {
    const isThere = lastWorked(machine, equipmentDays, day)?.projectId === projectId
    ;(isThere ? there : elsewhere).push(machine)
  }
  return equipment && [...there.sort(inOrderOfNames), ...elsewhere.sort(inOrderOfNames)]
})

const inOrderOfNames = (a: Machine, b: Machine) => compareNames(a.name, b.name)

const byDay = datedLists<EquipmentDay>()

/** What every machine did on a day, on whichever project, by machine. */
export const useMachinesOn = viewHook(({ equipmentDays, expenses, entries }, day: IsoDay) => {
  const worked = settledEquipmentDays(byDay.on(equipmentDays, day), expenses, entries)
  return equipmentDays && new Map(worked.map((mark) => [mark.equipmentId, mark]))
})

/** Null where there is no such machine. Its history can be cut to a period; its meter and its service go by all days. */
export const useMachine = viewHook((books, id: RecordId, window?: DayWindow) => {
  const { equipment, equipmentDays, expenses, entries, today } = books
  if (!equipment || !equipmentDays) return undefined
  const machine = byId(equipment).get(id)
  if (!machine) return null
  const days = settledEquipmentDays(daysOfMachine(machine, equipmentDays), expenses, entries)
  return {
    machine,
    days,
    history: machineHistory(machine, days, expenses, window),
    meter: machineMeter(machine, days),
    service: serviceState(machine, days, today),
    last: lastWorked(machine, days),
  }
})

export type MachineView = NonNullable<ReturnType<typeof useMachine>>

/** Of each machine that has a service set, also of those out of service. */
export const useServiceStates = viewHook(({ equipment, equipmentDays, today }) => {
  const states = equipment?.flatMap((machine) => serviceState(machine, equipmentDays, today) ?? NO_ROWS)
  return equipmentDays && states && new Map(states.map((state) => [state.equipmentId, state]))
})

/** The machines whose service is due or near, in a business that follows its machines. */
export const useServiceAlerts = viewHook(({ equipment, equipmentDays, settings, today }) =>
  equipment && equipmentDays && hasModule(settings, 'equipment')
    ? serviceAlerts(equipment, equipmentDays, today)
    : NO_ROWS,
)

type RentBooks = Pick<ViewBooks, 'equipmentDays' | 'expenses' | 'entries'>

/** Few days are still to be billed, among many that were settled long ago. */
const openRent = keptRows<RentBooks, RecordId, EquipmentDay>({
  rule: ({ equipmentDays, expenses, entries }) =>
    settledEquipmentDays(equipmentDays, expenses, entries).filter(awaitsBill),
  touched: {
    equipmentDays: ({ id }) => [id],
    expenses: ({ id }, { equipmentDays }) => idsOf(rentByExpense(equipmentDays).get(id)),
    entries: ({ id }, { equipmentDays }) => idsOf(rentByBill(equipmentDays).get(id)),
  },
  only: ({ equipmentDays, ...documents }, ids) => ({
    ...documents,
    equipmentDays: recordsWith(ids, equipmentDays),
  }),
  keyOf: ({ id }) => id,
  order: (a, b) => compareText(a.id, b.id),
})

const idsOf = (days: readonly EquipmentDay[] = NO_ROWS) => days.map(({ id }) => id)

/** What each machine came to on a project in the week of that day, and what is still to be billed from before it. */
export const useMachineWeek = viewHook((books, projectId: RecordId, day: IsoDay) => {
  const { equipmentDays, expenses, entries } = books
  if (!equipmentDays) return undefined
  const { from, to } = labourWeek(day)
  const thisWeek = settledEquipmentDays(byDay.between(equipmentDays, from, to), expenses, entries)
  const open = ofProject(openRent({ equipmentDays, expenses, entries }), projectId)
  return {
    from,
    to,
    machines: machineTotals(thisWeek, {}, projectId),
    earlier: machineTotals(open, { to: addDays(from, -1) }).filter(({ unbilled }) => unbilled > 0),
  }
})
