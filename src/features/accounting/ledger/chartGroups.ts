/** The chart of accounts as its page lists it: by kind, the accounts with a balance first. */
import type { AccountKind } from '@/core/money/chart'
import { arabicIncludes } from '@/core/values/arabicText'
import { ACCOUNT_KINDS } from '@/features/accounting/accountKinds'
import type { ChartRow } from '@/store/views/statements'

export type ChartGroup = {
  readonly kind: AccountKind
  readonly title: string
  /** How many accounts match. */
  readonly count: number
  readonly shown: readonly ChartRow[]
  /** The accounts without a balance, which fold away unless something is searched for. */
  readonly idle: number
}

export function chartGroups(
  accounts: readonly ChartRow[],
  { search, unfolded }: { readonly search: string; readonly unfolded: ReadonlySet<AccountKind> },
): ChartGroup[] {
  const typed = search.trim()
  const matching = accounts.filter(
    ({ name, code }) => !typed || arabicIncludes(name, typed) || code.includes(typed),
  )
  return ACCOUNT_KINDS.flatMap(({ kind, title }) => {
    const ofKind = matching.filter((account) => account.kind === kind)
    if (ofKind.length === 0) return []
    const busy = ofKind.filter(({ balance }) => balance !== 0)
    const idle = ofKind.filter(({ balance }) => balance === 0)
    const isOpen = typed !== '' || unfolded.has(kind)
    return [
      {
        kind,
        title,
        count: ofKind.length,
        shown: isOpen ? [...busy, ...idle] : busy,
        idle: typed ? 0 : idle.length,
      },
    ]
  })
}
