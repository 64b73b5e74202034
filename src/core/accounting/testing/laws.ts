/**
 * For tests: the laws by which the journal agrees with the rest of the books.
 * Each compares an account with a figure that other rules work out from the same records.
 */

import { moneyBehindGoods } from '@/core/accounting/boughtByAmount'
import { openingOf } from '@/core/accounting/firstGoods'
import { type Journal, type JournalEntry, netDebit, unbalanced } from '@/core/accounting/journal/journalEntry'
import { JOURNAL_COLLECTIONS, journalOfLedger, type Ledger } from '@/core/accounting/journal/journalOfLedger'
import { ledgerOf } from '@/core/accounting/statements/accountLedger'
import { balanceSheet } from '@/core/accounting/statements/balanceSheet'
import { cashFlow } from '@/core/accounting/statements/cashFlow'
import { trialBalance } from '@/core/accounting/statements/trialBalance'
import type { Books } from '@/core/books'
import { ACCOUNT, assetAccountFor, BANK_PREFIX, holdsMoney, WALLET_PREFIX } from '@/core/money/chart'
import { pendingOn } from '@/core/money/onTheWay'
import { tellsOfGoods } from '@/core/money/openingBalances'
import { CARD_RAIL, clearingOf } from '@/core/money/rails'
import { balanceBefore, customerBalance, onAccount, supplierBalancesOf } from '@/core/parties/balances'
import { heldFor } from '@/core/projects/contract/holds'
import { issueViews, moveValue } from '@/core/projects/site/siteMaterials'
import { heldForSupplier } from '@/core/projects/subcontracts/subHolds'
import { addTo, byId, groupBy } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { deriveAll } from '@/core/sales/paymentState'
import { advancesByEmployee } from '@/core/staff/payroll'
import { isToldCost, type StockMove } from '@/core/stock/stockMove'
import { addDays, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

type Settings = NonNullable<Ledger['settings']>

/** Debits less credits, by account. */
type Balances = ReadonlyMap<string, MoneyAmount>

/** A customer's one figure stands on the first while he owes, and on the others while he is owed. */
const CUSTOMER_ACCOUNTS: readonly string[] = [
  ACCOUNT.receivable,
  ACCOUNT.customerCredit,
  ACCOUNT.customerCustody,
]

/** Fails the running test where the journal of these books breaks a law. */
export function expectBooksToAgree(books: Books, settings: Settings = {}): void {
  const journal = journalOfLedger({ ...books, settings })
  expectSoundEntries(journal)
  expectStatementsToAgree(journal)

  // A manual entry may post to any account, and no other record knows of it.
  const derived = journal.filter((entry) => entry.source !== 'manual')
  const balances = balancesOf(derived)
  expectPartiesToAgree(balances, books)
  expectCustomersToAgree(derived, books)
  expectMoneyToAgree(balances, books, settings)
  expectStockToAgree(derived, books, settings)
}

/** Fails the running test unless the records that were deleted took their own entries away, and no others. */
export function expectOnlyOwnEffectGone(before: Books, after: Books, settings: Settings = {}): void {
  // Until they are written down, the opening figures follow the products and what was bought for them.
  const touched = new Set<RecordId>(tellsOfGoods(settings.opening) ? [] : ['shop'])
  const gone = new Set<RecordId>()
  for (const name of JOURNAL_COLLECTIONS) {
    const [was, is] = [byId<StoredRecord>(before[name]), byId<StoredRecord>(after[name])]
    const rows: readonly StoredRecord[] = [...(before[name] ?? []), ...(after[name] ?? [])]
    for (const { id } of rows) {
      if (JSON.stringify(was.get(id)) !== JSON.stringify(is.get(id))) touched.add(id)
      if (!is.has(id)) gone.add(id)
    }
  }

  // Goods that were bought by one purchase share what it has paid.
  const isTouched = ({ id, boughtBy = id }: StockMove) => touched.has(id) || touched.has(boughtBy)
  const shared = new Set(before.stockMoves?.filter(isTouched).map(({ id, boughtBy = id }) => boughtBy))
  for (const { id, boughtBy = id } of before.stockMoves ?? []) if (shared.has(boughtBy)) touched.add(id)

  const effectOfTheRest = (journal: Journal) =>
    new Map(
      journal.filter(({ sourceId }) => !touched.has(sourceId)).map((entry) => [entry.id, effectOf(entry)]),
    )
  const journalAfter = journalOfLedger({ ...after, settings })
  expect(journalAfter.filter(({ sourceId }) => gone.has(sourceId))).toEqual([])
  expect(withoutIdle(effectOfTheRest(journalAfter))).toEqual(
    withoutIdle(effectOfTheRest(journalOfLedger({ ...before, settings }))),
  )
}

/** Debits less credits of every account that does not come to 0. */
export function balancesOf(journal: Journal): Balances {
  const balances = new Map<string, MoneyAmount>()
  for (const line of journal.flatMap((entry) => entry.lines)) addTo(balances, line.accountId, netDebit(line))
  return withoutZeros(balances)
}

function withoutZeros(balances: Balances): Balances {
  return new Map([...balances].filter(([, amount]) => amount !== 0))
}

function withoutIdle(effects: ReadonlyMap<string, Balances>): ReadonlyMap<string, Balances> {
  return new Map([...effects].filter(([, effect]) => effect.size > 0))
}

function effectOf({ lines }: JournalEntry): Balances {
  const effect = new Map<string, MoneyAmount>()
  for (const line of lines) {
    addTo(effect, CUSTOMER_ACCOUNTS.includes(line.accountId) ? 'customers' : line.accountId, netDebit(line))
  }
  return withoutZeros(effect)
}

function expectSoundEntries(journal: Journal): void {
  const oddLines = journal
    .flatMap((entry) => entry.lines)
    .filter(({ debit, credit }) => !Number.isInteger(debit + credit) || Math.min(debit, credit) !== 0)
  const times = journal.map(({ date, at }) => `${date} ${at}`)

  expect(unbalanced(journal)).toEqual([])
  expect(oddLines).toEqual([])
  expect(new Set(journal.map(({ id }) => id)).size).toBe(journal.length)
  expect(times).toEqual([...times].sort())
}

function expectStatementsToAgree(journal: Journal): void {
  const days = [...new Set(journal.map((entry) => entry.date))]
  expect(days.filter((day) => !balanceSheet(journal, day).balanced)).toEqual([])

  const middle = days[days.length >> 1]
  const money = [...balancesOf(journal)].filter(([accountId]) => holdsMoney(accountId))
  expect(money.map(([id]) => [id, ledgerOf(journal, id, { from: middle }).closing])).toEqual(money)
  expect(cashFlow(journal, middle).closing).toBe(sumOf(money, ([, amount]) => amount))
}

function expectPartiesToAgree(balances: Balances, books: Books): void {
  const debitOf = (...accountIds: string[]) => sumOf(accountIds, (id) => balances.get(id) ?? 0)
  const creditOf = (...accountIds: string[]) => 0 - debitOf(...accountIds)
  const total = (amounts: ReadonlyMap<RecordId, MoneyAmount>) => sumOf(amounts.values(), (amount) => amount)

  const customerEntries = books.entries?.filter((entry) => entry.party === 'customer')
  const byClients = heldFor({}, books.invoices, books.projectHolds)
  const fromSuppliers = heldForSupplier({}, { ...books, holds: books.projectHolds })

  expect({
    customers: debitOf(...CUSTOMER_ACCOUNTS),
    suppliers: creditOf(ACCOUNT.payable),
    staff: debitOf(ACCOUNT.staffAdvances),
    heldByClients: debitOf(ACCOUNT.retentionReceivable),
    heldFromSuppliers: creditOf(ACCOUNT.retentionPayable),
  }).toEqual({
    customers: customerBalance(deriveAll(books.invoices, books.payments), customerEntries),
    suppliers: total(supplierBalancesOf(books.entries, books.expenses, books.purchases)),
    staff: total(advancesByEmployee(books.payroll)),
    heldByClients: byClients.retained - byClients.released,
    heldFromSuppliers: fromSuppliers.retained - fromSuppliers.released,
  })
}

/** At the end of every day the books say what all customers owe, and what all of them are owed, and net neither. */
function expectCustomersToAgree(journal: Journal, { invoices, payments, entries }: Books): void {
  const documents = groupBy(invoices, ({ customerId = '' }) => customerId)
  const own = groupBy(entries, ({ party, partyId }) => (party === 'customer' ? partyId : undefined))
  const shown = (day: IsoDay) => {
    const { rows } = trialBalance(journal, undefined, day)
    const closing = (id: string) => rows.find(({ accountId }) => accountId === id)?.closing ?? 0
    const [advances, custody] = [closing(ACCOUNT.customerCredit), closing(ACCOUNT.customerCustody)]
    expect(Math.min(advances, custody)).toBeGreaterThanOrEqual(0)
    return { day, owing: closing(ACCOUNT.receivable), owed: advances + custody }
  }
  const expected = (day: IsoDay) => {
    const balanceOf = (id: RecordId) =>
      balanceBefore(documents.get(id), own.get(id), payments, addDays(day, 1))
    const balances = [...new Set([...documents.keys(), ...own.keys()])].filter(Boolean).map(balanceOf)
    return {
      day,
      // Sales to nobody in particular have no account on which money could wait.
      owing: balanceOf('') + sumOf(balances, (balance) => Math.max(0, balance)),
      owed: sumOf(balances, (balance) => Math.max(0, -balance)),
    }
  }
  const days = [...new Set(journal.map(({ date }) => date))]
  expect(days.map(shown)).toEqual(days.map(expected))
}

function expectMoneyToAgree(balances: Balances, books: Books, settings: Settings): void {
  const isMoney = (id: string) =>
    holdsMoney(id) || id === ACCOUNT.cardClearing || id === ACCOUNT.leaseDeposits
  expect(new Map([...balances].filter(([id]) => isMoney(id)))).toEqual(cashBook(books, settings))

  const pending = sumOf(pendingOn(CARD_RAIL, books), (item) => item.amount)
  expect(balances.get(ACCOUNT.cardClearing) ?? 0).toBe(pending)
}

/** What each money account holds, counted the way a shop owner would: in and out, record by record. */
function cashBook(books: Books, { opening }: Settings): Balances {
  const held = new Map<string, MoneyAmount>()
  type Way = { readonly method?: string; readonly bankAccountId?: RecordId }
  const receive = (way: Way, amount: MoneyAmount) =>
    addTo(held, assetAccountFor(way.method, way.bankAccountId, 'in'), amount)
  const pay = (way: Way, amount: MoneyAmount) =>
    addTo(held, assetAccountFor(way.method, way.bankAccountId, 'out'), -amount)

  receive({ method: 'cash' }, opening?.cash ?? 0)
  receive({ method: 'bank' }, opening?.bank ?? 0)
  for (const [id, amount] of Object.entries(opening?.banks ?? {})) addTo(held, BANK_PREFIX + id, amount)
  for (const [id, amount] of Object.entries(opening?.wallets ?? {})) addTo(held, WALLET_PREFIX + id, amount)

  for (const payment of books.payments ?? []) {
    const document = byId(books.invoices).get(payment.invoiceId)
    if (document && !payment.fromBalance) receive(payment, onAccount(document.type, payment.amount))
  }
  for (const entry of books.entries?.filter(({ kind, batchId }) => kind === 'credit' && !batchId) ?? []) {
    const paidOut = entry.party === 'customer' ? entry.amount : -entry.amount
    if (paidOut > 0) pay(entry, paidOut)
    else receive(entry, -paidOut)
  }
  for (const expense of books.expenses ?? []) pay(expense, expense.amount)
  for (const purchase of books.purchases ?? []) pay(purchase, purchase.paid + purchase.extrasTotal)
  for (const row of books.payroll ?? []) pay({ ...row, method: row.methodId }, row.net)
  for (const shift of books.shifts ?? []) receive({ method: 'cash' }, shift.variance ?? 0)
  for (const settlement of books.settlements ?? []) {
    receive(settlement, settlement.gross - settlement.fee)
    addTo(held, clearingOf(settlement.rail), -settlement.gross)
  }
  for (const { from, to, amount } of books.transfers ?? []) {
    addTo(held, from, -amount)
    addTo(held, to, amount)
  }
  return withoutZeros(held)
}

/** What one record is expected to do to the inventory, and by how many thousandths roundings may part the two figures. */
type StockEffect = { readonly id: RecordId; readonly value: number; readonly roundings: number }

/** Each record changes the inventory by the value of its moves and its uncounted goods; nothing else does. */
function expectStockToAgree(journal: Journal, books: Books, settings: Settings): void {
  const posted = new Map<RecordId, MoneyAmount>()
  for (const { sourceId, lines } of journal) {
    for (const line of lines)
      if (line.accountId === ACCOUNT.inventory) addTo(posted, sourceId, netDebit(line))
  }
  const effects = [
    { id: 'shop', value: openingOf(settings, books)?.stock ?? 0, roundings: 0 },
    ...goodsWithoutMoves(books),
    ...stockEffects(books),
  ]
  const expected = new Map(effects.map((effect) => [effect.id, effect]))

  const astray = [...new Set([...expected.keys(), ...posted.keys()])]
    .map((id) => ({ id, value: 0, roundings: 0, ...expected.get(id), posted: posted.get(id) ?? 0 }))
    .filter((effect) => Math.abs(effect.posted - effect.value) > effect.roundings)
  expect(astray).toEqual([])
}

/** Goods bought by their amount alone, with no lines to move. */
function goodsWithoutMoves({ expenses = [], entries = [] }: Books): StockEffect[] {
  return [
    ...expenses.filter((expense) => expense.stockPurchase && !expense.supplierId),
    ...entries.filter((bill) => bill.stockPurchase && !bill.returnId),
  ].map(({ id, amount }) => ({ id, value: amount, roundings: 0 }))
}

function stockEffects(books: Books): StockEffect[] {
  // What a bill tells of older goods is none of what it has brought.
  const ownerOf = (move: StockMove) =>
    isToldCost(move)
      ? undefined
      : (move.invoiceId ?? move.siteIssueId ?? move.purchaseId ?? move.purchaseReturnId)
  const movesByOwner = groupBy(books.stockMoves, ownerOf)
  const movesOf = (id: RecordId) => movesByOwner.get(id) ?? []
  const worthOf = (moves: readonly StockMove[]) => sumOf(moves, moveValue)
  const uncounted = <Line extends { productId?: RecordId }>(id: RecordId, lines: readonly Line[]) =>
    lines.filter((line) => !movesOf(id).some((move) => move.productId === line.productId))

  return [
    ...(books.invoices ?? []).map((document) => soldEffect(document, movesOf(document.id))),
    ...(books.purchases ?? []).map(({ id, items }) => ({
      id,
      value: worthOf(movesOf(id)) + sumOf(uncounted(id, items), (item) => item.qty * item.landedUnitCost),
      // A landed unit cost is rounded before it is multiplied.
      roundings: sumOf(items, (item) => item.qty + 1),
    })),
    ...(books.purchaseReturns ?? []).map(({ id, entryId, items }) => ({
      id: entryId,
      value:
        worthOf(movesOf(id)) -
        sumOf(uncounted(id, items), (item) => item.qty * item.unitCost) -
        (byId(books.entries).get(entryId)?.unclaimedCost ?? 0),
      roundings: items.length,
    })),
    ...issueViews(books).map(({ id, moves, shelfless }) => ({
      id,
      value: worthOf(moves) - shelfless,
      roundings: 0,
    })),
    // A production run and a merge turn stock into stock.
    ...(books.stockMoves ?? [])
      .filter((move) => !ownerOf(move) && !move.productionId && (!move.mergeId || move.costSinceClosing))
      .map((move) => ({
        id: move.id,
        value:
          (move.broughtIn ?? move.revaluedBy ?? worthOf([move])) -
          (move.costSinceClosing ?? 0) -
          moneyBehindGoods(move, books).paid,
        roundings: 0,
      })),
  ]
}

/** The move of a sale carries no cost: it is worth what the document's lines say the product cost. */
function soldEffect({ id, type, items }: InvoiceRecord, moves: readonly StockMove[]): StockEffect {
  const lines = items.filter((line) => type === 'sale' || (type === 'return' && line.restock !== false))
  const takes = lines.flatMap(({ productId, qty, costAtSale = 0, recipe }) => {
    if (!recipe) return [{ productId, qty, cost: costAtSale }]
    const uncountedCost = costAtSale - recipe.absorbed - sumOf(recipe.uses, (use) => use.qty * use.cost)
    const uses = recipe.uses.map((use) => ({ ...use, qty: qty * use.qty }))
    return [...uses, { productId: undefined, qty, cost: uncountedCost }]
  })

  const value = sumOf(
    groupBy(takes, (take) => take.productId ?? ''),
    ([productId, ofProduct]) => {
      const cost = sumOf(ofProduct, (take) => take.qty * take.cost)
      const moved = sumOf(moves, (move) => (move.productId === productId ? move.qty : 0))
      return moved === 0 ? -onAccount(type, cost) : (moved * cost) / sumOf(ofProduct, (take) => take.qty)
    },
  )
  return { id, value, roundings: 2 * lines.length }
}
