/** The payment method of a custody, among those of the settings: hidden, and never chosen in a form. */

import { putPaymentMethod } from '@/books/money/paymentMethod'
import { custodyMethodDef, type StaffCustody } from '@/core/projects/site/custody'
import type { WriteBatch } from '@/platform/database/types'

export function putCustodyMethod(
  writes: WriteBatch,
  custody: Pick<StaffCustody, 'methodId' | 'holderName'>,
): void {
  putPaymentMethod(writes, custodyMethodDef(custody))
}
