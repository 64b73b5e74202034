/*
 * Checks the way from a stored line to the editor's texts and back. The texts are rounded and
 * count in packs, while stored figures are exact and in base units, so a figure whose text was
 * left alone must come from the stored line and a changed one from its text.
 */
import fc from 'fast-check'
import type { InvoiceLine } from '@/core/sales/invoice'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { anEditLine } from '@/features/sales/editor/testing/fixtures'
import { type EditLine, editLineOf, itemOfLine } from './editLine'

const reopened = (saved: InvoiceLine, change: Partial<EditLine> = {}, decimals = 3) =>
  itemOfLine({ ...editLineOf(saved, decimals), key: 'line', ...change }, decimals)

it('stores packs in base units', () => {
  const line = anEditLine({ qty: '2', price: '30', cost: 24_000, pack: { unit: 'كرتونة', per: 12 } })
  expect(itemOfLine(line, 3)).toStrictEqual({
    name: 'سكر',
    qty: 24,
    unitPrice: 2_500,
    costAtSale: 2_000,
    packUnit: 'كرتونة',
    packQty: 2,
  })
})

it('writes an untouched line back exactly, whatever its texts had to round', () => {
  const figure = fc.double({ min: 0.000_1, max: 1e6, noNaN: true })
  const pack = fc.option(fc.integer({ min: 1, max: 50 }).map((packQty) => ({ packUnit: 'كيس', packQty })))
  fc.assert(
    fc.property(figure, figure, figure, pack, fc.nat(3), (qty, unitPrice, costAtSale, packed, decimals) => {
      // Figures this fine don't survive as text: a quantity of 0.0001 shows as '0'. Only the
      // comparison with the freshly opened texts brings it back. Without a pack, packed is null
      // and spreads to nothing.
      const saved = anInvoiceLine({ qty, unitPrice, costAtSale, area: true, unit: 'م²', ...packed })
      expect(reopened(saved, {}, decimals)).toStrictEqual(saved)
    }),
  )
})

describe('a stored carton of 12 at 10 dinars', () => {
  const saved = anInvoiceLine({
    productId: 'milk',
    qty: 12,
    unitPrice: 10_000 / 12,
    packUnit: 'كرتونة',
    packQty: 1,
    warrantyUntil: '2025-01-01',
  })

  it.each([
    { what: 'a new price is divided', change: { price: '11' }, item: { qty: 12, unitPrice: 11_000 / 12 } },
    {
      what: 'a new quantity keeps the price',
      change: { qty: '3' },
      item: { qty: 36, unitPrice: 10_000 / 12 },
    },
    {
      what: 'without its pack the texts count',
      change: { pack: undefined },
      item: { qty: 1, unitPrice: 10_000 },
    },
  ])('$what', ({ change, item }) => {
    // The editor line has no field for the warranty, so it survives only through the stored line
    // that itemOfLine spreads first.
    expect(reopened(saved, change)).toMatchObject({ ...item, warrantyUntil: '2025-01-01' })
  })

  it('loses what belonged to its product when that is changed', () => {
    // With another product the line no longer counts as the saved one, so nothing of it is spread.
    expect(reopened(saved, { productId: 'juice' })).not.toHaveProperty('warrantyUntil')
  })
})
