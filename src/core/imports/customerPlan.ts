/** What a sheet of customers or suppliers would add and change, row by row. Nothing is written. */
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import type { PartyKind } from '@/core/parties/partyEntry'
import { cleanLabel, cleanReference } from '@/core/records/fieldCleaners'
import { groupBy, type Rows } from '@/core/records/lists'
import { cleanName, cleanText, withoutAbsent } from '@/core/records/record'
import { leftToRight, normalizeArabic, searchKey } from '@/core/values/arabicText'
import { formatMoney, type MoneyAmount, parseMoney, quantise } from '@/core/values/money'
import { phoneKey } from '@/core/values/phoneKey'
import { mapInPieces, type Pieces, runThrough } from '@/core/values/pieces'
import { amountLimitProblem } from '@/core/values/typedLimits'
import type { AccountNow, AccountsNow } from './accountsNow'
import { type Columns, claimedColumns, foundFields, type HeadingWords } from './headings'
import {
  badFigure,
  type DirectionWord,
  EASTERN_NOTE,
  type ImportIssue,
  type NumberCell,
  note,
  problem,
  quoted,
  readNumberCell,
  rowHasEasternDigits,
  tidyIssues,
} from './numberCell'
import { peopleIndex } from './people'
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

export const CUSTOMER_COLUMN_LABEL = {
  name: 'الاسم',
  phone: 'الهاتف',
  note: 'ملاحظة',
  city: 'المدينة',
  group: 'الفئة',
  opening: 'الرصيد الافتتاحي',
  owes: 'عليه',
  credit: 'له',
  direction: 'نوع الرصيد',
} as const

export type PartyField = keyof typeof CUSTOMER_COLUMN_LABEL

// biome-ignore format: one field to a row
const HEADINGS: HeadingWords<PartyField> = {
  name: ['الاسم', 'اسم الزبون', 'الزبون', 'العميل', 'اسم العميل', 'الاسم الكامل', 'اسم المورد', 'المورد', 'المورّد', 'name', 'customer', 'client', 'full name', 'supplier', 'vendor'],
  phone: ['الهاتف', 'رقم الهاتف', 'الجوال', 'الموبايل', 'رقم الجوال', 'رقم الموبايل', 'موبايل', 'هاتف', 'التلفون', 'رقم التلفون', 'الهاتف المحمول', 'phone', 'mobile', 'tel', 'telephone', 'phone number'],
  note: ['ملاحظة', 'ملاحظات', 'البيان', 'العنوان', 'note', 'notes', 'address', 'comment', 'remarks'],
  city: ['المدينة', 'city'],
  group: ['الفئة', 'فئة الزبون', 'فئة الزبائن', 'فئة العميل', 'فئة العملاء', 'التصنيف', 'المجموعة', 'group', 'segment'],
  opening: ['الرصيد', 'الرصيد الافتتاحي', 'رصيد افتتاحي', 'رصيد', 'المستحق', 'الدين', 'المديونية', 'الباقي', 'opening balance', 'opening', 'balance', 'debt', 'due', 'owed'],
  owes: ['عليه', 'مدين', 'عليه رصيد', 'المبلغ المستحق عليه', 'debit', 'dr', 'receivable'],
  credit: ['له', 'دائن', 'له رصيد', 'المبلغ المستحق له', 'credit', 'cr', 'payable'],
  direction: ['نوع الرصيد', 'الحالة', 'عليه او له', 'عليه/له', 'له/عليه', 'مدين/دائن', 'dr/cr', 'balance type'],
}

const DIRECTION_CELLS: ReadonlyMap<string, DirectionWord> = new Map(
  Object.entries({
    owes: ['عليه', 'مدين', 'dr', 'debit', 'عليه رصيد'],
    credit: ['له', 'دائن', 'cr', 'credit', 'له رصيد'],
  }).flatMap(([word, cells]) => cells.map((cell) => [normalizeArabic(cell), word as DirectionWord])),
)

