/*
 * Checks that a printed code goes on selling the same goods, in as many pieces and at the right
 * price, while products are merged, parted, repriced or counted in another unit. A code is
 * scanned, its hit priced and put in a cart, and the cart's totals are compared with what is
 * expected. One property test draws goods and steps at random and carries its expectations along.
 * Single cases with worked prices follow, and the last group compares prices by customer and unit
 * without scanning. The tests run on a clock that moves on with every reading.
 */
import fc from 'fast-check'
import { setListPrices } from '@/books/wholesale/prices'
import { baseUnitOf, findPackByBarcode, MAX_PACKS } from '@/core/catalogue/packs'
import type { PriceList } from '@/core/catalogue/priceLists'
import type { Product } from '@/core/catalogue/product'
import type { ProductInput } from '@/core/catalogue/productInput'
import { cartItems } from '@/core/food/cartItems'
import { unitPriceFor, wholesaleMode } from '@/core/sales/customerPrices'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { computeTotals } from '@/core/sales/totals'
import { aProduct } from '@/core/stock/testing/fixtures'
import { addPack, addProduct } from '@/core/till/cartLines'
import { resolveScan } from '@/core/till/resolveScan'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { mergeProducts } from './merge/mergeProducts'
import { undoMergeOf } from './merge/unmergeProducts'
import { saveProduct } from './saveProduct'

/**
 * Kept from before the spy, which would otherwise end up calling itself.
 */
const clock = Date.now
let tick = 0
// Each reading is 10 ms further ahead of the real clock than the last, so saves that follow at
// once still differ in time. tick is not set back between tests.
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => clock() + 10 * ++tick))
afterEach(() => jest.restoreAllMocks())

/** How many pieces each holds, and what it costs at the shop that sells many for less. */
const UNITS = { حبة: [1, 1_000], علبة: [6, 5_500], كرتونة: [24, 20_000], صندوق: [144, 115_000] } as const

type Unit = keyof typeof UNITS

const NAMES = Object.keys(UNITS) as Unit[]
const IDS = ['one', 'two', 'three'] as const

/**
 * Knows the four units above and throws for another name, such as طقم. That one may therefore be a
 * pack here, but not the unit that goods are counted in.
 */
const sizeOf = (unit: string) => UNITS[unit as Unit][0]

const forAli = (price: number) => price * 0.8

/** What the till sells by a code: of which goods, how many pieces and for how much. Nobody may have said how many. */
type Sold = { readonly id: string; readonly pieces: number | undefined; readonly price: number }

/**
 * Undefined means that the scan found neither a pack nor a product. Passing `products` narrows the
 * search, so a test can ask whether other goods answer to the code as well.
 */
function soldBy(code: string, products = getData().catalog, customerId = ''): Sold | undefined {
  const { hit } = resolveScan(code, { products })
  if (hit?.kind !== 'pack' && hit?.kind !== 'product') return undefined
  const { product } = hit
  const pack = hit.kind === 'pack' ? hit.pack : undefined
  const { price } = unitPriceFor(product, { id: customerId }, getData().priceLists, { pack })
  const seven = pack ? addPack([], product, pack, 7, price) : addProduct([], product, 7, price)
  const items = cartItems(seven.lines)
  // qty is in the product's own unit: for a can of goods counted in cartons this gives (7 / 24) /
  // 7 * 24 = 1. Rounding to thousandths removes what such fractions leave behind.
  const pieces = ((items[0]?.qty ?? 0) / 7) * sizeOf(baseUnitOf(product))
  return { id: product.id, pieces: Math.round(pieces * 1_000) / 1_000, price: computeTotals(items).total / 7 }
}

/**
 * `coded` may name units that the product ends up without, and those get no code. `second` gives
 * the unit one more code beside its barcode.
 */
const shelf = fc.record({
  unit: fc.constantFrom(...NAMES),
  packs: fc.subarray(NAMES),
  coded: fc.subarray(NAMES),
  second: fc.boolean(),
})

