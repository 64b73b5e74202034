/*
 * Checks which steps each trade gets, in what order, which count as done, and where they lead. The
 * builders are called directly with small hand-made books, and nothing is rendered. The modules
 * come from the real modulesFor, so a change to a trade's default modules can break these tests
 * even when no builder has changed. The helpers below reduce a step list to ids or a target, so
 * that most expectations do not hang on the Arabic wording.
 */
import { aProject } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { BUSINESS_TYPES } from '@/core/trade/businessTypes'
import { modulesFor } from '@/core/trade/modules'
import { aLease, aPriceList, aProperty } from '@/core/trade/testing/fixtures'
import { hasChecklist } from './checklists'
import { contractingChecklist } from './contractingChecklist'
import { foodChecklist } from './foodChecklist'
import { retailChecklist } from './retailChecklist'
import { servicesChecklist } from './servicesChecklist'
import type { ChecklistStep } from './step'
import { wholesaleChecklist } from './wholesaleChecklist'

const modulesOf = (businessType: string) => modulesFor({ businessType })

/**
 * An undefined list stays undefined here, so a checklist that is still loading cannot pass for an
 * empty one.
 */
const idsOf = (steps: readonly ChecklistStep[] | undefined) => steps?.map(({ id }) => id)

const doneIn = (steps: readonly ChecklistStep[] | undefined) =>
  steps?.filter(({ done }) => done).map(({ id }) => id)

/**
 * Undefined means that the step was not offered or that there is no list at all.
 */
const goOf = (steps: readonly ChecklistStep[] | undefined, id: string) =>
  steps?.find((step) => step.id === id)?.go

it('has first steps for every trade on offer', () => {
  // Comparing the leftovers with an empty array, rather than asking for true, makes a failure
  // print the trades that lack steps.
  expect(BUSINESS_TYPES.filter(({ id }) => !hasChecklist(id))).toEqual([])
  // It follows that 'personal' is not in BUSINESS_TYPES, or the expectation above would fail.
  expect(hasChecklist('personal')).toBe(false)
})

describe('a shop', () => {
  it('begins with a style and its sizes where it sells clothes', () => {
    // No books are passed, so nothing is done, yet the steps are all listed. 'style' takes the
    // place of 'product' because clothing has the variants module.
    const steps = retailChecklist({ type: 'clothing', modules: modulesOf('clothing') })
    expect(idsOf(steps)).toEqual(['style', 'purchase', 'sale', 'promotion'])
    // The first argument of `path` comes out as `native`. With variants the purchase is entered by
    // size, not at '/purchase'.
    expect(goOf(steps, 'purchase')).toMatchObject({ native: '/size-run' })
  })

  it('speaks of medicine in a pharmacy, and sees what the books hold', () => {
    // One product with one pack ticks two steps: 'product' needs a row in the catalog, 'packs' a
    // product whose pack list is not empty.
    const catalog = [aProduct({ packs: [{ unit: 'علبة', per: 10, price: 9_000 }] })]
    // A quote is no sale, since hasSale accepts only the type 'sale'. The sale step must therefore
    // be missing from the done ones below.
    const invoices = [anInvoice({ type: 'quote' })]
    const steps = retailChecklist({ type: 'pharmacy', modules: modulesOf('pharmacy'), catalog, invoices })
    expect(steps.slice(0, 2).map(({ label }) => label)).toEqual(['أضف أدويتك', 'أضف العلبة والشريط'])
    expect(doneIn(steps)).toEqual(['product', 'packs'])
  })
})