/** A Libyan number has more. */
const SHORTEST_PHONE = 7

export type PartyPlanOptions = {
  readonly party?: PartyKind
  readonly onExisting?: 'update' | 'skip'
  /** Only the balances are taken, also of people whom the books know. */
  readonly balancesOnly?: boolean
  /** Somebody whose phone the books have under quite another name: another person, or the same one renamed. */
  readonly onSamePhone?: 'add' | 'rename'
  /**
   * Somebody whose name the books have with another phone: another person, or the same one with a new number. Until that is
   * said, he is the same where he owes the same.
   */
  readonly onSameName?: 'add' | 'renumber'
  /** Without them, a balance is taken for the one with which an account opened, whatever came after it. */
  readonly accounts?: AccountsNow
  /** Whether a sheet tells what somebody owes today, or what he owed before his first sale in the books. */
  readonly balancesOf?: 'today' | 'before'
  readonly lines?: SheetLines
}

type Party = CustomerRecord | SupplierRecord

/** What becomes of a row. */
type Fate = Pick<
  ImportRow<CustomerImportRow>,
  'outcome' | 'reason' | 'existingId' | 'phoneHolderId' | 'namesakeId' | 'isDisputed'
> &
  Partial<Pick<CustomerImportRow, 'name' | 'opening'>>