/**
 * The loop tells these apart by the key they have. Both ends of a merge may be the same goods, and
 * an undo may come with nothing merged; such a step is skipped together with its checks.
 */
const step = fc.oneof(
  fc.record({ merge: fc.constantFrom(...IDS), into: fc.constantFrom(...IDS) }),
  fc.record({ recount: fc.constantFrom(...IDS), unit: fc.constantFrom(...NAMES) }),
  fc.record({ addPack: fc.constantFrom(...IDS) }),
  fc.constant({ double: true as const }),
  fc.constant({ undo: true as const }),
)

it('sells by each code what it did, however goods are merged, parted and counted', async () => {
  await fc.assert(
    fc.asyncProperty(
      fc.tuple(shelf, shelf, shelf),
      fc.boolean(),
      fc.array(step, { minLength: 1, maxLength: 6 }),
      async (shelves, isLinear, steps) => {
        // Grows with each doubling and is read by priceOf at every call, so a later recount types
        // the prices of that time.
        let times = 1
        // A carton is 24 * 1,000 = 24,000 where prices are linear, and 20,000 where many are sold
        // for less.
        const priceOf = (unit: Unit) => times * (isLinear ? sizeOf(unit) * 1_000 : UNITS[unit][1])
        // What each code should sell. Once the goods are built, a step puts a new map in its place
        // and leaves the old one alone, because merged.before may still point to it.
        let expected = new Map<string, Sold>()
        const catalog = shelves.map(({ unit, packs, coded, second }, at): Product => {
          const id = IDS[at] ?? ''
          // Making a code also records what it should sell, so call it only for one that goes on
          // the product. The carton of the first goods gets 1, 1, 0, 2 and 00, which is 110200.
          const codeOf = (name: Unit, nth = 1) => {
            const code = `${at + 1}${nth}0${NAMES.indexOf(name)}00`
            expected.set(code, { id, pieces: sizeOf(name), price: priceOf(name) })
            return code
          }
          // Only units larger than the product's own become packs. For goods counted in boxes of 6
          // the piece and the box drop out, and a carton is 24 / 6 = 4.
          const isLarger = (name: Unit) => sizeOf(name) > sizeOf(unit)
          // With linear prices the packs carry none of their own, and are expected to cost what
          // they hold. mergedNames spells out the same string that codeOf(unit, 2) makes.
          return aProduct({
            id,
            name: id,
            unit,
            salePrice: priceOf(unit),
            costPrice: sizeOf(unit) * 700,
            barcode: coded.includes(unit) ? codeOf(unit) : undefined,
            packs: packs.filter(isLarger).map((name) => ({
              unit: name,
              per: sizeOf(name) / sizeOf(unit),
              ...(!isLinear && { price: priceOf(name) }),
              ...(coded.includes(name) && { barcode: codeOf(name) }),
            })),
            ...(second && {
              altNames: [codeOf(unit, 2)],
              mergedNames: [`${at + 1}20${NAMES.indexOf(unit)}00`],
            }),
          })
        })
        // Ali pays four fifths for the unit and for each pack, also where the pack itself has no
        // price.
        const list = aPriceList({
          ...{ kind: 'customer', customerId: 'ali' },
          prices: Object.fromEntries(catalog.map(({ id, unit }) => [id, forAli(priceOf(unit as Unit))])),
          packPrices: Object.fromEntries(
            catalog.map(({ id, packs }) => [
              id,
              Object.fromEntries((packs ?? []).map(({ unit }) => [unit, forAli(priceOf(unit as Unit))])),
            ]),
          ),
        })
        await openTestBusiness({ catalog, priceLists: [list] })

        // Tells whether Ali's prices can still be checked as four fifths of the expected ones. A
        // merge or a doubling ends that for the rest of the run, even if the merge is undone.
        let isListed = true
        // Follows the order of the codes in `expected`, which stays the same when that map is
        // rebuilt, so two results can be compared place by place.
        const aliPays = () => [...expected.keys()].map((code) => soldBy(code, undefined, 'ali')?.price)
        // What an undo has to bring back, for the latest merge alone. A doubling or a recount
        // clears it, so an undo after those is skipped; an added pack does not.
        let merged: { id: string; before: typeof expected; pays: ReturnType<typeof aliPays> } | undefined
        for (const next of steps) {
          if ('merge' in next) {
            const [keep, drop] = [storedRow('catalog', next.into), storedRow('catalog', next.merge)]
            if (!keep || !drop || keep === drop) continue
            const tells = (product: Product, other: Product) =>
              product.packs?.some((pack) => pack.unit === other.unit) ?? false
            // One can be counted in the other if they share a unit or either has a pack in the
            // other's unit. Otherwise the pieces behind the dropped goods' codes are unknown from
            // here on.
            const isTold = keep.unit === drop.unit || tells(keep, drop) || tells(drop, keep)
            // Must be noted before mergeProducts runs, as aliPays scans the goods as they are
            // stored at that moment.
            merged = { id: drop.id, before: expected, pays: aliPays() }
            expected = new Map(
              [...expected].map(([code, sold]) => {
                // Only codes of the dropped goods change hands, and they keep their price.
                if (sold.id !== drop.id) return [code, sold]
                return [code, { ...sold, id: keep.id, pieces: isTold ? sold.pieces : undefined }]
              }),
            )
            await mergeProducts(keep.id, drop.id)
            isListed = false
          } else if ('undo' in next) {
            if (!merged) continue
            await undoMergeOf(merged.id)
            expected = merged.before
            // The one check of Ali's prices after a merge, as isListed stays false.
            expect(aliPays()).toEqual(merged.pays)
            merged = undefined
          } else if ('addPack' in next) {
            // `expected` is left alone: a pack of 7 without a code or price must not change what
            // the codes sell. Goods that are no longer stored yield no id and are passed over.
            const { id, name, packs = [] } = storedRow('catalog', next.addPack) ?? {}
            if (id && name && packs.length < MAX_PACKS)
              await saveProduct({ id, name, packs: [...packs, { unit: 'طقم', per: 7 }] })
          } else if ('double' in next) {
            times *= 2
            for (const { id, name, salePrice, packs } of getData().catalog ?? []) {
              // A pack without a price stays without one, and so follows the doubled price of the
              // unit.
              const dearer = packs?.map((pack) => ({ ...pack, ...(pack.price && { price: pack.price * 2 }) }))
              await saveProduct({ id, name, salePrice: salePrice * 2, packs: dearer })
            }
            expected = new Map(
              [...expected].map(([code, sold]) => [code, { ...sold, price: sold.price * 2 }]),
            )
            merged = undefined
            isListed = false
          } else {
            const stored = storedRow('catalog', next.recount)
            if (!stored?.unit || stored.unit === next.unit) continue
            merged = undefined
            // unitsInOne is the old unit in new ones: 24 / 6 = 4 from cartons to boxes, 0.25 the
            // other way. `expected` does not change, since the codes should sell the same as
            // before.
            await saveProduct(
              { id: stored.id, name: stored.name, unit: next.unit, salePrice: priceOf(next.unit) },
              undefined,
              { unitsInOne: sizeOf(stored.unit) / sizeOf(next.unit) },
            )
          }
          for (const [code, sold] of expected) {
            const now = soldBy(code)
            // Where the pieces are unknown, the && makes them undefined on this side too, so only
            // the goods and the price are compared.
            expect({ code, ...now, pieces: sold.pieces && now?.pieces }).toEqual({ code, ...sold })
            // Otherwise his price for a carton may be less than for all that it holds.
            if (isListed && isLinear)
              expect([code, soldBy(code, undefined, 'ali')?.price]).toEqual([code, forAli(sold.price)])
            // No other goods have it too.
            const others = getData().catalog?.filter(({ id }) => id !== sold.id)
            expect(soldBy(code, others)).toBeUndefined()
          }
        }
      },
    ),
    { numRuns: 100 },
  )
}, 300_000)

