/**
 * The screens decide by capability, and the database by collection, role and changed fields. Here the real
 * operations run against the real rules: what a screen offers must land whole, and what it withholds must
 * not land, except for those whom a row names as `unwalled`.
 */

import { clearIssuedCheque, clearReceivedCheque } from '@/books/expenses/clearCheque'
import { deleteCheque, restoreCheque, saveCheque, setChequeStatus } from '@/books/money/cheques'
import { deleteClosing, issueClosingNumber, saveClosing } from '@/books/parties/closings'
import { addPayment, payCustomerAccount } from '@/books/sales/collect'
import { convertQuote } from '@/books/sales/copyInvoice'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { deletePayment } from '@/books/sales/deletePayment'
import { renumberInvoice } from '@/books/sales/invoiceNumber'
import { setInvoicesTag } from '@/books/sales/marks'
import { reducePayments } from '@/books/sales/reducePayments'
import { saleTagNamed } from '@/books/sales/saleTagNamed'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { voidSale } from '@/books/sales/voidSale'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { aCheque } from '@/core/money/testing/fixtures'
import { withDues } from '@/core/sales/dues'
import { deriveAll } from '@/core/sales/paymentState'
import {
  aClosing,
  aCustomer,
  anInvoice,
  anInvoiceLine,
  aPartyEntry,
  aPayment,
  aSupplier,
} from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { type CapabilitySet, capabilitiesFor, type Grants, PERMISSION_GROUPS } from '@/core/team/capabilities'
import { type ShopRole, staffRolesFor } from '@/core/team/membership'
import { gateFor } from '@/core/team/routeGates'
import { mayDelete } from '@/core/trash/targets'
import { isoDay } from '@/core/values/days'
import { type InvoiceActionKey, offeredActions } from '@/features/sales/rows/offeredActions'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { getCapabilities } from '@/store/team/capabilities'
import {
  continueAs,
  openTestBusiness,
  type Seed,
  seed,
  takeRefusedWrites,
  writesAnswered,
} from '@/store/testing/testBusiness'
import { requireShopUid, requireUid } from '@/store/writes/paths'

/**
 * The product is the one that `BOOKS` puts in the catalog. Its stock of 50 covers the three of
 * `sale` and the quantities sold below.
 */
const sugar = (qty: number) => [anInvoiceLine({ productId: 'sugar', qty })]

/** Somebody else sold it and took a part of the money, so no rule for one's own records helps. */
const OTHERS = { createdBy: 'another' }
const sale = anInvoice({ ...OTHERS, items: sugar(3) })
/**
 * Keeps the id of `sale`, so an operation on `sale.id` finds this one once it has been seeded.
 * Only the maker and the day differ. The offer takes it with the uid 'me', which is that of the
 * actor in `onRow`, and the run with the real uid.
 */
const hisSaleOfToday = (uid: string) => ({ ...sale, createdBy: uid, date: isoDay() })
const received = aCheque({ ...OTHERS, partyId: 'customer-1' })
const issued = aCheque({ ...OTHERS, id: 'issued', kind: 'issued', partyId: 'supplier-1' })
const tender = { amount: 10_000, method: 'cash' }

/**
 * The state from which each attempt starts. Whoever is tried has made none of these records, so a
 * write that passes does so by role or grant.
 */
const BOOKS: Seed = {
  customers: [aCustomer(OTHERS)],
  suppliers: [aSupplier(OTHERS)],
  catalog: [aProduct({ ...OTHERS, id: 'sugar', stock: 50 })],
  invoices: [sale, anInvoice({ ...OTHERS, id: 'quote', type: 'quote', number: 'ع-1' })],
  payments: [aPayment(OTHERS)],
  entries: [aPartyEntry({ ...OTHERS, amount: -2_000 })],
  cheques: [received, issued],
  closings: [aClosing(OTHERS)],
}

type Offer = (can: CapabilitySet) => boolean

/**
 * `gateFor` answers with something when a page is closed to this person, so an empty answer means
 * that it is offered.
 */