export const mapColumns = (header: readonly string[]) => claimedColumns(header, HEADINGS)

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
  {
    party = 'customer',
    onExisting = 'update',
    balancesOnly = false,
    onSamePhone = 'add',
    onSameName,
    accounts,
    balancesOf = 'today',
    lines,
  }: PartyPlanOptions = {},
): Pieces<ImportPlan<CustomerImportRow>> {
  const [header, ...data] = rows
  if (!header) return planOf([])
  const columns = mapColumns(header)
  if (columns.name < 0) return planOf(foundFields(columns))

  /** Those of the books, and the lines of those whom the sheet adds. */
  const people = peopleIndex<Party | number>()
  yield* mapInPieces(existing ?? [], (person) => people.add(person, person))
  const isListed = namesListed(data, columns.name)
  const personIn = (cells: readonly string[]) => ({
    name: cleanName(cells[columns.name] ?? ''),
    phone: cleanReference(cells[columns.phone] ?? ''),
  })
  const namesakeOf = namesakesIn(people, () => data.map(personIn))
  const overBalance = lastWords<string | number>('الرصيد', (owed) => formatMoney(Math.abs(owed), decimals))

  const planned = yield* mapInPieces(data, (cells, index): ImportRow<CustomerImportRow> => {
    const line = lineBelow(lines, index)
    const issues: ImportIssue[] = []
    const cell = (field: PartyField) => cells[columns[field]] ?? ''
    const person = personIn(cells)
    const { phone } = person
    const owed = readBalance(cell, columns, party, issues)
    const balance = owed === undefined ? undefined : openingOf(owed, party, decimals)
    const tooLarge = amountLimitProblem(balance ?? 0, 'الرصيد')
    if (tooLarge) issues.push(problem(`${tooLarge} تُرك كما هو.`))
    const opening = tooLarge ? undefined : balance

    if (rowHasEasternDigits(cells)) issues.push(note(EASTERN_NOTE))
    const key = phoneKey(phone)
    if (key && key.length < SHORTEST_PHONE) issues.push(note('رقم الهاتف غير مكتمل'))

    const row = (fate: Fate) => {
      // Of somebody whom the books know, only the balance is written.
      const isBalanceAlone = balancesOnly && fate.existingId !== undefined
      const details = isBalanceAlone
        ? {}
        : {
            phone,
            note: cleanText(cell('note')),
            city: cleanText(cell('city')),
            group: cleanLabel(cell('group')),
          }
      return withoutAbsent({
        line,
        name: person.name,
        ...details,
        opening,
        ...fate,
        issues: tidyIssues(issues),
      })
    }
    const reason = noRecordReason(person.name)
    if (reason) return row({ outcome: 'skip', reason })
    if (balancesOnly && !opening) {
      return row({
        outcome: 'skip',
        reason: owed === undefined || tooLarge ? 'الرصيد غير مفهوم' : 'بدون رصيد',
      })
    }
    const found = people.take(person)
    const namesake = found === undefined ? namesakeOf(person) : undefined
    const renumbered = namesake?.isAsked ? namesake.known : undefined
    const holder = found === undefined && !renumbered ? people.holderOf(person) : undefined
    const former = holder && formerOf(holder, isListed)
    const isHimself = former && opening && owes(accounts?.(former.id), opening, decimals)
    const renamed = isHimself || onSamePhone === 'rename' ? former : undefined
    const owesSame = renumbered && opening && owes(accounts?.(renumbered.id), opening, decimals)
    const hasNewPhone = onSameName ? onSameName === 'renumber' : owesSame
    const known = (hasNewPhone && renumbered) || renamed || found
    const asked = { phoneHolderId: isHimself ? undefined : former?.id, namesakeId: renumbered?.id }
    if (typeof known === 'object') {
      const existingId = known.id
      if (onExisting === 'skip' && !balancesOnly) {
        return row({ outcome: 'skip', reason: KEPT_AS_IT_IS, existingId, ...asked })
      }
      const account = accounts && statesBalance(cell) ? accounts(existingId) : undefined
      const isDisputed = (account?.hasMoved && opening && !owes(account, opening, decimals)) || undefined
      const taken = account ? openingOver(account, opening, issues, { party, decimals, balancesOf }) : opening
      issues.push(...overBalance(existingId, taken || undefined))
      if (known === renumbered) {
        const becomes = balancesOnly ? 'ويبقى' : 'ويصير كما في الملف'
        issues.push(problem(`هاتفه عندك ${leftToRight(known.phone ?? '')}، ${becomes}`))
      }
      if (!balancesOnly) {
        if (isRenaming(known.name, person.name)) {
          people.add(person, known)
          issues.push(note(`اسمه عندك «${known.name}»، ويصير كما في الملف`))
        }
        return row({ outcome: 'update', existingId, opening: taken, ...asked, isDisputed })
      }
      const { name } = known
      return taken
        ? row({ outcome: 'update', existingId, name, opening: taken, ...asked, isDisputed })
        : row({ outcome: 'skip', reason: KEPT_AS_IT_IS, existingId, opening: taken, ...asked, isDisputed })
    }
    people.add(person, known ?? line)
    issues.push(...overBalance(known ?? line, opening || undefined))
    if (known !== undefined) {
      issues.push(repeatedIn(known))
      return row({ outcome: 'update' })
    }
    if (holder) issues.push(problem(otherHolder(holder.known)))
    else if (namesake) issues.push(problem('الاسم نفسه عندك بهاتف آخر: يُضاف هذا وحده'))
    return row({ outcome: 'add', ...asked })
  })
  return planOf(foundFields(columns), planned)
}

const statesBalance = (cell: (field: PartyField) => string) =>
  Boolean(cell('opening').trim() || cell('owes').trim() || cell('credit').trim())

/** Today, or when his account was opened: the same list may come a second time. */
function owes(account: AccountNow | undefined, stated: MoneyAmount, decimals: number): boolean {
  if (!account) return false
  const [now, first] = [quantise(account.balance, decimals), quantise(account.opening, decimals)]
  return stated === now || (first !== 0 && stated === first)
}

/**
 * A sheet tells what somebody owes now. Only where nothing else stands on his account is that the balance with which it
 * opened; beside his sales it would count them twice.
 */
