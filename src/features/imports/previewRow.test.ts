/*
 * Checks the detail and figure that previewRow makes of a planned line, for balances and for goods
 * with a last day.
 */
import type { CustomerImportRow, ImportRow, ProductImportRow } from '@/core/imports/plannedRows'
import { previewRow } from './previewRow'

// The sign means the opposite for each party: 5_000 is owed by a customer but owed to a supplier.
// The words carry the sign, so the figure stays positive.
it.each([
  { party: 'customer', opening: 5_000, says: 'جديد · 091 · عليه' },
  { party: 'customer', opening: -5_000, says: 'جديد · 091 · له' },
  { party: 'supplier', opening: 5_000, says: 'جديد · 091 · له' },
  { party: 'supplier', opening: -5_000, says: 'جديد · 091 · عليه' },
] as const)('says who owes $opening of a $party', ({ party, opening, says }) => {
  const line: ImportRow<CustomerImportRow> = { line: 2, name: 'علي', phone: '091', outcome: 'add', opening }
  expect(previewRow(line, party)).toMatchObject({ detail: says, figure: 5_000 })
})

it('shows how a medicine’s last day was read', () => {
  const line: ImportRow<ProductImportRow> = {
    line: 2,
    name: 'شاش',
    stock: 5,
    expiresAt: '2027-01-10',
    outcome: 'add',
  }
  expect(previewRow(line)).toMatchObject({ title: 'شاش', detail: 'جديد · الكمية 5 · ينتهي في 10 يناير 2027' })
})
