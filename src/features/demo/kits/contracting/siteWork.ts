/** Who and what worked on the demo contractor's sites, day by day, and how it was paid. */
import type { Expense } from '@/core/expenses/expense'
import type { PartyEntry } from '@/core/parties/partyEntry'
import {
  dayRateFor,
  EQUIPMENT_CATEGORY,
  type EquipmentDay,
  equipmentBillNote,
  equipmentCharge,
  equipmentDayId,
  type Machine,
} from '@/core/projects/machines/equipment'
import { equipmentLogCategory } from '@/core/projects/machines/machineCosts'
import type { Project } from '@/core/projects/project'
import {
  type LabourDay,
  labourDayId,
  labourPayNote,
  labourWeek,
  WAGE_CATEGORY,
  type Worker,
  wagesOf,
} from '@/core/projects/site/labour'
import { groupBy } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type IsoDay, weekdayOf } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { d } from '@/features/demo/toolbox/amounts'
import type { DayFrom } from '@/features/demo/toolbox/dayFrom'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import { ACCOUNTS, at, OFFICE } from '@/features/demo/toolbox/stamps'
import { HOUSE, VILLA } from './contractingBook'

/**
 * This must follow the numbering that `weekdayOf` uses, as it is compared with its result to leave
 * the weekly day off out of the wage marks.
 */
const FRIDAY = 5

/**
 * The oldest day with wage marks, counted from today. The workers' records are dated to it too, so
 * nobody has worked before being entered.
 */
const FIRST_DAY = -54

// biome-ignore format: one worker to a line
const CREW: readonly (readonly [name: string, wage: number, projectId: RecordId])[] = [
  ['عبد السلام القاضي', 90, VILLA],
  ['حسن إدريس', 75, VILLA],
  ['موسى آدم', 70, VILLA],
  ['كريم الطويل', 70, VILLA],
  ['يوسف حامد', 65, VILLA],
  ['إسماعيل عيسى', 65, VILLA],
  ['رمضان الفرجاني', 80, HOUSE],
  ['صالح بركة', 65, HOUSE],
]

/** How many of the villa's crew the site diary counts, from today back. */
const CREW_LATELY = [6, 6, 5, 6, 4] as const

/** Now and then somebody stays at home. */
function isThere(place: number, ago: number): boolean {
  // The count applies to villa workers on the last five days only; older days and the other site
  // give `undefined`. Since `place < crew` compares positions in `CREW`, the villa's workers must
  // stay at the head of that list. With 5 counted two days ago, the sixth worker, place 5, is
  // absent.
  const crew = CREW[place]?.[2] === VILLA ? CREW_LATELY[ago] : undefined
  // Without a count, a worker misses one day in eleven, shifted by his place so that they are not
  // all away together. Place 6 is absent 8, 19, 30, 41 and 52 days ago.
  return crew === undefined ? (ago + place) % 11 !== 3 : place < crew
}

