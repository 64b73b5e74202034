/*
 * Exercises the share-link endpoints through the whole service, against a small business written
 * straight into the database. Every test starts from a reset backend with a fresh owner signed in.
 * A link is made as a member and then opened after signing out, so the answer is what a person
 * without an account gets. Who is signed in is state shared by all the helpers, so the order of
 * signing in, linking and opening decides what each call is allowed to do.
 */
import type { PublicDocument } from '@/core/messaging/publicDocument'
import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import {
  callService,
  resetBackend,
  signInAs,
  signUp,
  signUpMember,
} from '@/platform/local/testing/testBackend'
import { getFirebaseAuth, signOut } from '@/platform/signIn/auth'

/**
 * Mixes what a customer may see with values that must stay in the books: the cost, the earlier
 * balance, the maker's name and the ids. Against the total of 30_000 stands the seeded payment of
 * 12_000, so 18_000 remains.
 */
const SALE = anInvoice({
  id: 'sale',
  customerId: 'customer-1',
  customerName: 'سالم',
  total: 30_000,
  items: [{ productId: 'product-7', name: 'أرز', qty: 3, unitPrice: 10_000, costAtSale: 7_777 }],
  priorBalance: 55_555,
  createdByName: 'علي',
})

/**
 * These are searched for as substrings of the JSON text, so they are spelled as JSON prints them:
 * 7777, not 7_777. A fixture that shows a stranger a value containing one of them would fail the
 * test.
 */
const SECRETS = ['7777', '55555', 'علي', 'product-7', 'secret', 'customer-1']

let shop: string

beforeEach(async () => {
  resetBackend()
  shop = (await signUp()).uid
  await privilegedDb.transact((documents) => {
    const rows = {
      'invoices/sale': SALE,
      'invoices/other': anInvoice({ id: 'other', customerId: 'customer-1', total: 99_000 }),
      'invoices/quote': anInvoice({ id: 'quote', type: 'quote' }),
      'payments/p': aPayment({ id: 'p', invoiceId: 'sale', amount: 12_000, method: 'cash', groupId: 'g' }),
      'customers/customer-1': aCustomer({ id: 'customer-1', name: 'سالم', note: 'secret' }),
      'expenses/fuel': { id: 'fuel', amount: 5_000, date: '2026-01-01', method: 'cash' },
      'meta/settings': {
        ...DEFAULT_SETTINGS,
        merchantName: 'محل النور',
        docAccent: '#be185d',
        saleTags: ['secret'],
        bankAccounts: [{ id: 'b', name: 'secret' }],
      },
    }
    for (const [path, row] of Object.entries(rows)) documents.set(`users/${shop}/${path}`, row)
  })
})

const linkTo = (kind: string, docId: string, of?: string) =>
  callService('POST /api/links', { kind, docId }, of)

/**
 * Ends the session on this device and does not restore it. A test that goes on as a member
 * afterwards has to sign in again first.
 */
async function openedByStranger(token?: string): Promise<PublicDocument> {
  await signOut(getFirebaseAuth())
  return callService(`GET /api/public/${token}`)
}

it('shows a stranger the invoice with what is left to pay, and nothing else of the books', async () => {
  const { token } = await linkTo('invoice', 'sale')
  expect(token).toMatch(/^[A-Za-z\d]{40,}$/)
  const opened = await openedByStranger(token)
  expect(opened).toMatchObject({
    doc: {
      invoice: { number: SALE.number, total: 30_000, remaining: 18_000 },
      payments: [{ amount: 12_000 }],
    },
    settings: { merchantName: 'محل النور', docAccent: '#be185d' },
  })
  const text = JSON.stringify(opened)
  // Filtering instead of asserting one by one makes a failure list exactly the values that leaked.
  expect(SECRETS.filter((secret) => text.includes(secret))).toEqual([])
})

// The group is asked for by `g`, the `groupId` that payment `p` carries; no row has that id
// itself. The receipt reaches the same payment by its own id.
it.each([
  { kind: 'receipt', docId: 'p', doc: { vouchers: [{ amount: 12_000, partyName: 'سالم' }] } },
  { kind: 'group', docId: 'g', doc: { vouchers: [{ amount: 12_000 }] } },
  { kind: 'voucher', docId: 'fuel', doc: { vouchers: [{ variant: 'payout', amount: 5_000 }] } },
  { kind: 'statement', docId: 'customer-1', doc: { props: { name: 'سالم', held: 0 } } },
])('opens a $kind too', async ({ kind, docId, doc }) => {
  const opened = await openedByStranger((await linkTo(kind, docId)).token)
  expect(opened).toMatchObject({ doc })
  expect(JSON.stringify(opened)).not.toContain('secret')
})

it('keeps one link for a document, counts its views, and closes it for good', async () => {
  const { token } = await linkTo('invoice', 'sale')
  await openedByStranger(token)
  // Opening the link signed the owner out, and the endpoints under `/api/links` need a member.
  await signInAs(shop)
  expect(await linkTo('invoice', 'sale')).toMatchObject({ token, views: 1 })
  expect(await callService('GET /api/links?kind=invoice&docId=sale')).toMatchObject({ link: { token } })
  expect(await callService('GET /api/links?kind=invoice&docId=other')).toEqual({ link: null })

  await callService(`DELETE /api/links/${token}`)
  expect(await callService('GET /api/links?kind=invoice&docId=sale')).toEqual({ link: null })
  // Revoking deletes the row, so sharing again draws a new token, and the old address stays dead
  // even though the document is shared once more.
  expect((await linkTo('invoice', 'sale')).token).not.toBe(token)
  expect(await openedByStranger(token)).toEqual({ error: 'not_found' })
})

it('lets only those who may read a document share it or close its link', async () => {
  const { token } = await linkTo('voucher', 'fuel')
  await signUpMember(shop, { role: 'cashier' })
  expect(await linkTo('invoice', 'sale', shop)).toHaveProperty('token')
  // From here the caller is the owner of a different business. Naming the first shop gets him
  // refused, and deleting without naming it answers as if the link did not exist.
  await signUp()
  expect(await linkTo('voucher', 'fuel', shop)).toEqual({ error: 'forbidden' })
  expect(await callService(`DELETE /api/links/${token}`)).toEqual({ error: 'not_found' })
  // A document id becomes part of a database path, so one containing dots and a slash is refused
  // before anything is looked up.
  expect(await linkTo('voucher', '../other')).toEqual({ error: 'bad_request' })
  expect(await openedByStranger(token)).toHaveProperty('doc')
})

it('takes a yes to a quote once, and to nothing else', async () => {
  const [quote, sale] = [await linkTo('invoice', 'quote'), await linkTo('invoice', 'sale')]
  expect(await openedByStranger(quote.token)).toMatchObject({ isOffer: true })
  const answer = await callService(`POST /api/public/${quote.token}/accept`)
  expect(answer).toEqual({ acceptedAt: expect.any(String) })
  // The second yes returns the time stored by the first, so the two answers are equal.
  expect(await callService(`POST /api/public/${quote.token}/accept`)).toEqual(answer)
  expect(await callService(`POST /api/public/${sale.token}/accept`)).toEqual({ error: 'not_found' })
  expect(await openedByStranger(quote.token)).toMatchObject({ doc: { invoice: answer } })
})

it('forgets the links with their business', async () => {
  const { token } = await linkTo('invoice', 'sale')
  await callService('DELETE /api/account')
  // Read from the database itself, because the service would answer `not_found` for a link whose
  // document is gone even if its row remained.
  expect(await privilegedDb.read((documents) => documents.get(`publicLinks/${token}`))).toBeUndefined()
})
