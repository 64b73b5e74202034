/*
 * Checks which pack is proposed for a product from its past bills. Each case builds its purchases
 * with `billed` and compares the answer with one of the two packs of `tuna`, or with none.
 */
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { packBilled } from './asBilled'
import type { PurchaseItem } from './purchase'

const [carton, box] = [
  { unit: 'كرتونة', per: 24 },
  { unit: 'علبة', per: 6 },
]
const tuna = aProduct({ packs: [carton, box] })

/** One line of each supplier's bill, the oldest first. */
function billed(...bills: readonly ({ by: string } & Partial<PurchaseItem>)[]) {
  // The place in the list becomes the day, so a later argument is a newer bill. The date pattern
  // has room for nine.
  const purchases = bills.map(({ by, ...item }, at) =>
    aPurchase({ id: `${at}`, supplierId: by, date: `2024-05-0${at + 1}`, items: [aPurchaseItem(item)] }),
  )
  return { purchases, stockMoves: [] }
}

/**
 * The size of a pack is `qty` over `packQty`: 48 / 2 = 24 and 18 / 3 = 6.
 */
const [byCarton, byBox, byPiece] = [
  { by: 'tripoli', qty: 48, packUnit: 'كرتونة', packQty: 2 },
  { by: 'misrata', qty: 18, packUnit: 'علبة', packQty: 3 },
  { by: 'misrata' },
]

describe('packBilled', () => {
  // A renamed carton is still known by its 24 pieces, and one of 12 / 2 = 6 by its name, although
  // the box holds six. A sack of 100 / 2 = 50 matches neither.
  it.each([
    { of: 'this supplier', bills: [byCarton, byBox], from: 'tripoli', pack: carton },
    { of: 'anybody, where he has none', bills: [byCarton, byBox], from: 'zliten', pack: box },
    { of: 'anybody, without a supplier', bills: [byBox, byCarton], from: undefined, pack: carton },
    { of: 'single pieces', bills: [byBox, byPiece], from: 'misrata', pack: undefined },
    {
      of: 'a carton, whatever came for free since',
      bills: [byCarton, { ...byPiece, unitCost: 0 }],
      pack: carton,
    },
    { of: 'a pack that is no more', bills: [{ ...byCarton, qty: 100, packUnit: 'شوال' }], pack: undefined },
    { of: 'a carton that was called otherwise', bills: [{ ...byCarton, packUnit: 'صندوق' }], pack: carton },
    { of: 'a carton that held fewer', bills: [{ ...byCarton, qty: 12 }], pack: carton },
    { of: 'nobody', bills: [], pack: undefined },
  ])('is that of $of', ({ bills, from, pack }) => {
    expect(packBilled(tuna, from, billed(...bills))).toEqual(pack)
  })
})
