import type { CustomerRecord } from '@/core/parties/parties'
import { CUSTOMER_TERMS, customerExtras, SHOWN_TO_SELLER } from '@/core/parties/partyForms'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { usePartyFields } from './usePartyFields'

const WITH_TERMS = [...SHOWN_TO_SELLER, ...CUSTOMER_TERMS]

/** A customer's form as it is typed: its `own` fields, and the optional ones that every form of a customer has. */
export function useCustomerFields<Own extends { readonly phone: string }>(
  place: string,
  own: Own,
  customer?: CustomerRecord,
) {
  const decimals = useSetting('decimals')
  const { manageCatalogue: maySetTerms } = useCapabilities()
  const open = () => ({ ...own, ...customerExtras(customer, decimals) })
  const form = usePartyFields(place, open, maySetTerms ? WITH_TERMS : SHOWN_TO_SELLER)
  return { ...form, maySetTerms }
}
