/*
 * Checks that the held-back line follows the work on a reopened claim. Each test drives a form
 * cell through `changeForm`, so the retention rule runs on every change, as it does on screen, and
 * then reads the total.
 */
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { changeForm } from '@/ui/forms/heldForm'
import { formFigures } from './formFigures'
import { createHeldForm } from './heldForm'
import { formOf } from './invoiceForm'

/** Of work for 110,000 a tenth is held back. */
const claim = anInvoice({
  items: [
    anInvoiceLine({ name: 'أعمال', qty: 1, unitPrice: 110_000_000 }),
    anInvoiceLine({ name: 'محجوز', qty: 1, unitPrice: -11_000_000, hold: 'retention' }),
  ],
  total: 99_000_000,
})

function openClaim() {
  const held = createHeldForm(formOf(claim, 0, DEFAULT_SETTINGS))
  return {
    type: (line: number, price: string) =>
      changeForm(held, { lines: held.get().lines.map((row, at) => (at === line ? { ...row, price } : row)) }),
    giveDiscount: (discountText: string) => changeForm(held, { discountText }),
    asked: () => formFigures(held.get()).total / 1_000,
  }
}

it('holds its percent back of a price or a discount that is changed, key by key', () => {
  const form = openClaim()
  // The emptied price takes the line to 0, which is still the percent's own amount, so the next
  // key is followed too.
  for (const price of ['', '1', '10', '100000']) form.type(0, price)
  expect(form.asked()).toBe(90_000)
  form.giveDiscount('1000')
  // 99,000 of work is left, less 9,900.
  expect(form.asked()).toBe(89_100)
})

it('leaves an amount that was typed by hand', () => {
  const form = openClaim()
  form.type(1, '-5000')
  // -5,000 is not a tenth of the former 110,000, so it stays.
  form.type(0, '100000')
  expect(form.asked()).toBe(95_000)
})
