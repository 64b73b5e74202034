import { useEffect, useEffectEvent } from 'react'

import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { afterArrival } from '@/features/print/afterArrival'
import { useDevicePrint } from '@/features/print/deviceSettings'

/** Whoever comes back to the page is not handed the same paper again. */
const printed = new Set<RecordId>()

/** Prints a new sale or return once, on a phone that is set to do so. */
export function useAutomaticPrint(
  { id, type }: Pick<InvoiceRecord, 'id' | 'type'>,
  isNew: boolean,
  print: () => void,
): void {
  const [{ autoInvoice }] = useDevicePrint()
  const isDue = autoInvoice && isNew && type !== 'quote'
  const printOnce = useEffectEvent(() => {
    if (printed.has(id)) return
    printed.add(id)
    print()
  })
  useEffect(() => (isDue ? afterArrival(printOnce) : undefined), [isDue])
}
