/*
 * Checks that unbackedChanges counts invoices, voids and customers against the time of a backup,
 * and leaves products out even when they are newer.
 */
import { aCustomer, anInvoice, aVoid } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { unbackedChanges } from './unbackedChanges'

const BACKUP = '2024-05-07T09:00:00.000Z'
const LATER = '2024-05-07T10:00:00.000Z'

const books = {
  invoices: [anInvoice({ createdAt: BACKUP }), anInvoice({ createdAt: BACKUP, updatedAt: LATER })],
  voids: [aVoid({ deletedAt: LATER })],
  customers: [aCustomer()],
  catalog: [aProduct({ updatedAt: LATER })],
}

it('counts what was written after the backup, the catalogue aside', () => {
  expect(unbackedChanges(books, BACKUP)).toBe(2)
})

it('counts every record before the first backup', () => {
  // Two invoices, a void and a customer make 4.
  expect(unbackedChanges(books)).toBe(4)
})
