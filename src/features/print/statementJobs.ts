/** Makes the job of a party's running account. */
import type { PartyKind } from '@/core/parties/partyEntry'
import { partyDetails } from '@/core/sales/partyDetails'
import type { BusinessSettings } from '@/core/settings/settings'
import type { PrintJob } from './resolvePrint'
import type { StatementDoc } from './sheets/statement/StatementSheet'

type ShownAccount = Omit<StatementDoc['props'], 'phone' | 'details'> & {
  readonly person: Parameters<typeof partyDetails>[0] & { readonly phone?: string }
}

export function statementJob(
  party: PartyKind,
  { person, ...account }: ShownAccount,
  settings: BusinessSettings,
  target: PrintJob['target'],
): PrintJob {
  const props = { ...account, phone: person.phone, details: partyDetails(person) }
  return { doc: { kind: 'statement', party, props }, settings, paper: 'a4', copies: 1, target }
}
