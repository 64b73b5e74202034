/** The journal itself: the movements of one account, and all entries of a period. */
import { hrefForSource, type JournalEntry, unbalanced } from '@/core/accounting/journal/journalEntry'
import { accountNames } from '@/core/accounting/journal/journalOfLedger'
import { accountsBeginningWith, accountsCalled } from '@/core/accounting/resolveAccount'
import { ledgerRow, movementsOf } from '@/core/accounting/statements/accountLedger'
import { type ChartAccount, COST_ACCOUNTS } from '@/core/money/chart'
import { type Person, resolvePerson } from '@/core/parties/resolvePerson'
import { NO_ROWS } from '@/core/records/lists'
import { MOST_CANDIDATES, MOST_NEAR_NAMES } from '@/core/records/lookup'
import { sumOf } from '@/core/values/numbers'
import { finish, writtenFor } from '@/features/reports/finish'
import { col, isRefusal, link, type Refusal, type Report, type ReportKit, row } from '@/features/reports/kit'
import { partyStatement } from './partyStatement'
import { balanceCell, chartFor, moneyOrNothing } from './statements'

/**
 * Shows the movements of one account with a running balance, or the entries of a period with their
 * lines. For an account, the words of the request are first resolved to an account, a person or a
 * refusal; a person is handed on to the party statement, and an account is read from the journal.
 * Cost accounts are refused to those who may not see costs. Both reports give the reader formatted
 * rows and the digest plain numbers, taken from the same movements or entries.
 */
type Target = { readonly account: ChartAccount } | { readonly party: Person } | Refusal

/** An account goes before a person of the same name, who can still be reached by his id. */
export function resolveAccount(kit: ReportKit): Target {
  // The search goes from the surest match to the loosest: account by name, person by id, person by
  // name, then accounts that begin with the words. An earlier hit ends it, so changing the order
  // changes who is meant.
  const { target, ledger, ctx } = kit
  if (!target) return { error: 'target_required' }
  const chart = chartFor(kit)
  const called = accountsCalled(target, chart)
  // When several accounts bear the name, all of them are offered; the usual limit on candidates
  // does not apply here.
  if (called[0]) return oneAccount(called, called.length)

  const sides = ['customer', 'supplier'] as const
  // Customers are tried before suppliers, and the first id found decides.
  for (const side of sides) {
    const person = resolvePerson(ledger, side, { id: target })
    if (person.status === 'found') return { party: person.item }
  }
  // Both sides are searched before anything is decided, because the same name may belong to a
  // customer and to a supplier.
  const answers = sides.map((side) => resolvePerson(ledger, side, { name: target }, ctx.notebook))
  const found = answers.flatMap((answer) => (answer.status === 'found' ? answer.item : []))
  const possible = answers.flatMap((answer) => (answer.status === 'ambiguous' ? answer.candidates : []))
  const [person] = found
  // A single sure match wins even if the other side has several possible ones. Two sure matches go
  // on to the pool below.
  if (person && found.length === 1) return { party: person }
  const pool = [...found, ...possible]
  // For example, one customer and one supplier of the same name make a pool of two, and the reader
  // is asked which is meant.
  if (pool.length > 1) return ambiguous(pool)

  // Comes after the people, so that the start of an account's name does not hide a person who fits
  // the words.
  const beginning = accountsBeginningWith(target, chart)
  if (beginning[0]) return oneAccount(beginning, MOST_CANDIDATES)
  // Near names are taken from the sides where nothing matched, and offered as a hint with the
  // refusal.
  const nearest = answers.flatMap((answer) => (answer.status === 'missing' ? answer.nearest : []))
  return { error: 'not_found', candidates: nearest.slice(0, MOST_NEAR_NAMES).map(({ name }) => name) }
}

const ambiguous = (rows: readonly { readonly name: string }[], most = MOST_CANDIDATES): Refusal => ({
  error: 'ambiguous',
  candidates: rows.slice(0, most).map(({ name }) => name),
})

/**
 * Callers pass at least one account. Exactly one is the answer, and more are returned as
 * candidates, up to the given number.
 */
function oneAccount(accounts: readonly ChartAccount[], most: number): Target {
  const [account] = accounts
  return account && accounts.length === 1 ? { account } : ambiguous(accounts, most)
}

