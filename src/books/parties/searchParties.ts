/** The suggestions under a field in which a customer's or a supplier's name is typed. */

import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import { perList, type Rows } from '@/core/records/lists'
import { bestMatches, partyMatches } from '@/core/sales/search'
import { compareText } from '@/core/values/arabicText'
import { getData } from '@/store/state/snapshot'

const SUGGESTIONS = 8

const suggestCustomers = suggester<CustomerRecord>()
const suggestSuppliers = suggester<SupplierRecord>()

export async function searchCustomers(text: string, limit = SUGGESTIONS): Promise<CustomerRecord[]> {
  return suggestCustomers(getData().customers, text.trim(), limit)
}

export async function searchSuppliers(text: string, limit = SUGGESTIONS): Promise<SupplierRecord[]> {
  return suggestSuppliers(getData().suppliers, text.trim(), limit)
}

/** Names that begin with the text come first. Before anything is typed, the newest parties are offered. */
function suggester<Party extends CustomerRecord | SupplierRecord>() {
  const newestFirst = perList((parties: readonly Party[]) =>
    [...parties].sort((a, b) => compareText(b.createdAt, a.createdAt)),
  )
  return (parties: Rows<Party>, typed: string, limit: number): Party[] =>
    typed ? bestMatches(parties, typed, partyMatches, limit) : newestFirst(parties).slice(0, limit)
}
