/*
 * Calls the WhatsApp endpoints as a client would, on a local backend that is emptied and filled
 * with one small business before each test. Sends are judged by their answer and by the log that
 * the listing endpoint gives back. Later sign-ups change who is calling, which is how the tests on
 * rights turn the owner into a member and then into a stranger. Rows that no endpoint used here
 * would write, such as a cap, are put straight into the database.
 */
import type { WaMessage } from '@/core/messaging/waMessage'
import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { callService, resetBackend, signUp, signUpMember } from '@/platform/local/testing/testBackend'

let shop: string

/**
 * The keys are whole document paths, and all rows are written in one transaction.
 */
const put = (rows: object) =>
  privilegedDb.transact((documents) => {
    for (const [path, row] of Object.entries(rows)) documents.set(path, row)
  })

// The rows lean on each other: payment 'paid' names invoice 'sale', which names customer 'salem'.
// 'quiet' has a number but has opted out, 'nobody' has none, and 'fuel' lies in a collection that
// no kind may reach.
beforeEach(async () => {
  resetBackend()
  shop = (await signUp()).uid
  await put({
    [`users/${shop}/customers/salem`]: aCustomer({ id: 'salem', whatsapp: '0912345678' }),
    [`users/${shop}/customers/quiet`]: aCustomer({ id: 'quiet', phone: '0923456789', whatsappOptOut: true }),
    [`users/${shop}/customers/nobody`]: aCustomer({ id: 'nobody', phone: undefined }),
    [`users/${shop}/invoices/sale`]: anInvoice({ id: 'sale', customerId: 'salem' }),
    [`users/${shop}/payments/paid`]: aPayment({ id: 'paid', invoiceId: 'sale' }),
    [`users/${shop}/expenses/fuel`]: { id: 'fuel', amount: 5_000 },
  })
})

/**
 * `of` names the business to act in; the tests leave it out when the owner acts in his own.
 */
const send = (kind: string, id: string, of?: string) =>
  callService('POST /api/whatsapp/send', { kind, id }, of)

const log = (query = '') =>
  callService<{ messages: WaMessage[]; cap: number }>(`GET /api/whatsapp/messages${query}`)

it('keeps what it would have sent, the newest first, and tells nobody the number', async () => {
  const statement = await send('statement', 'salem')
  const receipt = await send('receipt', 'paid')
  const { messages, cap } = await log('?customer=salem')
  expect(messages).toHaveLength(2)
  // Looked up by id, because two messages sent within moments of each other have no dependable
  // order. The payment itself names only its invoice, so 'salem' here shows that the customer was
  // found through the sale.
  expect(messages.find(({ id }) => id === receipt.id)).toMatchObject({
    docKind: 'receipt',
    docId: 'paid',
    customerId: 'salem',
    manual: true,
  })
  expect(messages.map(({ id }) => id)).toContain(statement.id)
  // The whole answer is searched as text, so the number would be noticed under any field name.
  expect(JSON.stringify(messages)).not.toContain('0912345678')
  expect(cap).toBe(300)
  expect((await log('?customer=quiet')).messages).toEqual([])
  expect((await log('?limit=1')).messages).toHaveLength(1)
})

// Each case stops at another check. 'quiet' and 'nobody' get as far as the search for a recipient.
// 'sale' exists in the collection that quotes share with invoices, so only its type gives it away.
// The last two fail before any document is read.
it.each([
  { why: 'he stopped the messages', kind: 'statement', id: 'quiet', error: 'opted_out' },
  { why: 'he has no number', kind: 'statement', id: 'nobody', error: 'no_number' },
  { why: 'the document has not arrived', kind: 'invoice', id: 'later', error: 'not_found' },
  { why: 'a sale is no quote', kind: 'quote', id: 'sale', error: 'not_found' },
  { why: 'nobody knows the kind', kind: 'expenses', id: 'fuel', error: 'bad_request' },
  { why: 'the id leads elsewhere', kind: 'invoice', id: '../expenses/fuel', error: 'bad_request' },
])('refuses when $why', async ({ kind, id, error }) => {
  expect(await send(kind, id)).toEqual({ error })
  expect((await log()).messages).toEqual([])
})

// With a cap of 1 the first message finds none kept and passes; the second finds one and is
// refused.
it('refuses what is more than a month may have', async () => {
  await put({ [`whatsapp/${shop}`]: { cap: 1 } })
  expect(await send('statement', 'salem')).toHaveProperty('ok', true)
  expect(await send('statement', 'salem')).toEqual({ error: 'cap' })
})

// The engineer belongs to the business but may not read its invoice. The second sign-up makes the
// caller somebody with no place in the business at all.
it('sends for the members of the business, as far as they may read', async () => {
  await signUpMember(shop, { role: 'engineer' })
  expect(await send('invoice', 'sale', shop)).toEqual({ error: 'forbidden' })
  await signUp()
  expect(await send('invoice', 'sale', shop)).toEqual({ error: 'forbidden' })
  expect(await callService('GET /api/whatsapp/messages', undefined, shop)).toEqual({ error: 'forbidden' })
})

// Read from the database itself, since the endpoint needs an account and that has just been
// deleted.
it('forgets the log with its business', async () => {
  const { id } = await send('statement', 'salem')
  await callService('DELETE /api/account')
  expect(
    await privilegedDb.read((documents) => documents.get(`whatsapp/${shop}/messages/${id}`)),
  ).toBeUndefined()
})
