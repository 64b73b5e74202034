/** The demo of a phone shop: every device by its number and with its warranty, and a workshop behind the counter. */
import type { RecordId } from '@/core/records/record'
import {
  deliveryNote,
  type WorkOrder,
  type WorkOrderLine,
  type WorkOrderStatus,
} from '@/core/repairs/workOrders'
import type { DemoKit } from '@/features/demo/demoSeed'
import { d, imei } from '@/features/demo/toolbox/amounts'
import { addGoods, basketOf, type Goods, sellDaily, stockUp } from '@/features/demo/toolbox/shopHistory'
import { type ShopKit, shopKit } from '@/features/demo/toolbox/shopKit'
import { chequeFrom, offer } from '@/features/demo/toolbox/shopPapers'
import { addCategories, addCustomers, addSuppliers } from '@/features/demo/toolbox/shopPeople'
import { shopSeed } from '@/features/demo/toolbox/shopSeed'

/** One of them is sold every so many days. */
type Device = Goods & { readonly every: number; readonly twoNumbers?: boolean }

/**
 * Shared by all the devices through `more`: each piece carries its own number and a year's
 * warranty.
 */
const numbered = { serialized: true, warrantyMonths: 12 }

// biome-ignore format: one product to a line
const DEVICES: readonly Device[] = [
  { id: 'd-nour', name: 'هاتف نور 5، 128 جيجا', price: 690, cost: 590, categoryId: 'g-phones', supplierId: 's-phones', weekly: 2, every: 3, twoNumbers: true, more: numbered },
  { id: 'd-ofoq', name: 'هاتف أفق برو، 256 جيجا', price: 1850, cost: 1640, categoryId: 'g-phones', supplierId: 's-phones', weekly: 1, every: 6, twoNumbers: true, more: numbered },
  { id: 'd-rimal', name: 'هاتف رمال لايت، 64 جيجا', price: 420, cost: 350, categoryId: 'g-phones', supplierId: 's-phones', weekly: 3, every: 2, twoNumbers: true, more: numbered },
  { id: 'd-tablet', name: 'جهاز لوحي 10 بوصات', price: 980, cost: 840, categoryId: 'g-computers', supplierId: 's-computers', weekly: 1, every: 9, more: numbered },
  { id: 'd-laptop', name: 'حاسوب محمول 15 بوصة', price: 2600, cost: 2320, categoryId: 'g-computers', supplierId: 's-computers', weekly: 1, every: 11, more: numbered },
  { id: 'd-watch', name: 'ساعة ذكية', price: 240, cost: 175, categoryId: 'g-phones', supplierId: 's-computers', weekly: 1, every: 5, more: numbered },
]

// biome-ignore format: one product to a line
const GOODS: readonly Goods[] = [
  { id: 'p-charger', name: 'شاحن سريع 25 واط', price: 45, cost: 27, categoryId: 'g-extras', supplierId: 's-extras', weekly: 16, more: { warrantyMonths: 3 } },
  { id: 'p-cable', name: 'كابل شحن 1 متر', price: 15, cost: 7, categoryId: 'g-extras', supplierId: 's-extras', weekly: 28 },
  { id: 'p-cover', name: 'غطاء هاتف', price: 20, cost: 8, categoryId: 'g-extras', supplierId: 's-extras', weekly: 32 },
  { id: 'p-glass', name: 'زجاج حماية', price: 12, cost: 4, categoryId: 'g-extras', supplierId: 's-extras', weekly: 40 },
  { id: 'p-earbuds', name: 'سماعات لاسلكية', price: 95, cost: 62, categoryId: 'g-extras', supplierId: 's-extras', weekly: 9, more: { warrantyMonths: 6 } },
  { id: 'p-powerbank', name: 'بطارية متنقلة 10000', price: 85, cost: 56, categoryId: 'g-extras', supplierId: 's-extras', weekly: 7, more: { warrantyMonths: 6 } },
  { id: 'p-memory', name: 'بطاقة ذاكرة 64 جيجا', price: 38, cost: 24, categoryId: 'g-extras', supplierId: 's-extras', weekly: 11 },
  { id: 'p-speaker', name: 'مكبر صوت صغير', price: 75, cost: 49, categoryId: 'g-extras', supplierId: 's-extras', weekly: 4, more: { warrantyMonths: 6 } },
]

