/** The account of one customer or supplier, line by line. */
import type { AccountEntry } from '@/core/parties/accountMovements'
import { accountLines, accountOwed, type PartyStatementRow } from '@/core/parties/accountStatement'
import { balanceBefore } from '@/core/parties/balances'
import { foreignPayables } from '@/core/parties/foreignPayables'
import type { PartyKind } from '@/core/parties/partyEntry'
import type { Person } from '@/core/parties/resolvePerson'
import { supplierLedgerRows } from '@/core/parties/supplierLedger'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { ReportFigure } from '@/core/reports/reportView'
import { compareText } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { isRefusal, link, type Refusal, type Report, type ReportKit, row } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'
import { findParty } from '@/features/reports/target'
import { amountIn } from './landedCosts'

/** The words of either side's statement, and the names of its figures in the digest. */
const SIDES = {
  customer: {
    columns: ['عليه', 'له'],
    below: 'له',
    owed: 'الرصيد المستحق',
    credit: 'الرصيد لصالح الزبون',
    figures: { owed: 'owes_shop', credit: 'credit_with_shop', debits: 'debit', credits: 'credit' },
  },
  supplier: {
    columns: ['علينا', 'لنا'],
    below: 'لنا',
    owed: 'المتبقي علينا',
    credit: 'الرصيد لنا',
    figures: { owed: 'shop_owes', credit: 'owes_shop', debits: 'billed', credits: 'paid' },
  },
} as const

/**
 * Only a Person reaches partyStatement: a refusal from findParty goes back unchanged, and when it
 * names nobody the answer is target_required.
 */
export function buildCustomerStatement(kit: ReportKit): Report | Refusal {
  const customer = findParty(kit, 'customer') ?? { error: 'target_required' }
  return isRefusal(customer) ? customer : partyStatement(kit, customer)
}

/**
 * Takes the same path as the customer's statement; the kind on the Person found is what later
 * picks the supplier's words and figures from SIDES.
 */
export function buildSupplierStatement(kit: ReportKit): Report | Refusal {
  const supplier = findParty(kit, 'supplier') ?? { error: 'target_required' }
  return isRefusal(supplier) ? supplier : partyStatement(kit, supplier)
}

/**
 * Both kinds of party share this one path. accountOf brings their records into a common shape,
 * accountLines turns that into running lines, and the total, the headline and the figures are all
 * taken from those lines, so they agree with the table. A caller may pass its own title; otherwise
 * the party's name is used.
 */
export function partyStatement(
  kit: ReportKit,
  { id, name, kind }: Person,
  title = `كشف حساب: ${name}`,
): Report {
  const { period, ledger } = kit
  const side = SIDES[kind]
  const { documents, payments, entries } = accountOf(kit, kind, id)
  // Undefined means the period has no start, while 0 means it has one and nothing was owed by
  // then. The difference matters twice: an opening line is handed over only for a balance other
  // than 0, but the digest reports an opening of 0 as well.
  const before = period.from ? balanceBefore(documents, entries, payments, period.from) : undefined
  const lines = accountLines(documents, entries, {
    payments,
    opening: period.from && before ? { amount: before, date: period.from } : undefined,
    closings: ledger.closings?.filter(({ party, partyId }) => party === kind && partyId === id),
    // What is dated ahead is on the account already, unless an earlier day was asked for.
    window: { from: period.from, to: period.to === kit.today ? undefined : period.to },
  })
  // The sign carries the meaning from here on: above 0 the party's account is still owing
  // (customer to shop, or shop to supplier), below 0 it stands in credit.
  const owed = accountOwed(lines)
  const debits = sumOf(lines, ({ debit }) => debit)
  const credits = sumOf(lines, ({ credit }) => credit)
  const foreign = kind === 'supplier' ? foreignNote(kit, id) : undefined
  // A negative balance is shown as a positive amount followed by the side's word, so -250 reads
  // "250 له" for a customer and "250 لنا" for a supplier.
  const balanceText = (balance: MoneyAmount) =>
    balance < 0 ? `${kit.money(-balance)} ${side.below}` : kit.money(balance)
  // The link to a supplier's statement is given only to those who may manage expenses; a
  // customer's has no such condition. Without it the report still builds, with href undefined.
  const isOpen = kind === 'customer' || kit.can.manageExpenses

  // The column maker owed is renamed because owed already holds the closing balance in this
  // function.
  const { text, owed: above, money, day } = columnsFor<PartyStatementRow>(kit)
  const columns = [
    day('التاريخ', 'date', ({ date }) => date),
    text('البيان', 'line', ({ label, ref }) => (ref ? `${label} #${ref}` : label)),
    above(side.columns[0], side.figures.debits, ({ debit }) => debit),
    above(side.columns[1], side.figures.credits, ({ credit }) => credit),
    {
      ...money('الرصيد', 'balance', ({ balance }) => balance),
      // Must come after the spread, so that this wording wins over any text that money() brings.
      // The signed value stays as the column's value.
      text: (line: PartyStatementRow) => balanceText(line.balance),
    },
  ]

  // The view and the digest share the columns but not the order: the view keeps the order of the
  // lines, the digest gets them reversed, on a copy because reverse() works in place. The balance
  // figure is named by its sign and given without it: a customer at -300 yields credit_with_shop
  // 300, a supplier at 300 yields shop_owes 300, and 0 yields a plain balance. The opening figure
  // keeps its sign.
  return finish(
    kit,
    {
      title,
      headline: [standing(kit, owed, side)],
      sections: [
        {
          ...tableOf(lines, columns, ({ href }) => ({ href: kit.href(href) })).view,
          total: row(['', 'إجمالي الحركة', kit.money(debits), kit.money(credits), balanceText(owed)], {
            strong: true,
          }),
          keepTail: true,
        },
      ],
      notes: [foreign],
      href: isOpen ? link.statement(id, kind === 'supplier') : undefined,
    },
    {
      figures: {
        ...(owed === 0
          ? { balance: 0 }
          : { [owed > 0 ? side.figures.owed : side.figures.credit]: kit.num(Math.abs(owed)) }),
        ...(before !== undefined && { opening: kit.num(before) }),
        [side.figures.debits]: kit.num(debits),
        [side.figures.credits]: kit.num(credits),
      },
      ...tableOf([...lines].reverse(), columns).digest,
      notes: [foreign],
    },
  )
}