const cola = { id: 'cola', name: 'كولا', unit: 'حبة', salePrice: 1_000, costPrice: 750 }

/** Counts it in another unit, of which one of the old was so many, at a price that follows. */
const countIn = (unit: string, salePrice: number, unitsInOne: number, typed: Partial<ProductInput> = {}) =>
  saveProduct({ id: 'cola', name: cola.name, unit, salePrice, ...typed }, undefined, { unitsInOne })

// soldBy takes any carton for 24 pieces, so the can shows as 24 / held: 1 for 24, but 0.0096 for
// 2,500. Hence the comparison to two decimals, while the price must be exact.
it.each([24, 2_500, 3_000])('charges for a can what it costs where %s of them are the unit', async (held) => {
  await openTestBusiness({ catalog: [aProduct({ ...cola, barcode: '111111' })] })
  await countIn('كرتونة', held * 1_000, 1 / held)
  expect(soldBy('111111')?.price).toBe(1_000)
  expect(soldBy('111111')?.pieces).toBeCloseTo(sizeOf('كرتونة') / held, 2)
})

it("leaves a customer's price for a can as his list shows it", async () => {
  const list = aPriceList({ kind: 'customer', customerId: 'ali', prices: { cola: 900 } })
  await openTestBusiness({ catalog: [aProduct({ ...cola, barcode: '111111' })], priceLists: [list] })
  // His 900 for a can becomes 24 * 900 = 21,600 for the carton, whatever the shop's 22,000 says,
  // and the can keeps 900 as a pack.
  await countIn('كرتونة', 22_000, 1 / 24)
  const prices = { prices: { cola: 21_600 }, packPrices: { cola: { حبة: 900 } } }
  expect(storedRow('priceLists', list.id)).toMatchObject(prices)
  expect(soldBy('111111', undefined, 'ali')?.price).toBe(900)
  await setListPrices(list.id, [
    { productId: 'cola', price: 43_200 },
    { productId: 'cola', pack: 'حبة', price: 1_800 },
  ])
  expect(soldBy('111111', undefined, 'ali')?.price).toBe(1_800)
  // Both of his prices agree on the can again, as 43,200 / 24 = 1,800, and the shop's 2,000 does
  // not reach him.
  await countIn('حبة', 2_000, 24)
  expect(soldBy('111111', undefined, 'ali')?.price).toBe(1_800)
})