export function labourOn(projects: readonly Project[], today: IsoDay, day: DayFrom) {
  const workers = CREW.map(
    ([name, wage], place): Worker => ({
      id: `w-${place + 1}`,
      name,
      phone: `0920000${721 + place}`,
      dailyWage: d(wage),
      active: true,
      createdAt: at(day(FIRST_DAY), 7),
      ...OFFICE,
    }),
  )
  // Filled as a side effect while the labour days are built below, so it is complete only once
  // that `flatMap` has run. The order is by worker, then by week.
  const expenses: Expense[] = []
  const labourDays = workers.flatMap((worker, place) => {
    // `workers` is mapped one to one from `CREW`, so the same place finds the worker's site; the
    // fallback only satisfies the type.
    const projectId = CREW[place]?.[2] ?? VILLA
    // This gives 55 dates, from day -54 up to and including today. The filter turns its index into
    // days ago, 54 - past, so it must run on the full list: an earlier filter would shift the
    // index and with it the absences.
    const worked = Array.from({ length: 1 - FIRST_DAY }, (_, past) => day(FIRST_DAY + past))
      .filter((date, past) => weekdayOf(date) !== FRIDAY && isThere(place, -FIRST_DAY - past))
      .map((date): LabourDay => {
        const id = labourDayId(date, worker.id)
        const marked = { id, workerId: worker.id, workerName: worker.name, projectId, date }
        return { ...marked, rate: worker.dailyWage, createdAt: at(date, 7), ...OFFICE }
      })
    // The dates run upwards, so within a week the first and last items are the earliest and latest
    // day worked.
    const weeks = groupBy(worked, ({ date }) => labourWeek(date).from)
    return [...weeks.values()].flatMap((days) => {
      const [first, last] = [days[0], days.at(-1)]
      // Each week is paid on its last day. That of this week is still to come.
      if (!first || !last || labourWeek(last.date).to >= today) return days
      // Only weeks that ended before today get here; one that ends today still counts as unpaid.
      // The id is built from the first mark, the last date and the number of days, so it changes
      // when the marks of the week do.
      const id = `wage_${first.id}_${last.date}_${days.length}`
      expenses.push({
        id,
        date: last.date,
        amount: wagesOf(days),
        categoryId: WAGE_CATEGORY.id,
        method: 'cash',
        note: labourPayNote(worker.name, days, rowIn(projects, projectId).name),
        projectId,
        createdAt: at(last.date, 17),
        ...ACCOUNTS,
      })
      // Each day points to the expense that paid it. The payment date is the last day the worker
      // was there, which can be earlier than the end of the week.
      return days.map((each) => ({ ...each, expenseId: id, paidOn: last.date }))
    })
  })
  return { workers, labourDays, expenses }
}

/** One day of a machine; of its own ones by the hour. */
type Run = readonly [machineId: RecordId, projectId: RecordId, offset: number, hours?: number]

// biome-ignore format: one machine's days to a line
const RUNS: readonly Run[] = [
  ['m-digger', HOUSE, -68, 7], ['m-digger', HOUSE, -67, 8], ['m-digger', VILLA, -64, 6], ['m-digger', VILLA, -63, 7.5], ['m-digger', HOUSE, -2, 5],
  ['m-mixer', VILLA, -61], ['m-mixer', VILLA, -52], ['m-mixer', VILLA, -39], ['m-mixer', HOUSE, -31], ['m-mixer', VILLA, -17], ['m-mixer', VILLA, -3],
  ['m-crane', VILLA, -26], ['m-crane', VILLA, -25], ['m-crane', VILLA, -24], ['m-crane', VILLA, -4], ['m-crane', VILLA, -2],
  ['m-pump', VILLA, -38], ['m-pump', VILLA, -1],
]

/**
 * The digger's runs add 7 + 8 + 6 + 7.5 + 5 = 33.5 hours, which brings the meter to 1223.5, just
 * short of the service due at 1240.
 */
const METER_START = 1190

/**
 * The ids must match those in `RUNS`, which `machineWork` looks up here. Only the digger has an
 * hourly rate, and only its runs give hours. The crane names a supplier and the pump does not,
 * which is why one is billed and the other paid in cash.
 */
function machinesOn(day: DayFrom): Machine[] {
  const written = { active: true, createdAt: at(day(-80), 10), ...OFFICE }
  return [
    {
      id: 'm-digger',
      name: 'حفارة صغيرة',
      owned: true,
      dailyRate: d(300),
      hourlyRate: d(45),
      projectId: HOUSE,
      meterStart: METER_START,
      serviceEveryHours: 250,
      serviceDueHours: 1240,
      ...written,
    },
    {
      id: 'm-mixer',
      name: 'خلاطة خرسانة',
      owned: true,
      dailyRate: d(60),
      projectId: VILLA,
      serviceEveryDays: 90,
      serviceDueOn: day(24),
      ...written,
    },
    {
      id: 'm-crane',
      name: 'رافعة 20 طن',
      supplierId: 's-lift',
      supplierName: 'شركة الرافعة للمعدات',
      dailyRate: d(420),
      projectId: VILLA,
      ...written,
    },
    { id: 'm-pump', name: 'مضخة خرسانة', dailyRate: d(350), status: 'stopped', ...written },
  ]
}

