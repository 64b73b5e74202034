import { toDecimalString } from '@/core/values/money'
import { useDraftPricing } from '@/features/wholesale/useDraftPricing'
import { storedRow } from '@/store/state/snapshot'
import { useTillPricing } from '@/store/views/tillPricing'
import { changeForm } from '@/ui/forms/heldForm'
import type { EditLine } from './editLine'
import { useFormValue, useHeldForm } from './heldForm'
import type { InvoiceForm } from './invoiceForm'

/** The prices of the open form: those of its customer, or of wholesale where it was switched to that. */
export function useFormPricing() {
  const { decimals } = useHeldForm().get()
  const customerId = useFormValue(({ party }) => party.id)
  const wholesale = useFormValue((form) => form.wholesale)
  const pricing = useDraftPricing(customerId, wholesale)

  /** A stored line doesn't say who set its price. One that the editor or the till proposes for its product wasn't typed. */
  function withAuto(line: EditLine): EditLine {
    const product = storedRow('catalog', line.productId ?? '')
    if (!product || line.auto !== undefined) return line
    const atTill = useTillPricing.read().priceFor(product, customerId, line.pack, wholesale)
    const proposed = [pricing.listPrice(product, line.pack), atTill]
    return proposed.some((price) => toDecimalString(price, decimals) === line.price)
      ? { ...line, auto: line.price }
      : line
  }
  return { ...pricing, withAuto }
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