it('sells no carton that nobody has sized for the price that a customer pays for a piece', async () => {
  const cartons = aProduct({
    id: 'cartons',
    name: 'كولا كبير',
    unit: 'كرتونة',
    salePrice: 20_000,
    barcode: '222222',
  })
  const list = aPriceList({ kind: 'customer', customerId: 'ali', prices: { cola: 900, cartons: 19_000 } })
  const lists = [
    list,
    aPriceList({ id: 'omar', kind: 'customer', customerId: 'omar', prices: { cola: 900 } }),
  ]
  await openTestBusiness({ catalog: [aProduct(cola), cartons], priceLists: lists })
  await mergeProducts('cola', 'cartons')
  const pays = () => ['', 'omar', 'ali'].map((customer) => soldBy('222222', undefined, customer)?.price)
  // Omar has a price for the can alone, 900 instead of 1,000, and pays the same share of the
  // carton: 18,000. Ali keeps the 19,000 that his list had for it.
  expect(pays()).toEqual([20_000, 18_000, 19_000])
  await saveProduct({ id: 'cola', name: cola.name, salePrice: 2_000 })
  // The carton doubles with the can. Omar's 900 is now 45 percent of 2,000, and 45 percent of
  // 40,000 is 18,000 again, while Ali's 19,000 doubles.
  expect(pays()).toEqual([40_000, 18_000, 38_000])
})

