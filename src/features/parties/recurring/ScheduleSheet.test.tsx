/*
 * Drives the schedule sheet as a user would, against a seeded test business, and reads the outcome
 * from the screen or the store. The tests cover who may type a price, the notice about an invoice
 * written today, how a refusal goes away, and the units in which a line is counted. Some change
 * the store while the sheet is open, because the form has to follow it.
 */
import { act, fireEventAsync, render, renderAsync, screen } from '@testing-library/react-native'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { addDays, formatDay, isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { ScheduleSheet } from './ScheduleSheet'

// The quantity field is looked for first in both runs, so a missing price field can't be mistaken
// for a line that was not drawn.
it.each([true, false])(
  'lets a price be typed by whom the owner lets change prices: %s',
  async (changePrices) => {
    const lines = [{ productId: 'product', name: 'أرز', qty: 1, unitPrice: 10_000 }]
    const schedule = aRecurringInvoice({ lines })
    await openTestBusiness({
      customers: [aCustomer()],
      catalog: [aProduct({ salePrice: 10_000 })],
      recurring: [schedule],
    })
    await continueAs('cashier', { grants: { changePrices } })
    render(<ScheduleSheet customer={aCustomer()} existing={schedule} onClose={() => {}} />)
    expect(screen.getByLabelText('كمية الصنف 1')).toBeOnTheScreen()
    expect(screen.queryAllByLabelText('سعر الصنف 1')).toHaveLength(changePrices ? 1 : 0)
  },
)

it('gives the example of a shop to a restaurant, whose goods are its menu', async () => {
  // The sheet picks its example by the word the business uses for its goods, and a restaurant has
  // to share the shop's word here.
  await openTestBusiness({ settings: { businessType: 'restaurant' }, customers: [aCustomer()] })
  await renderAsync(<ScheduleSheet customer={aCustomer()} onClose={() => {}} />)
  expect(screen.getByPlaceholderText('مثل: إيجار شهر')).toBeOnTheScreen()
})

it('says so where saving writes an invoice today, which closed books hold back', async () => {
  await openTestBusiness({ customers: [aCustomer()] })
  await renderAsync(<ScheduleSheet customer={aCustomer()} onClose={() => {}} />)
  const choose = async (label: RegExp, option: RegExp) => {
    await fireEventAsync.press(screen.getByLabelText(label))
    await fireEventAsync.press(await screen.findByRole('button', { name: option }))
  }
  // A function rather than a value, so that each check reads the screen as it is after the step
  // before it.
  const notice = () => screen.queryByText('عند الحفظ تُكتب فاتورة اليوم')
  // A weekly rhythm may begin today, and today is what stands while no first day has been chosen.
  await choose(/^التكرار: /, /^كل أسبوع$/)
  expect(notice()).toBeOnTheScreen()
  // The closing day is inclusive: closed through today holds the invoice back, closed through
  // yesterday does not. Both are seeded under the open sheet, which must react without being
  // opened again.
  await act(() => seed({ settings: { booksClosedThrough: isoDay() } }))
  expect(notice()).toBeNull()
  await act(() => seed({ settings: { booksClosedThrough: addDays(isoDay(), -1) } }))
  expect(notice()).toBeOnTheScreen()
  // Tomorrow as the first day means that saving writes nothing today, though the books are open.
  await choose(/^أول فاتورة: /, new RegExp(formatDay(addDays(isoDay(), 1))))
  expect(notice()).toBeNull()
})

it('takes a refusal away as soon as something is mended', async () => {
  await openTestBusiness({ customers: [aCustomer()] })
  await renderAsync(<ScheduleSheet customer={aCustomer()} onClose={() => {}} />)
  await fireEventAsync.press(screen.getByRole('button', { name: 'جدولة' }))
  expect(screen.getByText('أضف صنفًا واحدًا على الأقل.')).toBeOnTheScreen()
  // The typed quantity still names no product. The refusal goes because the form has changed, not
  // because it has become valid.
  await fireEventAsync.changeText(screen.getByLabelText('كمية الصنف 1'), '2')
  expect(screen.queryByText('أضف صنفًا واحدًا على الأقل.')).toBeNull()
})

it('names the unit of a line, and doubts it where the price is that of a pack', async () => {
  const packs = [{ unit: 'شدة', per: 12 }]
  // One bottle sells for 250, so a pack of 12 comes to 12 × 250 = 3,000.
  const water = aProduct({ name: 'ماء', unit: 'قنينة', costPrice: 150, salePrice: 250, packs })
  const lines = [{ productId: water.id, name: 'ماء', qty: 5, unitPrice: 250 }]
  const schedule = aRecurringInvoice({ lines })
  await openTestBusiness({ customers: [aCustomer()], catalog: [water], recurring: [schedule] })
  await renderAsync(<ScheduleSheet customer={aCustomer()} existing={schedule} onClose={() => {}} />)
  expect(screen.getByText('الكمية (قنينة)')).toBeOnTheScreen()
  const doubt = /أقرب إلى سعر «شدة \(12 قنينة\)» منه إلى سعر «قنينة»\. تأكّد من الكمية/
  expect(screen.queryByText(doubt)).toBeNull()
  // At three decimals 2.5 is 2,500, nearer to the 3,000 of a pack than to the 250 of a bottle. The
  // doubt may come a little after the typing, hence the longer wait.
  await fireEventAsync.changeText(screen.getByLabelText('سعر الصنف 1'), '2.5')
  expect(await screen.findByText(doubt, {}, { timeout: 2_000 })).toBeOnTheScreen()
})

it('goes on in cartons where their goods are counted in cans while it is open', async () => {
  const cartons = aProduct({ name: 'تونة', unit: 'كرتونة', stock: 10, costPrice: 36_000, salePrice: 48_000 })
  await openTestBusiness({ customers: [aCustomer()], catalog: [cartons] })
  const press = async (name: string) => fireEventAsync.press(await screen.findByRole('button', { name }))
  await renderAsync(<ScheduleSheet customer={aCustomer()} onClose={() => {}} />)
  await press('اختر الصنف 1')
  await press('تونة')
  await press('أضف إلى الفاتورة')
  await fireEventAsync.changeText(screen.getByLabelText('كمية الصنف 1'), '2')
  // The same goods counted in cans, 24 to a carton: 10 × 24 = 240 in stock, 36,000 / 24 = 1,500
  // cost and 48,000 / 24 = 2,000 price.
  const cans = { ...cartons, unit: 'علبة', stock: 240, costPrice: 1_500, salePrice: 2_000 }
  await act(async () => void (await saveProduct(cans, undefined, { unitsInOne: 24 })))
  await press('جدولة')
  await act(writesAnswered)
  // The 2 typed meant cartons, so 2 × 24 = 48 cans are saved at the price and cost of one can. The
  // invoice still comes to 96,000.
  expect(getData().recurring).toMatchObject([{ lines: [{ qty: 48, unitPrice: 2_000, costAtSale: 1_500 }] }])
})
