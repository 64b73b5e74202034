/*
 * Merges two random products under random price lists and checks what each buyer then pays, then
 * takes the merge back and expects the lists as they were. Prices are drawn for one can and
 * multiplied by the cans in a unit, so that products counted in different units can be compared.
 * The plans are only data here: the test lays their patches over the lists itself, and the undo
 * works from the merge's payload and the patched lists.
 */
import { assert, constantFrom, integer, property, record } from 'fast-check'
import type { PriceList } from '@/core/catalogue/priceLists'
import type { Product } from '@/core/catalogue/product'
import { unitPriceFor } from '@/core/sales/customerPrices'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { planMerge } from './mergePlan'
import { planUnmerge } from './unmergePlan'

const context = { today: '2024-05-07', nowIso: '2024-05-07T10:00:00.000Z' }
const settings = { decimals: 3, wholesalePrices: true }

const CANS = { علبة: 1, ربطة: 6, كرتونة: 24 }
type Unit = keyof typeof CANS
const UNITS = Object.keys(CANS) as Unit[]

/**
 * Never zero, so the truth checks on prices further down can only mean that a price is missing.
 */
const price = integer({ min: 700, max: 1_300 })

/** Counted in cans or in cartons and sold in both, and perhaps by the six as well. */
const aKind = (id: string) =>
  record({
    unit: constantFrom<Unit>('علبة', 'كرتونة'),
    units: constantFrom<readonly Unit[]>(['علبة', 'كرتونة'], UNITS),
    ofCan: record({ salePrice: price, wholesalePrice: price }),
  }).map(({ unit, units, ofCan: { salePrice, wholesalePrice } }) => {
    const others = units.filter((other) => other !== unit)
    // The size of a pack may be a fraction: for a product counted in cartons, a can is 1/24 and a
    // six 6/24.
    const packs = others.map((other) => ({ unit: other, per: CANS[other] / CANS[unit] }))
    const cans = CANS[unit]
    return aProduct({ id, unit, packs, salePrice: salePrice * cans, wholesalePrice: wholesalePrice * cans })
  })

/** By unit, what a list asks for each can in it. */
const named = record({ علبة: price, ربطة: price, كرتونة: price }, { requiredKeys: [] })
const prices = record({ kept: named, dropped: named })

const customers = [aCustomer({ id: 'trader', group: 'جملة' }), aCustomer({ id: 'neighbour' })]
/**
 * In the same order as LISTS, as one index finds the buyer, his list and what was drawn for it.
 */
const buyers = [{ group: 'جملة' }, ...customers]
const LISTS = [
  aPriceList({ id: 'group', name: 'جملة' }),
  ...customers.map(({ id }) => aPriceList({ id, kind: 'customer', customerId: id })),
]

function listWith(list: PriceList, product: Product, ofCan: { readonly [Name in Unit]?: number }): PriceList {
  const all = UNITS.flatMap((unit) => (ofCan[unit] ? [[unit, ofCan[unit] * CANS[unit]]] : []))
  // The price of the product's own unit goes to prices, the rest to packPrices. Counted in
  // cartons, with 800 a can by the carton and 900 by the can, it gets 19200 as its price and 900
  // for the pack. Units that the product isn't sold in are written too.
  const { [product.unit ?? '']: own, ...packs } = Object.fromEntries(all)
  return {
    ...list,
    prices: { ...list.prices, ...(own && { [product.id]: own }) },
    packPrices: { ...list.packPrices, ...(Object.keys(packs).length > 0 && { [product.id]: packs }) },
  }
}

const sells = ({ unit, packs }: Product, asked: Unit) =>
  unit === asked || packs?.some((pack) => pack.unit === asked)

it('lets everybody pay for each unit what he did for one of the two, and puts the lists back', () => {
  assert(
    property(aKind('kept'), aKind('dropped'), prices, prices, prices, (keep, drop, ...said) => {
      const before = said.map(({ kept, dropped }, at) =>
        listWith(listWith(LISTS[at] ?? aPriceList(), keep, kept), drop, dropped),
      )
      const books = { catalog: [keep, drop], priceLists: before, customers, settings }
      const plan = planMerge(books, 'kept', 'dropped', context)
      const merged = { ...keep, ...plan?.keepPatch }
      // Lists without a patch stay as they are, and a patch replaces whole fields.
      const patched = (lists: readonly PriceList[], patches = plan?.patches) =>
        lists.map((list) => ({ ...list, ...patches?.find(({ id }) => id === list.id)?.patch }))
      const after = patched(before)

      for (const [at, buyer] of buyers.entries()) {
        const { kept = {}, dropped = {} } = said[at] ?? {}
        for (const unit of UNITS.filter((each) => sells(merged, each))) {
          const paid = (product: Product, lists: readonly PriceList[]) => {
            const pack =
              product.unit === unit ? undefined : { unit, per: CANS[unit] / CANS[product.unit as Unit] }
            return unitPriceFor(product, buyer, lists, { pack, wholesale: 'auto' }).price
          }
          // The kept product's named price comes first, even for a unit that only the other was
          // sold in. The dropped one's counts only for units it was sold in.
          const named = kept[unit] ?? (sells(drop, unit) ? dropped[unit] : undefined)
          // A price of the kept product's own unit tells what each of its packs costs.
          const isOfKept = sells(keep, unit) || kept[keep.unit as Unit]
          // A product that doesn't count here leaves false or undefined, which no price can equal.
          const either = [isOfKept && paid(keep, before), sells(drop, unit) && paid(drop, before)]
          // A named price has to be met exactly: 900 a can for the carton means 21600. Otherwise
          // what either product cost the buyer before will do.
          expect(named ? [named * CANS[unit]] : either).toContain(paid(merged, after))
        }
      }
      // The catalogue holds the merged product alone, so what the lists said of the dropped one
      // has to come from the payload.
      const undo = plan && planUnmerge({ catalog: [merged], priceLists: after }, plan.payload)
      expect(patched(after, undo?.patches)).toEqual(before)
    }),
  )
})