// biome-ignore format: one product to a line
const PARTS: readonly Goods[] = [
  { id: 'p-screen', name: 'شاشة نور 5', price: 180, cost: 120, categoryId: 'g-parts', supplierId: 's-extras', weekly: 1, more: { warrantyMonths: 1 } },
  { id: 'p-battery', name: 'بطارية رمال لايت', price: 70, cost: 42, categoryId: 'g-parts', supplierId: 's-extras', weekly: 1, more: { warrantyMonths: 3 } },
  { id: 'p-port', name: 'منفذ شحن', price: 35, cost: 16, categoryId: 'g-parts', supplierId: 's-extras', weekly: 1 },
]

/**
 * Days on which devices are bought in. They must ascend, since each round covers the sales up to
 * the next one and the last covers those up to today.
 */
const DEVICE_ROUNDS = [-56, -35, -14] as const

/**
 * The order of the steps matters. People and goods are entered before anything refers to their
 * ids, and the devices are traded before the repairs, which look among the sold ones for the
 * customer's own device.
 */
export const electronicsDemo: DemoKit = (base) => {
  const kit = shopKit({ firstNumber: 1 })
  addCategories(kit, {
    'g-phones': 'هواتف وساعات',
    'g-computers': 'حواسيب وأجهزة لوحية',
    'g-extras': 'إكسسوارات',
    'g-parts': 'قطع غيار',
  })
  addSuppliers(kit, [
    { id: 's-phones', name: 'شركة الرنين للهواتف', city: 'طرابلس', paymentTermsDays: 21 },
    { id: 's-computers', name: 'مؤسسة الرقمي للحواسيب', city: 'بنغازي', paymentTermsDays: 30 },
    { id: 's-extras', name: 'مخزن الإكسسوارات', city: 'طرابلس' },
  ])
  addCustomers(kit, [
    { id: 'c-1', name: 'أنس الزوي' },
    { id: 'c-2', name: 'ريم الشلماني' },
    { id: 'c-3', name: 'مكتب الرؤية للمحاسبة', paymentTermsDays: 30, creditLimit: d(8000) },
    { id: 'c-4', name: 'وليد البوسيفي' },
    { id: 'c-5', name: 'إسراء الدرسي' },
    { id: 'c-6', name: 'طه المنصوري' },
  ])
  addGoods(kit, [...DEVICES, ...GOODS, ...PARTS])
  // The devices are left out on purpose: `tradeDevices` buys them piece by piece, each with its
  // number, so stocking them here as well would count them twice.
  stockUp(kit, [...GOODS, ...PARTS])
  const serials = tradeDevices(kit)
  const workOrders = repairs(kit, serials)
  offer(kit, {
    id: 'q-1',
    date: kit.day(-4),
    customerId: 'c-3',
    goods: { 'd-laptop': 3, 'p-memory': 3 },
    validDays: 10,
  })
  chequeFrom(kit, 'c-3', {
    id: 'ch-1',
    number: '003071',
    bank: 'مصرف المدينة',
    dinars: 1500,
    date: kit.day(-8),
    dueDate: kit.day(7),
  })

  // The daily basket holds accessories only. Devices are sold by number in `tradeDevices`, and
  // parts leave through the repair tickets.
  sellDaily(kit, { ticketsADay: 11, basket: basketOf(GOODS), seed: 41 })
  // Tickets are numbered from 1 without gaps, so with nine of them the next number is 10.
  return shopSeed(base, kit, {
    settings: {
      businessType: 'electronics',
      merchantName: 'نقطة اتصال للهواتف والصيانة',
      merchantPhone: '0910000140',
      merchantAddress: 'شارع الرشيد',
      merchantCity: 'طرابلس',
      nextWorkOrderNumber: workOrders.length + 1,
    },
    books: { workOrders },
  })
}