export function machineWork(projects: readonly Project[], day: DayFrom) {
  const equipment = machinesOn(day)
  let meter = METER_START
  // One meter is carried from run to run inside this callback, so the runs with hours must belong
  // to a single machine and be listed in date order. The readings come out as 1197, 1205, 1211,
  // 1218.5 and 1223.5. A second machine with hours would need a meter of its own.
  const worked = RUNS.map(([equipmentId, projectId, offset, hours]): EquipmentDay => {
    const machine = rowIn(equipment, equipmentId)
    if (hours) meter += hours
    const date = day(offset)
    return withoutAbsent({
      id: equipmentDayId(date, equipmentId),
      equipmentId,
      name: machine.name,
      owned: machine.owned,
      projectId,
      date,
      ...dayRateFor(machine, projectId, hours),
      hours,
      meter: hours ? meter : undefined,
      createdAt: at(date, 16),
      ...OFFICE,
    })
  })

  // Rent is settled up to these days, both included. The crane's runs at -26, -25 and -24 go on
  // the bill, while -4 and -2 stay open; of the pump's, -38 is paid and -1 is open.
  const [billedOn, paidOn] = [day(-20), day(-37)]
  const ofMachine = (id: RecordId, until: IsoDay) =>
    worked.filter(({ equipmentId, date }) => equipmentId === id && date <= until)
  // The days must be a non-empty list in date order, as the id and note are read from the first
  // and last. The note names the villa whatever the days say, so it suits only machines whose
  // settled runs were all there, as with the crane and the pump.
  const rentOf = (days: readonly EquipmentDay[]) => ({
    id: `rent_${days[0]?.id}_${days.at(-1)?.date}_${days.length}`,
    amount: sumOf(days, equipmentCharge),
    note: equipmentBillNote(days[0]?.name ?? '', days, rowIn(projects, VILLA).name),
    categoryId: EQUIPMENT_CATEGORY.id,
  })
  const [lifted, pumped] = [ofMachine('m-crane', billedOn), ofMachine('m-pump', paidOn)]
  // The crane's rent is put on the supplier's account as a bill, so no payment method is given.
  const bill: PartyEntry = {
    ...rentOf(lifted),
    party: 'supplier',
    partyId: 's-lift',
    kind: 'bill',
    date: billedOn,
    createdAt: at(billedOn, 12),
    ...ACCOUNTS,
  }
  // The pump has no supplier to owe, so its rent is a cash expense booked straight to the villa.
  const paid: Expense = {
    ...rentOf(pumped),
    date: paidOn,
    method: 'cash',
    projectId: VILLA,
    createdAt: at(paidOn, 12),
    ...ACCOUNTS,
  }
  // `includes` compares by reference, which works because `lifted` and `pumped` were filtered from
  // `worked` itself. Copying the days earlier would leave every one unlinked. Days of owned
  // machines and those after the cut-off pass through unchanged.
  const equipmentDays = worked.map((each) => {
    if (lifted.includes(each)) return { ...each, entryId: bill.id, billedOn }
    return pumped.includes(each) ? { ...each, expenseId: paid.id, billedOn: paidOn } : each
  })
  return { equipment, equipmentDays, entries: [bill], expenses: [paid, ...runningCosts(day)] }
}

function runningCosts(day: DayFrom): Expense[] {
  const row = (
    id: RecordId,
    offset: number,
    dinars: number,
    log: Pick<Expense, 'equipmentId' | 'equipmentLog' | 'equipmentMeter' | 'fuelLiters' | 'note'>,
  ): Expense => {
    // The category follows from the kind of log, fuel or repair, so a row cannot be filed under a
    // category that contradicts it.
    const date = day(offset)
    const categoryId = equipmentLogCategory(log.equipmentLog).id
    const spent = { id, date, amount: d(dinars), method: 'cash', categoryId }
    return { ...spent, ...log, createdAt: at(date, 15), ...OFFICE }
  }
  // Both fills work out at the same price, 45 / 300 = 30 / 200 = 0.15 dinars a litre; keep amount
  // and litres in step when changing either.
  const digger = { equipmentId: 'm-digger' }
  return [
    row('x-fuel-1', -56, 45, { ...digger, equipmentLog: 'fuel', fuelLiters: 300, note: 'وقود الحفارة' }),
    row('x-fuel-2', -2, 30, { ...digger, equipmentLog: 'fuel', fuelLiters: 200, note: 'وقود الحفارة' }),
    row('x-mixer', -33, 180, { equipmentId: 'm-mixer', equipmentLog: 'repair', note: 'تغيير سير الخلاطة' }),
  ]
}
