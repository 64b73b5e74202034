import { toDecimalString } from '@/core/values/money'
import { useDraftPricing } from '@/features/wholesale/useDraftPricing'
import { storedRow } from '@/store/state/snapshot'
import { changeForm } from '@/ui/forms/heldForm'
import type { EditLine } from './editLine'
import { useFormValue, useHeldForm } from './heldForm'
import type { InvoiceForm } from './invoiceForm'

/** The prices of the open form: those of its customer, or of wholesale where it was switched to that. */
export function useFormPricing() {
  const customerId = useFormValue(({ party }) => party.id)
  const wholesale = useFormValue((form) => form.wholesale)
  return useDraftPricing(customerId, wholesale)
}

/**
 * Lines of a stored document keep their prices, whoever its customer becomes. Those that cost just what the former one pays can be
 * given the new one's prices: this does so. Nobody typed theirs, and the lists haven't changed since. Absent where there are none.
 */
export function useOfferedPrices(): (() => void) | undefined {
  const held = useHeldForm()
  const { pricedFor, decimals } = held.get()
  const former = useDraftPricing(pricedFor)
  const { listPrice } = useFormPricing()

  const repriced = (line: EditLine): EditLine => {
    const product = line.auto === undefined && storedRow('catalog', line.productId ?? '')
    if (!product || line.price !== toDecimalString(former.listPrice(product, line.pack), decimals))
      return line
    const price = toDecimalString(listPrice(product, line.pack), decimals)
    return price === line.price ? line : { ...line, price, auto: price }
  }
  const isOffered = useFormValue(
    ({ party, wholesale, lines }: InvoiceForm) =>
      (party.id !== pricedFor || wholesale !== undefined) && lines.some((line) => repriced(line) !== line),
  )
  return isOffered ? () => changeForm(held, { lines: held.get().lines.map(repriced) }) : undefined
}