it('leaves a code where it was typed last', async () => {
  // Among so many, the can finds no place where its code could be seen.
  const packs = ['صندوق', 'طقم', 'ربطة', 'شوال'].map((unit, at) => ({ unit, per: 48 * (at + 1) }))
  await openTestBusiness({ catalog: [aProduct({ ...cola, barcode: '111111', packs })] })
  await countIn('كرتونة', 24_000, 1 / 24)
  // Typed on goods that are counted in cartons, the code now means the carton: 24 pieces for
  // 24,000.
  await saveProduct({ id: 'cola', name: cola.name, barcode: '111111' })
  expect(soldBy('111111')).toMatchObject({ pieces: 24, price: 24_000 })
  // Once it is replaced, the old code sells nothing and does not fall back to the can.
  await saveProduct({ id: 'cola', name: cola.name, barcode: '222222' })
  expect([soldBy('111111'), soldBy('222222')?.pieces]).toEqual([undefined, 24])
})

it('keeps the code of a carton whose pack finds room only in the same save', async () => {
  const packs = ['علبة', 'طقم', 'ربطة', 'صندوق'].map((unit, at) => ({ unit, per: at + 2 }))
  await openTestBusiness({ catalog: [aProduct({ ...cola, unit: 'كرتونة', barcode: '222222', packs })] })
  // Leaves out the first pack and sizes the other three in cans: 3 cartons become 72.
  const typed = packs.slice(1).map(({ unit, per }) => ({ unit, per: per * 24 }))
  await countIn('حبة', 50, 24, { packs: typed })
  // The carton still costs its 1,000, where 24 cans at 50 would come to 1,200.
  expect(soldBy('222222')).toMatchObject({ pieces: 24, price: 1_000 })
  expect(storedRow('catalog', 'cola')?.packs).toMatchObject(typed)
})

it.each([
  { was: undefined, unit: 'حبة', pack: 'علبة' },
  { was: 'كرتونة', unit: 'علبة', pack: 'كرتونة' },
])('has the codes of the unit that was $was on the pack typed for it: $pack', async ({ was, unit, pack }) => {
  const codes = { barcode: '111111', altNames: ['222222'] }
  const sixes = { unit: was, stock: 4, salePrice: 90_000, costPrice: 60_000 }
  await openTestBusiness({ catalog: [aProduct({ ...cola, ...sixes, ...codes })] })
  const packs = [{ unit: pack, per: 6, price: 90_000 }]
  // No unitsInOne is given here, but the figures fit a pack of 6: stock goes from 4 to 24, cost
  // from 60,000 to 10,000, and the pack has the old price of 90,000.
  await saveProduct({ id: 'cola', name: cola.name, unit, stock: 24, costPrice: 10_000, packs })
  const product = storedRow('catalog', 'cola')
  expect(product).toMatchObject({ packs: [{ ...packs[0], barcode: '111111' }], altNames: ['222222'] })
  expect(product).not.toHaveProperty('barcode')
  // The second code stays among the product's altNames and yet scans as the pack.
  expect(findPackByBarcode(getData().catalog, '222222')?.pack).toMatchObject({ unit: pack, per: 6 })
})

it('tells a can from a carton also where its code is typed in other capitals', async () => {
  const catalog = [aProduct({ ...cola, barcode: 'ABC-123', altNames: ['7up'], mergedNames: ['7up'] })]
  await openTestBusiness({ catalog })
  await countIn('كرتونة', 24_000, 1 / 24)
  expect(['ABC-123', 'abc-123'].map((code) => soldBy(code)?.pieces)).toEqual([1, 1])
  // A name means the goods however they are counted.
  expect(['7up', '7UP'].map((code) => soldBy(code)?.pieces)).toEqual([24, 24])
})

