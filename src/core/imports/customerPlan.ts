/** What a sheet of customers or suppliers would add and change, row by row. Nothing is written. */
import type { PartyKind } from '@/core/parties/partyEntry'
import { cleanLabel, SHORTEST_PHONE } from '@/core/records/fieldCleaners'
import type { Rows } from '@/core/records/lists'
import { cleanName, cleanText, withoutAbsent } from '@/core/records/record'
import { leftToRight, searchKey } from '@/core/values/arabicText'
import { formatMoney } from '@/core/values/money'
import { phoneKey } from '@/core/values/phoneKey'
import { mapInPieces, type Pieces, runThrough } from '@/core/values/pieces'
import type { AccountsNow } from './accountsNow'
import { foundFields } from './headings'
import {
  badFigure,
  EASTERN_NOTE,
  type ImportIssue,
  note,
  problem,
  rowHasEasternDigits,
  tidyIssues,
} from './numberCell'
import { mapColumns, type PartyField } from './partyColumns'
import { type PhoneCell, readPhoneCell } from './phoneCell'
import {
  type CustomerImportRow,
  type ImportPlan,
  type ImportRow,
  KEPT_AS_IT_IS,
  lastWords,
  lineBelow,
  namesListed,
  noRecordReason,
  planOf,
  repeatedIn,
  type SheetLines,
} from './plannedRows'
import { type Owner, type Party, type Person, type PersonAnswers, rowOwners } from './rowOwners'
import {
  type BalanceRules,
  openingOver,
  owesAsStated,
  type PartyCells,
  type StatedBalance,
  statedBalance,
} from './statedBalance'
import { isTotalLine, TOTAL_LINE } from './totalLine'

export type PartyPlanOptions = PersonAnswers & {
  readonly party?: PartyKind
  /**
   * 'skip' passes over people whom the books know, but has no effect together with balancesOnly.
   */
  readonly onExisting?: 'update' | 'skip'
  /** Only the balances are taken, also of people whom the books know. */
  readonly balancesOnly?: boolean
  /** Without them, a balance is taken for the one with which an account opened, whatever came after it. */
  readonly accounts?: AccountsNow
  /**
   * Left out, it counts as 'today': the figure is what is owed now, not what was owed before later
   * entries.
   */
  readonly balancesOf?: BalanceRules['balancesOf']
  readonly lines?: SheetLines
}

/** What becomes of a row. */
type Fate = Pick<
  ImportRow<CustomerImportRow>,
  'outcome' | 'reason' | 'existingId' | 'phoneHolderId' | 'namesakeId' | 'isDisputed'
> &
  Partial<Pick<CustomerImportRow, 'name' | 'opening'>>

type ListedPerson = Person & PhoneCell

/** What a row states, before anybody is looked for in the books. */
type Stated = {
  readonly line: number
  readonly opening: StatedBalance['opening']
  readonly person: ListedPerson
  readonly cell: PartyCells
}

/** The first row holds the headings. */
export function planCustomerImport(
  ...given: Parameters<typeof customerPlanning>
): ImportPlan<CustomerImportRow> {
  return runThrough(customerPlanning(...given))
}

/** The same in pieces, for a page with a long sheet. */
export function* customerPlanning(
  rows: readonly (readonly string[])[],
  existing: Rows<Party>,
  decimals = 3,
  options: PartyPlanOptions = {},
): Pieces<ImportPlan<CustomerImportRow>> {
  const [header, ...data] = rows
  if (!header) return planOf([])
  const columns = mapColumns(header)
  if (columns.name < 0) return planOf(foundFields(columns))

  const { party = 'customer', balancesOf = 'today', balancesOnly = false, accounts, lines } = options
  const rules: BalanceRules = { party, decimals, balancesOf }
  // Everybody is read before any row is planned, because the owner of a row can depend on rows
  // further down, such as a known person's own row.
  const people = yield* mapInPieces(data, (cells): ListedPerson => {
    const { phone, phone2, bad } = readPhoneCell(cells[columns.phone] ?? '')
    return { name: cleanName(cells[columns.name] ?? ''), phone, phone2, bad }
  })
  const ownerOf = yield* rowOwners(existing ?? [], people, namesListed(data, columns.name), options)
  // One instance serves the whole sheet, because it remembers the last balance stated for a
  // person.
  const fates = fatesOf(rules, options)

  /** By it, "إجمالي الديون" under the list is told from a business of that name. */
  let sumAbove = 0
  const planned = yield* mapInPieces(people, (person, index): ImportRow<CustomerImportRow> => {
    const cells = data[index] ?? []
    const cell = (field: PartyField) => cells[columns[field]] ?? ''
    // statedBalance and the fates append to this array instead of returning their issues.
    const issues: ImportIssue[] = []
    const balance = statedBalance(cell, columns, rules, issues)
    const stated: Stated = { line: lineBelow(lines, index), opening: balance.opening, person, cell }
    if (rowHasEasternDigits(cells)) issues.push(note(EASTERN_NOTE))
    if (person.bad) issues.push(badFigure('رقم الهاتف', cell('phone')))
    const key = phoneKey(person.phone)
    if (key && key.length < SHORTEST_PHONE) issues.push(note('رقم الهاتف غير مكتمل'))

    // At least two rows must stand above. A sum of 0 is ruled out, since a row that states 0 would
    // equal it.
    const isSum = index > 1 && balance.opening === sumAbove && sumAbove !== 0 && isTotalLine(person.name)
    const reason =
      noRecordReason(person.name) ??
      (isSum ? TOTAL_LINE : undefined) ??
      (balancesOnly ? noBalanceReason(balance) : undefined)
    // Leaving here keeps a total out of `sumAbove` and lets a row without a record claim nobody in
    // ownerOf.
    if (reason) return shownRow(stated, { outcome: 'skip', reason }, balancesOnly, issues)
    // Added before the owner is known, so people who are then left as they are still count towards
    // the total below them.
    sumAbove += balance.opening ?? 0
    // Most people owe nothing, and are not the same for it.
    const owesAsMuch = ({ id }: Party) =>
      balance.opening !== 0 && owesAsStated(accounts?.(id), balance.opening, decimals)
    const owner = ownerOf(person, stated.line, owesAsMuch)
    const fate =
      typeof owner.known === 'object'
        ? fates.ofKnown(owner.known, owner, stated, issues)
        : fates.ofListed(owner.known, owner, stated, issues)
    return shownRow(stated, fate, balancesOnly, issues)
  })
  return planOf(foundFields(columns), planned)
}