/** A supplier's bills and payments all read as entries. */
function accountOf({ ledger, rows }: ReportKit, kind: PartyKind, id: RecordId) {
  // With documents and payments empty, all that a supplier's balance rests on must come through
  // these entries, for balanceBefore and accountLines alike.
  if (kind === 'supplier') {
    const { entries, expenses, purchases } = ledger
    const own: AccountEntry[] = supplierLedgerRows(id, entries, expenses, purchases)
    return { documents: NO_ROWS, payments: NO_ROWS, entries: own }
  }
  // filter() has already made a new array, so sorting it in place leaves the kit's rows as they
  // were.
  const documents = rows()
    .filter(({ customerId }) => customerId === id)
    .sort((a, b) => compareText(a.date, b.date))
  // Payments are matched through the invoice they belong to, so one whose invoice is not among
  // this customer's documents is left out. Entries are matched by party as well as by id, which
  // keeps a supplier with the same id apart.
  const ids = new Set(documents.map((document) => document.id))
  return {
    documents,
    payments: (ledger.payments ?? NO_ROWS).filter(({ invoiceId }) => ids.has(invoiceId)),
    entries: (ledger.entries ?? NO_ROWS).filter(({ party, partyId }) => party === kind && partyId === id),
  }
}

/**
 * Words the closing balance for the headline. 500 gives the owed label in the debt tone; -500
 * gives the credit label with 500 in the paid tone; exactly 0 says the account is settled.
 */
function standing(
  { money }: ReportKit,
  owed: MoneyAmount,
  side: (typeof SIDES)[keyof typeof SIDES],
): ReportFigure {
  if (owed === 0) return { label: 'الحساب مسدَّد', value: money(0), tone: 'paid' }
  return owed > 0
    ? { label: side.owed, value: money(owed), tone: 'debt' }
    : { label: side.credit, value: money(-owed), tone: 'paid' }
}

function foreignNote({ ledger }: ReportKit, supplierId: RecordId): string | undefined {
  const { purchases, entries, expenses } = ledger
  // A supplier with no foreign payables has no entry in the map, hence the fallback. Amounts
  // settled or overpaid are dropped, and if none remain the note is undefined.
  const owed = (foreignPayables(purchases, entries, expenses).get(supplierId) ?? NO_ROWS).filter(
    (payable) => payable.owed > 0,
  )
  if (owed.length === 0) return undefined
  const texts = owed.map(
    (payable) => `${amountIn(payable.currency, payable.owed)}${payable.estimated ? ' تقديري' : ''}`,
  )
  return `منها بالعملة: ${texts.join('، ')}.`
}