function openingOver(
  account: AccountNow,
  stated: MoneyAmount | undefined,
  issues: ImportIssue[],
  {
    party,
    decimals,
    balancesOf,
  }: Required<Pick<PartyPlanOptions, 'party' | 'balancesOf'>> & { decimals: number },
): MoneyAmount | undefined {
  const { balance, hasMoved } = account
  const now = quantise(balance, decimals)
  // It may be finer than a sheet writes it.
  if (stated && !hasMoved) return now === stated ? balance : stated
  if (stated === undefined || owes(account, stated, decimals)) return undefined
  const say = (amount: MoneyAmount) => {
    const word =
      amount > 0 === (party === 'customer') ? CUSTOMER_COLUMN_LABEL.owes : CUSTOMER_COLUMN_LABEL.credit
    return amount === 0 ? '0' : `${formatMoney(Math.abs(amount), decimals)} ${word}`
  }
  if (stated && balancesOf === 'before') {
    issues.push(note(`رصيده عندك ${say(now)}، ويصير ${say(now - account.opening + stated)}`))
    return stated
  }
  issues.push(problem(`رصيده عندك ${say(now)}، وفي الملف ${say(stated)}: تُرك كما هو`))
  return undefined
}

const isRenaming = (name: string, stated: string) => name !== stated && searchKey(name) !== searchKey(stated)

/** Who may have got another name: nobody who shares his phone, or has a row of his own. */
function formerOf(
  { known, isAlone }: { readonly known: Party | number; readonly isAlone: boolean },
  isListed: (nameKey: string) => boolean,
): Party | undefined {
  if (typeof known === 'number' || !isAlone || isListed(searchKey(known.name))) return undefined
  return known
}

type Person = Pick<Party, 'name' | 'phone'>

/**
 * Who has somebody's name in the books with another phone, and no row of his own. `isAsked` where he alone has that name,
 * and the sheet no third phone for it. The rows are matched when that is first needed, which is seldom.
 */
function namesakesIn(
  people: ReturnType<typeof peopleIndex<Party | number>>,
  listed: () => readonly Person[],
) {
  let rowsOf: ReadonlyMap<Party | number, readonly Person[]> | undefined
  return (person: Person): { readonly known: Party; readonly isAsked: boolean } | undefined => {
    const { known, isAlone } = people.namesakeOf(person) ?? {}
    if (typeof known !== 'object') return undefined
    rowsOf ??= groupBy(listed(), (each) => people.find(each) ?? people.namesakeOf(each)?.known)
    const phones = new Set(rowsOf.get(known)?.map(({ phone }) => phoneKey(phone)))
    if (isAlone && phones.has(phoneKey(known.phone))) return undefined
    return { known, isAsked: isAlone === true && phones.size === 1 }
  }
}

function otherHolder(holder: Party | number): string {
  return typeof holder === 'number'
    ? `رقم الهاتف نفسه لاسم آخر في السطر ${holder}`
    : `رقم الهاتف نفسه عندك باسم «${holder.name}»: يُضاف هذا وحده`
}

/**
 * What the party owes the business. Absent where a cell could not be read, so that nobody gets half a balance, and 0
 * where the cells are empty.
 */
function readBalance(
  cell: (field: PartyField) => string,
  columns: Columns<PartyField>,
  party: 'customer' | 'supplier',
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
  return (
    towardsOwing(owes, owes.word === 'credit' ? 'credit' : undefined, 'owes') +
    towardsOwing(credit, credit.word === 'owes' ? 'owes' : undefined, 'credit') +
    towardsOwing(opening, word, bare)
  )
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
  const word = DIRECTION_CELLS.get(key)
  if (key && !word) {
    issues.push(problem(`نوع الرصيد غير مفهوم (${quoted(cell)})، يجب أن يكون «عليه» أو «له»`))
  }
  return word
}

function openingOf(
  owed: number | null,
  party: 'customer' | 'supplier',
  decimals: number,
): MoneyAmount | undefined {
  if (owed === null) return undefined
  return parseMoney(party === 'customer' ? owed : -owed, decimals)
}
