/** A machine as it is stored, from what its forms name. What they do not name stays; what they leave empty goes. */

import { type Cleaners, cleanFlag, editedFields } from '@/core/records/fieldCleaners'
import { byId, type Rows } from '@/core/records/lists'
import { cleanName, cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber } from '@/core/values/numbers'
import type { EquipmentDay, Machine } from './equipment'
import { machineMeter } from './machineMeter'
import { nextService } from './machineService'

/** Where the machine stands, what its hours cost, and when it is serviced. */
type MachinePlan = Pick<
  Machine,
  | 'status'
  | 'projectId'
  | 'location'
  | 'hourlyRate'
  | 'projectRates'
  | 'meterStart'
  | 'serviceEveryHours'
  | 'serviceEveryDays'
  | 'serviceDueHours'
  | 'serviceDueOn'
>

export type MachineInput = Pick<Machine, 'name' | 'dailyRate'> &
  Partial<Pick<Machine, 'owned' | 'supplierId' | 'active' | 'note'>> &
  MachinePlan

const atLeastZero = (value: number | undefined) => (isFiniteNumber(value) && value >= 0 ? value : undefined)

function cleanRates(rates: Machine['projectRates']): Machine['projectRates'] {
  const kept = Object.entries(rates ?? {}).filter(([, rate]) => atLeastZero(rate) !== undefined)
  return kept.length > 0 ? Object.fromEntries<MoneyAmount>(kept) : undefined
}

const PLAN_CLEANERS: Cleaners<MachinePlan> = {
  status: (status) => (status === 'working' ? undefined : status || undefined),
  projectId: cleanText,
  location: cleanText,
  hourlyRate: atLeastZero,
  projectRates: cleanRates,
  meterStart: atLeastZero,
  serviceEveryHours: atLeastZero,
  serviceEveryDays: atLeastZero,
  serviceDueHours: atLeastZero,
  serviceDueOn: cleanText,
}

/** The cleaned fields that the input names. One that is named without a value clears the stored one. */
export function planFields(input: MachinePlan): MachinePlan {
  return editedFields<MachinePlan>(PLAN_CLEANERS, input)
}

type Lists = {
  readonly equipmentDays?: Rows<EquipmentDay>
  readonly suppliers?: Rows<{ readonly id: RecordId; readonly name: string }>
}

/** A service that has no due yet gets one from the plan, counted from now. */
export function machineRecord(
  id: RecordId,
  input: MachineInput,
  stored: Machine | undefined,
  { equipmentDays, suppliers }: Lists,
  { now, today }: { readonly now: IsoTime; readonly today: IsoDay },
): Machine {
  const plan: MachinePlan = { ...stored, ...planFields(input) }
  const owned = input.owned ?? stored?.owned
  const supplierId = owned
    ? undefined
    : ('supplierId' in input ? input.supplierId : stored?.supplierId) || undefined
  const keptName = stored?.supplierId === supplierId ? stored?.supplierName : undefined
  const { meter } = machineMeter({ id, meterStart: plan.meterStart }, equipmentDays)
  const next = nextService(plan, meter, today)
  return withoutAbsent({
    ...stored,
    ...plan,
    id,
    name: cleanName(input.name),
    owned: cleanFlag(owned),
    supplierId,
    supplierName: supplierId && (byId(suppliers).get(supplierId)?.name ?? keptName),
    dailyRate: Math.max(0, input.dailyRate),
    active: input.active ?? stored?.active ?? true,
    note: cleanText(input.note),
    serviceDueHours: plan.serviceDueHours ?? next.serviceDueHours,
    serviceDueOn: plan.serviceDueOn ?? next.serviceDueOn,
    createdAt: stored?.createdAt ?? now,
  })
}
