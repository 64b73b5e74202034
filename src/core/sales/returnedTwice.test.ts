/*
 * Checks which returns are reported when more of a sale line comes back than it sold, and when the
 * user's word that they are known silences this. The cases vary the returns on one sale of two
 * lines of 5.
 */
import type { InvoiceRecord } from './invoice'
import { returnedTwice } from './returnedTwice'
import { anInvoice, anInvoiceLine } from './testing/fixtures'

const sale = anInvoice({ id: 'sale', items: [anInvoiceLine({ qty: 5 }), anInvoiceLine({ qty: 5 })] })

const back = (id: string, qty: number, sourceLine = 0) =>
  anInvoice({ id, type: 'return', items: [anInvoiceLine({ qty, sourceId: 'sale', sourceLine })] })

// Lines are counted apart: 5 and 5 on the first make 10 against 5, but 5 on each line clash with
// nothing. Unless every clashing return is known, all of them are found, the known `a` too.
it.each<{ sale: string; returns: InvoiceRecord[]; known?: string[]; found: number }>([
  { sale: 'whose goods two phones took back', returns: [back('a', 5), back('b', 5)], found: 2 },
  { sale: 'that came back in two parts', returns: [back('a', 3), back('b', 2)], found: 0 },
  { sale: 'of which each line came back', returns: [back('a', 5), back('b', 5, 1)], found: 0 },
  { sale: 'that was lowered while it came back', returns: [back('a', 6)], found: 1 },
  { sale: 'that came back thus', returns: [back('a', 5), back('b', 5)], known: ['a', 'b'], found: 0 },
  {
    sale: 'that came back thus, and another line since',
    returns: [back('a', 5), back('b', 5), back('c', 1, 1)],
    known: ['a', 'b'],
    found: 0,
  },
  { sale: 'that came back again since', returns: [back('a', 5), back('b', 5)], known: ['a'], found: 2 },
])('finds $found returns on a sale $sale', ({ returns, known, found }) => {
  expect(returnedTwice({ ...sale, notDuplicateOf: known }, returns)).toHaveLength(found)
})
