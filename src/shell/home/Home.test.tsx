/*
 * Renders the whole Home over a test business and reads the figures as a user would see them, by
 * the label that stands before each. The first group covers a shop and what each role may see of
 * it, the second an office and a landlord. The books are dated relative to today, so the
 * expectations hold on whichever day the tests run.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { anExpense } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { aPayrollEntry } from '@/core/staff/testing/fixtures'
import { aLease, aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { addDays, isoDay, startOfMonth } from '@/core/values/days'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { Home } from './Home'

const TODAY = isoDay()

/** The figure that stands next after a label, without the marks that isolate it. */
function figureAfter(label: string): string | undefined {
  // Children may be a single string or an array of pieces, so they are flattened and joined before
  // the search. The result depends on the order of rendering: a text put between a label and its
  // figure would be returned instead.
  const texts = screen.getAllByText(/./).map(({ props }) => [props.children].flat().join(''))
  return texts[texts.indexOf(label) + 1]?.replace(/[\u2066\u2069]/g, '')
}

describe('the home of a shop', () => {
  // One line sold at 100,000 that cost 70,000, which is where the profit of 30 in the tests comes
  // from.
  const costed = [anInvoiceLine({ productId: 'sugar', unitPrice: 100_000, costAtSale: 70_000 })]
  const books = {
    settings: { businessType: 'retail' },
    customers: [aCustomer()],
    invoices: [
      anInvoice({ id: 'today', date: TODAY, items: costed }),
      anInvoice({
        id: 'old',
        number: '2',
        date: addDays(TODAY, -9),
        dueDate: addDays(TODAY, -2),
        total: 7_000,
      }),
      anInvoice({ id: 'quote', type: 'quote', date: TODAY, total: 999_000 }),
    ],
    payments: [aPayment({ invoiceId: 'today', date: TODAY, amount: 40_000 })],
    expenses: [anExpense({ date: TODAY, amount: 5_000 })],
    payroll: [aPayrollEntry({ date: TODAY, amount: 9_000, deducted: 2_000 })],
  } as const

  it('tells the day, and follows a sale as it is written', async () => {
    await openTestBusiness(books)
    render(<Home />)
    const labels = ['مبيعات اليوم', 'تحصيل اليوم', 'ربح اليوم', 'مدفوعات', 'لك عند الزبائن']
    // Collected is the payment of 40. Profit is 100 - 70 = 30, before any expenses. Paid out is 5
    // + (9 - 2) = 12, as the deducted part of the pay was not handed over. Owed is (100 - 40) + 7
    // = 67. The quote of 999 enters none of them.
    expect(labels.map(figureAfter)).toEqual(['100', '40', '30', '12', '67'])
    expect(screen.getByText('متأخر يومين')).toBeTruthy()

    // The page is not rendered again by hand: sales and debts must both rise by 10 through the
    // store alone, and the profit must now call itself an estimate.
    await act(() => saveInvoice(anInvoiceInput({ date: TODAY })))
    expect(['مبيعات اليوم', 'لك عند الزبائن'].map(figureAfter)).toEqual(['110', '77'])
    expect(screen.getByText('ربح تقديري')).toBeTruthy()
  })

  it('leads from an estimated profit to the goods whose cost is missing', async () => {
    // The line without a cost adds nothing to the profit, which stays at 30 from the costed line,
    // but it turns the label into that of an estimate.
    const uncosted = anInvoiceLine({ productId: 'rice', costAtSale: undefined })
    await openTestBusiness({
      ...books,
      invoices: [anInvoice({ date: TODAY, items: [...costed, uncosted] })],
    })
    render(<Home />)
    const push = jest.spyOn(router, 'push').mockImplementation()
    fireEvent.press(screen.getByRole('button', { name: 'ربح تقديري 30' }))
    expect(push).toHaveBeenCalledWith('/reports-costs')
  })

  it('keeps the profit and the spending from a cashier, and every figure from a site engineer', async () => {
    await openTestBusiness(books)
    await continueAs('cashier')
    render(<Home />)
    expect(figureAfter('مبيعات اليوم')).toBe('100')
    expect(screen.queryByText(/ربح|مدفوعات/)).toBeNull()

    // The role changes while the page is mounted, so the page has to swap its body for the
    // engineer's on its own.
    await act(() => continueAs('engineer'))
    expect(screen.queryByText('مبيعات اليوم')).toBeNull()
  })
})

describe('the home of an office', () => {
  const unpaid = (number: number, fields = {}) =>
    anInvoice({ id: `sale-${number}`, number: String(number), date: TODAY, ...fields })
  const quote = anInvoice({ id: 'quote', type: 'quote', date: TODAY, quoteStatus: 'accepted' })

  it('tells what is owed, late and billed, and leads to the rest once four rows are not enough', async () => {
    // Dated before the month began, so it counts as owed and late but not as billed this month.
    const late = unpaid(1, {
      date: addDays(startOfMonth(TODAY), -5),
      dueDate: addDays(TODAY, -3),
      total: 25_000,
    })
    await openTestBusiness({
      settings: { businessType: 'services' },
      invoices: [late, unpaid(2), unpaid(3), unpaid(4), quote],
    })
    render(<Home />)
    // Owed is 25 + 3 × 10 = 55 and billed is the three sales of today, 30. The accepted quote is
    // in neither.
    expect(['لك عند العملاء', 'تأخّر سداده', 'فوترت هذا الشهر'].map(figureAfter)).toEqual(['55', '25', '30'])
    expect(screen.queryByText('كل الديون')).toBeNull()

    // Four debts fill the rows exactly and need no footer, and the fifth brings it out.
    await act(() => seed({ invoices: [unpaid(5)] }))
    expect(screen.getByText('كل الديون')).toBeTruthy()

    const push = jest.spyOn(router, 'push').mockImplementation()
    fireEvent.press(screen.getByText('وافق العميل، حوّله إلى فاتورة'))
    expect(push).toHaveBeenCalledWith({ pathname: '/invoice/[id]', params: { id: 'quote' } })
  })

  it('shows a landlord his live units, and no quotes', async () => {
    // The third unit hangs on an archived property and is not counted, which leaves one leased
    // unit of two. The lease ends in 30 days, inside the 60 that the panel announces.
    await openTestBusiness({
      settings: { businessType: 'rentals' },
      invoices: [quote],
      properties: [aProperty(), aProperty({ id: 'sold', archived: true })],
      units: [aRentalUnit(), aRentalUnit({ id: 'empty' }), aRentalUnit({ id: 'gone', propertyId: 'sold' })],
      leases: [aLease({ startOn: addDays(TODAY, -300), endOn: addDays(TODAY, 30) })],
    })
    render(<Home />)
    expect(screen.getByText('1 مؤجرة من 2')).toBeTruthy()
    expect(screen.getByText('خلال 60 يومًا، أو انتهت مدتها')).toBeTruthy()
    expect(screen.queryByText('عروض بانتظار الرد')).toBeNull()
  })
})
