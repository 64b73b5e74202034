/*
 * Checks how records of many collections become one activity feed, newest first, and how that feed
 * is labelled, filtered and cut to a number of days. An item's id tells what happened and to which
 * record, so comparing the ids in order checks both the choice of items and their sorting.
 * Fixtures fill in what a case does not name, and some expectations rest on those defaults.
 */
import { aShift } from '@/core/money/testing/fixtures'
import { aContract, aHold } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoice, aPartyEntry, aPayment, aVoid } from '@/core/sales/testing/fixtures'
import { aStockMove } from '@/core/stock/testing/fixtures'
import { DAY_MS } from '@/core/values/days'
import { activityOf, activityPeople, activityWindow, filterActivity } from './feed'
import { ACTIVITY_COLLECTIONS, ACTIVITY_KINDS, type ActivityBooks } from './kinds'
import { activityLabel } from './labels'

const EARLY = '2024-05-07T08:00:00.000Z'
const LATE = '2024-05-07T09:00:00.000Z'

describe('activityOf', () => {
  // One record can give two items, a creation and an edit, or none at all, like the customer
  // without any stamp. Entries and stock moves that merely mirror another record stay out, while a
  // write-off shows. In the last case four items share one time: they come out as invoices,
  // payments, voids and trail, although `books` names them in another order.
  it.each<{ why: string; books: ActivityBooks; ids: string[] }>([
    {
      why: 'an edit stands before the creation',
      books: { customers: [aCustomer({ id: 'c', createdAt: EARLY, updatedAt: LATE })] },
      ids: ['edit:customers:c', 'create:customers:c'],
    },
    {
      why: 'the stamp of the first write is no edit',
      books: { customers: [aCustomer({ id: 'c', createdAt: EARLY, updatedAt: EARLY })] },
      ids: ['create:customers:c'],
    },
    {
      why: 'without a creation time, only the edit is known',
      books: { customers: [aCustomer({ id: 'c', updatedAt: LATE }), aCustomer({ id: 'unstamped' })] },
      ids: ['edit:customers:c'],
    },
    {
      why: 'a shift began when it was opened, unless its creation time is empty',
      books: { shifts: [aShift({ id: 's' }), aShift({ id: 'blank', createdAt: '' })] },
      ids: ['create:shifts:s'],
    },
    {
      why: 'records that mirror another are silent',
      books: {
        entries: [
          aPartyEntry({ kind: 'credit', createdAt: EARLY }),
          aPartyEntry({ kind: 'bill', returnId: 'r', createdAt: EARLY }),
          aPartyEntry({ id: 'given back', party: 'supplier', amount: 5_000, createdAt: EARLY }),
        ],
        stockMoves: [
          aStockMove({ createdAt: EARLY }),
          aStockMove({ id: 'm', writeOff: 'damaged', createdAt: EARLY }),
        ],
      },
      ids: ['create:entries:given back', 'create:stockMoves:m'],
    },
    {
      why: 'a tie keeps the order of gathering, and a deletion without a time comes last',
      books: {
        voids: [aVoid({ id: 'untimed', deletedAt: undefined }), aVoid({ id: 'v', deletedAt: EARLY })],
        trail: [
          { id: 't', action: 'delete', at: EARLY, by: 'a', coll: 'customers', docId: 'c', label: 'سالم' },
        ],
        payments: [aPayment({ id: 'p', createdAt: EARLY })],
        invoices: [anInvoice({ id: 'i', createdAt: EARLY })],
      },
      ids: ['create:invoices:i', 'create:payments:p', 'void:v', 'trail:t', 'void:untimed'],
    },
  ])('$why', ({ books, ids }) => {
    expect(activityOf(books).map(({ id }) => id)).toEqual(ids)
  })

  it('sends records without a page to their invoice or project', () => {
    const items = activityOf({
      contracts: [aContract({ id: 'villa', createdAt: EARLY })],
      projectHolds: [
        aHold({ invoiceId: 'claim', createdAt: EARLY }),
        aHold({ projectId: 'shop', createdAt: EARLY }),
      ],
    })
    // A contract opens the project that has the contract's own id. A hold opens its invoice where
    // it names one, and otherwise its project.
    expect(items.map(({ opens }) => opens)).toEqual([
      { coll: 'projects', id: 'villa' },
      { coll: 'invoices', id: 'claim' },
      { coll: 'projects', id: 'shop' },
    ])
  })

  it('files a deleted voucher under the records it came from', () => {
    // The kind of the void decides its collection: a payout belongs to the expenses. The party
    // becomes the detail, and whoever deleted it becomes the person of the item.
    const [item] = activityOf({
      voids: [aVoid({ kind: 'payout', number: '7', party: 'سالم', deletedBy: 'a' })],
    })
    expect(item).toMatchObject({ coll: 'expenses', label: 'إيصال صرف #7', detail: 'سالم', by: 'a' })
  })
})

describe('activityLabel', () => {
  it('names a payment after its invoice, with the number last', () => {
    // The payment does not carry the number B-12, so the label has to find the invoice in `books`.
    const books = { invoices: [anInvoice({ number: 'B-12' })] }
    expect(activityLabel('payments', aPayment(), books)).toEqual({
      label: 'دفعة على فاتورة #B-12',
      detail: 'سالم',
    })
  })

  it('has words for the barest record of every kind that the filter offers', () => {
    // Both lists are copies before they are sorted, so the shared constants keep their order. A
    // collection that the filter lacks, or the other way round, fails here.
    expect([...ACTIVITY_COLLECTIONS].sort()).toEqual(ACTIVITY_KINDS.map(({ value }) => value).sort())
    for (const coll of [...ACTIVITY_COLLECTIONS, 'pfTxns'] as const) {
      // Latin letters, digits and the number sign are outside this range, so a label that shows
      // "undefined" or a # without its number fails, as does an empty one.
      expect(activityLabel(coll, { id: 'bare' }, {}).label).toMatch(/^[\u0621-\u0652 ]+$/)
    }
  })
})

describe('reading the feed', () => {
  const items = activityOf({
    customers: [
      aCustomer({
        createdAt: EARLY,
        createdBy: 'ali',
        createdByName: 'علي',
        updatedAt: LATE,
        updatedBy: 'ali',
      }),
    ],
    invoices: [anInvoice({ createdAt: EARLY, createdBy: 'huda', createdByName: ' هدى ' })],
  })

  it('lists each person once, under the name of his newest item', () => {
    // The newest item of the first person is the edit, which carries no name, so the general word
    // for a member is used although his older item names him. The second name loses the spaces
    // around it.
    expect(activityPeople(items)).toEqual([
      { uid: 'ali', name: 'عضو' },
      { uid: 'huda', name: 'هدى' },
    ])
  })

  it('filters by all that is given', () => {
    // An empty `coll` filters nothing, and the edit by the same person is left out because of its
    // action.
    expect(filterActivity(items, { by: 'ali', action: 'create', coll: '' })).toMatchObject([
      { coll: 'customers' },
    ])
    // Without a filter the very same array comes back, not a copy.
    expect(filterActivity(items, {})).toBe(items)
  })

  it('keeps an item until the last millisecond of the window', () => {
    // Exactly 90 days after EARLY everything is still shown. One millisecond later both creations
    // drop out, the edit made an hour after them stays, and `older` tells that something was left
    // out.
    const edge = Date.parse(EARLY) + 90 * DAY_MS
    expect(activityWindow(items, 90, edge)).toEqual({ shown: items, older: false })
    expect(activityWindow(items, 90, edge + 1)).toEqual({ shown: [items[0]], older: true })
  })
})