describe('charges each customer for a can, a box and a carton what he paid', () => {
  const units = ['حبة', 'علبة', 'كرتونة'] as const
  // Ali may have a list of his own besides that of his group, Omar has only the group's, and Huda
  // has neither.
  const buyers = [{ id: 'ali', group: 'جملة' }, { id: 'omar', group: 'جملة' }, { id: 'huda' }]
  // Gives a row for each buyer and a column for each unit. A unit that the goods are neither
  // counted nor packed in gives undefined.
  const paid = () => {
    const [product] = getData().catalog ?? []
    const { priceLists, settings } = getData()
    return buyers.map((buyer) =>
      units.map((unit) => {
        const pack = product?.packs?.find((each) => each.unit === unit)
        if (!product || (product.unit !== unit && !pack)) return undefined
        return unitPriceFor(product, buyer, priceLists, { pack, wholesale: wholesaleMode(settings) }).price
      }),
    )
  }
  const counted = async (
    product: Partial<Product>,
    lists: readonly Partial<PriceList>[],
    wholesalePrices = true,
  ) => {
    await openTestBusiness({
      settings: { wholesalePrices },
      catalog: [aProduct({ ...cola, ...product })],
      customers: buyers.map((buyer) => aCustomer(buyer)),
      priceLists: lists.map((list) => aPriceList(list)),
    })
    const before = paid()
    // The carton's own price becomes the sale price once cartons are the unit; without one it is
    // 24 * 1,000.
    const whole = product.packs?.find(({ unit }) => unit === 'كرتونة')?.price ?? 24_000
    const wholesalePrice = product.wholesalePrice && product.wholesalePrice * 24
    await countIn('كرتونة', whole, 1 / 24, { wholesalePrice })
    const inCartons = paid()
    await countIn('حبة', 1_000, 24, { wholesalePrice: product.wholesalePrice })
    return { before, inCartons, inCans: paid() }
  }
  const carton = { unit: 'كرتونة', per: 24, price: 22_000 }

  it.each([undefined, 298])(
    'where a list prices only the carton, and cans are sold wholesale at %s',
    async (price) => {
      const list = { name: 'جملة', packPrices: { cola: { كرتونة: 18_000 } }, prices: {} }
      const { before, inCartons } = await counted({ wholesalePrice: price, packs: [carton] }, [list])
      // Omar's row. The group's 18,000 holds for the carton alone: a can is not 18,000 / 24 = 750
      // but 298, or 1,000 without a wholesale price. There is no box.
      expect(before[1]).toEqual([price ?? 1_000, undefined, 18_000])
      expect(inCartons).toEqual(before)
    },
  )

  it('whatever his list, that of his group and the goods themselves say', async () => {
    const price = fc.option(fc.integer({ min: 1, max: 4 }), { nil: undefined })
    const none = { can: undefined, box: undefined, carton: undefined }
    const ofList = fc.record({ can: price, box: price, carton: price })
    // Each number from 1 to 4 means that many times 24 for a can, in whatever unit: 144 is 6 * 24
    // for a box, 576 is 24 * 24 for a carton. Equal numbers cost the same by the can, and dividing
    // by 24 leaves whole prices.
    const inList = ({ can, box, carton: whole }: { can?: number; box?: number; carton?: number }) => ({
      prices: can ? { cola: can * 24 } : undefined,
      packPrices: { cola: { ...(box && { علبة: box * 144 }), ...(whole && { كرتونة: whole * 576 }) } },
    })
    await fc.assert(
      fc.asyncProperty(
        fc.record({ own: ofList, group: ofList, goods: ofList }),
        fc.boolean(),
        async ({ own, group, goods }, isOn) => {
          const packs = [
            { unit: 'علبة', per: 6, ...(goods.box && { price: goods.box * 144 }) },
            { unit: 'كرتونة', per: 24, ...(goods.carton && { price: goods.carton * 576 }) },
          ]
          const lists = [
            { id: 'own', kind: 'customer', customerId: 'ali', ...inList(own) },
            { id: 'group', name: 'جملة', ...inList(group) },
          ] as const
          // At most 4 * 24 = 96, well below the sale price of 1,000, so a wrong choice between the
          // two shows.
          const wholesalePrice = goods.can && goods.can * 24
          const { before, inCartons, inCans } = await counted({ wholesalePrice, packs }, lists, isOn)
          expect(inCartons).toEqual(before)
          expect(inCans).toEqual(before)
        },
      ),
      // Ali pays for a box by his price for a can, though his group comes to have one for the box.
      {
        numRuns: 60,
        examples: [[{ own: { ...none, can: 1 }, group: { ...none, carton: 1 }, goods: none }, false]],
      },
    )
  })
})
