/** The suggestions under a field in which a customer's or a supplier's name is typed. */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { CustomerRecord, SupplierRecord } from '@/core/sales/parties'
import { nameBeginsWith, partyMatches } from '@/core/sales/search'
import { compareText } from '@/core/values/arabicText'
import { getData } from '@/store/live/snapshot'

const SUGGESTIONS = 8

export async function searchCustomers(text: string, limit = SUGGESTIONS): Promise<CustomerRecord[]> {
  return bestMatches(getData().customers, text.trim(), limit)
}

export async function searchSuppliers(text: string, limit = SUGGESTIONS): Promise<SupplierRecord[]> {
  return bestMatches(getData().suppliers, text.trim(), limit)
}

/** Names that begin with the text come first. Before anything is typed, the newest parties are offered. */
function bestMatches<Party extends CustomerRecord | SupplierRecord>(
  parties: Rows<Party> = NO_ROWS,
  typed: string,
  limit: number,
): Party[] {
  if (!typed) return [...parties].sort((a, b) => compareText(b.createdAt, a.createdAt)).slice(0, limit)

  const matches = new Set(parties.filter((party) => nameBeginsWith(party, typed)))
  for (const party of parties) {
    if (matches.size >= limit) break
    if (partyMatches(party, typed)) matches.add(party)
  }
  return [...matches].slice(0, limit)
}