type SoldDevice = { readonly productId: RecordId; readonly serial: string; readonly customerId?: RecordId }

/** Buys and sells the numbered devices, the oldest first. Gives those that were sold. */
function tradeDevices(kit: ShopKit): SoldDevice[] {
  const sold: SoldDevice[] = []
  // Taken in turn, sale after sale, across all the devices. `undefined` stands for a buyer who
  // gave no name.
  const buyers = ['c-1', undefined, 'c-2', 'c-3', undefined, 'c-4', 'c-5', undefined, 'c-6']
  // Runs on across all devices and rounds, which keeps every number unique. A phone with two
  // numbers uses up two counts.
  let made = 0
  // Shared by all devices as well. It picks the buyer, the minute, the payment method and the
  // extra cover, so changing how often one device is sold shifts these for the devices after it.
  let sales = 0

  for (const [place, device] of DEVICES.entries()) {
    const { id: productId, cost, price, supplierId, every, twoNumbers } = device
    // The first digits mark a test device: no real one carries such a number.
    const nextNumber = () => imei(`00100000${String(++made).padStart(6, '0')}`)
    // The first sale is on day -52, after the first round on day -56, and the last falls before
    // today. A device sold every 3 days gets floor(50 / 3) = 16 sales, from -52 to -7. The inner
    // `place` is the number of the sale and hides the device's `place`, which is used again below.
    const soldOn = Array.from({ length: Math.floor(50 / every) }, (_, place) => -52 + place * every)
    const shelf: string[] = []
    DEVICE_ROUNDS.forEach((offset, round) => {
      const until = DEVICE_ROUNDS[round + 1] ?? 0
      // Enough for the sales after this round up to and including the day of the next, plus 0 to 2
      // spare. For the first device that is 6 + 0, then 7 + 1, then 3 + 2: 19 bought for 16 sales.
      // Over three rounds the spare pieces always come to 3, which stay on the shelf.
      const needed = soldOn.filter((day) => day > offset && day <= until).length + ((place + round) % 3)
      // Happens when no sale falls in the round and its spare is 0; it avoids a purchase of
      // nothing.
      if (needed === 0) return
      const units = Array.from({ length: needed }, () =>
        twoNumbers ? ([nextNumber(), nextNumber()] as const) : ([nextNumber()] as const),
      )
      // Only the first number of a phone goes on the shelf and identifies it from here on. Pieces
      // are added at the end and taken from the front, so the oldest is sold first.
      shelf.push(...units.map(([serial]) => serial))
      const lines = [{ productId, qty: needed, unitCost: cost, units }]
      const id = `pu-${productId}-${round + 1}`
      kit.purchase({ id, date: kit.day(offset), supplierId, lines, paid: 0 })
      // Payment follows 20 days after the purchase, on days -36, -15 and 6. The last is still
      // ahead, so the newest round stays unpaid.
      const due = offset + 20
      if (due < 0) {
        // Nine tenths of the cost, rounded down to a multiple of 50, so something is still owed.
        // Six pieces at 590 cost 3540; 90% is 3186, which gives 3150.
        const amount = Math.floor((needed * cost * 0.9) / 50) * 50
        kit.paySupplier(
          `xp-${productId}-${round + 1}`,
          kit.day(due),
          supplierId,
          amount,
          'bank',
          'دفعة على الحساب',
        )
      }
    })

    // Runs after all the rounds of this device, when the shelf is full. The rounds were sized so
    // that each sale day finds a piece that had been bought before it.
    for (const day of soldOn) {
      const serial = shelf.shift()
      if (!serial) continue
      // The buyer is chosen with the old count and the count then goes up, so the tests below see
      // 1 for the first sale.
      const customerId = buyers[sales++ % buyers.length]
      // Customer `c-3` and every eleventh sale go on account, but only a named customer can owe.
      // Sale 11 falls to a nameless buyer and is therefore paid in full, which is why `customerId`
      // is tested again below.
      const isOnAccount = customerId === 'c-3' || sales % 11 === 0
      const firstPart = Math.round(price * 0.4)
      const invoiceId = `i-${serial}`
      // On account, 40% is paid at once: 276 of 690. The rest of the sales are paid in full, by
      // bank on even counts and in cash on odd ones. Every third sale adds a cover, so the
      // accessories must have been stocked before.
      kit.sale({
        id: invoiceId,
        date: kit.day(day),
        hour: 18,
        minute: (sales * 7) % 60,
        customerId,
        lines: [
          { productId, qty: 1, units: [`su-${serial}`] },
          ...(sales % 3 === 0 ? [{ productId: 'p-cover', qty: 1 }] : []),
        ],
        paid:
          isOnAccount && customerId
            ? [{ amount: d(firstPart), method: 'cash' }]
            : [{ amount: 'all', method: sales % 2 === 0 ? 'bank' : 'cash' }],
      })
      // The rest is collected 22 days later, and only for sales older than 24 days, so the
      // collection is always in the past: a sale on day -25 is settled on day -3. Newer ones
      // remain open as debts.
      if (isOnAccount && customerId && day < -24)
        kit.collect(invoiceId, 'rest', kit.day(day + 22), 19, 'bank')
      sold.push({ productId, serial, customerId })
    }
  }
  return sold
}

