/** A lease as it is typed: its texts, how they follow one another, and what is saved of them. */
import type { LeaseInput } from '@/books/rentals/leases'
import { cleanText, type RecordId } from '@/core/records/record'
import type { Lease, LeaseEvery, RentalUnit } from '@/core/rentals/leases'
import { DEFAULT_GRACE_DAYS, firstBillChoices, leaseTermEnd } from '@/core/rentals/rentPeriods'
import type { IsoDay } from '@/core/values/days'
import { parseFilled, parseMoney, toDecimalString } from '@/core/values/money'
import { toLatinDigits } from '@/core/values/typedNumbers'
import type { TenderChoice } from '@/features/parties/useTender'

/** Typed by name alone, he becomes a customer when the lease is saved. */
export type Tenant = { readonly id?: RecordId; readonly name: string }

/** The tender is that of the deposit. */
export type LeaseTexts = TenderChoice & {
  readonly unitId?: RecordId
  readonly tenant: Tenant
  /** Of a tenant who is typed by name. */
  readonly phone: string
  readonly startOn: IsoDay
  readonly endOn: IsoDay
  readonly rent: string
  readonly every: LeaseEvery
  /** Absent while the first of the choices stands. */
  readonly firstBillOn?: IsoDay
  readonly graceDays: string
  readonly increasePct: string
  readonly deposit: string
  readonly hasDeposit: boolean
  readonly note: string
}

/** In months, the usual one first. */
export const TERMS = [
  { value: 12, label: 'سنة' },
  { value: 6, label: '6 أشهر' },
  { value: 24, label: 'سنتان' },
] as const

export function openingTexts(lease: Lease | undefined, decimals: number, today: IsoDay): LeaseTexts {
  const amount = (value: number | undefined) => (value ? toDecimalString(value, decimals) : '')
  return {
    unitId: lease?.unitId,
    tenant: { id: lease?.customerId, name: lease?.customerName ?? '' },
    phone: '',
    startOn: lease?.startOn ?? today,
    endOn: lease?.endOn ?? leaseTermEnd(today, TERMS[0].value),
    rent: amount(lease?.rent),
    every: lease?.every ?? 1,
    graceDays: String(lease?.graceDays ?? DEFAULT_GRACE_DAYS),
    increasePct: lease?.increasePct ? String(lease.increasePct) : '',
    deposit: amount(lease?.deposit),
    hasDeposit: false,
    note: lease?.note ?? '',
  }
}

type RentedUnit = Pick<RentalUnit, 'rent'> | undefined

/** The rent follows the unit until the user types one of his own. */
export function rentFor(picked: RentedUnit, rent: string, before: RentedUnit, decimals: number): string {
  const isHisOwn = rent.trim() !== '' && parseMoney(rent, decimals) !== before?.rent
  return picked?.rent && !isHisOwn ? toDecimalString(picked.rent, decimals) : rent
}

/** The months of a usual term that ends on this day. */
export function chosenTerm({ startOn, endOn }: Pick<LeaseTexts, 'startOn' | 'endOn'>): number | undefined {
  return TERMS.find(({ value }) => leaseTermEnd(startOn, value) === endOn)?.value
}

/** A usual term stays as long as it is; an end that was picked stays where it is. */
export function movedTo(startOn: IsoDay, texts: LeaseTexts): Pick<LeaseTexts, 'startOn' | 'endOn'> {
  const months = chosenTerm(texts)
  return { startOn, endOn: months ? leaseTermEnd(startOn, months) : texts.endOn }
}

/** Where billing begins: as chosen, while that is still offered. */
export function firstBillOf({ firstBillOn, ...texts }: LeaseTexts, today: IsoDay) {
  const begun = firstBillChoices(texts, today).filter(({ iso }) => iso <= texts.endOn)
  // A lease that is over already has no current period.
  const choices = begun.length > 0 ? begun : firstBillChoices(texts, texts.startOn)
  const chosen = choices.find(({ iso }) => iso === firstBillOn) ?? choices[0]
  return { choices, firstBillOn: chosen?.iso }
}

/** A text that is no number comes out as none, which is refused in words. */
function figureOf(text: string): number | undefined {
  const typed = toLatinDigits(text).trim()
  return typed === '' ? undefined : Number(typed)
}

export function leaseInputOf(
  texts: LeaseTexts,
  lease: Lease | undefined,
  decimals: number,
  today: IsoDay,
): LeaseInput {
  const { tenant, startOn, endOn, every } = texts
  return {
    unitId: texts.unitId ?? '',
    customerId: tenant.id,
    customerName: tenant.name.trim(),
    customerPhone: tenant.id ? undefined : cleanText(texts.phone),
    startOn,
    endOn,
    every,
    rent: parseFilled(texts.rent, decimals, lease?.rent),
    graceDays: figureOf(texts.graceDays) ?? DEFAULT_GRACE_DAYS,
    increasePct: figureOf(texts.increasePct),
    deposit: parseFilled(texts.deposit, decimals, lease?.deposit) || undefined,
    firstBillOn: lease ? undefined : firstBillOf(texts, today).firstBillOn,
    note: cleanText(texts.note),
  }
}
