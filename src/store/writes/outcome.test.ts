/*
 * Runs outcomeOf against the built-in database, first as the owner of a test business, then with
 * the line cut, and last as a member with fewer rights.
 */
import { anInvoice } from '@/core/sales/testing/fixtures'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { outcomeOf } from './outcome'

it('tells what became of a record, as far as its writer may look', async () => {
  const { shop } = await openTestBusiness({ invoices: [anInvoice({ id: 'kept' })] })
  const books = `users/${shop}`
  await privilegedDb.transact((documents) => {
    documents.set(`${books}/trash/invoice-binned-earlier`, { docId: 'binned' })
    documents.set(`${books}/labourDays/elsewhere`, { projectId: 'tower' })
  })
  // The binned invoice is found by the docId of its trash entry, whose own id differs; settings
  // belong to no collection, so they give "unknown" without a read.
  const paths = ['invoices/kept', 'invoices/lost', 'invoices/binned', 'meta/settings']
  const outcomes = await Promise.all(paths.map((path) => outcomeOf(`${books}/${path}`)))
  expect(outcomes).toEqual(['there', 'missing', 'there', 'unknown'])

  // The same lost invoice was "missing" above; without the server its absence proves nothing.
  await setDatabaseLine({ state: 'unreachable' })
  expect(await outcomeOf(`${books}/invoices/lost`)).toBe('unreached')

  await continueAs('engineer', { projects: ['villa'] })
  expect(await outcomeOf(`${books}/labourDays/lost`)).toBe('missing')
  // He was taken off that project since.
  expect(await outcomeOf(`${books}/labourDays/elsewhere`)).toBe('denied')
})
