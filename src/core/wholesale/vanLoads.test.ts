/*
 * Runs the van sheet over one shared list of invoices, before and after the evening count, and
 * checks that fractions of a carton add up without a false shortage.
 */
import type { DocumentType } from '@/core/sales/invoice'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { vanSheet } from './vanLoads'

const wrote = (type: DocumentType, productId: string, qty: number, createdBy = 'rep') =>
  anInvoice({ type, createdBy, items: [anInvoiceLine({ productId, qty })] })
/**
 * For the rep, rice comes to 0.1 + 0.3 - 0.1 = 0.3. The quote and the owner's sale must not count.
 */
const invoices = [
  wrote('sale', 'rice', 0.1),
  wrote('sale', 'rice', 0.3),
  wrote('return', 'rice', 0.1),
  wrote('quote', 'rice', 5),
  wrote('sale', 'rice', 5, 'owner'),
  wrote('sale', 'never-loaded', 1),
  wrote('sale', 'oil', 2),
]
const sheetOf = (van: Parameters<typeof vanSheet>[0]) =>
  vanSheet(van, invoices, [{ id: 'rice', name: 'أرز' }], 'rep', '2024-05-07')

it('expects back what was loaded and not sold, and judges nothing before the count', () => {
  // Strict equality also proves that `back` and `diff` are absent before the count, not merely
  // undefined.
  expect(sheetOf({ load: { rice: 1 } })).toStrictEqual({
    rows: [{ productId: 'rice', name: 'أرز', loaded: 1, sold: 0.3, expected: 0.7 }],
    counted: false,
    shortItems: 0,
    shortUnits: 0,
  })
})

it('takes what was not counted as missing, and what was not loaded as extra', () => {
  // Oil was never loaded, so 0 - 2 gives -2 expected, and 1 back is 3 over. `never-loaded` was
  // neither loaded nor counted, so it gets no row.
  expect(sheetOf({ load: { rice: 1 }, back: { oil: 1 } })).toMatchObject({
    rows: [
      { name: 'أرز', back: 0, diff: -0.7 },
      { name: 'صنف محذوف', expected: -2, back: 1, diff: 3 },
    ],
    shortItems: 1,
    shortUnits: 0.7,
  })
})

it.each([7, 24, 30])('misses nothing where cartons of %s were sold can by can', (held) => {
  // Rounding each can would drift: 21 times 0.143 is 3.003, not 3.
  const cans = Array.from({ length: 3 * held }, () => wrote('sale', 'cola', 1 / held))
  const sheet = vanSheet({ load: { cola: 3 }, back: {} }, cans, [], 'rep', '2024-05-07')
  expect(sheet.rows).toMatchObject([{ sold: 3, expected: 0, diff: 0 }])
})
