/*
 * Checks how picked products land on the lines of an editor and what the search key picks. Two
 * small factories build a typed line and a catalogue pick under the same key, so that the pick
 * aims at the line under test. Those tests hand plain arrays to `landPicks` and `dropWalkedBlank`
 * and compare what comes back. The tests of the search key pass a basket, the typed text and the
 * found products to `submittedPicks`, and read each pick as its quantity and name.
 */
import { aProduct } from '@/core/stock/testing/fixtures'
import { EMPTY_BASKET, stepped, submittedPicks } from './basket'
import { dropWalkedBlank, landPicks, type PickLine } from './picks'

/**
 * `PickLine` declares no price, because the rules read that field by a name the caller gives. The
 * tests need one to land on.
 */
type Line = PickLine & { readonly price: string }

/**
 * An item typed by hand: it has no `productId` and no `auto`, so its price counts as the user's
 * own. Its 3 and 5 differ from the 1 and 7 of `aPick`, so each expected figure shows which side it
 * came from.
 */
const aLine = (fields: Partial<Line> = {}): Line => ({
  key: 'open',
  name: 'سكر',
  qty: '3',
  price: '5',
  ...fields,
})

/**
 * `price` equals `auto`, as when the catalogue filled it in. The key stays 'open', which the pick
 * needs to stand in for the line it lands on.
 */
const aPick = (fields: Partial<Line> = {}) =>
  aLine({ name: 'أرز', productId: 'rice', qty: '1', price: '7', auto: '7', ...fields })

describe('landPicks', () => {
  // The price hangs on `auto`. With price 5 and `auto` 5 the old product's figure gives way to 7;
  // with `auto` 6 the 5 was typed over and stays. A pick priced 0 has nothing to offer, so 5 stays
  // there even though it equals `auto`.
  it.each([
    { on: 'a typed item keeps its quantity and price', line: {}, pick: {}, qty: '3', price: '5' },
    {
      on: "another product's own price gives way",
      line: { productId: 'sugar', auto: '5' },
      pick: {},
      qty: '3',
      price: '7',
    },
    {
      on: 'a price typed over stays',
      line: { productId: 'sugar', auto: '6' },
      pick: {},
      qty: '3',
      price: '5',
    },
    {
      on: 'the only price stays',
      line: { productId: 'sugar', auto: '5' },
      pick: { price: '0' },
      qty: '3',
      price: '5',
    },
    { on: "the basket's quantity wins", line: {}, pick: { qty: '2' }, qty: '2', price: '5' },
    { on: 'figures typed before the product stay', line: { name: ' ' }, pick: {}, qty: '3', price: '5' },
    {
      on: 'figures typed before a carton are meant for it',
      line: { name: '' },
      pick: { pack: { unit: 'كرتونة' } },
      qty: '3',
      price: '5',
    },
    { on: 'a quantity that was cleared is one', line: { name: '', qty: '' }, pick: {}, qty: '1', price: '5' },
    { on: 'a quantity of none is one', line: { name: '', qty: '0' }, pick: {}, qty: '1', price: '5' },
    {
      on: 'devices are counted, and take the price that was typed before them',
      line: { name: '' },
      pick: { units: [] },
      qty: '1',
      price: '5',
    },
    {
      on: 'an untouched line takes the figures of the catalogue',
      line: { name: '', qty: '1', price: '' },
      pick: { qty: '2' },
      qty: '2',
      price: '7',
    },
    {
      on: 'a line of cartons keeps nothing',
      line: { pack: { unit: 'كرتونة' } },
      pick: {},
      qty: '1',
      price: '7',
    },
    { on: 'devices replace the line whole', line: {}, pick: { units: [] }, qty: '1', price: '7' },
  ])('$on', ({ line, pick, qty, price }) => {
    // The whole line is compared, so name, product and `auto` must come from the pick, and only
    // quantity and price may come from the line. One pick is passed because a first pick with
    // others behind it is not merged.
    expect(landPicks([aLine(line)], 'open', [aPick(pick)])).toEqual([aPick({ ...pick, qty, price })])
  })

  it.each([
    { append: false, keys: ['open', 'more', 'last'] },
    { append: true, keys: ['open', 'last', 'more'] },
  ])(
    'leaves a line that holds the first pick alone, and places the rest (append: $append)',
    ({ append, keys }) => {
      // The line already holds rice, the product of the first pick, so only 'more' is new and has
      // to find its place before or after 'last'.
      const lines = [aLine({ productId: 'rice' }), aLine({ key: 'last' })]
      const landed = landPicks(lines, 'open', [aPick(), aPick({ key: 'more' })], append)
      expect(landed.map(({ key }) => key)).toEqual(keys)
      // `toBe` asks for the very same object; an equal copy would fail.
      expect(landed[0]).toBe(lines[0])
    },
  )

  it("keeps a price under the caller's own name for it", () => {
    // Both lines carry `price` and `cost`. Only the named field is kept from the line, so `cost`
    // stays 4 while `price` comes from the pick as 7.
    const landed = landPicks([{ ...aLine(), cost: '4' }], 'open', [{ ...aPick(), cost: '6' }], {
      price: 'cost',
    })
    expect(landed).toMatchObject([{ cost: '4', price: '7' }])
  })
})