/**
 * A balance of 0 is refused like a missing one; `isUnclear` only chooses the wording.
 */
function noBalanceReason({ opening, isUnclear }: StatedBalance): string | undefined {
  if (opening) return undefined
  return isUnclear ? 'الرصيد غير مفهوم' : 'بدون رصيد'
}

function fatesOf(rules: BalanceRules, { onExisting, balancesOnly, accounts }: PartyPlanOptions) {
  // The key is the id of a known person or the first line of a new one, hence string or number.
  const overBalance = lastWords<string | number>('الرصيد', (owed) =>
    formatMoney(Math.abs(owed), rules.decimals),
  )

  /** Somebody of the books. */
  function ofKnown(known: Party, { asked }: Owner, stated: Stated, issues: ImportIssue[]): Fate {
    const { id: existingId, name } = known
    if (onExisting === 'skip' && !balancesOnly) {
      return { outcome: 'skip', reason: KEPT_AS_IT_IS, existingId, ...asked }
    }
    // An empty cell is not compared with the books, where it could pass for a debt of nothing.
    const account = statesBalance(stated.cell) ? accounts?.(existingId) : undefined
    const balance = account
      ? openingOver(account, stated.opening, rules, issues)
      : { opening: stated.opening }
    // 0 becomes undefined, so a repeated row without a balance does not displace the 250 of an
    // earlier one.
    issues.push(...overBalance(existingId, balance.opening || undefined))
    const becomes = balancesOnly ? 'ويبقى' : 'ويصير كما في الملف'
    if (asked?.namesakeId) issues.push(problem(`هاتفه عندك ${leftToRight(known.phone ?? '')}، ${becomes}`))
    if (isRenaming(name, stated.person.name)) {
      issues.push((asked ? problem : note)(`اسمه عندك «${name}»، ${becomes}`))
    }
    // `opening: undefined` makes sure that the key exists. shownRow spreads the fate over the
    // stated values, so a balance that openingOver withholds is removed there too.
    const fate = { existingId, opening: undefined, ...balance, ...asked }
    if (balancesOnly) {
      return balance.opening
        ? { outcome: 'update', name, ...fate }
        : { outcome: 'skip', reason: KEPT_AS_IT_IS, ...fate }
    }
    return { outcome: 'update', ...fate }
  }

  /** Somebody of the sheet alone, whom this row or an earlier one adds. */
  function ofListed(
    earlier: number | undefined,
    { asked, issues: others = [] }: Owner,
    { line, opening }: Stated,
    issues: ImportIssue[],
  ): Fate {
    // On a repeat, `earlier` is the line under which the person was first listed, so both rows
    // share one key.
    issues.push(...overBalance(earlier ?? line, opening || undefined), ...others)
    if (earlier === undefined) return { outcome: 'add', ...asked }
    issues.push(repeatedIn(earlier))
    return { outcome: 'update' }
  }

  return { ofKnown, ofListed }
}

/**
 * It looks at the text and not at the amount: a written "0" is a statement, blanks are not.
 */
const statesBalance = (cell: PartyCells) =>
  Boolean(cell('opening').trim() || cell('owes').trim() || cell('credit').trim())

/**
 * Spellings with one search key, such as منى and مني, are not announced as a new name.
 */
const isRenaming = (name: string, stated: string) => name !== stated && searchKey(name) !== searchKey(stated)

/** Of somebody whom the books know, only the balance is written where nothing else is asked for. */
function shownRow(
  { line, person: { name, phone, phone2 }, opening, cell }: Stated,
  fate: Fate,
  balancesOnly: boolean,
  issues: readonly ImportIssue[],
): ImportRow<CustomerImportRow> {
  // Somebody whom the sheet adds keeps these details even with balancesOnly, since he has no
  // record to take them from.
  const details =
    balancesOnly && fate.existingId !== undefined
      ? {}
      : {
          phone,
          phone2,
          note: cleanText(cell('note')),
          city: cleanText(cell('city')),
          group: cleanLabel(cell('group')),
        }
  // `fate` comes after the stated values, so its name and opening win. An undefined opening wins
  // as well, and withoutAbsent then drops the key.
  return withoutAbsent({ line, name, ...details, opening, ...fate, issues: tidyIssues(issues) })
}
