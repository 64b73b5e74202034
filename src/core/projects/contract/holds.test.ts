/*
 * Checks how the money a client holds back is worked out from two sources, the marked lines on
 * documents and the hold rows stored beside them. Where a document has rows they win, and its line
 * stands in while there are none. The sums per project, customer or business build on that rule,
 * and returns undo what they take back. The last checks cover the two sources falling out of step:
 * amounts that differ, and rows whose document is gone.
 */
import { aClaim, aHold, aRelease } from '@/core/projects/testing/fixtures'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { anInvoice, anInvoiceLine, aPartyEntry } from '@/core/sales/testing/fixtures'
import { heldFor, holdDrift, holdIndex, orphanHolds, retentionAfterEdit } from './holds'

/**
 * The line on this claim says 400. Rows below use other amounts, so a result shows which source
 * was read.
 */
const claim = aClaim(10_000, 400)
const invoiceId = claim.id

// Rows that sum to 0 still beat the line, and the claim then has no entry at all instead of an
// entry of 0. A supplier's row is passed over, so the line's 400 stands.
describe('holdIndex', () => {
  it.each([
    { why: 'its line while no row has arrived', holds: undefined, held: 400 },
    { why: 'its rows before its line', holds: [aHold({ invoiceId, amount: 500 })], held: 500 },
    { why: 'nothing where its rows sum to 0', holds: [aHold({ invoiceId, amount: 0 })], held: undefined },
    { why: "nothing of a supplier's row", holds: [aHold({ invoiceId, party: 'supplier' })], held: 400 },
    {
      why: 'nothing once a row makes it a release',
      holds: [aHold({ invoiceId, kind: 'release' })],
      held: undefined,
    },
  ])('holds on a claim $why', ({ holds, held }) => {
    expect(holdIndex([claim], holds).retention.get(invoiceId)).toBe(held)
  })

  // There are no rows here, so the release is recognised by its line alone. The quote carries a
  // retention line of 50 that must not count.
  it('knows a release by its line, and holds nothing on a quote', () => {
    const index = holdIndex([aRelease(300), aClaim(1_000, 50, { type: 'quote' })], [])
    expect(index).toEqual({ retention: new Map(), releases: new Set(['release-1']) })
  })
})

describe('heldFor', () => {
  const invoices = [
    claim,
    aRelease(150),
    aClaim(5_000, 250, { id: 'elsewhere', projectId: 'project-2' }),
    aClaim(5_000, 70, { id: 'of-another', projectId: 'project-3', customerId: 'customer-2' }),
  ]

  // The release of 150 belongs to project-1 and falls under all three filters. The customer's
  // claims make 400 + 250 = 650, and the other customer's 70 brings the business to 720.
  it.each([
    { whose: 'a project', filter: { projectId: 'project-1' }, retained: 400 },
    { whose: 'a customer', filter: { customerId: 'customer-1' }, retained: 650 },
    { whose: 'the business', filter: {}, retained: 720 },
  ])("takes a release's total off what is held of $whose", ({ filter, retained }) => {
    expect(heldFor(filter, invoices, [])).toEqual({ retained, released: 150, held: retained - 150 })
  })

  it("goes by a release's row where it has one, and never below 0", () => {
    // The row says 900 where the line says 150. 400 - 900 would be below 0, so held stops at 0.
    const holds = [aHold({ kind: 'release', invoiceId: 'release-1', amount: 900 })]
    expect(heldFor({ projectId: 'project-1' }, invoices, holds)).toEqual({
      retained: 400,
      released: 900,
      held: 0,
    })
  })
})

describe('a return', () => {
  // Takes back half the claim: 5,000 of the 10,000 of work, and with it 200 of the 400 held. The
  // retention line is negative, as it is deducted from the work.
  const half = anInvoice({
    id: 'back',
    type: 'return',
    items: [
      anInvoiceLine({ unitPrice: 5_000, sourceId: claim.id, sourceLine: 0 }),
      anInvoiceLine({ unitPrice: -200, hold: 'retention', sourceId: claim.id, sourceLine: 1 }),
    ],
  })

  it('lowers what is held, until it is deleted', () => {
    // Calling it with no returns stands for a deleted return. The 400 comes back because the sum
    // is taken from the documents passed in.
    const heldWith = (...returns: InvoiceRecord[]) =>
      heldFor({ projectId: 'project-1' }, [claim, ...returns], []).held
    expect([heldWith(half), heldWith()]).toEqual([200, 400])
  })

  // The return cancels the whole 150, so released falls to 0 and the full 400 is held again.
  it('of a release holds the money again', () => {
    const items = [anInvoiceLine({ unitPrice: 150, hold: 'release', sourceId: 'release-1', sourceLine: 0 })]
    const back = anInvoice({ id: 'back', type: 'return', items })
    expect(heldFor({}, [claim, aRelease(150), back], [])).toEqual({ retained: 400, released: 0, held: 400 })
  })
})

// 0 and undefined differ: 0 means the sale held money and no longer does, undefined that there was
// no retention line before or after the edit.
it.each([
  { edit: 'with its line', before: claim, after: aClaim(10_000, 300), holds: 300 },
  { edit: 'that lost its line', before: claim, after: anInvoice(), holds: 0 },
  { edit: 'that never had one', before: anInvoice(), after: anInvoice(), holds: undefined },
])('an edited sale $edit holds $holds', ({ before, after, holds }) => {
  expect(retentionAfterEdit(before, after)).toBe(holds)
})

// Only the first claim differs, with 500 in its row against 400 on its line. A line without a row
// and a row without a line are not drift, since there is nothing to compare.
it('reports drift only where a claim has both rows and a line, and they differ', () => {
  const invoices = [
    claim,
    aClaim(9_000, 500, { id: 'agrees' }),
    aClaim(900, 5, { id: 'no-row' }),
    anInvoice({ id: 'no-line' }),
  ]
  const holds = [invoiceId, 'agrees', 'no-line'].map((id) => aHold({ invoiceId: id, amount: 500 }))
  expect(holdDrift(invoices, holds)).toEqual([{ invoiceId, recorded: 500, onInvoice: 400 }])
  expect(holdDrift(invoices, holds, 'project-2')).toEqual([])
})

// A row tied to an entry is judged by that entry: lost-entry is listed although its invoice still
// exists. Rows of a supplier or of another project stay out of the list.
it("lists the client's rows whose document is gone", () => {
  const holds = [
    aHold({ id: 'on-sale', invoiceId }),
    aHold({ id: 'lost-sale', invoiceId: 'gone' }),
    aHold({ id: 'on-entry', kind: 'fund', entryId: 'entry-1' }),
    aHold({ id: 'lost-entry', kind: 'advance', entryId: 'gone', invoiceId }),
    aHold({ id: 'of-supplier', party: 'supplier' }),
    aHold({ id: 'elsewhere', projectId: 'project-2' }),
  ]
  const orphans = orphanHolds(holds, [claim], [aPartyEntry()], 'project-1')
  expect(orphans.map(({ id }) => id)).toEqual(['lost-sale', 'lost-entry'])
})
