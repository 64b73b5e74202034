/** The row record of a customer, for lists that know him only by id and name. */

import type { DebtorRow } from '@/core/parties/debtors'
import { byId, perList } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { useCustomers } from '@/store/views/lists'
import { useDebtors } from '@/store/views/parties'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { useCustomerActions } from './useCustomerActions'

const byCustomer = perList(
  (debtors: readonly DebtorRow[]) => new Map(debtors.map((debtor) => [debtor.customerId, debtor])),
)

/** A debt under a typed name alone has no id, and gets no record. */
export function useCustomerRecordById(): (id: RecordId | undefined, name: string) => RowRecord | undefined {
  const customers = useCustomers()
  const debtors = useDebtors()
  const recordOf = useCustomerActions()
  return (id, name) =>
    recordOf({
      id,
      name,
      customer: id ? byId(customers).get(id) : undefined,
      debtor: byCustomer(debtors).get(id),
    })
}
