/** What a workshop of years costs its board at each keystroke, and the register of devices after a sale. */
import type { Books } from '@/core/books'
import { WORK_ORDER_STATUSES } from '@/core/repairs/workOrders'
import { anInvoice, anInvoiceLine, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aSerialUnit } from '@/core/stock/testing/fixtures'
import { aWorkOrder } from '@/core/trade/testing/fixtures'
import { useRepairBoard, useTicketFigures } from '@/store/views/repairs'
import { useSerialUnits, useUnitLookup, useUnitStates, useUnitsInStock } from '@/store/views/serialUnits'
import { type Benchmark, timeOf } from './measure'
import { openBooks } from './support/viewWork'

/**
 * Fills the store with tickets, their deposits, devices and sales, then times reads of the views
 * behind the repair board and the device register. A search reads the board and the figures of the
 * first cards, as drawing them would. The first letter is timed on newly opened books, while the
 * further letters go on with the store as that left it.
 */
const TICKETS = 2_000
const SALES = 30_000
const DEVICES = 3_000
/** As many cards as a phone draws at once. */
const CARDS = 8

const NAMES = ['سالم الورفلي', 'هدى الزنتاني', 'محمد علي', 'خالد بن عمران']

const rows = <Row>(count: number, rowAt: (place: number) => Row) =>
  Array.from({ length: count }, (_, place) => rowAt(place))

/**
 * Records are joined by their place: ticket 5 points to deposit-5 and sale-5. There must be at
 * least as many sales as tickets and devices, or some ids would lead nowhere. The first 3,000
 * sales carry one device each, and the rest have a line without units.
 */
function phoneShop(): Books {
  return {
    workOrders: rows(TICKETS, (place) =>
      aWorkOrder({
        id: `ticket-${place}`,
        number: String(place),
        customerName: NAMES[place % NAMES.length],
        customerPhone: `0912${100_000 + place}`,
        device: `Galaxy A${place % 70}`,
        fault: 'الشاشة مكسورة ولا تستجيب',
        status: WORK_ORDER_STATUSES[place % WORK_ORDER_STATUSES.length],
        depositIds: [`deposit-${place}`],
        invoiceId: `sale-${place}`,
      }),
    ),
    entries: rows(TICKETS, (place) => aPartyEntry({ id: `deposit-${place}`, amount: -1_000 })),
    serialUnits: rows(DEVICES, (place) => aSerialUnit({ id: `unit-${place}`, serial: `IMEI${place}` })),
    invoices: rows(SALES, (place) =>
      anInvoice({
        id: `sale-${place}`,
        items: [
          anInvoiceLine(place < DEVICES ? { units: [{ id: `unit-${place}`, serial: `IMEI${place}` }] } : {}),
        ],
      }),
    ),
  }
}

/**
 * Figures are read for at most eight tickets, and only from the received ones. If the board has no
 * answer yet, no figures are read.
 */
function search(text: string): void {
  const found = useRepairBoard.read(text)
  for (const ticket of found?.received.slice(0, CARDS) ?? []) useTicketFigures.read(ticket)
}

const benchmark: Benchmark = async () => {
  const open = () => openBooks(phoneShop())
  // The empty search reads the whole board beforehand, so the first letter is not charged with the
  // board's first reading.
  const openBoard = () => {
    open()
    search('')
  }
  const firstMs = await timeOf(() => search('م'), { prepare: openBoard })
  const letters = [...'محمد علي']
  // The number of rounds is read once, as 8, before any letter is removed. Each call of prepare
  // then takes the next letter off the front, so the list serves for one measurement only.
  const nextMs = await timeOf(search, {
    rounds: letters.length,
    prepare: () => letters.splice(0, 1).join(''),
  })
  const registerMs = await timeOf(
    () => {
      useUnitStates.read()
      useUnitsInStock.read(useSerialUnits.read()?.[0]?.productId)
      // These are the last digits of the last device's serial, IMEI2999, so they must change along
      // with DEVICES.
      useUnitLookup.read('2999')
    },
    { prepare: open },
  )
  return [
    { what: `the first letter of a search in ${TICKETS} tickets`, value: firstMs, unit: 'ms', atMost: 50 },
    { what: 'each further letter', value: nextMs, unit: 'ms', atMost: 50 },
    { what: `where ${DEVICES} devices of ${SALES} sales are`, value: registerMs, unit: 'ms' },
  ]
}

export default benchmark