type Ticket = {
  readonly customerId: RecordId
  readonly device: string
  readonly fault: string
  readonly ago: number
  readonly status: WorkOrderStatus
  /**
   * A line with a product id is a part from stock; one without is labour.
   */
  readonly lines?: readonly (readonly [name: string, price: number, productId?: RecordId])[]
  readonly estimate?: number
  readonly deposit?: number
  /**
   * Counted from today, not from the day the ticket was opened: -1 was promised for yesterday.
   */
  readonly promised?: number
  /**
   * Spread over the finished order near its end, so it can replace the computed fields before it.
   */
  readonly more?: Partial<WorkOrder>
}

// biome-ignore format: one ticket to a line
const REPAIRS: readonly Ticket[] = [
  { customerId: 'c-1', device: 'هاتف نور 5', fault: 'الشاشة مكسورة', ago: 34, status: 'delivered', lines: [['شاشة نور 5', 180, 'p-screen'], ['تركيب', 40]] },
  { customerId: 'c-4', device: 'هاتف رمال لايت', fault: 'البطارية تنفد بسرعة', ago: 27, status: 'delivered', lines: [['بطارية رمال لايت', 70, 'p-battery'], ['تركيب', 25]] },
  { customerId: 'c-5', device: 'حاسوب محمول', fault: 'بطيء جدًا', ago: 19, status: 'delivered', lines: [['تنظيف وتهيئة', 80]] },
  { customerId: 'c-2', device: 'هاتف نور 5', fault: 'لا يشحن', ago: 9, status: 'ready', estimate: 75, lines: [['منفذ شحن', 35, 'p-port'], ['تركيب', 40]], promised: -1, more: { accessories: ['الغطاء'] } },
  { customerId: 'c-6', device: 'جهاز لوحي 10 بوصات', fault: 'خط على الشاشة', ago: 7, status: 'waiting', estimate: 320, deposit: 100, promised: 4, more: { note: 'الشاشة مطلوبة من المورّد' } },
  { customerId: 'c-3', device: 'حاسوب محمول', fault: 'لوحة المفاتيح لا تستجيب', ago: 4, status: 'checking', estimate: 150, promised: 2, more: { accessories: ['الشاحن'], condition: 'خدوش على الغطاء' } },
  { customerId: 'c-1', device: 'ساعة ذكية', fault: 'لا تتصل بالهاتف', ago: 3, status: 'checking', promised: 1 },
  { customerId: 'c-4', device: 'هاتف أفق برو', fault: 'سقط في الماء', ago: 2, status: 'received', estimate: 250, deposit: 50, promised: 3, more: { accessories: ['الشريحة', 'الغطاء'] } },
  { customerId: 'c-5', device: 'هاتف رمال لايت', fault: 'السماعة ضعيفة', ago: 1, status: 'received', promised: 2 },
]

