import type { RecordId } from '@/core/records/record'
import { getData } from '@/store/state/snapshot'

/** "method amount", a customer's credit as "credit". */
export const paidOn = (invoiceId: RecordId) =>
  getData()
    .payments?.filter((payment) => payment.invoiceId === invoiceId)
    .map(({ method, amount, fromBalance }) => `${fromBalance ? 'credit' : method} ${amount}`)
    .sort()
