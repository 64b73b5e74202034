/*
 * Runs the operations on customers, suppliers, their entries and their credit against a small
 * business opened anew for each test, and checks which rows the store holds afterwards. A test
 * seeds its rows, calls the operation and reads back through getData or storedRow. Refusals are
 * recognised by a part of their Arabic sentence, so rewording one means changing its test. Where a
 * form may be pressed twice, the same call is made twice, in sequence or at once, and must leave
 * what one call leaves. toMatchObject holds a list to its length too: a surplus row fails, a
 * surplus field does not.
 */
import { trashItems } from '@/books/testing/play'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balanceSheet } from '@/core/accounting/statements/balanceSheet'
import { balancesOf } from '@/core/accounting/testing/laws'
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { ACCOUNT } from '@/core/money/chart'
import { aCheque, anExpense } from '@/core/money/testing/fixtures'
import type { EntryKind } from '@/core/parties/partyEntry'
import { aHold, aProject, aSubcontract } from '@/core/projects/testing/fixtures'
import { aClosing, aCustomer, anInvoice, aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseReturn } from '@/core/stock/testing/fixtures'
import { aLease } from '@/core/trade/testing/fixtures'
import { getData, publishRows, storedRow } from '@/store/state/snapshot'
import { beginFirstLoad } from '@/store/sync/progress'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { applyCreditToInvoice, applyCreditToInvoices, creditOf, refundCustomerCredit } from './credit'
import { addCustomer, deleteCustomer, getCustomer, restoreCustomer, upsertCustomer } from './customers'
import { deleteEntry, restoreEntry } from './deleteEntry'
import {
  addAdjustment,
  addCredit,
  addExchangeDifferences,
  addSupplierBill,
  setOpeningBalance,
} from './entries'
import { searchCustomers } from './searchParties'
import { addSupplier, deleteSupplier, saveSupplier } from './suppliers'

const DAY = '2024-06-01'

// One customer and one supplier, and no entries. Tests further down also write for the ids 'c' and
// 's', which have no party row: the entry operations do not ask for one.
beforeEach(() => openTestBusiness({ customers: [aCustomer()], suppliers: [aSupplier()] }))

it('keeps the entry by which credit paid a sale, or it could be spent twice', async () => {
  await seed({ invoices: [anInvoice()], entries: [aPartyEntry()] })
  await applyCreditToInvoices('customer-1')
  // Credit stands below 0 on a customer's account, so the entry above 0 is the one that spent it.
  // It shares its batchId with a payment marked fromBalance, and by that entryDeletion knows it.
  const spent = getData().entries?.find(({ amount }) => amount > 0)
  await expect(deleteEntry(spent?.id ?? '')).rejects.toThrow('سُدّدت بهذا الرصيد فاتورة')
})

