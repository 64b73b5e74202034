/** Whatever a shop calls its customers, and however they share their phones: a list never mixes them up. */
import fc from 'fast-check'

import type { Books } from '@/core/books'
import { aCustomer, anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { runThrough } from '@/core/values/pieces'
import { accountsNow } from './accountsNow'
import { planCustomerImport } from './customerPlan'
import { partyWritesOf } from './partyWrites'

/**
 * Fifteen names, many of them the beginning of another, as 'محمد' is of 'محمد الورفلي'.
 */
const anyName = fc
  .tuple(
    fc.constantFrom('سالم', 'علي', 'محمد'),
    fc.constantFrom('', ' علي', ' محمد', ' محمد الورفلي', ' الورفلي'),
  )
  .map((names) => names.join(''))
/**
 * With three phones for up to six people, any list of four or more has to share one.
 */
const anyPerson = fc.record({
  name: anyName,
  phone: fc.constantFrom('0911111111', '0922222222', '0933333333'),
  opening: fc.nat(3),
  sold: fc.constantFrom(0, 0, 5),
})
/**
 * Name and phone together are unique, so one name may have two phones and one phone two names, but
 * no two rows are exactly alike.
 */
const people = fc.uniqueArray(anyPerson, { maxLength: 6, selector: ({ name, phone }) => `${name} ${phone}` })

type Person = {
  readonly name: string
  readonly phone: string
  readonly opening: number
  readonly sold: number
}

/**
 * The position serves as the id of the customer, the entry and the invoice, which ties them
 * together. An opening of 0 makes no entry.
 */
const booksOf = (known: readonly Person[]): Books => ({
  customers: known.map(({ name, phone }, at) => aCustomer({ id: `${at}`, name, phone })),
  entries: known.flatMap(({ opening }, at) =>
    opening ? aPartyEntry({ id: `${at}`, partyId: `${at}`, kind: 'opening', amount: opening * 1_000 }) : [],
  ),
  invoices: known.flatMap(({ sold }, at) =>
    sold ? anInvoice({ id: `${at}`, customerId: `${at}`, total: sold * 1_000 }) : [],
  ),
})

/**
 * A row states the whole debt: an opening of 2 and sales of 5 are listed as "7". Written as the
 * opening beside the invoice of 5, that 7 would make 12.
 */
const listOf = (listed: readonly Person[]) =>
  listed.map(({ name, phone, opening, sold }) => [name, phone, `${opening + sold}`])

/** The books after a list, and who each of its rows was written to. */
function importInto(books: Books, list: readonly string[][]) {
  const accounts = accountsNow(books, 'customer')
  const plan = planCustomerImport([['الاسم', 'الهاتف', 'عليه'], ...list], books.customers, 3, { accounts })
  const run = { today: '2024-05-07', now: '2024-05-07T09:00:00.000Z' }
  const writes = runThrough(partyWritesOf(books, 'customer', plan.rows, run))
  const customers = new Map(books.customers?.map((row) => [row.id, row]))
  const entries = new Map(books.entries?.map((row) => [row.id, row]))
  // Laid over by id in the order of writing, so the last write of a party stands. A write without
  // an opening leaves the stored balance alone.
  for (const { record, opening } of writes) {
    customers.set(record.id, record)
    if (opening) entries.set(opening.id, opening)
  }
  const after: Books = { ...books, customers: [...customers.values()], entries: [...entries.values()] }
  return { after, writes, plan }
}

/**
 * Name and phone stand beside the balance, so a debt that went to the wrong person shows.
 */
function debtsOf(books: Books): string[] {
  const accounts = accountsNow(books, 'customer')
  return (books.customers ?? []).map(({ id, name, phone }) => `${name} ${phone} ${accounts(id).balance}`)
}

it('changes nobody when the books’ own list comes back, in any order', () => {
  // A subarray at least as long as the whole is a reordering that drops nobody.
  const shuffled = people.chain((known) =>
    fc.tuple(fc.constant(known), fc.shuffledSubarray(known, { minLength: known.length })),
  )
  fc.assert(
    fc.property(shuffled, ([known, listed]) => {
      const books = booksOf(known)
      expect(debtsOf(importInto(books, listOf(listed)).after)).toEqual(debtsOf(books))
    }),
    { numRuns: 500 },
  )
})

it('writes each row of any list to whom the plan says, all of what a first list tells, and nothing the second time', () => {
  fc.assert(
    fc.property(people, people, (known, listed) => {
      const list = listOf(listed)
      const { after, writes, plan } = importInto(booksOf(known), list)
      // A write without `replaced` is of a new party, so what was done is held against the planned
      // outcome row by row.
      expect(writes.map(({ replaced }) => (replaced ? 'update' : 'add'))).toEqual(
        plan.rows.map(({ outcome }) => outcome),
      )
      expect(debtsOf(importInto(after, list).after)).toEqual(debtsOf(after))

      // Empty books have no invoices, so the listed figure must come out as the entire balance.
      const first = debtsOf(importInto({}, list).after)
      expect(first).toEqual(list.map(([name, phone, owes]) => `${name} ${phone} ${Number(owes) * 1_000}`))
    }),
    { numRuns: 500 },
  )
})
