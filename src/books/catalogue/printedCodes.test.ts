import fc from 'fast-check'

import { baseUnitOf, MAX_PACKS } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { unitPriceFor } from '@/core/sales/customerPrices'
import { aProduct } from '@/core/stock/testing/fixtures'
import { resolveScan } from '@/core/till/resolveScan'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { mergeProducts } from './merge/mergeProducts'
import { undoMergeOf } from './merge/unmergeProducts'
import { saveProduct } from './saveProduct'

const clock = Date.now
let tick = 0
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => clock() + 10 * ++tick))
afterEach(() => jest.restoreAllMocks())

/** How many pieces each holds, and what it costs at the shop that sells many for less. */
const UNITS = { حبة: [1, 1_000], علبة: [5, 4_500], كرتونة: [20, 17_000], صندوق: [100, 80_000] } as const

type Unit = keyof typeof UNITS

const NAMES = Object.keys(UNITS) as Unit[]
const IDS = ['one', 'two', 'three'] as const

const sizeOf = (unit: string) => UNITS[unit as Unit][0]

const forAli = (price: number) => price * 0.8

/** What a code sells: of which goods, how many pieces and for how much. Nobody may have said how many. */
type Sold = { readonly id: string; readonly pieces: number | undefined; readonly price: number }

function soldBy(code: string, products = getData().catalog, customerId = ''): Sold | undefined {
  const { hit } = resolveScan(code, { products })
  if (hit?.kind !== 'pack' && hit?.kind !== 'product') return undefined
  const { product } = hit
  const pack = hit.kind === 'pack' ? hit.pack : undefined
  const { price } = unitPriceFor(product, { id: customerId }, getData().priceLists, { pack })
  const pieces = (pack?.per ?? 1) * sizeOf(baseUnitOf(product))
  return { id: product.id, pieces: Math.round(pieces * 1_000) / 1_000, price }
}

const shelf = fc.record({
  unit: fc.constantFrom(...NAMES),
  packs: fc.subarray(NAMES),
  coded: fc.subarray(NAMES),
  second: fc.boolean(),
})

const step = fc.oneof(
  fc.record({ merge: fc.constantFrom(...IDS), into: fc.constantFrom(...IDS) }),
  fc.record({ recount: fc.constantFrom(...IDS), unit: fc.constantFrom(...NAMES) }),
  fc.record({ addPack: fc.constantFrom(...IDS) }),
  fc.constant({ undo: true as const }),
)

it('sells by each code what it did, however goods are merged, parted and counted', async () => {
  await fc.assert(
    fc.asyncProperty(
      fc.tuple(shelf, shelf, shelf),
      fc.boolean(),
      fc.array(step, { minLength: 1, maxLength: 6 }),
      async (shelves, isLinear, steps) => {
        const priceOf = (unit: Unit) => (isLinear ? sizeOf(unit) * 1_000 : UNITS[unit][1])
        let expected = new Map<string, Sold>()
        const catalog = shelves.map(({ unit, packs, coded, second }, at): Product => {
          const id = IDS[at] ?? ''
          const codeOf = (name: Unit, nth = 1) => {
            const code = `${at + 1}${nth}0${NAMES.indexOf(name)}00`
            expected.set(code, { id, pieces: sizeOf(name), price: priceOf(name) })
            return code
          }
          const isLarger = (name: Unit) => sizeOf(name) > sizeOf(unit)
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

        let isListed = true
        const aliPays = () => [...expected.keys()].map((code) => soldBy(code, undefined, 'ali')?.price)
        let merged: { id: string; before: typeof expected; pays: ReturnType<typeof aliPays> } | undefined
        for (const next of steps) {
          if ('merge' in next) {
            const [keep, drop] = [storedRow('catalog', next.into), storedRow('catalog', next.merge)]
            if (!keep || !drop || keep === drop) continue
            const tells = (product: Product, other: Product) =>
              product.packs?.some((pack) => pack.unit === other.unit) ?? false
            const isTold = keep.unit === drop.unit || tells(keep, drop) || tells(drop, keep)
            merged = { id: drop.id, before: expected, pays: aliPays() }
            expected = new Map(
              [...expected].map(([code, sold]) => {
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
            expect(aliPays()).toEqual(merged.pays)
            merged = undefined
          } else if ('addPack' in next) {
            const { id, name, packs = [] } = storedRow('catalog', next.addPack) ?? {}
            if (id && name && packs.length < MAX_PACKS)
              await saveProduct({ id, name, packs: [...packs, { unit: 'طقم', per: 7 }] })
          } else {
            const stored = storedRow('catalog', next.recount)
            if (!stored?.unit || stored.unit === next.unit) continue
            merged = undefined
            await saveProduct(
              { id: stored.id, name: stored.name, unit: next.unit, salePrice: priceOf(next.unit) },
              undefined,
              { unitsInOne: sizeOf(stored.unit) / sizeOf(next.unit) },
            )
          }
          for (const [code, sold] of expected) {
            const now = soldBy(code)
            expect({ code, ...now, pieces: sold.pieces && now?.pieces }).toEqual({ code, ...sold })
            if (isListed)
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
