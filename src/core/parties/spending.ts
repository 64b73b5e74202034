/** What a customer has spent of his money, and what was waived for him, one dealing after the other as they were written. */
import type { MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import {
  type Account,
  type Dealing,
  isOldBalance,
  isOldDebt,
  isOrdinary,
  type OwedDocument,
} from './debtorAccounts'
import type { Taking } from './freedMoney'
import { firstWrittenFirst, type Written } from './partyEntry'

type Spending = {
  /** What he still has of his advances. */
  readonly advance: MoneyAmount
  /** What he spent beyond them, and so of the money that had become free. */
  readonly beyond: readonly Taking[]
  /** What adjustments took off when no old debt was left. */
  readonly beyondOldDebts: MoneyAmount
  /** What each of them took off so when it was written. */
  readonly waivers: readonly Written[]
  /** Of what had become free, what paid his sales before his previous balance was typed. */
  readonly kept: MoneyAmount
}

/**
 * His old debts are waived, or paid by his advances and by goods that he returned, whichever came first. What he spends comes
 * out of his advances first: for a project, out of what he gave for projects. Beyond them, he spent what had become free by then.
 */
export function spendingOf({ debts, dealings, sources }: Account<OwedDocument>): Spending {
  // Adjustments and his previous balance are among his dealings.
  const forCheques = debts.filter((debt) => isOldDebt(debt) && debt.entry?.kind === 'credit')
  let advance = -sumOf(forCheques, ({ uncovered }) => uncovered)
  let beyondOldDebts = 0
  // Of what had become free. Returns on which too much was given back took the first of it.
  let gone = sumOf(debts, ({ sale, entry, due }) => (sale || entry ? 0 : due))
  let kept = 0

  function addOldBalance({ amount, createdAt: typedAt = '' }: Dealing, since: readonly Dealing[]) {
    const isOlder = ({ createdAt = '' }: Pick<Dealing, 'createdAt'>) => createdAt < typedAt
    const sales = debts.filter((debt) => debt.sale && isOlder(debt))
    // What had been waived before it was typed stays on the sales of that time, as far as they need it. He may have paid them
    // what was taken back of it since.
    const needed = sumOf(sales, ({ uncovered }) => uncovered) + takenBackBy(since)
    const idle = clamp(beyondOldDebts - needed, 0, amount)
    beyondOldDebts -= idle
    // And so does the money that had become free.
    const freed = sumOf(sources.filter(isOlder), (source) => source.amount) - gone + Math.min(0, advance)
    const open = sumOf(sales.filter(isOrdinary), ({ uncovered }) => uncovered) - beyondOldDebts
    kept = Math.max(kept, Math.min(freed, open))
    advance += idle - amount
  }

  /** What adjustments have added to his debts. */
  let raised = 0
  /** What they have taken back of what earlier ones took off his sales. */
  let reopened = 0
  const waivers: Written[] = []
  function adjust(dealing: Dealing) {
    const { amount } = dealing
    // One that raises what he owes first takes back what others took off his sales. One that lowers it first takes back what
    // others did: if he has paid what they added, it is his money again.
    const ofSales = amount < 0 ? clamp(amount + raised, -reopened, 0) : Math.min(amount, beyondOldDebts)
    reopened += ofSales
    const rest = amount - ofSales
    const ofOldDebts = Math.max(rest, Math.min(-raised, advance))
    advance -= ofOldDebts
    raised = Math.max(0, raised + ofOldDebts)
    const waived = ofOldDebts - amount
    beyondOldDebts += waived
    if (waived > 0) waivers.push({ ...dealing, amount: waived })
  }

  const projects = moneyOfProjects()
  /** Gives what he took of the money that had become free. */
  function spend({ amount, projectId, isForGoods }: Dealing): MoneyAmount {
    const rest = projectId ? projects.spend(amount) : amount
    // What no old debt takes of the money for goods is no advance.
    const least = isForGoods ? Math.min(0, advance) : -Infinity
    const ofAdvance = clamp(rest, least, Math.max(0, advance))
    advance -= ofAdvance
    const ofFreed = Math.max(0, rest - ofAdvance)
    // What an old debt takes of the money for goods is gone as well.
    gone += isForGoods ? -ofAdvance : ofFreed
    return ofFreed
  }

  const beyond = dealings.sort(firstWrittenFirst).map((dealing, place): Taking => {
    const { id, kind, projectId } = dealing
    if (isOldBalance(dealing)) addOldBalance(dealing, dealings.slice(place + 1))
    else if (kind === 'adjustment') adjust(dealing)
    else return { entryId: id, projectId, amount: spend(dealing) }
    return { entryId: id, amount: 0 }
  })
  return { advance: advance + projects.givenBack(), beyond, beyondOldDebts, waivers, kept }
}

/** What he gave for projects, and what they took beyond it: later money of projects gives that back. */
function moneyOfProjects() {
  let left = 0
  let lent = 0
  return {
    /** Gives what it doesn't pay. */
    spend(amount: MoneyAmount): MoneyAmount {
      const own = Math.min(amount, left)
      left -= own
      lent += amount - own
      return amount - own
    },
    givenBack: () => Math.min(lent, left),
  }
}

/** Of adjustments, as far as later ones haven't taken it off again. */
function takenBackBy(dealings: readonly Dealing[]): MoneyAmount {
  return dealings.reduce(
    (taken, { kind, amount }) => (kind === 'adjustment' ? Math.max(0, taken + amount) : taken),
    0,
  )
}