describe('customers', () => {
  it('are found by name and completed, and one with another phone is somebody else', async () => {
    // Finding and adding both have to work for this role, which makes sales at the counter.
    await continueAs('cashier')
    expect(await upsertCustomer({ name: ' سالم ', phone: '091' })).toBe('customer-1')
    expect(await upsertCustomer({ name: 'سالم', phone: '092' })).not.toBe('customer-1')
    // A name of blanks alone adds nobody. The list below would otherwise hold a third customer.
    expect(await upsertCustomer({ name: '  ' })).toBeUndefined()
    expect(
      getData()
        .customers?.map(({ phone }) => phone)
        .sort(),
    ).toEqual(['091', '092'])
  })

  it('have no credit limit that only a slip could have typed', async () => {
    // The id is that of the stored customer, so the limit is checked on an edit as well.
    const typed = { id: 'customer-1', name: 'سالم', creditLimit: 1e18 }
    await expect(upsertCustomer(typed)).rejects.toThrow('سقف الدين أكبر من أن يُكتب')
  })

  it('are added once with what they owed before, and nothing of it without the other', async () => {
    const typed = { id: 'new', name: 'مريم', phone: '093', opening: 40_000 }
    // Closing the books this far ahead leaves no open day for the opening balance. The customer
    // himself would be no problem for the period, yet he must not be added without it.
    await seed({ settings: { booksClosedThrough: '2999-12-31' } })
    await expect(addCustomer(typed)).rejects.toThrow('الدفاتر مقفلة')
    expect(getData()).toMatchObject({ customers: [aCustomer()], entries: [] })

    await seed({ settings: { booksClosedThrough: '2000-12-31' } })
    // The second press carries the same id and gets the same answer. That it added nothing shows
    // at the end, where a single opening of 40,000 is left.
    for (const press of [typed, typed]) expect(await addCustomer(press)).toBe('new')
    // Another id, but a name that is already stored. With an opening of 9,000 it is refused, since
    // that sum would land on an account that somebody else may own; without one it leads to the
    // stored customer and fills in his city.
    const known = { id: 'other', name: 'سالم', city: 'سرت' }
    await expect(addCustomer({ ...known, opening: 9_000 })).rejects.toThrow('عندك «سالم» من قبل')
    expect(storedRow('customers', 'customer-1')).toEqual(aCustomer())
    expect(await addCustomer(known)).toBe('customer-1')
    expect(storedRow('customers', 'customer-1')).toMatchObject({ city: 'سرت' })
    expect(getData().entries).toMatchObject([{ partyId: 'new', kind: 'opening', amount: 40_000 }])
  })

  it('are not added while somebody of that name may be still to come', async () => {
    // Unfinished reading is enough for a refusal, even though the name can already be seen in the
    // store.
    beginFirstLoad(['customers', 'suppliers'])
    const again = { id: 'second', name: aCustomer().name }
    await expect(addCustomer(again)).rejects.toThrow('لم تكتمل قراءة الزبائن')
    await expect(upsertCustomer({ name: again.name })).rejects.toThrow('لم تكتمل قراءة الزبائن')
    await expect(addSupplier(again)).rejects.toThrow('لم تكتمل قراءة المورّدين')
    expect(getData()).toMatchObject({ customers: [aCustomer()], suppliers: [aSupplier()] })
  })

  it('leave with their entries and come back with them', async () => {
    const deleted = { customer: aCustomer(), entries: [aPartyEntry()] }
    await seed({ entries: deleted.entries })
    await deleteCustomer('customer-1')
    // The trail has one line, for the customer: his entries leave none of their own. The restore
    // takes that line away again.
    expect(getData()).toMatchObject({ customers: [], entries: [], trail: [{ coll: 'customers' }] })
    await restoreCustomer(deleted)
    expect(getData()).toMatchObject({ customers: [deleted.customer], entries: deleted.entries, trail: [] })
  })

  // Each row seeds one record that would go on billing the customer, and the sentence expected
  // with it. The titles show the row's index, as whole books would be unreadable there.
  it.each([
    [{ leases: [aLease()] }, 'لهذا المستأجر عقد إيجار سارٍ. أنهِ العقد أولًا.'],
    [{ projects: [aProject()] }, 'لهذا العميل مشروع. احذف المشروع أولًا، أو اترك العميل كما هو.'],
  ])('stay while they are billed for more (%#)', async (books, sentence) => {
    await seed(books)
    await expect(deleteCustomer('customer-1')).rejects.toThrow(sentence)
  })

  it('stay while a project spends what they paid ahead', async () => {
    // No project is seeded, so it is the hold that refuses: it names the customer's entry by
    // entryId, and that entry would go with him.
    await seed({
      entries: [aPartyEntry()],
      projectHolds: [aHold({ kind: 'fund', entryId: aPartyEntry().id })],
    })
    await expect(deleteCustomer('customer-1')).rejects.toThrow('مشاريعه')
  })

  it('are read from the database while the store has none yet', async () => {
    // Undefined means not read yet, unlike an empty list, which would mean that there are no
    // customers. An id that the database does not know either gives undefined and no error.
    publishRows('customers', undefined)
    expect([await getCustomer('customer-1'), await getCustomer('gone')]).toEqual([aCustomer(), undefined])
  })

  // Each row is the typed text, the limit and the names in the order expected. The limit cuts
  // after the sorting: with 1, the shorter name stays although it was seeded second, and the
  // longer one that also contains the text drops out.
  it.each([
    ['', 2, ['علي', 'محمد علي']],
    ['علي', 8, ['علي', 'محمد علي']],
    ['علي', 1, ['علي']],
  ])('are suggested for "%s", %d at most', async (text, limit, names) => {
    await seed({
      customers: ['محمد علي', 'علي'].map((name, at) =>
        aCustomer({ id: `a${at}`, name, createdAt: `202${at}` }),
      ),
    })
    expect((await searchCustomers(text, limit)).map(({ name }) => name)).toEqual(names)
  })
})

