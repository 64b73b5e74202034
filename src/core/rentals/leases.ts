/** Rentals: properties, their units and the leases on them, with their labels and the checks before a save. */
import type { Rows } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord } from '@/core/records/record'
import { SHOP_UNIT } from '@/core/trade/words'
import { compareText, toName } from '@/core/values/arabicText'
import { daysBetween, formatDayShort, hasDayShape, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, isPositive, isWholeBetween } from '@/core/values/numbers'
import type { DepositMove } from './leaseDeposits'

export type PropertyKind = 'building' | 'villa' | 'complex' | 'land' | 'other'

export type UnitKind = 'flat' | 'shop' | 'warehouse' | 'office' | 'room' | 'villa' | 'other'

/** The months of one rent period. */
export type LeaseEvery = 1 | 3 | 6 | 12

/** "overrun": the term is over, but nobody has ended the lease. */
export type LeaseState = 'upcoming' | 'active' | 'ending' | 'overrun' | 'ended'

export type RentalProperty = StoredRecord & {
  readonly name: string
  readonly kind: PropertyKind
  readonly address?: string
  /** The owner's estimate of its worth, against which the yield is measured. */
  readonly value?: MoneyAmount
  readonly note?: string
  readonly archived?: boolean
}

export type RentalUnit = StoredRecord & {
  readonly propertyId: RecordId
  readonly name: string
  readonly kind: UnitKind
  readonly floor?: string
  readonly area?: number
  /** The monthly rent that is asked. What is paid stands on the lease. */
  readonly rent?: MoneyAmount
  readonly furnished?: boolean
  /** Withdrawn for repairs. */
  readonly maintenance?: boolean
  readonly note?: string
}

export type RentTerms = {
  /** For one month, as of `rentFrom`. */
  readonly rent: MoneyAmount
  /** The years of increase count from here: the lease's start, or that of its last renewed term. */
  readonly rentFrom: IsoDay
  /** Each year, on the rent of the year before. */
  readonly increasePct?: number
}

export type LeaseRenewal = {
  /** The day on which it was agreed. */
  readonly on: IsoDay
  readonly fromEnd: IsoDay
  readonly toEnd: IsoDay
  /** The monthly rent from the day after `fromEnd`. */
  readonly rent: MoneyAmount
  /** The lease's terms as they stood before the renewal. They go on holding up to `fromEnd`. */
  readonly before?: RentTerms
}

/** Its rent schedule is the recurring invoice with the same id, and its rent bills are that row's sales. */
export type Lease = StoredRecord &
  RentTerms & {
    readonly unitId: RecordId
    readonly propertyId: RecordId
    readonly customerId: RecordId
    readonly customerName: string
    readonly customerPhone?: string
    readonly startOn: IsoDay
    /** The last day of the agreed term; renewals move it. */
    readonly endOn: IsoDay
    /** The actual last day, before or after `endOn`, once the lease was ended. */
    readonly endedOn?: IsoDay
    readonly endNote?: string
    readonly every: LeaseEvery
    /** The days from a period's start until its bill is due. */
    readonly graceDays?: number
    /** No period that starts before this day is billed. */
    readonly firstBillOn: IsoDay
    /** The deposit that was agreed. What is held follows from `deposits`. */
    readonly deposit?: MoneyAmount
    readonly deposits?: Readonly<Record<RecordId, DepositMove>>
    /** Oldest first. */
    readonly renewals?: readonly LeaseRenewal[]
    readonly note?: string
  }

export type LeaseTerm = Pick<Lease, 'startOn' | 'endOn' | 'endedOn'>

/** What the form has so far. */
type LeaseDraft = Partial<Omit<Lease, 'every'>> & { readonly every?: number }

type Choices<Value> = readonly { readonly value: Value; readonly label: string }[]

/** A lease whose last day is no further away than this is ending soon. */
export const LEASE_WARN_DAYS = 60

const MAX_GRACE_DAYS = 60
const MAX_NEW_UNITS = 200

