/*
 * Checks which labels a style gives in each mode, what stands on them, and when there is no job at
 * all. The store is filled anew before each test, with one product for each size and each product
 * a case of its own.
 */
import { aPromotion, aStyle } from '@/core/catalogue/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { publishData, replaceData } from '@/store/state/snapshot'
import { labelsJob, labelsSheetFor } from './labelsJob'

const sizes = ['S', 'M', 'L', 'XL']
/**
 * The size doubles as the id of its product, so the expected labels can be written as plain sizes.
 */
const style = aStyle({ sizes, variants: sizes.map((size) => ({ productId: size, size })) })

beforeEach(() => {
  // Emptied first, because the last test publishes a catalogue of its own that must not reach
  // another test.
  replaceData({})
  // The four stocks are a fraction, a negative, one that isn't tracked and a plain 1. The
  // promotion holds for today alone and for S alone.
  publishData({
    settings: DEFAULT_SETTINGS,
    styles: [style],
    catalog: [
      aProduct({ id: 'S', stock: 2.7, salePrice: 50_000, barcode: '1000000001' }),
      aProduct({ id: 'M', stock: -3 }),
      aProduct({ id: 'L', stock: 9, trackStock: false }),
      aProduct({ id: 'XL', stock: 1 }),
    ],
    promotions: [aPromotion({ from: isoDay(), to: isoDay(), scope: { productIds: ['S'] } })],
  })
})

it('has a label for each whole piece on the shelf, at the price of the day', () => {
  const { labels } = labelsSheetFor(style, { perPiece: true })
  // 2.7 gives two labels, as the part of a piece gets none. −3 gives none, the 9 of L doesn't
  // count because it isn't tracked, and 1 gives one.
  expect(labels.map(({ variant }) => variant)).toEqual(['S', 'S', 'XL'])
  // The promotion brings 50 down to 40, and the label carries the old price beside the new.
  expect(labels[0]).toEqual({ name: style.name, variant: 'S', price: '40', was: '50', code: '1000000001' })
  // Without a promotion or a barcode there is neither an old price nor a code on the label.
  expect(labels[2]).toEqual({ name: style.name, variant: 'XL', price: '3' })
})

it('has one for each size and colour where that is asked for', () => {
  const { labels } = labelsSheetFor(style, { perPiece: false })
  // All four sizes get their label, even those with a negative or untracked stock, in the order of
  // the style.
  expect(labels.map(({ variant }) => variant)).toEqual(sizes)
})

it('makes no job without a label', () => {
  const request = { perPiece: true, target: 'printer' } as const
  expect(labelsJob(style.id, request)).toMatchObject({ paper: 'a4', copies: 1, doc: { kind: 'labels' } })
  // Leaves a single product with no stock, so there is no piece to print for.
  publishData({ catalog: [aProduct({ id: 'M', stock: 0 })] })
  // A style with nothing to print and an id that no style has both give undefined, not a job with
  // an empty sheet.
  expect([labelsJob(style.id, request), labelsJob('gone', request)]).toEqual([undefined, undefined])
})
