/*
 * Checks what became of a client's advance: how much was received, taken back by the project's
 * sales, left, and no longer covered by his credit. An advance lives in two records, a hold on the
 * project and the entry on his account that it names by `entryId`; negative entries raise his
 * credit. The cases share one hold of 1,000 and vary the entries, invoices and payments around it.
 */
import { aContract, aHold, aProject } from '@/core/projects/testing/fixtures'
import { anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { advanceFigures } from './advances'

const project = aProject({ contractValue: 10_000 })
const advance = aHold({ kind: 'advance', entryId: 'entry-1', amount: 1_000 })

describe('advanceFigures', () => {
  // The smaller of the two records counts: 1,000 against an entry of 800 gives 800, and a hold
  // whose entry is gone gives 0.
  it.each([
    { why: 'its row', entries: [aPartyEntry({ amount: -5_000 })], received: 1_000 },
    { why: 'a smaller entry', entries: [aPartyEntry({ amount: -800 })], received: 800 },
    { why: 'an entry that was deleted', entries: [], received: 0 },
  ])('counts an advance for no more than $why', ({ entries, received }) => {
    expect(advanceFigures(project, undefined, { entries, holds: [advance] }).received).toBe(received)
  })

  it('tells credit taken back on the project from credit spent elsewhere', () => {
    const figures = advanceFigures(project, aContract({ advance: { pct: 20 } }), {
      holds: [advance],
      invoices: [anInvoice({ projectId: project.id }), anInvoice({ id: 'elsewhere' })],
      payments: [
        aPayment({ amount: 300, fromBalance: true }),
        aPayment({ amount: 5_000 }),
        aPayment({ amount: 500, fromBalance: true, invoiceId: 'elsewhere' }),
      ],
      entries: [aPartyEntry({ amount: -1_000 }), aPartyEntry({ id: 'spent', amount: 800, batchId: 'paid' })],
    })
    // His credit is 1,000 - 800 = 200. That suggests 800 was taken back, but sales of this project
    // took only 300 from credit, so 700 is left and 500 of it is missing. The entry of 800 has a
    // `batchId`, so it explains none of that, and all 500 counts as used elsewhere.
    const [recovered, left, missing] = [300, 700, 500]
    expect(figures).toMatchObject({
      agreed: 2_000,
      received: 1_000,
      recovered,
      left,
      missing,
      usedElsewhere: 500,
    })
  })

  // In each case his credit is 300 short of the advance, yet no sale of the project was paid from
  // it, so all 1,000 is left. The entry of 300 has no `batchId` and accounts for the whole gap.
  it.each([
    { why: 'he got some of it back', entry: aPartyEntry({ id: 'back', amount: 300 }) },
    { why: 'he owed that much before', entry: aPartyEntry({ id: 'old', kind: 'opening', amount: 300 }) },
    {
      why: 'he did, and goods got cheaper after their price was given back',
      entry: aPartyEntry({ id: 'old', kind: 'opening', amount: 300 }),
      invoices: [
        anInvoice({ id: 'sale', projectId: project.id, total: 100 }),
        anInvoice({ id: 'back', projectId: project.id, total: 100, type: 'return' }),
      ],
      payments: [aPayment({ invoiceId: 'sale', amount: 200 }), aPayment({ invoiceId: 'back', amount: 200 })],
    },
  ])('calls nothing used elsewhere where $why', ({ entry, ...documents }) => {
    const entries = [aPartyEntry({ amount: -1_000 }), entry]
    const figures = advanceFigures(project, undefined, { ...documents, holds: [advance], entries })
    expect(figures).toMatchObject({ left: 1_000, missing: 300, usedElsewhere: 0 })
  })

  it('stays with the client who paid it when the project is given to another', () => {
    const lists = { holds: [advance], entries: [aPartyEntry({ amount: -1_000 })] }
    // The entry still names the first client, so its `partyId` no longer matches and nothing
    // counts as received.
    const figures = advanceFigures({ ...project, customerId: 'customer-2' }, undefined, lists)
    expect(figures).toMatchObject({ received: 0, missing: 0 })
  })

  it('is no less used where another claim was paid more than it asks for', () => {
    const claim = anInvoice({ projectId: project.id, total: 300 })
    const figures = advanceFigures(project, undefined, {
      holds: [advance],
      invoices: [claim, { ...claim, id: 'corrected' }],
      payments: [
        aPayment({ amount: 300, fromBalance: true }),
        aPayment({ amount: 500, invoiceId: 'corrected' }),
      ],
      entries: [aPartyEntry({ amount: -1_000 }), aPartyEntry({ id: 'spent', amount: 300 })],
    })
    // The extra 200 on the corrected claim may raise his credit, but `recovered` can't fall below
    // the 300 that the first claim took from it.
    expect(figures).toMatchObject({ recovered: 300, left: 700 })
  })

  it('has the part back that a claim took which was returned', () => {
    const claim = anInvoice({ projectId: project.id, total: 3_000 })
    // The return copies the claim's project and total and points to it by `returnOfId`. So the 300
    // that the claim took counts as given back, though the entry that spent it stays on his
    // account.
    const figures = advanceFigures(project, undefined, {
      holds: [advance],
      invoices: [claim, anInvoice({ ...claim, id: 'back', type: 'return', returnOfId: claim.id })],
      payments: [aPayment({ amount: 300, fromBalance: true })],
      entries: [aPartyEntry({ amount: -1_000 }), aPartyEntry({ id: 'spent', amount: 300 })],
    })
    expect(figures).toMatchObject({ recovered: 0, left: 1_000, usedElsewhere: 0 })
  })
})