const page =
  (path: string): Offer =>
  (can) =>
    !gateFor(path, can)

/**
 * Asks the same menu that a row shows. The actor is 'me', while `sale` was made by 'another', so
 * an action that is offered only on one's own sale needs an invoice passed in, as
 * `hisSaleOfToday('me')` is.
 */
const onRow =
  (key: InvoiceActionKey, invoice = sale): Offer =>
  (can) => {
    const actor = { can, uid: 'me', isViewing: false, today: isoDay(), hasTagSheet: true }
    // Derived from an empty list of payments, so the row still owes its whole sum, whatever
    // `BOOKS` holds as paid. If no row comes out, nothing is offered.
    return withDues(deriveAll([invoice], [])).some((unpaid) =>
      offeredActions(unpaid, actor).menu.includes(key),
    )
  }

type Action = {
  readonly to: string
  readonly isOffered: Offer
  /** The collection in which the server shows that it was done. */
  readonly lands: string
  readonly run: () => Promise<unknown>
  /** Done by the owner beforehand. */
  readonly prepare?: () => Promise<unknown>
  /**
   * Whom the screen alone keeps from it. The rules let the office write the books, because most of these
   * look like writes that the same people make by right: a return like a void, a sale like a recurring one.
   */
  readonly unwalled?: readonly ShopRole[]
}

