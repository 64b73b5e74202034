import { useDraftPricing } from '@/features/wholesale/useDraftPricing'
import { useFormValue } from './heldForm'

/** The prices of the open form: those of its customer, or of wholesale where it was switched to that. */
export function useFormPricing() {
  const customerId = useFormValue(({ party }) => party.id)
  const wholesale = useFormValue((form) => form.wholesale)
  return useDraftPricing(customerId, wholesale)
}
