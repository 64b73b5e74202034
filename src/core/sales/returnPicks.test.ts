import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import {
  NO_PICK,
  type OfferedGroup,
  pickedGoods,
  proposedRefund,
  type ReturnPick,
  steppedPick,
  withUnitToggled,
} from './returnPicks'
import { groupReturnable, returnableLines } from './returns'

const device = (id: string) => ({ id, serial: id })

/** One item, sold twice. The devices are out on the sale named by `on`. */
function offerOf(newer: number, older: number, on = 'older', devices: string[] = []): OfferedGroup {
  const sales = [
    anInvoice({ id: 'older', date: '2024-05-01', items: [anInvoiceLine({ qty: older })] }),
    anInvoice({ id: 'newer', date: '2024-05-02', items: [anInvoiceLine({ qty: newer })] }),
  ]
  const [group] = groupReturnable(returnableLines(sales, 'customer-1'))
  if (!group) throw new Error('Nothing was sold.')
  return { group, out: devices.map((id) => ({ unit: device(id), invoiceId: on, lineIndex: 0, number: '1' })) }
}

it.each([
  {
    takes: 'the newest sale first',
    offer: offerOf(2, 5),
    pick: { qty: 3, units: [] },
    taken: { newer: 2, older: 1 },
    units: {},
  },
  {
    takes: 'a device off its own line, and names no device on the other',
    offer: offerOf(2, 1, 'older', ['A']),
    pick: { qty: 2, units: ['A'] },
    taken: { newer: 1, older: 1 },
    units: { 'newer#0': [], 'older#0': [device('A')] },
  },
  {
    takes: 'plain quantity off a line without devices, though that is the older',
    offer: offerOf(2, 1, 'newer', ['A', 'B']),
    pick: { qty: 1, units: [] },
    taken: { older: 1 },
    units: { 'older#0': [] },
  },
])('a return takes $takes', ({ offer, pick, taken, units }) => {
  const goods = pickedGoods([offer], new Map([[offer.group.key, pick]]))
  expect(Object.fromEntries(goods.allocations.map(({ invoiceId, qty }) => [invoiceId, qty]))).toEqual(taken)
  expect(goods.units).toEqual(units)
})

it('keeps every line of damaged goods out of the stock', () => {
  const offer = offerOf(1, 1)
  const { restock } = pickedGoods(
    [offer],
    new Map([[offer.group.key, { qty: 2, units: [], restock: false }]]),
  )
  expect(restock).toEqual({ 'newer#0': false, 'older#0': false })
})

function walk(offer: OfferedGroup, steps: number[]): string[] {
  let pick: ReturnPick = NO_PICK
  return steps.map((step) => {
    pick = steppedPick(pick, pick.qty + step, offer)
    return `${pick.qty}${pick.units.join('')}`
  })
}

it('steps within what is left, and gives up plain quantity before a device', () => {
  expect(walk(offerOf(2, 0.5), [1, 1, 1, -1, -1, -1])).toEqual(['1', '2', '2.5', '1.5', '0.5', '0'])
  expect(walk(offerOf(1, 2, 'older', ['A', 'B']), [1, 1, 1, -1, -1, -1])).toEqual([
    '1A',
    '2AB',
    '3AB',
    '2AB',
    '1A',
    '0',
  ])
})

it('counts a device in and out with its tick', () => {
  const ticked = withUnitToggled({ qty: 1, units: ['A'] }, 'B')
  expect(ticked).toEqual({ qty: 2, units: ['A', 'B'] })
  expect(withUnitToggled(ticked, 'A')).toEqual({ qty: 1, units: ['B'] })
})

it.each([
  { who: 'owes more than they are worth', owed: 80, refund: 0 },
  { who: 'owes part of it', owed: 20, refund: 30 },
  { who: 'is in credit', owed: -10, refund: 50 },
])('for goods worth 50, proposes $refund to one who $who', ({ owed, refund }) => {
  expect(proposedRefund(50, owed)).toBe(refund)
})
