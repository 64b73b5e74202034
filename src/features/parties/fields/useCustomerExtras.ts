/*
 * Fills a customer's optional fields from his record and lets the member's capability decide which
 * of them count as shown.
 */
import type { CustomerRecord } from '@/core/parties/parties'
import { customerExtras, SHOWN_TO_SELLER } from '@/core/parties/partyForms'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { usePartyExtras } from './usePartyExtras'

/** The optional fields of a customer's form as they are typed. */
export function useCustomerExtras(customer?: CustomerRecord) {
  const decimals = useSetting('decimals')
  const { manageCatalogue: maySetTerms } = useCapabilities()
  // The opener runs on the first render only: another `customer` passed later does not refill the
  // fields.
  const fields = usePartyExtras(
    () => customerExtras(customer, decimals),
    maySetTerms ? undefined : SHOWN_TO_SELLER,
  )
  return { ...fields, maySetTerms }
}
