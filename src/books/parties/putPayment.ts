/** The record of a new payment, for operations that have passed their checks. */
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import type { Payment } from '@/core/sales/payment'
import { isoTime } from '@/core/values/days'

type NewPayment = Omit<Payment, 'id' | 'createdAt'> & { readonly id?: RecordId }

export function newPayment({ id = newId(), ...fields }: NewPayment): Payment {
  return withoutAbsent({ id, ...fields, createdAt: isoTime() })
}