export const PROPERTY_KINDS: Choices<PropertyKind> = [
  { value: 'building', label: 'عمارة' },
  { value: 'villa', label: 'فيلا' },
  { value: 'complex', label: 'مجمع تجاري' },
  { value: 'land', label: 'أرض أو منزل' },
  { value: 'other', label: 'عقار آخر' },
]

export const UNIT_KINDS: Choices<UnitKind> = [
  { value: 'flat', label: 'شقة' },
  { value: 'shop', label: SHOP_UNIT },
  { value: 'warehouse', label: 'مخزن' },
  { value: 'office', label: 'مكتب' },
  { value: 'room', label: 'غرفة' },
  { value: 'villa', label: 'فيلا' },
  { value: 'other', label: 'وحدة أخرى' },
]

export const LEASE_EVERY: Choices<LeaseEvery> = [
  { value: 1, label: 'شهريًا' },
  { value: 3, label: 'كل 3 أشهر' },
  { value: 6, label: 'كل 6 أشهر' },
  { value: 12, label: 'سنويًا' },
]

export const LEASE_STATE_LABEL: Readonly<Record<LeaseState, string>> = {
  upcoming: 'لم يبدأ بعد',
  active: 'ساري',
  ending: 'ينتهي قريبًا',
  overrun: 'انتهت مدته',
  ended: 'منتهٍ',
}

function labelIn<Value>(choices: Choices<Value>, value: Value | undefined): string | undefined {
  return choices.find((choice) => choice.value === value)?.label
}

export function propertyKindLabel(kind: string | undefined): string {
  return labelIn(PROPERTY_KINDS, kind) ?? 'عقار'
}

export function unitKindLabel(kind: string | undefined): string {
  return labelIn(UNIT_KINDS, kind) ?? 'وحدة'
}

export function everyLabel(every: number | undefined): string {
  return labelIn(LEASE_EVERY, every) ?? 'شهريًا'
}

export function isLeaseEvery(months: unknown): months is LeaseEvery {
  return LEASE_EVERY.some((choice) => choice.value === months)
}

/** How a unit is named on bills and in notes. */
export function unitTitle(unit?: Pick<RentalUnit, 'name'>, property?: Pick<RentalProperty, 'name'>): string {
  return [unit?.name, property?.name].map(cleanText).filter(Boolean).join('، ') || 'وحدة'
}

/** Names for new units, numbered on from the highest of their kind. */
export function nextUnitNames(
  kind: UnitKind,
  count: number,
  units: Rows<Pick<RentalUnit, 'name'>>,
): string[] {
  const label = unitKindLabel(kind)
  const numberIn = (name: string) =>
    name.startsWith(label) ? Number(/^ +(\d+)$/.exec(name.slice(label.length))?.[1] ?? 0) : 0
  const highest = (units ?? []).reduce((most, unit) => Math.max(most, numberIn(unit.name.trim())), 0)
  return Array.from({ length: clamp(count, 0, MAX_NEW_UNITS) }, (_, at) => `${label} ${highest + at + 1}`)
}

export function leaseLastDay(lease: Pick<Lease, 'endOn' | 'endedOn'>): IsoDay {
  return lease.endedOn || lease.endOn
}

/** A lease holds its unit until it is ended, past the agreed term too. */
export function leaseCovers({ startOn, endedOn }: Pick<Lease, 'startOn' | 'endedOn'>, day: IsoDay): boolean {
  return startOn <= day && (!endedOn || day <= endedOn)
}

export function leaseState(lease: LeaseTerm, day: IsoDay): LeaseState {
  if (lease.endedOn && lease.endedOn < day) return 'ended'
  if (lease.startOn > day) return 'upcoming'
  if (lease.endOn < day && !lease.endedOn) return 'overrun'
  return daysBetween(day, leaseLastDay(lease)) <= LEASE_WARN_DAYS ? 'ending' : 'active'
}

