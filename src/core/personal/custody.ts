/** Money in somebody else's hands, or his in the user's: what came in, what was spent, what went back. */
import { addTo, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'
import type { PersonalAccount, PfCustody } from './accounts'
import { accountBalances, txnEffects } from './balances'
import type { PersonalTxn } from './transactions'

/** An expense whose note starts with this is money handed back. Stored in notes: never reword it. */
export const CUSTODY_RETURN = 'إرجاع باقي العهدة'

export type CustodyView = PfCustody & {
  readonly account: PersonalAccount
  /** The opening balance and all that came in since. */
  readonly inflow: MoneyAmount
  readonly spent: MoneyAmount
  readonly returned: MoneyAmount
  readonly balance: MoneyAmount
}

function flowsOf(txns: Rows<PersonalTxn>) {
  const cameIn = new Map<RecordId, MoneyAmount>()
  const spent = new Map<RecordId, MoneyAmount>()
  const returned = new Map<RecordId, MoneyAmount>()
  for (const txn of txns ?? []) {
    const isExpense = txn.kind === 'expense'
    const isHandedBack = isExpense ? txn.note?.startsWith(CUSTODY_RETURN) : txn.kind === 'transfer'
    for (const { accountId, delta } of txnEffects(txn)) {
      if (delta > 0) addTo(cameIn, accountId, delta)
      else if (isHandedBack) addTo(returned, accountId, -delta)
      else if (isExpense) addTo(spent, accountId, -delta)
    }
  }
  return { cameIn, spent, returned }
}

/** The live custody accounts: those still open first, then by name. */
export function custodyViews(accounts: Rows<PersonalAccount>, txns: Rows<PersonalTxn>): CustodyView[] {
  const balances = accountBalances(accounts, txns)
  const { cameIn, spent, returned } = flowsOf(txns)

  const views = (accounts ?? []).flatMap((account) => {
    if (!account.custody || account.archived) return []
    return {
      ...account.custody,
      account,
      inflow: account.opening + (cameIn.get(account.id) ?? 0),
      spent: spent.get(account.id) ?? 0,
      returned: returned.get(account.id) ?? 0,
      balance: balances.get(account.id) ?? 0,
    }
  })
  return views.sort(
    (a, b) =>
      Number(a.balance === 0) - Number(b.balance === 0) || compareText(a.account.name, b.account.name),
  )
}