it('drops a blank that was walked into, but never a named line, the only one, or what was typed', () => {
  const [named, blank] = [aLine({ key: 'named' }), aLine({ name: '', qty: '1', price: '' })]
  // Differs from the blank in its key alone, which must not count as a touch.
  const fresh = { ...blank, key: 'fresh' }
  // A changed quantity is enough to make the line a touched one, even without a name.
  const typed = { ...blank, qty: '12' }
  expect(dropWalkedBlank([named, blank], 'open', fresh)).toEqual([named])
  // The blank stays here because only the line under the given key may be dropped, and that one
  // has a name.
  expect(dropWalkedBlank([named, blank], 'named', fresh)).toEqual([named, blank])
  expect(dropWalkedBlank([blank], 'open', fresh)).toEqual([blank])
  expect(dropWalkedBlank([named, typed], 'open', fresh)).toEqual([named, typed])
})

describe('the search key', () => {
  // This name is also the beginning of the next one, so a search can find both and only the exact
  // name decides.
  const tea = aProduct({ id: 'tea', name: 'شاي' })
  const green = aProduct({ id: 'green', name: 'شاي أخضر', barcode: '629' })
  // The first alternative name is only a word for the search, while the second is also a merged
  // name. Only the second may pick the product.
  const olive = aProduct({
    id: 'olive',
    name: 'زيت زيتون',
    altNames: ['زيت', 'زيت بكر'],
    mergedNames: ['زيت بكر'],
  })
  const juice = aProduct({ id: 'juice', name: 'عصير', barcode: '6291041234567' })
  const oils = { basket: EMPTY_BASKET, found: [olive, aProduct({ id: 'corn', name: 'زيت ذرة' })] }
  // The code belongs to the carton of 12, not to the piece, so typing it must not pick a single
  // piece.
  const boxes = aProduct({ packs: [{ unit: 'كرتونة', per: 12, barcode: '628111' }] })
  const cartoned = { basket: EMPTY_BASKET, found: [boxes] }
  const twoTeas = stepped(EMPTY_BASKET, tea, 2)

  it.each([
    { what: 'nothing of several', basket: twoTeas, typed: 'شا', found: [tea, green], picks: undefined },
    { what: 'the exact name', basket: EMPTY_BASKET, typed: 'شاي', found: [green, tea], picks: ['1 شاي'] },
    { what: 'nothing by a word for the search', ...oils, typed: 'زيت', picks: undefined },
    {
      what: 'goods by the name of what was merged into them',
      ...oils,
      typed: 'زيت بكر',
      picks: ['1 زيت زيتون'],
    },
    { what: 'the barcode', basket: EMPTY_BASKET, typed: '629', found: [tea, green], picks: ['1 شاي أخضر'] },
    {
      what: 'nothing by a code that a reader types and that only begins alike',
      ...{ basket: EMPTY_BASKET, typed: '62910412', found: [juice], picks: undefined },
    },
    { what: 'no single piece by the code of a carton', ...cartoned, typed: '628111', picks: undefined },
    { what: 'a part by its number', basket: EMPTY_BASKET, typed: '6291', found: [juice], picks: ['1 عصير'] },
    {
      what: 'the basket, then the only match',
      basket: twoTeas,
      typed: 'أخ',
      found: [green],
      picks: ['2 شاي', '1 شاي أخضر'],
    },
    {
      what: 'no more of what the basket holds',
      basket: twoTeas,
      typed: 'شاي',
      found: [tea],
      picks: ['2 شاي'],
    },
    {
      what: 'nothing that was stepped out',
      basket: stepped(twoTeas, tea, -2),
      typed: 'أخ',
      found: [green],
      picks: ['1 شاي أخضر'],
    },
  ])('picks $what', ({ basket, typed, found, picks }) => {
    // An expected `undefined` means that no list came back at all, which the `?.` passes through.
    expect(submittedPicks(basket, typed, found)?.map(({ name, qty }) => `${qty} ${name}`)).toEqual(picks)
  })
})