const ACTIONS: readonly Action[] = [
  {
    to: 'sell from stock to a customer who has credit',
    isOffered: page('/new'),
    lands: 'invoices',
    // Only the invoices are compared for this one, but a refusal in any other collection that the
    // sale writes to still fails the test, because `attempt` gathers them all.
    run: () => saveInvoice(anInvoiceInput({ items: sugar(2), initialPaid: 5_000 })),
    unwalled: ['accountant'],
  },
  {
    to: 'sell to a new name',
    isOffered: page('/new'),
    lands: 'customers',
    // Without a customer id there is only the name to go by, so the sale has to make the customer.
    // That is why the customers are compared, not the invoices.
    run: () => saveInvoice(anInvoiceInput({ customerId: undefined, customerName: 'مريم' })),
    unwalled: ['accountant'],
  },
  {
    to: 'turn a quote into a sale',
    isOffered: page('/new'),
    lands: 'invoices',
    run: () => convertQuote('quote'),
    unwalled: ['accountant'],
  },
  {
    to: 'collect on a sale',
    isOffered: onRow('collect'),
    lands: 'payments',
    run: () => addPayment(sale.id, 5_000),
  },
  {
    to: 'collect more than an account owes',
    isOffered: (can) => can.managePayments,
    lands: 'entries',
    run: () => payCustomerAccount('customer-1', 90_000),
  },
  {
    to: 'take goods back and refund them',
    isOffered: page('/return'),
    lands: 'invoices',
    run: () =>
      createCustomerReturn(sale, {
        allocations: [{ invoiceId: sale.id, lineIndex: 0, qty: 1 }],
        refundCash: 5_000,
      }),
    unwalled: ['cashier', 'accountant'],
  },
  {
    to: 'edit a sale down below what was paid',
    isOffered: onRow('edit'),
    lands: 'invoices',
    // Two steps in order: the sale shrinks from 3 to 0.5, then its payments are reduced. If the
    // first is rejected, the second never starts, and the rejection is what `attempt` records.
    run: () =>
      saveInvoice(anInvoiceInput({ id: sale.id, items: sugar(0.5) })).then(() =>
        reducePayments(sale.id, 5_000),
      ),
  },
  {
    to: 'void the sale of another',
    isOffered: onRow('void'),
    lands: 'payments',
    run: () => voidSale(sale.id, 'غلط'),
    unwalled: ['cashier', 'accountant'],
  },
  {
    to: 'void his own sale of today',
    isOffered: onRow('void', hisSaleOfToday('me')),
    lands: 'payments',
    // Seeded here and not in `prepare`, which runs as the owner: `requireUid()` would give the
    // wrong maker there. The seeding comes after the first look at the server, but it touches the
    // invoices while the payments are compared, so it can't pass for a void that landed.
    run: () => seed({ invoices: [hisSaleOfToday(requireUid())] }).then(() => voidSale(sale.id, 'غلط')),
    unwalled: ['accountant'],
  },
  { to: 'delete a sale', isOffered: onRow('delete'), lands: 'invoices', run: () => deleteInvoice(sale.id) },
  {
    to: 'delete a payment',
    isOffered: (can) => mayDelete(can, 'payment'),
    lands: 'payments',
    run: () => deletePayment('payment-1'),
  },
  {
    to: 'restore a sale',
    isOffered: (can) => mayDelete(can, 'invoice'),
    lands: 'invoices',
    // The owner deletes it, so that there is something in the trash for the person to restore. The
    // first look at the server comes after this, and thus sees the sale gone.
    prepare: () => deleteInvoice(sale.id),
    run: restoreAll,
  },
  {
    to: 'restore a payment',
    isOffered: (can) => mayDelete(can, 'payment'),
    lands: 'payments',
    prepare: () => deletePayment('payment-1'),
    run: restoreAll,
  },
  {
    to: 'tag a sale',
    isOffered: onRow('tag'),
    lands: 'invoices',
    run: () => setInvoicesTag([sale.id], 'tag-1', true),
    unwalled: ['accountant'],
  },
  {
    to: 'make a tag',
    isOffered: page('/settings/sale-tags'),
    lands: 'meta',
    run: () => saleTagNamed('عاجل'),
  },
  {
    to: 'renumber a twin',
    isOffered: (can) => can.manageSettings,
    lands: 'invoices',
    // A copy under another id, so two invoices bear the same number.
    prepare: () => seed({ invoices: [{ ...sale, id: 'twin' }] }),
    run: () => renumberInvoice('twin'),
    unwalled: ['cashier', 'accountant'],
  },
  {
    to: 'record a cheque',
    isOffered: (can) => can.closeAccounts,
    lands: 'cheques',
    run: () => saveCheque({ ...received, id: undefined }),
  },
  {
    to: 'mark a cheque as bounced',
    isOffered: (can) => can.closeAccounts,
    lands: 'cheques',
    run: () => setChequeStatus(received.id, 'bounced'),
  },
  {
    to: 'clear a received cheque',
    isOffered: (can) => can.managePayments,
    lands: 'payments',
    run: () => clearReceivedCheque(received, { ...tender, partyId: 'customer-1' }),
  },
  {
    to: 'clear an issued cheque',
    isOffered: (can) => can.manageExpenses,
    lands: 'expenses',
    run: () => clearIssuedCheque(issued, { ...tender, partyId: 'supplier-1' }),
    unwalled: ['cashier'],
  },
  {
    to: 'delete a cheque and take that back',
    isOffered: (can) => can.deleteDocuments,
    lands: 'cheques',
    // The memo is changed on purpose. The server's state is compared before and after both steps,
    // and a cheque put back exactly as it was could look as if nothing had happened.
    run: () => deleteCheque(received.id).then(() => restoreCheque({ ...received, memo: 'أُعيد' })),
    unwalled: ['cashier', 'accountant'],
  },
  {
    to: 'close an account and number the closing',
    isOffered: page('/closing/new/customer-1'),
    lands: 'closings',
    run: () =>
      saveClosing({ ...aClosing({ invoiceIds: [sale.id] }), id: undefined }).then(issueClosingNumber),
  },
  {
    to: 'delete a closing',
    isOffered: (can) => mayDelete(can, 'closing'),
    lands: 'closings',
    run: () => deleteClosing('closing-1'),
  },
]

/**
 * Restores whatever is in the trash with the rights of the person acting at that moment. As a
 * function declaration it is hoisted, which lets `ACTIONS` name it further up.
 */
