/** How an account is described wherever it is listed. */
import { accountKindLabel, type PersonalAccount } from '@/core/personal/accounts'
import { pfCurrency } from '@/core/personal/currencies'

export function kindAndCurrency({ kind, currency }: Pick<PersonalAccount, 'kind' | 'currency'>): string {
  return `${accountKindLabel(kind)} · ${pfCurrency(currency).name}`
}

/** Whose money it is, for an account that is custody. */
export function custodyWords({ custody }: Pick<PersonalAccount, 'custody'>): string | undefined {
  if (!custody) return undefined
  return custody.side === 'held' ? `مال ${custody.person} عندك` : `مالك عند ${custody.person}`
}
