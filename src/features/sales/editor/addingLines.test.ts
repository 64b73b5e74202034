/*
 * Checks how a line's price and cost follow a change of unit, how scanned codes gather into lines,
 * and which field gets the focus after a pick. The unit tests feed soldIn its own results, because
 * a line carries its unrounded price from one change to the next. The scanning tests share the
 * products, devices and past sale declared first. With 3 decimals, 2_000 reads as '2'.
 */
import type { PackSize } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aSerialUnit } from '@/core/stock/testing/fixtures'
import { resolveScan } from '@/core/till/resolveScan'
import { aForm, anEditLine } from '@/features/sales/editor/testing/fixtures'
import { focusAfterPick, type LineTerms, soldIn, withGoods } from './addingLines'
import { blankLine } from './editLine'
import type { InvoiceForm } from './invoiceForm'
import { scanOutcome } from './scanning'

const products = [
  aProduct({
    id: 'milk',
    barcode: '111',
    salePrice: 2_000,
    packs: [{ unit: 'كرتونة', per: 12, barcode: '112' }],
  }),
  aProduct({ id: 'phone', barcode: '222', serialized: true }),
]
const serialUnits = ['AAAA', 'BBBB', 'SOLD'].map((serial) =>
  aSerialUnit({ id: serial, serial, productId: 'phone' }),
)
const soldLine = anInvoiceLine({ productId: 'phone', units: [{ id: 'SOLD', serial: 'SOLD' }] })
const invoices = [anInvoice({ id: 'sale', number: '1042', items: [soldLine] })]

function scanning(codes: readonly string[], fields: Partial<InvoiceForm> = {}) {
  let form = aForm({ lines: [blankLine()], ...fields })
  const terms: LineTerms = {
    decimals: 3,
    listPrice: ({ salePrice }, pack) => salePrice * (pack?.per ?? 1),
    sellsDevices: form.type === 'sale',
  }
  const refusals: string[] = []
  // Each code is judged against the form as the codes before it left it, which is how a second
  // scan of one device is caught. A refusal leaves the lines alone.
  for (const code of codes) {
    const outcome = scanOutcome(resolveScan(code, { products, serialUnits }), form, { serialUnits, invoices })
    if (outcome?.kind === 'refused') refusals.push(outcome.reason)
    if (outcome?.kind === 'goods')
      form = { ...form, lines: withGoods(form.lines, outcome.goods, terms, () => false) }
  }
  return { lines: form.lines, refusals }
}

it('sells by the carton at its own price, and turns a typed price into one of the carton', () => {
  const [product] = products
  if (!product) throw new Error('no milk')
  const [pack] = product.packs ?? []
  const terms = { decimals: 3, listPrice: () => (pack ? 22_000 : 0) }
  // Price equals auto, so it counts as proposed and gives way to the carton's list price, 22. The
  // cost is multiplied: 1_500 × 12 = 18_000.
  const piece = anEditLine({ productId: 'milk', price: '2', auto: '2', cost: 1_500 })
  expect(soldIn(piece, { product, pack }, terms)).toMatchObject({
    price: '22',
    cost: 18_000,
    pack: { per: 12 },
  })
  // 1.9 differs from auto, so it counts as typed: 1_900 × 12 = 22_800. The result keeps that as
  // exactPrice, and going back to pieces divides it by 12 again.
  const typed = soldIn({ ...piece, price: '1.9' }, { product, pack }, terms)
  expect(typed.price).toBe('22.8')
  expect(soldIn(typed, { product }, terms)).toMatchObject({ price: '1.9', cost: 1_500, pack: undefined })
})

it('asks the typed price of a pack for the one that was meant, and that of a piece for each piece again', () => {
  const product = aProduct({ salePrice: 1_500 })
  const terms = { decimals: 3, listPrice: (_: Product, pack?: PackSize) => 1_500 * (pack?.per ?? 1) }
  const [pair, dozen, carton] = [2, 12, 24].map((per) => ({ unit: `${per}`, per }))
  // A price that stands as typed sets no exactPrice, so 19 is weighed anew against the list price
  // at each change: 36 for the carton, then 18 for the dozen.
  const priceIn = (price: string, packs: (typeof pair)[]) =>
    packs.reduce((line, pack) => soldIn(line, { product, pack }, terms), anEditLine({ price })).price
  expect(priceIn('19', [carton, dozen])).toBe('19')
  expect(priceIn('1', [pair, undefined])).toBe('1')
})

it.each([
  { of: 'a dozen', price: '22', dozen: '22' },
  { of: 'a dozen at half its price', price: '12', dozen: '12' },
  { of: 'a piece', price: '1.9', dozen: '22.8' },
  { of: 'a piece in dearer days', price: '8', dozen: '96' },
])('sells by the dozen what a saved sale had in pieces, at the price of $of', ({ price, dozen }) => {
  const terms = { decimals: 3, listPrice: (_: Product, pack?: PackSize) => 2_000 * (pack?.per ?? 1) }
  // soldIn passes on that the line was saved when it asks which unit a price was for. The list
  // says 2 a piece and 24 a dozen: 12 stays as it is, while 8 is multiplied to 96.
  const saved = anEditLine({ price, saved: anInvoiceLine() })
  const pack = { unit: 'دزينة', per: 12 }
  expect(soldIn(saved, { product: aProduct(), pack }, terms).price).toBe(dozen)
})

