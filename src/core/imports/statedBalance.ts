/** The balance that a sheet states of a customer or supplier, and what becomes of it beside the one in the books. */
import type { PartyKind } from '@/core/parties/partyEntry'
import { normalizeArabic } from '@/core/values/arabicText'
import { formatMoney, type MoneyAmount, parseMoney, quantise } from '@/core/values/money'
import { amountLimitProblem } from '@/core/values/typedLimits'
import type { AccountNow } from './accountsNow'
import type { Columns } from './headings'
import {
  badFigure,
  DIRECTIONS,
  type DirectionWord,
  type ImportIssue,
  type NumberCell,
  note,
  problem,
  quoted,
  readNumberCell,
} from './numberCell'
import { CUSTOMER_COLUMN_LABEL, type PartyField } from './partyColumns'

const DIRECTION_CELLS = new Map(Array.from(DIRECTIONS, ([cell, word]) => [normalizeArabic(cell), word]))

export type PartyCells = (field: PartyField) => string

export type StatedBalance = {
  /** In the party's own direction. Absent where the sheet has no balances, and where this one can't be taken. */
  readonly opening?: MoneyAmount
  /** Its cells are filled, but not with a balance. */
  readonly isUnclear: boolean
}

export type BalanceRules = {
  readonly party: PartyKind
  readonly decimals: number
  /** Whether a sheet tells what somebody owes today, or what he owed before his first sale in the books. */
  readonly balancesOf: 'today' | 'before'
}

export function statedBalance(
  cell: PartyCells,
  columns: Columns<PartyField>,
  { party, decimals }: BalanceRules,
  issues: ImportIssue[],
): StatedBalance {
  const owed = readBalance(cell, columns, party, issues)
  if (owed === undefined) return { isUnclear: true }
  if (owed === null) return { isUnclear: false }
  const opening = parseMoney(party === 'customer' ? owed : -owed, decimals)
  const tooLarge = amountLimitProblem(opening, 'الرصيد')
  if (tooLarge) issues.push(problem(`${tooLarge} تُرك كما هو.`))
  return tooLarge ? { isUnclear: true } : { opening, isUnclear: false }
}

/** Today, or when his account was opened: the same list may come a second time. */
export function owesAsStated(
  account: AccountNow | undefined,
  stated: MoneyAmount | undefined,
  decimals: number,
): boolean {
  if (!account || stated === undefined) return false
  const [now, first] = [quantise(account.balance, decimals), quantise(account.opening, decimals)]
  return stated === now || (first !== 0 && stated === first)
}

/**
 * A sheet tells what somebody owes now. Only where nothing else stands on his account is that the balance with which it
 * opened; beside his sales it would count them twice.
 */
export function openingOver(
  account: AccountNow,
  stated: MoneyAmount | undefined,
  { party, decimals, balancesOf }: BalanceRules,
  issues: ImportIssue[],
): { readonly opening?: MoneyAmount; readonly isDisputed?: true } {
  const { balance, hasMoved } = account
  const now = quantise(balance, decimals)
  // It may be finer than a sheet writes it.
  if (stated && !hasMoved && now === stated) return { opening: balance }
  const isKnown = hasMoved ? owesAsStated(account, stated, decimals) : stated === now
  if (stated === undefined || isKnown) return {}
  const say = (amount: MoneyAmount) => {
    const word =
      amount > 0 === (party === 'customer') ? CUSTOMER_COLUMN_LABEL.owes : CUSTOMER_COLUMN_LABEL.credit
    return amount === 0 ? '0' : `${formatMoney(Math.abs(amount), decimals)} ${word}`
  }
  if (stated && (!hasMoved || balancesOf === 'before')) {
    if (now !== 0) issues.push(note(`رصيده عندك ${say(now)}، ويصير ${say(now - account.opening + stated)}`))
    return hasMoved ? { opening: stated, isDisputed: true } : { opening: stated }
  }
  issues.push(problem(`رصيده عندك ${say(now)}، وفي الملف ${say(stated)}: تُرك كما هو`))
  return stated ? { isDisputed: true } : {}
}

/**
 * What the party owes the business. Absent where a cell could not be read, so that nobody gets half a balance, and 0
 * where the cells are empty.
 */
function readBalance(
  cell: PartyCells,
  columns: Columns<PartyField>,
  party: PartyKind,
  issues: ImportIssue[],
): number | null | undefined {
  if (columns.opening < 0 && columns.owes < 0 && columns.credit < 0) return null
  const read = (field: PartyField, label: string): NumberCell => {
    const figure = readNumberCell(cell(field))
    if (figure.bad) issues.push(badFigure(label, cell(field)))
    return figure
  }
  const owes = read('owes', 'المبلغ في عمود «عليه»')
  const credit = read('credit', 'المبلغ في عمود «له»')
  const direction = columns.opening < 0 ? undefined : directionIn(cell('direction'), issues)
  const opening = read('opening', 'الرصيد')
  if (owes.bad || credit.bad || opening.bad) return undefined

  const bare = party === 'customer' ? 'owes' : 'credit'
  const word = opening.word ?? direction
  const difference =
    towardsOwing(owes, owes.word === 'credit' ? 'credit' : undefined, 'owes') +
    towardsOwing(credit, credit.word === 'owes' ? 'owes' : undefined, 'credit')
  // Accounting programs write what is left of the two beside them.
  const isRepeated = parseMoney(Math.abs(difference)) === parseMoney(Math.abs(opening.value ?? 0))
  return isRepeated ? difference : difference + towardsOwing(opening, word, bare)
}

/** A figure with a word counts without its sign; a bare one keeps it, and runs the way of its column. */
function towardsOwing(
  { value = 0 }: NumberCell,
  word: DirectionWord | undefined,
  column: DirectionWord,
): number {
  const figure = word ? Math.abs(value) : value
  return (word ?? column) === 'owes' ? figure : -figure
}

function directionIn(cell: string, issues: ImportIssue[]): DirectionWord | undefined {
  if (!cell) return undefined
  const key = normalizeArabic(cell)
  const word = DIRECTION_CELLS.get(key.replace(/ رصيد$/, ''))
  if (key && !word) {
    issues.push(problem(`نوع الرصيد غير مفهوم (${quoted(cell)})، يجب أن يكون «عليه» أو «له»`))
  }
  return word
}