/**
 * The usual path of a ticket, in order; its log is cut from the start of this list. `waiting` is
 * not in it, so `indexOf` would give -1 and an empty log, and `repairs` spells out that path
 * itself.
 */
const STEPS: readonly WorkOrderStatus[] = ['received', 'checking', 'ready', 'delivered']

function repairs(kit: ShopKit, sold: readonly SoldDevice[]): WorkOrder[] {
  // The number is the place in the list plus one. `REPAIRS` runs from the oldest ticket to the
  // newest, so the numbers rise with the dates; add new tickets in that order.
  return REPAIRS.map((ticket, place) => {
    const { customerId, device, fault, ago, status, estimate, deposit, promised, more } = ticket
    const id = `wo-${place + 1}`
    const number = String(place + 1)
    const date = kit.day(-ago)
    const customer = kit.customer(customerId)
    const lines = ticket.lines?.map(
      ([name, price, productId]): WorkOrderLine => ({
        ...(productId && { productId }),
        name,
        qty: 1,
        unitPrice: d(price),
        kind: productId ? 'part' : 'labour',
      }),
    )
    const entered =
      status === 'waiting'
        ? (['received', 'checking', 'waiting'] as const)
        : STEPS.slice(0, STEPS.indexOf(status) + 1)
    // One step a day from the day of the ticket, an hour later each time: the ticket of 34 days
    // ago is received on day -34 at 10 and delivered on day -31 at 13. The cap at -1 keeps steps
    // out of today and the future, and the rising hour keeps them in order if two land on the same
    // day.
    const log = entered.map((step, day) => ({
      status: step,
      at: kit.at(kit.day(Math.min(day - ago, -1)), 10 + day),
      by: kit.office.createdBy,
      byName: kit.office.createdByName,
    }))
    const last = log.at(-1)?.at ?? kit.at(date)
    // Finds a device this customer bought here whose product name begins with the ticket's
    // wording, so the ticket may leave out the storage size. The first match wins; without one the
    // ticket simply carries no serial.
    const own = sold.find(
      (each) => each.customerId === customerId && kit.product(each.productId).name.startsWith(device),
    )

    // The id `en-wo-5` and its like are repeated in `depositIds` below, which ties the credit to
    // the ticket. Both depend on the same test, so neither appears without the other.
    if (deposit) kit.credit(`en-${id}`, customerId, deposit, date, 11, `عربون تذكرة صيانة رقم ${number}`)
    const isDelivered = status === 'delivered'
    // The invoice is made only on delivery, so the ticket that is ready has lines but no sale yet.
    // Its day and hour are cut from the last log stamp, characters 0 to 10 and 11 to 13. Every
    // delivered ticket must have lines, because `invoiceId` below is set by the status alone.
    if (isDelivered && lines) {
      kit.sale({
        id: `i-${id}`,
        date: last.slice(0, 10),
        hour: Number(last.slice(11, 13)),
        customerId,
        lines: lines.map(({ productId, name, qty, unitPrice }) => ({
          productId,
          name,
          qty,
          price: unitPrice,
        })),
        paid: [{ amount: 'all', method: 'cash' }],
        notes: deliveryNote({ number, device }),
        workOrderId: id,
      })
    }
    // Optional fields are added only when they have a value. `promised` is tested against
    // `undefined` because 0 means today, while an estimate or deposit of 0 counts as none.
    return {
      id,
      number,
      date,
      customerId,
      customerName: customer.name,
      ...(customer.phone && { customerPhone: customer.phone }),
      device,
      ...(own && { serial: own.serial, unitId: `su-${own.serial}` }),
      fault,
      status,
      log,
      ...(estimate && { estimate: d(estimate) }),
      ...(promised !== undefined && { promisedOn: kit.day(promised) }),
      ...(lines && { lines }),
      ...(deposit && { depositIds: [`en-${id}`] }),
      ...(isDelivered && { invoiceId: `i-${id}`, deliveredAt: last }),
      ...more,
      createdAt: kit.at(date),
      ...kit.office,
    }
  })
}
