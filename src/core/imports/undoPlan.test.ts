/*
 * Runs planImportUndo on small sets of books in which batch 'b' brought some records in, and
 * compares what the plan removes, restores and keeps. The first two tables add one later event at
 * a time to a record that could otherwise go, so each row shows a single reason at work. The later
 * tests follow an overwritten opening balance and the effect of a scope. The reasons are compared
 * word for word, so a change of their wording has to be made here too.
 */
import type { Books } from '@/core/books'
import type { ImportMark } from '@/core/records/record'
import {
  aClosing,
  aCustomer,
  anInvoice,
  anInvoiceLine,
  aPartyEntry,
  aSupplier,
} from '@/core/sales/testing/fixtures'
import {
  aMenuEntry,
  aProduct,
  aPurchase,
  aPurchaseItem,
  aRecipe,
  aStockMove,
} from '@/core/stock/testing/fixtures'
import { planImportUndo, undoSize } from './undoPlan'

/**
 * The batch has to equal the 'b' that the tests hand to planImportUndo; otherwise no record would
 * be up for removal.
 */
const imported: ImportMark = { batch: 'b', at: '2024-05-01T08:00:00.000Z' }

/**
 * Rice sits in the imported category, so whether `food` can go hangs on whether rice goes.
 */
const rice = aProduct({ id: 'rice', name: 'أرز', imported, categoryId: 'food' })
const food = { id: 'food', name: 'مواد غذائية', kind: 'product', imported } as const

describe('a product and its category', () => {
  it.each<{ when: string; books: Books; reason?: string }>([
    { when: 'nothing has happened to it', books: {} },
    {
      when: 'only the import moved it',
      books: { stockMoves: [aStockMove({ productId: 'rice', imported })] },
    },
    {
      when: 'it was sold',
      books: { invoices: [anInvoice({ items: [anInvoiceLine({ productId: 'rice' })] })] },
      reason: 'بيع منه بعد الاستيراد',
    },
    {
      when: 'it was bought',
      books: { purchases: [aPurchase({ items: [aPurchaseItem({ productId: 'rice' })] })] },
      reason: 'مسجّل في فاتورة شراء',
    },
    {
      when: 'it was counted',
      books: { stockMoves: [aStockMove({ productId: 'rice' })] },
      reason: 'له حركة مخزون',
    },
    {
      when: 'a dish is made of it',
      books: { catalog: [rice, aProduct({ id: 'dish', recipe: aRecipe({ rice: 1 }) })] },
      reason: 'مكوّن في صنف آخر',
    },
    { when: 'it is on the menu', books: { menu: [aMenuEntry({ id: 'rice' })] }, reason: 'في المنيو' },
  ])('goes or stays where $when', ({ books, reason }) => {
    // The case's books are spread last and replace whole lists. That is why the case with a dish
    // has to name rice again in its catalogue.
    const plan = planImportUndo({ catalog: [rice], categories: [food], ...books }, 'b')

    expect([plan.remove.products, plan.remove.categories]).toEqual(reason ? [[], []] : [['rice'], ['food']])
    // Products are judged before categories, hence this order. The category has no use of its own
    // here: it stays because rice stays in it.
    expect(plan.kept).toEqual(
      reason
        ? [
            { kind: 'product', id: 'rice', name: 'أرز', reason },
            { kind: 'category', id: 'food', name: food.name, reason: 'فيها أصناف أخرى' },
          ]
        : [],
    )
  })
})