async function restoreAll(): Promise<void> {
  const [refusal] = (await restoreTrash(await storedTrash(), getCapabilities())).refused
  // Refusals come back in the result. Thrown, the first of them reaches `attempt` like the failure
  // of any other operation.
  if (refusal) throw new Error(refusal.message)
}

type Person = { readonly who: string; readonly role: ShopRole; readonly grants?: Grants }

/**
 * These have no `grants`, so each is tried with what the role holds by itself.
 */
const ROLES: readonly Person[] = ['owner' as const, ...staffRolesFor('owner')].map((role) => ({
  who: role,
  role,
}))

/**
 * Taken from the groups themselves, so a permission added there is tried here without a change to
 * this test.
 */
const GRANTABLE = PERMISSION_GROUPS.flatMap(({ items }) => items.map(({ key }) => key))
const NOTHING: Grants = Object.fromEntries(GRANTABLE.map((key) => [key, false]))
const STRIPPED: Person = { who: 'cashier stripped of everything', role: 'cashier', grants: NOTHING }
/**
 * One cashier for each permission, with all the others set to false. A write that needs two
 * permissions is refused to such a person, although the screen may have asked for only one.
 */
const WITH_ONE: readonly Person[] = GRANTABLE.map((key) => ({
  who: `cashier with only ${key}`,
  role: 'cashier',
  grants: { ...NOTHING, [key]: true },
}))

/**
 * Waits for the writes under way to be answered, or a late one would be missed. It then reads with
 * privilege, so what the person may read doesn't matter. As text, a change to any field shows, not
 * just a new document.
 */
async function onServer(collection: string): Promise<string> {
  await writesAnswered()
  return JSON.stringify(
    await privilegedDb.read((documents) => documents.list(`users/${requireShopUid()}/${collection}`)),
  )
}

/**
 * The order matters: fresh books, the owner's preparation, the change of person, and only then the
 * first look at the server. Taken earlier, that look would count the preparation as something that
 * landed.
 */
async function attempt({ prepare, run, lands }: Action, { role, grants }: Person) {
  await openTestBusiness(BOOKS)
  await prepare?.()
  if (role !== 'owner') await continueAs(role, grants && { grants })
  const before = await onServer(lands)
  const failures = await run().then(
    () => [],
    (error: unknown) => [String(error)],
  )
  // An operation can fail in two ways: its promise rejects, or it resolves and the server refuses
  // the write afterwards. Both count as refusals.
  const refusals = [...failures, ...(await takeRefusedWrites())]
  return { refusals, hasLanded: (await onServer(lands)) !== before }
}

describe.each(ACTIONS)('to $to', (action) => {
  // Whoever has no permission at all is tried first. If the screen is open even to him, he alone
  // is the least entitled; otherwise it is each cashier whose single permission opens it.
  const isOffered = ({ role, grants }: Person) => action.isOffered(capabilitiesFor(role, grants))
  // The roles hold several capabilities each, and would hide a write that needs one more than its screen asks for.
  const leastEntitled = isOffered(STRIPPED) ? [STRIPPED] : WITH_ONE.filter(isOffered)
  // A role in `unwalled` is left out only where the screen withholds the action. Where it is
  // offered, the role is still tried above like the others.
  const forbidden = ROLES.filter((person) => !isOffered(person) && !action.unwalled?.includes(person.role))

  it.each([...ROLES.filter(isOffered), ...leastEntitled])(
    'the $who is offered it, and nothing is refused',
    async (person) => {
      // Both halves are needed: a sale whose invoice lands while another of its writes is refused
      // has landed, but not whole.
      expect(await attempt(action, person)).toEqual({ refusals: [], hasLanded: true })
    },
  )

  it.each(forbidden)('the $who is not, and it does not land if he tries', async (person) => {
    const { refusals, hasLanded } = await attempt(action, person)
    expect(hasLanded).toBe(false)
    // An engineer's phone holds no sales, so some operations find nothing to try on.
    if (person.role !== 'engineer') expect(refusals).not.toEqual([])
  })
})
