/*
 * Takes one line at a time through the order in which linesWithUnits looks for a unit, against one
 * shared set of sources.
 */
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { linesWithUnits } from './lineUnits'

/**
 * Both saved rows are of one product and the first has no unit. Rows without one are left out of
 * the grouping, so the lookup finds 'علبة'.
 */
const sources = {
  unitOf: () => 'كغ',
  invoiceOf: () => ({ items: [anInvoiceLine({ unit: 'كيس' })] }),
  existing: {
    items: [anInvoiceLine({ productId: 'saved' }), anInvoiceLine({ productId: 'saved', unit: 'علبة' })],
  },
}

it.each([
  { from: 'itself', line: { productId: 'saved', unit: 'طن' }, unit: 'طن' },
  {
    from: 'the sale line it returns',
    line: { productId: 'saved', sourceId: 'sale', sourceLine: 0 },
    unit: 'كيس',
  },
  { from: 'its stored version', line: { productId: 'saved' }, unit: 'علبة' },
  { from: 'its product', line: { productId: 'new' }, unit: 'كغ' },
  { from: 'nowhere, being free text', line: {}, unit: undefined },
])('a line takes its unit from $from', ({ line, unit }) => {
  expect(linesWithUnits([anInvoiceLine(line)], sources)[0]?.unit).toBe(unit)
})