describe('suppliers', () => {
  const supplierId = 'supplier-1'
  // The amount equals that of the payment seeded with the bill further down, so that bill is paid
  // exactly.
  const owed = (kind: EntryKind) =>
    aPartyEntry({ party: 'supplier', partyId: supplierId, kind, amount: 7_000 })

  it('are added once with what they were owed before, and nothing of it without the other', async () => {
    const typed = { id: 'new', name: 'النور', opening: 40_000 }
    // The refused opening must keep the supplier out as well, as with customers.
    await seed({ settings: { booksClosedThrough: '2999-12-31' } })
    await expect(addSupplier(typed)).rejects.toThrow('الدفاتر مقفلة')
    expect(getData()).toMatchObject({ suppliers: [aSupplier()], entries: [] })

    await seed({ settings: { booksClosedThrough: '2000-12-31' } })
    for (const press of [typed, typed]) expect(await addSupplier(press)).toBe('new')
    expect(getData().entries).toMatchObject([
      { party: 'supplier', partyId: 'new', kind: 'opening', amount: 40_000 },
    ])
  })

  it('keep one account when their name is typed again, unless another phone says that it is somebody else', async () => {
    const { id, name } = aSupplier()
    // The stored row has a phone and a city, the typed one has no phone and another city. A
    // missing phone does not make him somebody else, so the account is kept: its city stands, and
    // only the contact name, which it lacked, is filled in.
    await seed({ suppliers: [aSupplier({ phone: '0911111111', city: 'مصراتة' })] })
    const typed = { name: ` ${name} `, city: 'سرت', contactName: 'علي' }
    await expect(addSupplier({ ...typed, id: 'second', opening: 9_000 })).rejects.toThrow('من قبل')
    expect(await addSupplier({ ...typed, id: 'second' })).toBe(id)
    expect(getData()).toMatchObject({
      suppliers: [{ id, name, city: 'مصراتة', contactName: 'علي' }],
      entries: [],
    })
    // Here the phones contradict each other, which outweighs the equal name.
    expect(await addSupplier({ id: 'other', name, phone: '0922222222' })).toBe('other')
  })

  it('bill once however often the form is pressed, and the next bill starts as this one was', async () => {
    const press = () =>
      addSupplierBill(supplierId, 7_000, DAY, '', { stockPurchase: true }, undefined, {
        givenId: 'made by the form',
        billKind: 'goods',
      })
    // Both presses start before either has written. They take turns and write under the one
    // givenId, so the second puts the same bill in place of the first.
    await Promise.all([press(), press()])
    expect(getData()).toMatchObject({
      entries: [{ id: 'made by the form', stockPurchase: true }],
      suppliers: [{ billKind: 'goods' }],
    })
  })

  it('have the exchange differences of several currencies cleared once', async () => {
    const residues = [
      { currency: 'EUR', amount: -7_500 },
      { currency: 'USD', amount: 2_500 },
    ]
    // Each piece is stored under the given id with its currency added, as in "made by the
    // form-EUR". The second press meets the same two ids; with new ones there would be four
    // entries.
    const press = () => addExchangeDifferences(supplierId, residues, DAY, '', 'made by the form')
    await Promise.all([press(), press()])
    expect(getData().entries).toMatchObject(residues)
  })

  it('keep the kind of their last bill through an edit', async () => {
    await addSupplierBill(supplierId, 7_000, DAY, '', {}, undefined, { billKind: 'goods' })
    // The edit says nothing of billKind, which must survive it, while the name is trimmed and the
    // currency put into capitals.
    await saveSupplier({ id: supplierId, name: ' الواحة ', currency: 'usd' })
    expect(getData().suppliers).toMatchObject([{ name: 'الواحة', currency: 'USD', billKind: 'goods' }])
  })

  // Each row is the least that keeps a supplier. Two purchases are seeded in the first because the
  // sentence has a dual form for them. An opening or a bill is no obstacle by itself: it becomes
  // one through the expense beside it, for the bill through an expense marked stockPurchase.
  it.each([
    [
      { purchases: ['a', 'b'].map((id) => aPurchase({ id, supplierId })) },
      'لهذا المورّد فاتورتي شراء في الدفتر.',
    ],
    [{ purchaseReturns: [aPurchaseReturn({ supplierId })] }, 'أُرجعت لهذا المورّد بضاعة.'],
    [{ entries: [owed('opening')], expenses: [anExpense({ supplierId })] }, 'لهذا المورّد رصيد سابق سُدّد منه.'],
    [
      { entries: [owed('bill')], expenses: [anExpense({ supplierId, stockPurchase: true })] },
      'لاختلط ثمن بضاعته بالمصروفات',
    ],
    [{ entries: [owed('credit')] }, 'أعاد لك هذا المورّد مبلغًا'],
    [{ subcontracts: [aSubcontract({ supplierId })] }, 'لهذا المورّد عقد مقاول فرعي على مشروع.'],
  ])('stay while a record needs them (%#)', async (books, sentence) => {
    await seed(books)
    await expect(deleteSupplier(supplierId)).rejects.toThrow(sentence)
  })

  it.each([
    { expenses: [anExpense({ supplierId, date: DAY })] },
    { closings: [aClosing({ party: 'supplier', partyId: supplierId, date: DAY })] },
  ])('stay while a closed period tells of them (%#)', async (books) => {
    // The records lie on the very day through which the books are closed, so the last day counts
    // as closed too.
    await seed({ ...books, settings: { booksClosedThrough: DAY } })
    await expect(deleteSupplier(supplierId)).rejects.toThrow('الدفاتر مقفلة')
  })

  it('stay while a part of the purchases is still to come', async () => {
    // A purchase that has not arrived yet could be his, so an empty list proves nothing while
    // reading goes on.
    beginFirstLoad(['purchases'])
    await expect(deleteSupplier(supplierId)).rejects.toThrow('لم تكتمل قراءة فواتير الشراء')
  })

  it.each([
    { who: 'is still owed what he was before the books began', books: { entries: [owed('opening')] } },
    {
      who: 'was paid his bill',
      books: { entries: [owed('bill')], expenses: [anExpense({ supplierId, amount: 7_000 })] },
    },
  ])('leave profit and cash as they were where one of them goes who $who', async ({ books }) => {
    await seed(books)
    // Computed from the store at each call, so the figures before the deletion stay as they were
    // and can be compared. For the paid bill, its cost of 7,000 goes with it, and the payment of
    // 7,000, no longer tied to a supplier, takes its place as a cost: profit is the same, and so
    // is cash.
    const figures = () => {
      const journal = journalOfLedger(getData())
      return [balanceSheet(journal).retainedEarnings, balancesOf(journal).get(ACCOUNT.cash)]
    }
    const before = figures()
    await deleteSupplier(supplierId)
    expect(figures()).toEqual(before)
  })

  it('take their account with them, and leave their expenses untied', async () => {
    await seed({
      entries: [aPartyEntry({ party: 'supplier' })],
      closings: [aClosing({ party: 'supplier', partyId: supplierId })],
      expenses: [anExpense({ id: 'a', supplierId }), anExpense({ id: 'b', paidToSupplierId: supplierId })],
      expenseSchedules: [anExpenseSchedule({ paidToSupplierId: supplierId })],
    })
    await continueAs('accountant')
    await deleteSupplier(supplierId)
    expect(getData()).toMatchObject({ suppliers: [], entries: [], closings: [] })
    // The expenses stay, as the money was spent, and equal ones that never named a supplier. Both
    // ties are tried, supplierId and paidToSupplierId.
    expect(getData().expenses).toEqual([anExpense({ id: 'a' }), anExpense({ id: 'b' })])
    // Stricter than a comparison with toEqual, which would let a key with the value undefined
    // pass: the key itself must be gone.
    expect(getData().expenseSchedules?.[0]).not.toHaveProperty('paidToSupplierId')
  })
})

