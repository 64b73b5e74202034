/** Money in somebody else's hands, or his in the user's: what came in, what was spent, what went back. */
import type { Rows } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'
import type { PersonalAccount, PfCustody } from './accounts'
import { accountBalance, txnDelta, txnsOfAccount } from './balances'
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

function flowsOf({ id }: PersonalAccount, txns: Rows<PersonalTxn>) {
  const flows = { cameIn: 0, spent: 0, returned: 0 }
  for (const txn of txnsOfAccount(txns, id)) {
    const delta = txnDelta(txn, id)
    const isHandedBack =
      txn.kind === 'expense' ? txn.note?.startsWith(CUSTODY_RETURN) : txn.kind === 'transfer'
    if (delta > 0) flows.cameIn += delta
    else if (isHandedBack) flows.returned -= delta
    else if (txn.kind === 'expense') flows.spent -= delta
  }
  return flows
}

/** The live custody accounts: those still open first, then by name. */
export function custodyViews(accounts: Rows<PersonalAccount>, txns: Rows<PersonalTxn>): CustodyView[] {
  const views = (accounts ?? []).flatMap((account) => {
    if (!account.custody || account.archived) return []
    const { cameIn, spent, returned } = flowsOf(account, txns)
    const inflow = account.opening + cameIn
    return { ...account.custody, account, inflow, spent, returned, balance: accountBalance(account, txns) }
  })
  return views.sort(
    (a, b) =>
      Number(a.balance === 0) - Number(b.balance === 0) || compareText(a.account.name, b.account.name),
  )
}