it('keeps the price and the cost of a sold pack, whether its size is put right or it is counted in pieces and back', () => {
  const [product] = products
  if (!product) throw new Error('no milk')
  const terms = { decimals: 3, listPrice: (_: Product, pack?: PackSize) => (pack ? 22_000 : 2_000) }
  const pack = { unit: 'كرتونة', per: 24 }
  const sold = anEditLine({ price: '10', cost: 9_600, pack })
  // The unit's name is the same, so this only corrects the size: price and cost stay those of the
  // whole pack, though 24 became 12.
  const corrected = soldIn(sold, { product, pack: { ...pack, per: 12 } }, terms)
  expect(corrected).toMatchObject({ price: '10', cost: 9_600, pack: { per: 12 } })
  const piece = soldIn(corrected, { product }, terms)
  expect(piece.price).toBe('0.833')
  // The unrounded 833.33… is multiplied by 24, which gives 20_000. The text 0.833 would have given
  // 19_992, shown as 19.992.
  expect(soldIn(piece, { product, pack }, terms).price).toBe('20')
})

describe('scanning', () => {
  it.each([
    {
      what: 'fills the blank line, then adds to it',
      codes: ['111', '3*111'],
      lines: [{ qty: '4', price: '2' }],
    },
    {
      what: 'keeps cartons apart',
      codes: ['111', '112'],
      lines: [{ price: '2' }, { price: '24', pack: { per: 12 } }],
    },
    { what: 'lets a line wait for its device', codes: ['222'], lines: [{ units: [] }] },
    {
      what: 'gathers devices on one line',
      codes: ['222', 'AAAA', 'BBBB'],
      lines: [{ qty: '2', units: [{}, {}] }],
    },
  ])('$what', ({ codes, lines }) => {
    // An empty units list still marks a line as one for devices, so AAAA and BBBB join the line
    // that 222 opened.
    expect(scanning(codes)).toMatchObject({ lines, refusals: [] })
  })

  it('leaves what was typed before the code', () => {
    // A quantity and a price alone leave a line blank, so the scan lands on it under its old key.
    // auto becomes 2, and 2.5 goes on counting as typed.
    const typed = { ...blankLine(), qty: '12', price: '2.5' }
    expect(scanning(['111'], { lines: [typed] }).lines).toMatchObject([
      { key: typed.key, productId: 'milk', qty: '12', price: '2.5', auto: '2' },
    ])
  })

  it('adds a carton to no line that sold cartons of another size', () => {
    const sold = anEditLine({ productId: 'milk', qty: '3', pack: { unit: 'كرتونة', per: 10 } })
    expect(scanning(['112'], { lines: [sold] }).lines).toMatchObject([sold, { qty: '1', pack: { per: 12 } }])
  })

  it('refuses a device that is on the form or sold', () => {
    expect(scanning(['AAAA', 'AAAA', 'SOLD'])).toMatchObject({
      lines: [{ units: [{ id: 'AAAA' }] }],
      refusals: ['هذا الجهاز في الفاتورة من قبل.', 'هذا الجهاز مباع في فاتورة رقم 1042'],
    })
  })

  it('gives a device back to the sale that holds it', () => {
    expect(scanning(['SOLD'], { id: 'sale' }).lines).toMatchObject([{ units: [{ id: 'SOLD' }] }])
  })

  it('reserves no device for a quote', () => {
    // lineOf sets units for any goods that come with a device, so this also shows that a scan for
    // a quote brings none.
    expect(scanning(['SOLD'], { type: 'quote' }).lines).toEqual([
      expect.not.objectContaining({ units: expect.anything() }),
    ])
  })
})

describe('after a pick the keyboard goes', () => {
  // The empty price reads as 0, which is what sends the focus to the price instead of the
  // quantity.
  const [priced, free] = [anEditLine({ key: 'priced' }), anEditLine({ key: 'free', price: '' })]
  it.each([
    {
      to: 'to the quantity of one',
      picked: [priced],
      mayPrice: true,
      target: { key: 'priced', field: 'qty' },
    },
    {
      to: 'to a missing price',
      picked: [priced, free],
      mayPrice: true,
      target: { key: 'free', field: 'price' },
    },
    { to: 'never to a locked price', picked: [free], mayPrice: false, target: { key: 'free', field: 'qty' } },
    { to: 'nowhere after several', picked: [priced, priced], mayPrice: true, target: undefined },
    { to: 'nowhere before devices', picked: [{ ...free, units: [] }], mayPrice: true, target: undefined },
  ])('$to', ({ picked, mayPrice, target }) => {
    expect(focusAfterPick(picked, mayPrice)).toEqual(target)
  })
})