export function buildAccountLedger(kit: ReportKit): Report | Refusal {
  const target = resolveAccount(kit)
  if (isRefusal(target)) return target
  // A person has no ledger page of his own here, so his statement is given under the title of an
  // account's movements.
  if ('party' in target) return partyStatement(kit, target.party, `حركة حساب: ${target.party.name}`)
  const { id } = target.account
  // Checked before the journal is read, so neither balances nor movements of a cost account get
  // into the report.
  if (COST_ACCOUNTS.has(id) && !kit.can.seeCost) return { error: 'not_allowed' }

  const { settings, ledger, period } = kit
  const categories = (ledger.categories ?? NO_ROWS).map((category) => [category.id, category.name] as const)
  // Where a category and an account share an id, the account's name wins, because later entries of
  // a Map replace earlier ones. The digest further down reverses a copy of the movements, as the
  // section reads the same array in its own order.
  const page = movementsOf(kit.journal(), id, {
    from: period.from,
    to: period.to,
    names: new Map([...categories, ...accountNames(settings)]),
    own: settings.customAccounts,
  })
  // The kind of the account goes along with the amount, so the headline words and colours a
  // balance as the rows of the table do.
  const balance = (label: string, amount: number) => {
    const { text, tone } = balanceCell(kit, amount, page.kind)
    return { label, value: text, tone }
  }

  return finish(
    kit,
    {
      title: `حركة حساب: ${page.accountName}`,
      headline: [
        period.from && balance('الرصيد أول الفترة', page.opening),
        { label: 'مدين', value: kit.money(page.totalDebit) },
        { label: 'دائن', value: kit.money(page.totalCredit) },
        balance('الرصيد آخر الفترة', page.closing),
      ],
      sections: [
        {
          columns: [
            col('التاريخ', 'date'),
            col('البيان'),
            col('الحساب المقابل'),
            col('مدين', 'money'),
            col('دائن', 'money'),
            col('الرصيد', 'money'),
          ],
          rows: writtenFor(page.movements, (movement) => {
            // The balance is formatted apart from the other amounts, since it needs the account's
            // kind and gives the row its tone.
            const line = ledgerRow(movement)
            const { text, tone } = balanceCell(kit, line.balance, page.kind)
            const cells = [
              kit.day(line.date),
              line.label,
              line.contra,
              moneyOrNothing(kit, line.debit),
              moneyOrNothing(kit, line.credit),
              text,
            ]
            return row(cells, { tone, href: kit.href(line.href) })
          }),
          keepTail: true,
        },
      ],
      href: link.ledger(kit, id),
    },
    {
      figures: {
        opening: kit.num(page.opening),
        debit: kit.num(page.totalDebit),
        credit: kit.num(page.totalCredit),
        closing: kit.num(page.closing),
      },
      columns: ['date', 'memo', 'debit', 'credit', 'balance'],
      rows: writtenFor([...page.movements].reverse(), ({ entry, line, balance: left }) => [
        entry.date,
        entry.memo,
        kit.num(line.debit),
        kit.num(line.credit),
        kit.num(left),
      ]),
    },
  )
}

/**
 * One side is enough to size an entry. Debits of 70 and 30 against a credit of 100 make 100;
 * adding both sides would count the movement twice.
 */
const amountOf = ({ lines }: JournalEntry) => sumOf(lines, ({ debit }) => debit)

/**
 * The filter returns a new array, so the reversal leaves the journal of the kit in its order.
 */
export function buildJournal(kit: ReportKit): Report {
  const entries = kit
    .journal()
    .filter(({ date }) => kit.within(date))
    // The journal stands in order of time.
    .reverse()
  const total = sumOf(entries, amountOf)
  // A count above zero adds a note for the reader. Zero is turned into undefined in the digest.
  const broken = unbalanced(entries).length
  // A strong row for the entry as a whole, then an indented one for each of its lines. The length
  // given below counts exactly these.
  const rowsOf = (entry: JournalEntry) => [
    row([kit.day(entry.date), entry.memo, kit.money(amountOf(entry)), ''], {
      strong: true,
      href: kit.href(entry.href ?? hrefForSource(entry.source, entry.sourceId)),
    }),
    ...entry.lines.map(({ accountName, debit, credit }) =>
      row(['', accountName, moneyOrNothing(kit, debit), moneyOrNothing(kit, credit)], { indent: 1 }),
    ),
  ]

  return finish(
    kit,
    {
      title: 'القيود اليومية',
      headline: [
        { label: 'عدد القيود', value: String(entries.length) },
        { label: 'مجموع الحركة', value: kit.money(total) },
      ],
      sections: [
        {
          columns: [col('التاريخ', 'date'), col('البيان'), col('مدين', 'money'), col('دائن', 'money')],
          rows: {
            length: entries.length + sumOf(entries, ({ lines }) => lines.length),
            // Each entry gives at least one row, so the first `end` entries surely hold the first
            // `end` rows. For rows 10 to 20 it writes out 20 entries and cuts the slice from them.
            // It has to begin at the first entry, as the number of rows before a given entry
            // depends on the lines of those ahead of it.
            slice: (start, end) => entries.slice(0, end).flatMap(rowsOf).slice(start, end),
          },
        },
      ],
      notes: [broken > 0 && `${broken} من القيود غير متوازنة.`],
      href: '/accounting',
    },
    {
      figures: {
        entries: entries.length,
        total: kit.num(total),
        unbalanced: broken || undefined,
      },
      columns: ['date', 'memo', 'amount'],
      rows: writtenFor(entries, (entry) => [entry.date, entry.memo, kit.num(amountOf(entry))]),
    },
  )
}
