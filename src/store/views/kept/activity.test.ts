/*
 * Holds the kept activity feed against one made anew from the same books, after each step of a
 * random history. A step puts or removes one record and may switch the business type, and the feed
 * is asked for at once, so an item left stale by one mending fails there or is carried into the
 * next.
 */
import fc from 'fast-check'

import { type ActivityItem, activityOf } from '@/core/activity/feed'
import type { ActivityBooks } from '@/core/activity/kinds'
import type { StoredRecord } from '@/core/records/record'
import { rewritten } from '@/core/records/testing/rewritten'
import { aCustomer, anInvoice, aPartyEntry, aPayment, aVoid } from '@/core/sales/testing/fixtures'
import { keptActivity } from './activity'

const MAKERS = {
  customers: (version: string) => aCustomer({ name: version }),
  // The ids made below look like `customers-2`, so an entry of version 2 names a customer that may
  // exist, change or be gone.
  entries: (version: string) => aPartyEntry({ kind: 'opening', partyId: `customers-${version}` }),
  invoices: (version: string) => anInvoice({ number: version }),
  payments: (version: string) => aPayment({ invoiceId: `invoices-${version}` }),
  voids: (version: string) => aVoid({ number: version }),
}

const digit = fc.constantFrom('1', '2', '3')

const change = fc.record({
  name: fc.constantFrom(...(Object.keys(MAKERS) as (keyof typeof MAKERS)[])),
  place: digit,
  version: fc.option(digit),
  day: digit,
  businessType: fc.constantFrom('retail', 'retail', 'retail', 'gym'),
})

const byItsId = (items: readonly ActivityItem[]) => new Map(items.map((item) => [item.id, item]))

/**
 * Leaves out the id, so two items of the same time and collection may stand in either order; the
 * map by id compares their content.
 */
const orderOf = (items: readonly ActivityItem[]) => items.map(({ at, coll }) => `${at} ${coll}`)

it('tells what a feed made anew tells, while records and those that they name come, change and go', () => {
  fc.assert(
    fc.property(fc.array(change, { maxLength: 40, size: 'max' }), (changes) => {
      let books: ActivityBooks = {}
      for (const { name, place, version, day, businessType } of changes) {
        const id = `${name}-${place}`
        const createdAt = `2024-05-0${day}T08:00:00.000Z`
        // `fc.option` gives null at times, and that removes the record. Otherwise place 1 and
        // version 2 of a customer put `customers-1` with the name 2.
        const writes = version ? { put: [{ ...MAKERS[name](version), id, createdAt }] } : { removed: [id] }
        const rows = rewritten<StoredRecord>(books[name] ?? [], writes)
        books = { ...books, settings: { businessType }, [name]: rows }

        const [kept, fresh] = [keptActivity(books), activityOf(books)]
        expect([byItsId(kept), orderOf(kept)]).toEqual([byItsId(fresh), orderOf(fresh)])
      }
    }),
  )
})