/** The leases that wait to be renewed or ended, the most pressing first. */
export function expiringLeases(leases: Rows<Lease>, day: IsoDay): Lease[] {
  return (leases ?? [])
    .filter((lease) => ['ending', 'overrun'].includes(leaseState(lease, day)))
    .sort((a, b) => compareText(a.endOn, b.endOn))
}

export function leaseIdSet(leases?: readonly Pick<Lease, 'id'>[]): ReadonlySet<RecordId> {
  return new Set(leases?.map((lease) => lease.id))
}

/** A figure that may be left out, but when given must lie from 0 to `most`. */
function isOutOfRange(figure: number | undefined, most = Infinity): boolean {
  return figure !== undefined && !(figure >= 0 && figure <= most)
}

export function propertyProblem({ name, value }: Partial<RentalProperty>): string | null {
  if (!cleanText(name)) return 'اكتب اسم العقار.'
  return isOutOfRange(value) ? 'لا يمكن أن تكون القيمة التقديرية سالبة.' : null
}

/** `neighbours` are the units of the same property. */
export function unitProblem(
  input: Partial<RentalUnit>,
  neighbours?: readonly Pick<RentalUnit, 'id' | 'name'>[],
  editedId?: RecordId,
): string | null {
  const name = cleanText(input.name)
  if (!input.propertyId) return 'اختر العقار.'
  if (!name) return 'اكتب اسم الوحدة، مثل «شقة 3».'
  if (isOutOfRange(input.rent)) return 'لا يمكن أن يكون الإيجار سالبًا.'
  if (isOutOfRange(input.area)) return 'لا يمكن أن تكون المساحة سالبة.'
  const isTaken = neighbours?.some((unit) => unit.id !== editedId && unit.name.trim() === name)
  return isTaken ? `توجد في هذا العقار وحدة باسم «${name}».` : null
}

function rentProblem({ rent, every, graceDays, increasePct, deposit }: LeaseDraft): string | null {
  if (!isPositive(rent)) return 'اكتب الإيجار الشهري بالأرقام.'
  if (!isLeaseEvery(every)) return 'اختر موعد دفع الإيجار.'
  if (graceDays !== undefined && !isWholeBetween(graceDays, 0, MAX_GRACE_DAYS)) {
    return `مهلة السداد من 0 إلى ${MAX_GRACE_DAYS} يومًا.`
  }
  if (isOutOfRange(increasePct, 100)) return 'الزيادة السنوية نسبة من 0 إلى 100.'
  return isOutOfRange(deposit) ? 'لا يمكن أن يكون مبلغ التأمين سالبًا.' : null
}

export function leaseProblem(
  input: LeaseDraft,
  leases?: readonly Lease[],
  editedId?: RecordId,
): string | null {
  const { unitId, startOn, endOn, firstBillOn } = input
  if (!unitId) return 'اختر الوحدة.'
  if (!input.customerId && !cleanText(input.customerName)) return 'اختر المستأجر أو اكتب اسمه.'
  if (!hasDayShape(startOn)) return 'اكتب تاريخ بداية العقد.'
  if (!hasDayShape(endOn)) return 'اكتب تاريخ نهاية العقد.'
  if (endOn <= startOn) return 'تاريخ النهاية يجب أن يكون بعد تاريخ البداية.'

  const problem = rentProblem(input)
  if (problem) return problem
  if (firstBillOn !== undefined && (!hasDayShape(firstBillOn) || firstBillOn > endOn)) {
    return 'أول فاتورة إيجار يجب أن تقع داخل مدة العقد.'
  }

  const clash = leases?.find(
    (other) =>
      other.id !== editedId &&
      other.unitId === unitId &&
      other.startOn <= endOn &&
      startOn <= leaseLastDay(other),
  )
  if (!clash) return null
  return `هذه الوحدة مؤجرة ${toName(clash.customerName, 'لـ ')} حتى ${formatDayShort(leaseLastDay(clash))}. أنهِ ذلك العقد أولًا.`
}
