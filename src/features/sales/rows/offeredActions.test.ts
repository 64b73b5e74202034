/*
 * Pins down which actions each kind of user is offered on each kind of document, and in what
 * order. Every case builds real dues from documents and payments, passes the first document
 * through `offeredActions` and compares the three lists as one string. A change to the order of
 * the menu or of a swipe therefore fails here, just as a missing action does.
 */
import { type DueInvoice, withDues } from '@/core/sales/dues'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { deriveAll } from '@/core/sales/paymentState'
import { anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { type ListUser, offeredActions } from './offeredActions'

const can = capabilitiesOf('owner')
/**
 * The starting point for each case. The fixed day keeps the right to void independent of when the
 * tests run.
 */
const OWNER: ListUser = { can, uid: 'me', isViewing: false, today: '2026-03-10', hasTagSheet: true }

/**
 * What a case leaves out falls back to an unpaid sale of 10,000 with one ordinary line, seen by
 * the owner.
 */
type Case = {
  row: string
  type?: InvoiceRecord['type']
  items?: InvoiceRecord['items']
  /**
   * 10,000 settles the document exactly; left out, the payment is 0 and the whole total stays due.
   */
  paid?: number
  returns?: InvoiceRecord[]
  /**
   * Replaces whole fields of OWNER, so a case that takes one right away has to spread the others
   * back into `can`.
   */
  actor?: Partial<ListUser>
  offers: string
}

// `offers` reads: menu | leading swipe | trailing swipe.
it.each<Case>([
  {
    row: 'an unpaid sale',
    offers: 'share print remind collect tag copy edit void delete | collect share | delete tag',
  },
  { row: 'a paid sale', paid: 10_000, offers: 'share print tag copy edit void delete | share | delete tag' },
  {
    row: 'a sale whose goods have all come back',
    returns: [anInvoice({ id: 'back', type: 'return', returnOfId: 'invoice-1' })],
    offers: 'share print tag copy edit delete | share | delete tag',
  },
  { row: 'a quote', type: 'quote', offers: 'share print copy edit delete | share | delete' },
  {
    row: 'a return still to refund',
    type: 'return',
    offers: 'share print collect tag copy delete | collect share | delete tag',
  },
  {
    row: 'a return, for one who may not take goods back',
    type: 'return',
    actor: { can: { ...can, returnSales: false } },
    offers: 'share print collect tag delete | collect share | delete tag',
  },
  {
    row: "a project's claim, which is not copied",
    items: [anInvoiceLine({ hold: 'retention' })],
    offers: 'share print remind collect tag edit void delete | collect share | delete tag',
  },
  {
    row: 'an unpaid sale, for one who may neither collect nor delete',
    actor: { can: { ...can, managePayments: false, deleteDocuments: false } },
    offers: 'share print remind tag copy edit void | remind share | tag',
  },
  {
    row: 'a paid sale, for one who may change sales and not open their page',
    paid: 10_000,
    actor: { can: { ...can, sell: false } },
    offers: 'share print void delete | share | delete',
  },
  {
    row: 'a sale in a list without tags',
    paid: 10_000,
    actor: { hasTagSheet: false },
    offers: 'share print copy edit void delete | share | delete',
  },
  {
    row: 'a sale while viewing as a member',
    actor: { isViewing: true },
    offers: 'share print remind | remind share | ',
  },
])(
  'offers on $row',
  ({ type = 'sale', items = [anInvoiceLine()], paid = 0, returns = [], actor, offers }) => {
    // The tested document must stay ahead of its returns, because only the first result is
    // examined.
    const documents = [anInvoice({ type, items, total: 10_000 }), ...returns]
    const [invoice] = withDues(deriveAll(documents, [aPayment({ amount: paid })]))
    const { menu, leading, trailing } = offeredActions(invoice as DueInvoice, { ...OWNER, ...actor })
    // An empty list still leaves its separator, which is why the case with no trailing action ends
    // in a bar and a space.
    expect([menu, leading, trailing].map((keys) => keys.join(' ')).join(' | ')).toBe(offers)
  },
)