describe('entries', () => {
  // The seeded id is none that putEntry would make up, so finding it again proves that the stored
  // row was rewritten and not joined by another.
  it('keep one opening balance for a party, which no import owns once it is typed anew', async () => {
    const first = {
      id: 'opening',
      createdAt: '2024-01-01T00:00:00.000Z',
      imported: { batch: 'run', at: '2024' },
    }
    await seed({ entries: [aPartyEntry({ ...first, kind: 'opening' })] })
    await setOpeningBalance('customer', 'customer-1', 7_000, DAY)
    const { imported: _, ...typed } = first
    expect(getData().entries).toMatchObject([{ ...typed, amount: 7_000, date: DAY }])
    // The match above overlooks surplus fields, so the missing mark needs a check of its own.
    expect(storedRow('entries', first.id)).not.toHaveProperty('imported')
    // An amount of 0 goes through entryDeletion and not through openingBalance. That puts the row
    // into the trash, from where the next step fetches it with its old id and createdAt.
    await setOpeningBalance('customer', 'customer-1', 0)
    expect(getData().entries).toEqual([])
    await restoreTrash(await trashItems())
    expect(getData().entries).toMatchObject([typed])
  })

  it('bring no second opening balance back', async () => {
    const type = (amount: number) => setOpeningBalance('supplier', 'supplier-1', amount)
    await type(5_000)
    // Both openings of this supplier get the same id. The older createdAt makes sure that they
    // differ in the one thing by which secondOpeningProblem tells them apart.
    const typed = aPartyEntry({ ...getData().entries?.[0], createdAt: '2024-01-01T00:00:00.000Z' })
    await seed({ entries: [typed] })
    await deleteEntry(typed.id)
    await type(7_000)
    await expect(restoreEntry(typed)).rejects.toThrow('رصيد سابق آخر')
    expect(getData().entries).toMatchObject([{ amount: 7_000 }])

    // As the refusal says.
    await deleteEntry(typed.id)
    // Two items now lie in the trash for the same entry id, and the amount picks the older.
    // Restoring it must leave the other one where it is.
    const items = await trashItems()
    await restoreTrash(items.filter(({ amount }) => amount === 5_000))
    expect(getData().entries).toEqual([typed])
    expect(await trashItems()).toMatchObject([{ amount: 7_000 }])
  })

  // Each row is a title, a write that returns the entry's id, a field and its expected value. The
  // bank account depends on the direction that addCredit derives: -5 for a customer and 5 for a
  // supplier are money in, where a card drops the account given; 5 for a customer is money out and
  // keeps it.
  it.each<[string, () => Promise<string | undefined>, string, unknown]>([
    [
      'card takings',
      () => addCredit('customer', 'c', -5, DAY, '', { method: 'card', bankAccountId: 'sahel' }),
      'bankAccountId',
      undefined,
    ],
    [
      'a card payout',
      () => addCredit('customer', 'c', 5, DAY, '', { method: 'card', bankAccountId: 'sahel' }),
      'bankAccountId',
      'sahel',
    ],
    [
      'what a supplier gives back',
      () => addCredit('supplier', 's', 5, DAY, '', { method: 'card', bankAccountId: 'sahel' }),
      'bankAccountId',
      undefined,
    ],
    [
      'a bill for goods',
      () => addSupplierBill('s', 5, DAY, '', { stockPurchase: true, categoryId: 'rent' }),
      'categoryId',
      undefined,
    ],
    ['another bill', () => addSupplierBill('s', 5, DAY, '', { categoryId: 'rent' }), 'categoryId', 'rent'],
    [
      'a difference at home',
      async () => {
        await addExchangeDifferences('s', [{ amount: 5, currency: 'LYD' }], DAY, '', 'fx')
        // addExchangeDifferences returns nothing, so the id is put together here as it does
        // itself. The id names the home currency although the entry leaves its currency field out.
        return 'fx-LYD'
      },
      'currency',
      undefined,
    ],
    ['an adjustment', () => addAdjustment('customer', 'c', -5, DAY, ' خصم '), 'note', 'خصم'],
  ])('of %s keep what applies', async (_what, write, field, value) => {
    const entry = storedRow('entries', (await write()) ?? '')
    // Proves that the entry was written at all. Without it, a row that expects undefined would
    // also pass for an entry that does not exist.
    expect(entry).toMatchObject({ date: DAY })
    expect(new Map(Object.entries(entry ?? {})).get(field)).toBe(value)
  })

  it('are not written for nothing, nor into a closed period', async () => {
    await seed({ settings: { booksClosedThrough: DAY } })
    // The amount turns these away before the period is asked about: 0 and NaN both count as
    // nothing, and -5 is not above 0. So they resolve quietly, while the proper amount below is
    // refused.
    await Promise.all([
      addCredit('customer', 'c', 0),
      addSupplierBill('s', -5),
      addAdjustment('customer', 'c', Number.NaN),
    ])
    await expect(addAdjustment('customer', 'c', 5, DAY)).rejects.toThrow('الدفاتر مقفلة')
    expect(getData().entries).toEqual([])
  })

  it('reopen their cheque and void their receipt when deleted; a restore lifts the void', async () => {
    const entry = aPartyEntry({ receiptNumber: 12 })
    await seed({ entries: [entry], cheques: [aCheque({ status: 'cleared', paymentId: entry.id })] })
    expect(await deleteEntry(entry.id)).toEqual(entry)
    // The cheque names the entry by paymentId and waits for its money again. The receipt's number
    // stays on record as a void, as text and not as a number.
    expect(getData()).toMatchObject({ cheques: [{ status: 'pending' }], voids: [{ number: '12' }] })
    await restoreEntry(entry)
    expect(getData()).toMatchObject({ entries: [entry], voids: [], trail: [] })
  })
})

