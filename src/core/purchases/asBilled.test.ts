import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { packBilled } from './asBilled'

const [carton, box] = [
  { unit: 'كرتونة', per: 24 },
  { unit: 'علبة', per: 6 },
]
const tuna = aProduct({ packs: [carton, box] })

/** One line of each supplier's bill, the oldest first. */
function billed(...bills: readonly { by: string; packUnit?: string; unitCost?: number }[]) {
  const purchases = bills.map(({ by, ...item }, at) =>
    aPurchase({ id: `${at}`, supplierId: by, date: `2024-05-0${at + 1}`, items: [aPurchaseItem(item)] }),
  )
  return { purchases, stockMoves: [] }
}

const [byCarton, byBox, byPiece] = [
  { by: 'tripoli', packUnit: 'كرتونة' },
  { by: 'misrata', packUnit: 'علبة' },
  { by: 'misrata' },
]

describe('packBilled', () => {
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
    { of: 'a pack that is no more', bills: [{ by: 'tripoli', packUnit: 'شوال' }], pack: undefined },
    { of: 'nobody', bills: [], pack: undefined },
  ])('is that of $of', ({ bills, from, pack }) => {
    expect(packBilled(tuna, from, billed(...bills))).toEqual(pack)
  })
})
