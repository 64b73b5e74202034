/*
 * Checks which kitchen tickets a device still has to print, both for new rounds and for dishes
 * called off. Each case changes the lines, the print notes or the status of a fixture order, and
 * compares the keys that come back. Whether a ticket is due depends on the station's device, the
 * notes already on the order and the times of voids and prints.
 */
import { ticketsDue } from './dueTickets'
import type { CounterOrder } from './order'
import { anOrder } from './testing/fixtures'

const NOW = Date.parse('2026-03-10T12:00:00.000Z')
const PRINTED = { at: '2026-03-10T10:00:00.000Z', device: 'tablet' }

const station = (id: string, device: string) => ({ id, name: id, categoryIds: [], printer: { device } })

/**
 * The bar prints on the phone, so its tickets must not turn up among those of the tablet.
 */
const STATIONS = [station('grill', 'tablet'), station('cold', 'tablet'), station('bar', 'phone')]

const [plain] = Object.values(anOrder().lines) as [CounterOrder['lines'][string]]
const at = (name: string, fields = {}) => ({ ...plain, station: name, ...fields })
/**
 * Called off at the very instant of PRINTED. That counts as after a round ticket, which is
 * compared with >=, but as already named by a cancel ticket, which is compared with >.
 */
const void_ = { at: PRINTED.at, reason: 'غيّر رأيه', made: false }
const LATER = { ...void_, at: '2026-03-10T10:30:00.000Z' }
const part = (name: string) => ({ productId: name, name, qty: 1, station: name })

const due = (fields: Partial<CounterOrder>, device = 'tablet') =>
  ticketsDue([anOrder(fields)], STATIONS, device, NOW).map(({ key, stale }) => (stale ? `${key} stale` : key))

// A cancel ticket needs a round ticket printed at that station, so the cold station gets none. A
// void at 10:00 is left out when the round was printed at 10:30, since that ticket never showed
// the dish. Round 1 was sent 2 hours and 1 second before NOW, just past the limit, and is stale.
it.each([
  { order: 'of two stations', fields: { lines: { a: at('grill'), b: at('bar') } }, keys: ['1:grill'] },
  {
    order: 'of a combined dish',
    fields: { lines: { a: at('bar', { parts: [part('cold'), part('grill')] }) } },
    keys: ['1:cold', '1:grill'],
  },
  {
    order: 'printed before',
    fields: { lines: { a: at('grill') }, printed: { '1:grill': PRINTED } },
    keys: [],
  },
  {
    order: 'called off before it was printed',
    fields: { lines: { a: at('grill', { void: void_ }) } },
    keys: [],
  },
  {
    order: 'called off afterwards',
    fields: {
      lines: { a: at('grill', { void: void_ }), b: at('cold', { void: void_ }) },
      printed: { '1:grill': PRINTED },
    },
    keys: ['c:grill'],
  },
  {
    order: 'called off for the second time',
    fields: {
      lines: { a: at('grill', { void: void_ }) },
      printed: { '1:grill': PRINTED, 'c:grill': PRINTED },
    },
    keys: [],
  },
  {
    order: 'of which more is called off after a cancel ticket',
    fields: {
      lines: { a: at('grill', { void: void_ }), b: at('grill', { void: LATER }) },
      printed: { '1:grill': PRINTED, 'c:grill': PRINTED },
    },
    keys: ['c:grill'],
  },
  {
    order: 'of which a dish was called off while the printer was off',
    fields: {
      lines: { a: at('grill', { void: void_ }), b: at('grill') },
      printed: { '1:grill': { ...PRINTED, at: LATER.at } },
    },
    keys: [],
  },
  {
    order: 'with a later round',
    fields: {
      lines: { a: at('grill'), b: at('grill', { round: 2 }) },
      rounds: { 1: { at: '2026-03-10T09:59:59.000Z' } },
    },
    keys: ['1:grill stale', '2:grill'],
  },
  { order: 'merged into another', fields: { status: 'merged', lines: { a: at('grill') } }, keys: [] },
] as const)('prints for an order $order: $keys', ({ fields, keys }) => {
  expect(due(fields as Partial<CounterOrder>)).toEqual(keys)
})

it('prints nothing on a device that no station names', () => {
  expect(due({ lines: { a: at('grill') } }, 'another')).toEqual([])
})
