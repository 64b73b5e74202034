/**
 * What taking an import back would do: which of its records go, which opening balances return to what they were, and
 * which records stay, because the books have come to rest on them since. Nothing is written.
 */
import type { Books, RecordOf } from '@/core/books'
import type { PartyEntry, PartyKind } from '@/core/parties/partyEntry'
import { projectsByCustomer } from '@/core/projects/project'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { isOfImport, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { detailsWithout } from '@/core/records/replaced'
import { movesGoods } from '@/core/stock/stockMove'
import type { IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { anyDayLockProblem } from '@/core/values/refusal'
import { type Balance, standsOver } from './migration/repairedOpening'

/** A part of a batch, as one step of a move from an older system wrote it. */
export type UndoScope = 'products' | 'customers' | 'suppliers' | 'priorSales'

export type KeptRecord = {
  readonly kind: 'product' | 'category' | 'customer' | 'supplier' | 'opening'
  /**
   * For an opening balance this is the id of the entry, not of its party.
   */
  readonly id: RecordId
  /** An opening balance has its party's. */
  readonly name: string
  readonly reason: string
}

/** What the import replaced of people and goods that were there. */
const EDITED = ['customers', 'suppliers', 'catalog'] as const

/** The former details of one of them. A detail without a value had none. */
export type FormerDetails = {
  /**
   * Indexing the mapped type by its own keys makes a union with one member for each collection, so
   * a check of `name` also narrows `before`.
   */
  readonly [Name in (typeof EDITED)[number]]: {
    readonly name: Name
    readonly id: RecordId
    readonly before: Partial<RecordOf<Name>>
  }
}[(typeof EDITED)[number]]

/**
 * `entries` names only opening balances whose party is not itself removed or kept by the plan.
 * Those of a removed customer or supplier are not repeated here.
 */
type Removals = Readonly<
  Record<
    'products' | 'categories' | 'entries' | 'customers' | 'suppliers' | 'priorSales',
    readonly RecordId[]
  >
>

export type ImportUndoPlan = {
  readonly batch: RecordId
  readonly remove: Removals
  /** Opening balances as they stood before the import. */
  readonly restore: readonly PartyEntry[]
  readonly revert: readonly FormerDetails[]
  readonly kept: readonly KeptRecord[]
}

type Named = StoredRecord & { readonly name: string }

/** Why a record stays, or nothing. */
type Reason<Row> = (row: Row) => string | undefined

/**
 * The order of the steps matters. Products are settled first, because categories and suppliers are
 * judged by the products that stay. Customers and suppliers come next, because an opening balance
 * is looked at by itself only where its party was not decided on. Without a scope all parts are
 * covered.
 */
export function planImportUndo(
  books: Books,
  batch: RecordId,
  closedThrough?: IsoDay,
  scope?: UndoScope,
): ImportUndoPlan {
  // Filled by `leaving` and by the loop over the opening balances, and read in between to learn
  // which parties are settled.
  const kept: KeptRecord[] = []
  const covers = (part: UndoScope) => scope === undefined || scope === part
  const isOfBatch = isOfImport(batch)

  /** Those of the batch that go. The others are noted with their reason. */
  function leaving<Row extends Named>(
    kind: KeptRecord['kind'],
    rows: readonly Row[] = NO_ROWS,
    reasonOf: Reason<Row>,
  ): RecordId[] {
    // Records from outside the batch are skipped without a note, so `kept` tells only of imported
    // ones. Each imported record ends up either in the returned ids or in `kept`.
    return rows.filter(isOfBatch).flatMap((row) => {
      const reason = reasonOf(row)
      if (reason) kept.push({ kind, id: row.id, name: row.name, reason })
      return reason ? [] : row.id
    })
  }

  // No use is looked for here: the prior sales of the batch go unconditionally.
  const priorSales = covers('priorSales') ? (books.priorSales ?? NO_ROWS).filter(isOfBatch) : NO_ROWS
  const products = covers('products')
    ? leaving('product', books.catalog, usesOfProduct(books, batch))
    : NO_ROWS
  // This is the whole catalogue less what goes, with products that the import never brought. Where
  // products are out of scope nothing goes, so all of them hold their categories and suppliers.
  const staying = (books.catalog ?? NO_ROWS).filter(outOf(products))
  const categories = covers('products')
    ? leaving('category', books.categories, usesOfCategory(books, staying))
    : NO_ROWS

  const entries = entriesOfBatch(books, batch, closedThrough)
  const customers = covers('customers')
    ? leaving('customer', books.customers, (customer) => {
        // A use is named before a closed period, so a customer to whom both apply is kept with
        // USED_SINCE.
        const { isUsed, hasForeign, isClosed } = entries.standingOf('customer', customer.id)
        if (isUsed || hasForeign) return USED_SINCE
        return isClosed ? BALANCE_CLOSED : undefined
      })
    : NO_ROWS
  // Built from the staying products only: a supplier whose products all leave with the batch is
  // not held by them.
  const usual = new Set(staying.map(({ supplierId }) => supplierId))
  const suppliers = covers('suppliers')
    ? leaving('supplier', books.suppliers, (supplier) => {
        const { isUsed, hasForeign, isClosed } = entries.standingOf('supplier', supplier.id)
        if (isUsed || hasForeign) return USED_SINCE
        if (usual.has(supplier.id)) return 'المورّد المعتاد لصنف'
        return isClosed ? BALANCE_CLOSED : undefined
      })
    : NO_ROWS

  // The entries of whoever goes go with him, and those of whoever stays stay with him.
  const settled = new Set([...customers, ...suppliers, ...kept.map(({ id }) => id)])
  const restore: PartyEntry[] = []
  const removed: RecordId[] = []
  for (const entry of entries.own) {
    // A party that was there before the import is not settled, so its opening balance is undone by
    // itself. The scope is asked again because parties outside it were never judged and are not in
    // `settled` either.
    if (settled.has(entry.partyId) || !covers(entry.party === 'customer' ? 'customers' : 'suppliers'))
      continue
    const reason = entries.reasonToKeep(entry)
    if (reason) kept.push({ kind: 'opening', id: entry.id, name: partyName(books, entry), reason })
    else {
      // What is left decides the outcome: with a balance beneath the import's the entry is
      // rewritten, and with none it is removed.
      const left = balanceWithout(batch, entry)
      // The note and the mark are blanked before `left` is spread, so they return only where the
      // remaining balance carries its own, as when a later import still stands on top.
      if (left) restore.push(withoutAbsent({ ...entry, note: undefined, imported: undefined, ...left }))
      else removed.push(entry.id)
    }
  }

  return {
    batch,
    remove: {
      products,
      categories,
      entries: removed,
      customers,
      suppliers,
      priorSales: priorSales.map(({ id }) => id),
    },
    restore,
    revert: EDITED.flatMap((name) =>
      covers(name === 'catalog' ? 'products' : name) ? formerDetails(name, books[name], batch) : NO_ROWS,
    ),
    kept,
  }
}

function formerDetails(
  name: FormerDetails['name'],
  rows: Rows<RecordOf<FormerDetails['name']>>,
  batch: RecordId,
): readonly FormerDetails[] {
  // Rows are not filtered by their import mark: detailsWithout decides, and a row for which it
  // gives nothing is passed over.
  return (rows ?? NO_ROWS).flatMap((row) => {
    const before = detailsWithout(batch, row)
    return before ? { name, id: row.id, before } : []
  })
}

/** How many records it would touch. */
export function undoSize({ remove, restore, revert }: ImportUndoPlan): number {
  // Kept records are not counted, so a plan that can only keep has size 0.
  return restore.length + revert.length + sumOf(Object.values(remove), (ids) => ids.length)
}

const USED_SINCE = 'له مستندات أو حركات بعد الاستيراد'
const BALANCE_CLOSED = 'رصيده في فترة مقفلة'

function outOf(ids: readonly RecordId[]): (row: StoredRecord) => boolean {
  const gone = new Set(ids)
  return ({ id }) => !gone.has(id)
}

/**
 * The indexes are built once, and the returned function then answers for each product by lookup.
 * Where several uses apply the first check wins: a product both sold and bought is reported as
 * sold.
 */
function usesOfProduct(books: Books, batch: RecordId): Reason<StoredRecord> {
  const { invoices = NO_ROWS, purchases = NO_ROWS, stockMoves = NO_ROWS, catalog = NO_ROWS, menu } = books
  // A line without a product adds `undefined`, which matches no record's id.
  const sold = new Set<RecordId | undefined>()
  for (const { items } of invoices) for (const { productId } of items) sold.add(productId)
  const bought = new Set<RecordId | undefined>()
  for (const { items } of purchases) for (const { productId } of items) bought.add(productId)
  const moved = new Set<RecordId>()
  // The stock that the import itself corrected goes with its product.
  for (const move of stockMoves) {
    if (movesGoods(move) && move.imported?.batch !== batch) moved.add(move.productId)
  }
  // From an ingredient to the products whose recipes list it: a dish made of rice gives rice →
  // {dish}.
  const users = new Map<RecordId, Set<RecordId>>()
  for (const { id, recipe } of catalog) {
    for (const { productId } of recipe?.lines ?? NO_ROWS) {
      users.set(productId, (users.get(productId) ?? new Set()).add(id))
    }
  }
  const dishes = byId(menu)
  return ({ id }) => {
    if (sold.has(id)) return 'بيع منه بعد الاستيراد'
    if (bought.has(id)) return 'مسجّل في فاتورة شراء'
    if (moved.has(id)) return 'له حركة مخزون'
    // A product that lists itself in its own recipe is not held by that.
    if ([...(users.get(id) ?? NO_ROWS)].some((user) => user !== id)) return 'مكوّن في صنف آخر'
    return dishes.has(id) ? 'في المنيو' : undefined
  }
}

function usesOfCategory(
  { expenses = NO_ROWS, entries = NO_ROWS }: Books,
  staying: readonly { readonly categoryId?: RecordId }[],
): Reason<StoredRecord> {
  // Expenses and party entries hold a category just as staying products do, whichever batch they
  // came from.
  const used = new Set([...staying, ...expenses, ...entries].map(({ categoryId }) => categoryId))
  return ({ id }) => (used.has(id) ? 'فيها أصناف أخرى' : undefined)
}

/** The accounts of the parties, as far as the batch is concerned. */
function entriesOfBatch(books: Books, batch: RecordId, closedThrough: IsoDay | undefined) {
  const { entries = NO_ROWS, closings = NO_ROWS } = books
  const isOfBatch = isOfImport(batch)
  // Ids of entries that some closing includes, whatever party that closing belongs to.
  const closed = new Set(closings.flatMap(({ entryIds = NO_ROWS }) => entryIds))
  const isLocked = (...days: (IsoDay | undefined)[]) => anyDayLockProblem(days, closedThrough) !== null

  const used = { customer: usedCustomers(books), supplier: usedSuppliers(books) }
  const foreign = { customer: new Set<RecordId>(), supplier: new Set<RecordId>() }
  const fixed = { customer: new Set<RecordId>(), supplier: new Set<RecordId>() }
  // An entry from outside the batch marks its party as having foreign movements. One of the batch
  // marks it as fixed if its day is locked or a closing includes it.
  for (const entry of entries) {
    if (!isOfBatch(entry)) foreign[entry.party].add(entry.partyId)
    else if (isLocked(entry.date) || closed.has(entry.id)) fixed[entry.party].add(entry.partyId)
  }

  // `own` also takes in an opening balance that a later import wrote over, as long as this batch
  // lies beneath it. `standingOf` answers for a whole party, `reasonToKeep` for a single entry.
  return {
    own: entries.filter((entry) => standsOver(entry, batch)),
    standingOf: (party: PartyKind, id: RecordId) => ({
      isUsed: used[party].has(id),
      hasForeign: foreign[party].has(id),
      isClosed: fixed[party].has(id),
    }),
    reasonToKeep(entry: PartyEntry): string | undefined {
      // Both days have to be open, since undoing changes the balance on each. With the books
      // closed through 2024-01-01, an entry of 2024-05-01 stays if its former balance was of
      // 2024-01-01.
      if (isLocked(entry.date, entry.imported?.prior?.date)) return 'في فترة مقفلة'
      return closed.has(entry.id) ? 'داخل إقفال حساب' : undefined
    },
  }
}

function usedCustomers(books: Books): ReadonlySet<RecordId | undefined> {
  const { invoices = NO_ROWS, projects, recurring = NO_ROWS } = books
  const named = [...invoices, ...recurring].map(({ customerId }) => customerId)
  // A closed account counts as a use in itself, even if its closing lists no entries.
  return new Set([...named, ...projectsByCustomer(projects).keys(), ...closedAccounts(books, 'customer')])
}

function usedSuppliers(books: Books): ReadonlySet<RecordId | undefined> {
  const {
    purchases = NO_ROWS,
    expenses = NO_ROWS,
    expenseSchedules = NO_ROWS,
    subcontracts = NO_ROWS,
  } = books
  // An expense can name two suppliers, the one it concerns and the one it was paid to, and it
  // holds both.
  return new Set([
    ...[...purchases, ...subcontracts].map(({ supplierId }) => supplierId),
    ...expenses.flatMap(({ supplierId, paidToSupplierId }) => [supplierId, paidToSupplierId]),
    ...expenseSchedules.map(({ paidToSupplierId }) => paidToSupplierId),
    ...closedAccounts(books, 'supplier'),
  ])
}

function closedAccounts({ closings = NO_ROWS }: Books, party: PartyKind): RecordId[] {
  return closings.filter((closing) => closing.party === party).map(({ partyId }) => partyId)
}

function partyName({ customers, suppliers }: Books, { party, partyId }: PartyEntry): string {
  // A party that is no longer in the books gives an empty name rather than an error.
  return byId<Named>(party === 'customer' ? customers : suppliers).get(partyId)?.name ?? ''
}

/** Where a later import has written over it, that one's balance stays, and has another beneath it. */
function balanceWithout(batch: RecordId, balance: Balance): Balance | undefined {
  // Balances form a chain through `imported.prior`, and this takes the batch's link out of it.
  // With 7,000 of 'c' over 9,000 of 'b' over 5,000, leaving out 'b' gives 7,000 over 5,000, and
  // leaving out 'c' gives 9,000 over 5,000.
  const { imported } = balance
  // A balance without a mark was written by no import: it ends the chain and is returned as it is.
  if (!imported) return balance
  const prior = imported.prior && balanceWithout(batch, imported.prior)
  // The batch's own figures are dropped in favour of what lay beneath, which is `undefined` if the
  // import made the balance first.
  if (imported.batch === batch) return prior
  return { ...balance, imported: withoutAbsent({ ...imported, prior }) }
}
