/*
 * Checks what a station's ticket says, both when a round is sent and when dishes are cancelled.
 * Each test builds an order with its lines, asks for the ticket of one station and compares only
 * the fields at stake. A station with nothing to make or stop gets undefined, not an empty ticket.
 */
import { cancelTicket, kitchenTicket } from './kitchenTickets'
import type { OrderLine } from './order'
import { anOrder } from './testing/fixtures'

const STATIONS = [
  { id: 'grill', name: 'الشواية', categoryIds: [] },
  { id: 'cold', name: 'البارد', categoryIds: [] },
]

function aLine(fields: Partial<OrderLine>): OrderLine {
  const at = '2026-03-10T10:00:00.000Z'
  return { name: 'برجر', qty: 1, unitPrice: 0, station: 'grill', round: 1, addedAt: at, ...fields }
}

const part = (name: string, station: string) => ({ productId: name, name, qty: 2, station })

it('gives each station its own part of a combo, and the dish itself to nobody', () => {
  const order = anOrder({
    lines: { a: aLine({ name: 'وجبة عائلية', parts: [part('كباب', 'grill'), part('سلطة', 'cold')] }) },
  })
  const linesAt = (station: string) => kitchenTicket(order, 1, station, STATIONS)?.lines
  // The quantity is the part's own 2, not the 1 of the line that was sold.
  expect(linesAt('grill')).toEqual([expect.objectContaining({ qty: 2, name: 'كباب', from: 'وجبة عائلية' })])
  expect(linesAt('cold')).toEqual([expect.objectContaining({ name: 'سلطة' })])
  expect(linesAt('main')).toBeUndefined()
})

it('reads the choices apart from the name that the dish was sold under', () => {
  const options = [
    { label: 'بدون بصل', kind: 'omit' },
    { label: 'جبن', kind: 'add' },
    { label: 'حار', kind: 'note' },
  ] as const
  const order = anOrder({
    lines: { a: aLine({ name: 'برجر، بدون بصل، حار، جبن', options, round: 2 }) },
    rounds: { 2: { at: '2026-03-10T11:30:00.000Z' } },
  })
  // The omission and the note are taken out of the name, while the addition stays in it and is
  // listed with a plus sign as well. The time is that of round 2, not of the order's opening.
  expect(kitchenTicket(order, 2, 'grill', STATIONS)).toMatchObject({
    roundLabel: 'إضافة 2',
    at: '2026-03-10T11:30:00.000Z',
    lines: [{ name: 'برجر، جبن', omits: ['بدون بصل'], adds: ['+ جبن'], notes: ['حار'] }],
  })
})

it('calls a dish what the cook calls it', () => {
  const options = [{ label: 'حار', kind: 'note' }] as const
  // A kitchen name is used whole, so the choices in the sold name needn't be cut out of it.
  const order = anOrder({ lines: { a: aLine({ name: 'برجر، حار', kitchenName: 'لحم', options }) } })
  expect(kitchenTicket(order, 1, 'grill', STATIONS)?.lines).toMatchObject([{ name: 'لحم', notes: ['حار'] }])
})

it('cancels only what was voided after it had been sent, at the time of the last void', () => {
  const gone = (at: string) => ({ at, reason: 'غيّر رأيه', made: false })
  // The line added later is written first, so the expected order can come only from sorting by
  // addedAt.
  const order = anOrder({
    note: 'بسرعة',
    lines: {
      b: aLine({ name: 'ثانٍ', void: gone('2026-03-10T12:00:00.000Z'), addedAt: '2026-03-10T10:05:00.000Z' }),
      a: aLine({ name: 'أول', void: gone('2026-03-10T11:00:00.000Z') }),
      c: aLine({ name: 'باقٍ' }),
    },
  })
  const cancelled = cancelTicket(order, 'grill', STATIONS)
  expect(cancelled).toMatchObject({ cancel: true, round: 0, at: '2026-03-10T12:00:00.000Z' })
  expect(cancelled?.lines.map(({ name, voided }) => [name, voided])).toEqual([
    ['أول', true],
    ['ثانٍ', true],
  ])
  // The cancel ticket was printed at 11:30, between the voids at 11:00 and 12:00, so only the
  // second dish is still to be announced.
  const printed = { 'c:grill': { at: '2026-03-10T11:30:00.000Z', device: 'tablet' } }
  expect(cancelTicket({ ...order, printed }, 'grill', STATIONS)?.lines).toMatchObject([{ name: 'ثانٍ' }])
  // The order's note is for the cooking, and goes only on a round's ticket.
  expect(cancelled).not.toHaveProperty('note')
  // Voided lines drop out of the round's own ticket, even if it is asked for again.
  expect(kitchenTicket(order, 1, 'grill', STATIONS)?.lines.map(({ name }) => name)).toEqual(['باقٍ'])
  expect(cancelTicket(anOrder(), 'main', STATIONS)).toBeUndefined()
})
