/** Customers and suppliers: their records, and how a form's input becomes one. */

import {
  type Cleaners,
  cleanEmail,
  cleanFlag,
  cleanLimit,
  cleanPhone,
  cleanReference,
  cleanWhole,
  editedFields,
} from '@/core/records/fieldCleaners'
import { cleanName, cleanText, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import type { Replaced } from '@/core/records/replaced'
import type { WaAutoOverride } from '@/core/settings/notifications'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

type PartyFields = {
  readonly phone?: string
  readonly phone2?: string
  readonly whatsapp?: string
  readonly email?: string
  readonly city?: string
  readonly address?: string
  readonly taxNumber?: string
  readonly commercialReg?: string
  readonly paymentTermsDays?: number
  readonly note?: string
}

type CustomerFields = PartyFields & {
  readonly tradeName?: string
  /** Free text; a price list may be tied to it. */
  readonly group?: string
  /** 0 means that he buys for cash only. */
  readonly creditLimit?: MoneyAmount
}

type SupplierFields = PartyFields & {
  readonly contactName?: string
  readonly country?: string
  /** The code of the currency that he usually bills in. */
  readonly currency?: string
  readonly bankDetails?: string
  readonly subcontractor?: boolean
  /** A subcontractor's trade. */
  readonly trade?: string
}

export type DeliveryAddress = {
  readonly text: string
  readonly landmark?: string
  readonly zoneId?: string
  readonly label?: string
}

export type CustomerInput = CustomerFields & {
  readonly name: string
  /** No WhatsApp message at all reaches him. */
  readonly whatsappOptOut?: boolean
}

export type CustomerRecord = StoredRecord &
  CustomerInput &
  Replaced & {
    readonly waAuto?: WaAutoOverride
    /** The newest first. */
    readonly addresses?: readonly DeliveryAddress[]
    /** His photo in the asset store. */
    readonly imageId?: string
  }

export type SupplierInput = SupplierFields & { readonly name: string }

export type SupplierRecord = StoredRecord &
  SupplierInput &
  Replaced & {
    /** What his last bill was for; the next bill starts from it. */
    readonly billKind?: 'goods' | 'expense'
    /** His photo in the asset store. */
    readonly imageId?: string
  }

const PARTY_CLEANERS: Cleaners<PartyFields> = {
  phone: cleanText,
  phone2: cleanPhone,
  whatsapp: cleanPhone,
  email: cleanEmail,
  city: cleanText,
  address: cleanText,
  taxNumber: cleanReference,
  commercialReg: cleanReference,
  paymentTermsDays: (days) => cleanWhole(days, 0, 365),
  note: cleanText,
}

const CUSTOMER_CLEANERS: Cleaners<CustomerFields> = {
  ...PARTY_CLEANERS,
  tradeName: cleanText,
  group: cleanText,
  creditLimit: cleanLimit,
}

const SUPPLIER_CLEANERS: Cleaners<SupplierFields> = {
  ...PARTY_CLEANERS,
  contactName: cleanText,
  country: cleanText,
  currency: (code) => cleanText(code)?.toUpperCase(),
  bankDetails: cleanText,
  subcontractor: cleanFlag,
  trade: cleanText,
}

/** A field that the input names replaces the stored one, or clears it; all others stay. */
export function customerRecord(
  id: RecordId,
  input: CustomerInput,
  stored: CustomerRecord | undefined,
  now: IsoTime,
): CustomerRecord {
  return withoutAbsent({
    ...stored,
    id,
    name: cleanName(input.name),
    ...editedFields<CustomerFields>(CUSTOMER_CLEANERS, input),
    whatsappOptOut: cleanFlag(('whatsappOptOut' in input ? input : stored)?.whatsappOptOut),
    createdAt: stored?.createdAt ?? now,
  })
}

/** What a sale tells of a known customer that his record lacks. Nothing stored is overwritten. */
export function customerFill(existing: CustomerRecord, input: CustomerFields): CustomerFields {
  return lackingIn(existing, editedFields<CustomerFields>(CUSTOMER_CLEANERS, input))
}

/** The same of a supplier. */
export function supplierFill(existing: SupplierRecord, input: SupplierFields): SupplierFields {
  return lackingIn(existing, editedFields<SupplierFields>(SUPPLIER_CLEANERS, input))
}

function lackingIn<Fields extends object>(existing: Fields, told: Fields): Partial<Fields> {
  // Not a test for truth: a limit of 0 and terms of 0 days are values.
  const isLacking = (field: string) => (existing[field as keyof Fields] ?? '') === ''
  return Object.fromEntries(
    Object.entries(withoutAbsent(told)).filter(([field]) => isLacking(field)),
  ) as Partial<Fields>
}

/** A field that the input names replaces the stored one, or clears it; all others stay. */
export function supplierRecord(
  id: RecordId,
  input: SupplierInput,
  stored: SupplierRecord | undefined,
  now: IsoTime,
): SupplierRecord {
  return withoutAbsent({
    ...stored,
    id,
    name: cleanName(input.name),
    ...editedFields<SupplierFields>(SUPPLIER_CLEANERS, input),
    createdAt: stored?.createdAt ?? now,
  })
}

/** Which of several customers, or suppliers, of one name is meant. One with another phone is somebody else. */
export function matchCustomer<Party extends Pick<CustomerRecord, 'phone'>>(
  candidates: readonly Party[],
  phone?: string,
): Party | null {
  const withoutPhone = candidates.find((candidate) => !candidate.phone)
  if (!phone) return withoutPhone ?? candidates[0] ?? null
  return candidates.find((candidate) => candidate.phone === phone) ?? withoutPhone ?? null
}