describe('a wholesaler', () => {
  // These three are empty but loaded. Each case spreads its own lists over them.
  const books = { customers: [], invoices: [], catalog: [] }

  // Each pair differs in one detail that decides the step: credit already held is not new money,
  // an entry of -5,000 needs a method to count as collected, and a price list for a single
  // customer is not a price group.
  it.each([
    { what: 'a payment out of credit', payments: [aPayment({ fromBalance: true })], done: [] },
    { what: 'a payment', payments: [aPayment()], done: ['collect'] },
    { what: 'money on account', entries: [{ amount: -5_000, method: 'cash' }], done: ['collect'] },
    { what: 'credit without money', entries: [{ amount: -5_000 }], done: [] },
    { what: 'a list for one customer', priceLists: [aPriceList({ kind: 'customer' })], done: [] },
    { what: 'a list for a group', priceLists: [aPriceList()], done: ['prices'] },
  ])('with $what has done $done', ({ entries, done, what: _, ...lists }) => {
    // A case without entries leaves `credits` undefined, which stands for a list that was not
    // given.
    const credits = entries?.map((fields) => aPartyEntry({ kind: 'credit', ...fields }))
    const steps = wholesaleChecklist(modulesOf('wholesale'), { ...books, ...lists, entries: credits })
    expect(doneIn(steps)).toEqual(done)
  })

  it('has no steps while its lists are loading', () => {
    // One undefined list is enough to hold back the whole checklist.
    expect(wholesaleChecklist(modulesOf('wholesale'), { ...books, customers: undefined })).toBeUndefined()
  })
})

describe('a bakery', () => {
  it('buys and bakes before it sells', () => {
    const counts = { zones: 0, apps: 0, produced: false }
    const steps = foodChecklist({ type: 'bakery', modules: modulesOf('bakery'), ...counts })
    // The builder writes 'purchase' after 'customer', so this order proves the bakery's own
    // sorting. The list also shows that a bakery has no delivery modules by default.
    expect(idsOf(steps)).toEqual(['items', 'packs', 'purchase', 'production', 'sale', 'customer', 'staff'])
  })
})

describe('whoever works on projects', () => {
  const older = aProject({ id: 'older', openedAt: '2026-01-01' })
  // It was opened after the other, so a choice by date alone would wrongly pick it.
  const closed = aProject({ id: 'closed', openedAt: '2026-03-01', closedAt: '2026-03-05' })
  const nothing = { invoices: [], payments: [], entries: [], tranches: [], employees: [] }

  it('is led on with the open project that he opened last', () => {
    const modules = modulesOf('services')
    // The quote names a project and the other invoice names none, so neither ticks 'invoice'.
    const invoices = [anInvoice({ type: 'quote', projectId: 'older' }), anInvoice({ id: 'b' })]
    const steps = servicesChecklist('services', { ...nothing, modules, invoices, projects: [older, closed] })
    expect(doneIn(steps)).toEqual(['quote', 'project'])
    expect(goOf(steps, 'plan')).toEqual({ to: 'project', projectId: 'older' })
    expect(goOf(steps, 'invoice')).toMatchObject({ to: 'invoiceNew', projectId: 'older' })
  })

  it('needs no schedule of payments where the client funds the work', () => {
    const modules = modulesOf('contracting')
    const projects = [aProject({ funding: 'client' })]
    // There are no tranches and no contracts here. The client's funding alone ticks 'plan'.
    expect(doneIn(contractingChecklist({ modules, projects }))).toEqual(['project', 'plan'])
    // The builder sets projectId to undefined when there is no project. toEqual treats that as
    // absent, where toStrictEqual would not.
    expect(goOf(contractingChecklist({ modules, projects: [] }), 'labour')).toEqual({ to: 'labour' })
  })
})

describe('a landlord', () => {
  const books = { units: [], payments: [], cheques: [], invoices: [], leases: [], customers: [aCustomer()] }

  it('has received rent once an invoice of a lease is paid', () => {
    const modules = modulesOf('rentals')
    // The recurringId is what ties this invoice to the lease. The invoice 'other' below has none.
    const rent = anInvoice({ id: 'rent', recurringId: 'lease-1' })
    const paid = {
      invoices: [rent, anInvoice({ id: 'other' })],
      leases: [aLease()],
      properties: [aProperty()],
    }
    const after = (invoiceId: string) =>
      servicesChecklist('rentals', { ...books, ...paid, modules, payments: [aPayment({ invoiceId })] })
    expect(doneIn(after('other'))).toEqual(['property', 'lease'])
    expect(doneIn(after('rent'))).toEqual(['property', 'lease', 'rent'])
    // There are no units yet, so the step leads to the page of the property that should get them.
    expect(goOf(after('rent'), 'units')).toMatchObject({ native: '/property/property-1' })
  })

  it('has none without the module', () => {
    // All the lists are loaded, so the answer is an empty array and not undefined.
    expect(servicesChecklist('rentals', { ...books, modules: [], properties: [] })).toEqual([])
  })
})
