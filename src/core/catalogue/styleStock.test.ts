/*
 * Checks a style's stock as single cells, as totals, as a low-stock list and as one till tile.
 * Most cases share one style and one catalog, whose differing orders show which of the two
 * decides. The expected figures therefore depend on each other: changing a stock or price below
 * moves several of them.
 */
import { aStyle } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { cellAt, lowVariants, styleCells, styleTotals, tillStyleItems } from './styleStock'

/**
 * The variants are deliberately out of size order, and XXL has no product in the catalog.
 */
const style = aStyle({
  sizes: ['S', 'M', 'L', 'XL', 'XXL'],
  lowAt: 5,
  variants: ['XL', 'L', 'M', 'S', 'XXL'].map((size) => ({ productId: size, size })),
})

/**
 * L's own level of 0 overrides the style's 5, so its single piece is not low. XL is untracked, so
 * its 9 pieces count as 0.
 */
const catalog = [
  aProduct({ id: 'S', stock: 4, salePrice: 30_000, barcode: '123', code: 'S1' }),
  aProduct({ id: 'belt' }),
  aProduct({ id: 'M', stock: -2, salePrice: 25_000 }),
  aProduct({ id: 'L', stock: 1, salePrice: 30_000, lowStockAt: 0 }),
  aProduct({ id: 'XL', stock: 9, salePrice: 35_000, trackStock: false }),
]

it("has a cell for each variant that still has a product, in the style's order", () => {
  const cells = styleCells(style, catalog)
  expect(cells).toMatchObject([
    { size: 'S', stock: 4, low: true, out: false },
    { size: 'M', stock: -2, low: true, out: true },
    { size: 'L', stock: 1, low: false, out: false },
    { size: 'XL', stock: 0, low: false, out: false },
  ])
  // A colour asked of a style without colours matches no cell.
  expect([cellAt(cells, 'L')?.productId, cellAt(cells, 'L', 'أبيض')]).toEqual(['L', null])
})

it('counts an overdrawn cell in the pieces but not in the value', () => {
  const totals = styleTotals(style, catalog)
  // Pieces are 4 - 2 + 1 + 0 = 3, but the value covers only the 4 of S and the 1 of L.
  expect(totals).toMatchObject({
    pieces: 3,
    cells: 4,
    value: 10_000,
    minPrice: 25_000,
    maxPrice: 35_000,
    byColour: [],
  })
  // XXL keeps its place with 0, though it has no cell.
  expect(totals.bySize.map(({ stock }) => stock)).toEqual([4, -2, 1, 0, 0])
  expect(styleTotals(style, [])).toMatchObject({ minPrice: 0, maxPrice: 0 })
})

it('adds up goods by the metre as they are measured', () => {
  const linen = aStyle({
    colours: ['أبيض'],
    variants: ['S', 'M'].map((size) => ({ productId: size, size, colour: 'أبيض' })),
  })
  const metres = [aProduct({ id: 'S', stock: 12.4 }), aProduct({ id: 'M', stock: 7.3 })]
  expect(styleTotals(linen, metres)).toMatchObject({ pieces: 19.7, byColour: [{ stock: 19.7 }] })
})

it('lists the emptiest variants first', () => {
  expect(lowVariants([style], catalog)).toMatchObject([
    { size: 'M', style },
    { size: 'S', style },
  ])
})

it('folds a style into one tile that no barcode finds', () => {
  const tiles = tillStyleItems(catalog, [style])
  // The tile is built on S, the first variant in the catalog, without its barcode and code, at the
  // lowest variant price.
  expect(tiles).toStrictEqual([
    aProduct({ id: 'S', name: style.name, stock: 3, salePrice: 25_000 }),
    aProduct({ id: 'belt' }),
  ])
  expect(tillStyleItems(catalog, [])).toBe(catalog)
})

it('counts what was sold of all its variants, and keeps a tile that nothing has changed', () => {
  const sold = catalog.map((product) => ({ ...product, usageCount: 2 }))
  const [tile] = tillStyleItems(sold, [style])
  expect(tile?.usageCount).toBe(8)
  // The array is new but the variant records are the same, so the remembered tile must come back
  // as the identical object.
  expect(tillStyleItems([...sold, aProduct({ id: 'new' })], [style])[0]).toBe(tile)
})