describe('a customer with his opening balance', () => {
  const salem = aCustomer({ id: 'salem', imported })
  // It bears the same mark as the customer, so it does not count as a later movement. Its date is
  // what the closed period is held against.
  const opening = aPartyEntry({ id: 'o', partyId: 'salem', kind: 'opening', date: '2024-05-01', imported })

  it.each<{ when: string; books?: Books; closedThrough?: string; reason?: string }>([
    { when: 'nothing has happened since' },
    {
      when: 'he was invoiced',
      books: { invoices: [anInvoice({ customerId: 'salem' })] },
      reason: 'له مستندات أو حركات بعد الاستيراد',
    },
    {
      when: 'he has paid on account',
      books: { entries: [opening, aPartyEntry({ id: 'c', partyId: 'salem', kind: 'credit' })] },
      reason: 'له مستندات أو حركات بعد الاستيراد',
    },
    { when: 'the day is closed', closedThrough: '2024-05-01', reason: 'رصيده في فترة مقفلة' },
  ])('goes or stays whole where $when', ({ books, closedThrough, reason }) => {
    const plan = planImportUndo({ customers: [salem], entries: [opening], ...books }, 'b', closedThrough)

    // The entries are empty in both outcomes: the opening balance shares its customer's fate and
    // is never listed apart from him.
    expect(plan.remove).toMatchObject({ customers: reason ? [] : ['salem'], entries: [] })
    expect(plan.kept.map((row) => row.reason)).toEqual(reason ? [reason] : [])
  })
})

it('puts back the balance that it wrote over, unless its day is closed or a closing rests on it', () => {
  const prior = { amount: 5_000, date: '2024-01-01' }
  const opening = aPartyEntry({
    id: 'o',
    partyId: 'salem',
    kind: 'opening',
    amount: 9_000,
    date: '2024-05-01',
    note: 'من الملف',
    imported: { ...imported, prior },
  })
  // The customer himself has no import mark, so he is not up for removal and only his balance is
  // taken back.
  const books: Books = { customers: [aCustomer({ id: 'salem', name: 'سالم' })], entries: [opening] }

  const plan = planImportUndo(books, 'b')
  const { imported: _, note: __, ...rest } = opening
  // The 9,000 of the file gives way to 5,000 with its old date, and the import's note and mark are
  // gone.
  expect(plan.restore).toEqual([{ ...rest, ...prior }])
  expect(undoSize(plan)).toBe(1)

  // Batch 'c' wrote 7,000 over the 9,000 of 'b'. Taking 'b' back leaves the 7,000 standing and
  // puts the 5,000 directly beneath it.
  const over = { ...opening, amount: 7_000, imported: { batch: 'c', at: imported.at, prior: opening } }
  expect(planImportUndo({ ...books, entries: [over] }, 'b').restore).toEqual([
    { ...over, imported: { ...over.imported, prior } },
  ])

  // The first case closes only the day of the former balance, not that of the entry itself, and
  // this is enough to keep it. In the second the closing is of another party, so the entry's id
  // alone decides.
  const reasons = [
    planImportUndo(books, 'b', '2024-01-01'),
    planImportUndo({ ...books, closings: [aClosing({ partyId: 'other', entryIds: ['o'] })] }, 'b'),
  ].map(({ kept }) => kept.map(({ name, reason }) => `${name}: ${reason}`))
  expect(reasons).toEqual([['سالم: في فترة مقفلة'], ['سالم: داخل إقفال حساب']])
})

it('keeps the usual supplier of a product that stays, and takes only what the scope names', () => {
  const supplier = aSupplier({ id: 'ali', imported })
  const priorSales = [{ id: 'd-2024-01-01', period: 'day', date: '2024-01-01', sales: 1, imported }] as const
  const books: Books = { suppliers: [supplier], catalog: [{ ...rice, supplierId: 'ali' }], priorSales }

  expect(planImportUndo(books, 'b').remove).toMatchObject({
    products: ['rice'],
    suppliers: ['ali'],
    priorSales: ['d-2024-01-01'],
  })
  // With the products out of scope rice stays, and its usual supplier with it. In the full undo
  // above rice goes, so nothing holds him.
  expect(planImportUndo(books, 'b', undefined, 'suppliers')).toMatchObject({
    remove: { products: [], suppliers: [], priorSales: [] },
    kept: [{ kind: 'supplier', id: 'ali', reason: 'المورّد المعتاد لصنف' }],
  })
})
