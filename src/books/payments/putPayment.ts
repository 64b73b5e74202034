/** Storing a new payment, for operations that have passed their checks. */
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import type { Payment } from '@/core/sales/payment'
import { isoTime } from '@/core/values/days'
import { putDoc } from '@/store/writes/primitives'

type NewPayment = Omit<Payment, 'id' | 'createdAt'> & { readonly id?: RecordId }

export async function putPayment({ id = newId(), ...fields }: NewPayment): Promise<Payment> {
  const payment = withoutAbsent({ id, ...fields, createdAt: isoTime() })
  await putDoc('payments', payment)
  return payment
}
