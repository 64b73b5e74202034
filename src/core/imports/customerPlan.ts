/** What a sheet of customers or suppliers would add and change, row by row. Nothing is written. */
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import { cleanLabel, cleanReference } from '@/core/records/fieldCleaners'
import type { Rows } from '@/core/records/lists'
import { cleanName, cleanText, withoutAbsent } from '@/core/records/record'
import { normalizeArabic } from '@/core/values/arabicText'
import { formatMoney, type MoneyAmount, parseMoney } from '@/core/values/money'
import { phoneKey } from '@/core/values/phoneKey'
import { mapInPieces, type Pieces, runThrough } from '@/core/values/pieces'
import { amountLimitProblem } from '@/core/values/typedLimits'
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
  noRecordReason,
  planOf,
  repeatedIn,
  type SheetLines,
} from './plannedRows'

export const CUSTOMER_COLUMN_LABEL = {
  name: 'الاسم',
  phone: 'الهاتف',
  note: 'ملاحظة',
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
  note: ['ملاحظة', 'ملاحظات', 'البيان', 'العنوان', 'المدينة', 'note', 'notes', 'address', 'comment', 'remarks'],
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
  readonly party?: 'customer' | 'supplier'
  readonly onExisting?: 'update' | 'skip'
  /** Only the balances are taken, also of people whom the books know. */
  readonly balancesOnly?: boolean
  readonly lines?: SheetLines
}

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
  existing: Rows<CustomerRecord | SupplierRecord>,
  decimals = 3,
  { party = 'customer', onExisting = 'update', balancesOnly = false, lines }: PartyPlanOptions = {},
): Pieces<ImportPlan<CustomerImportRow>> {
  const [header, ...data] = rows
  if (!header) return planOf([])
  const columns = mapColumns(header)
  if (columns.name < 0) return planOf(foundFields(columns))

  const stored = peopleIndex<string>()
  yield* mapInPieces(existing ?? [], (person) => stored.add(person, person.id))
  const earlier = peopleIndex<number>()
  const overBalance = lastWords<string | number>('الرصيد', (owed) => formatMoney(Math.abs(owed), decimals))

  const planned = yield* mapInPieces(data, (cells, index): ImportRow<CustomerImportRow> => {
    const line = lineBelow(lines, index)
    const issues: ImportIssue[] = []
    const cell = (field: PartyField) => cells[columns[field]] ?? ''
    const phone = cleanReference(cell('phone'))
    const person = { name: cleanName(cell('name')), phone }
    const owed = readBalance(cell, columns, party, issues)
    const balance = owed === undefined ? undefined : openingOf(owed, party, decimals)
    const tooLarge = amountLimitProblem(balance ?? 0, 'الرصيد')
    if (tooLarge) issues.push(problem(`${tooLarge} تُرك كما هو.`))
    const opening = tooLarge ? undefined : balance

    if (rowHasEasternDigits(cells)) issues.push(note(EASTERN_NOTE))
    const key = phoneKey(phone)
    if (key && key.length < SHORTEST_PHONE) issues.push(note('رقم الهاتف غير مكتمل'))

    const row = (fate: Pick<ImportRow<CustomerImportRow>, 'outcome' | 'reason' | 'existingId'>) => {
      // Of somebody whom the books know, only the balance is written.
      const isBalanceAlone = balancesOnly && fate.outcome === 'update' && fate.existingId !== undefined
      const details = isBalanceAlone
        ? {}
        : { phone, note: cleanText(cell('note')), group: cleanLabel(cell('group')) }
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
    const existingId = stored.find(person)
    if (existingId !== undefined) {
      if (onExisting === 'skip' && !balancesOnly) {
        return row({ outcome: 'skip', reason: KEPT_AS_IT_IS, existingId })
      }
      issues.push(...overBalance(existingId, opening || undefined))
      return row({ outcome: 'update', existingId })
    }
    const before = earlier.find(person)
    earlier.add(person, before ?? line)
    issues.push(...overBalance(before ?? line, opening || undefined))
    if (before === undefined) return row({ outcome: 'add' })
    issues.push(repeatedIn(before))
    return row({ outcome: 'update' })
  })
  return planOf(foundFields(columns), planned)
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
