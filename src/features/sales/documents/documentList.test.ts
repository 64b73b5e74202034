/*
 * Checks which documents a kind and a search text let through, running both through the same
 * functions as the page and comparing the numbers that remain, in order.
 */
import { invoiceRow } from '@/core/parties/documentRows'
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { filterDocuments, kindFilterOf } from './documentList'

/**
 * The first invoice bears one name on paper while its customer now has another, so either must
 * find it. The others have no customer.
 */
const rows = [
  anInvoice({ number: '12', customerName: 'مكتبة' }),
  anInvoice({ number: '7', customerName: 'فرع 12', customerId: undefined }),
  anInvoice({ number: 'Q-1', customerName: '', customerId: undefined, type: 'quote' }),
].map((invoice) => invoiceRow(invoice, [aCustomer({ name: 'قرطاسية النور' })]))

// "12" finds the first row by its number and the second by its name.
it.each([
  { why: 'numbers and names', kind: 'all', search: '12', numbers: ['12', '7'] },
  { why: 'a new name', kind: 'all', search: 'النور', numbers: ['12'] },
  { why: 'the name on the paper', kind: 'all', search: 'مكتبة', numbers: ['12'] },
  { why: 'labels', kind: 'all', search: 'عرض', numbers: ['Q-1'] },
  { why: 'no folding', kind: 'all', search: 'مكتبه', numbers: [] },
  { why: 'blanks are no search', kind: 'sale', search: '  ', numbers: ['12', '7'] },
  { why: 'an unknown kind is all of them', kind: 'order', search: '', numbers: ['12', '7', 'Q-1'] },
])('searches: $why', ({ kind, search, numbers }) => {
  expect(filterDocuments(rows, kindFilterOf(kind), search).map(({ number }) => number)).toEqual(numbers)
})