describe('credit', () => {
  // An opening below 0 is credit, here 14,000 against two sales of 10,000 each. The newer sale is
  // seeded first, so that the order of the rows cannot pass for the order of the dates.
  beforeEach(() =>
    seed({
      entries: [aPartyEntry({ kind: 'opening', amount: -14_000 })],
      invoices: [anInvoice({ id: 'new', date: '2024-05-09' }), anInvoice({ id: 'old', date: '2024-05-01' })],
    }),
  )

  it('fills the oldest sale first, until it runs out', async () => {
    // The older sale takes its full 10,000, which leaves 4,000 for the newer one.
    expect(await applyCreditToInvoices('customer-1')).toBe(14_000)
    expect(Object.fromEntries(getData().payments?.map((row) => [row.invoiceId, row.amount]) ?? [])).toEqual({
      old: 10_000,
      new: 4_000,
    })
  })

  it('pays one sale no more than was asked, is owed or is left', async () => {
    const spend = (id: string, asked?: number) => applyCreditToInvoice('customer-1', id, asked)
    // The four take turns in the order of the calls. The first takes the 3,000 asked for, the
    // second the 7,000 still owed on the same sale, the third finds no sale and takes 0, and the
    // last gets the 4,000 left of the 14,000.
    expect(await Promise.all([spend('old', 3_000), spend('old'), spend('gone'), spend('new')])).toEqual([
      3_000, 7_000, 0, 4_000,
    ])
  })

  it('is paid back once, however much and however often it is asked for', async () => {
    // The first refund is cut down to the 14,000 there is. The second has no id in common with it
    // and finds nothing left, hence undefined.
    const refunds = await Promise.all([
      refundCustomerCredit('customer-1', 99_000),
      refundCustomerCredit('customer-1', 99_000),
    ])
    expect(refunds[1]).toBeUndefined()
    expect(storedRow('entries', refunds[0]?.entryId ?? '')).toMatchObject({
      amount: 14_000,
      note: 'ردّ رصيد نقدًا',
    })
    expect(creditOf('customer-1')).toBe(0)
  })

  it('is paid back in part once, however often the form is pressed', async () => {
    // After 5,000 there is still credit for a second refund, so running out cannot stop it as
    // above. The shared groupId does: the second press returns the first one's result, and 9,000
    // remain instead of 4,000.
    const press = () =>
      refundCustomerCredit('customer-1', 5_000, 'cash', DAY, undefined, { groupId: 'made by the form' })
    const [first, second] = await Promise.all([press(), press()])
    expect(second).toEqual(first)
    expect(creditOf('customer-1')).toBe(9_000)
  })
})
