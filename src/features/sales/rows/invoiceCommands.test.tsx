/*
 * Runs the copy and delete commands on a test business and reads what reaches the user: the pages
 * pushed and the alerts opened. The deletion cases compare the wording of the question with the
 * state of the books, covering payments, returns, exchanges, stock and deleted products. No alert
 * is confirmed here, so the sales documents stay stored throughout.
 */
import { router } from 'expo-router'

import { deleteProducts } from '@/books/catalogue/deleteProducts'
import { payCustomerAccount } from '@/books/sales/collect'
import { exchangedSaleId, FROM_EXCHANGE } from '@/core/sales/builtOn'
import { firstPaymentId } from '@/core/sales/payment'
import { aCustomer, anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { askToDeleteInvoice, openCopyOf } from './invoiceCommands'

it('copies a document once for a double tap, and again when asked again', async () => {
  await openTestBusiness({ invoices: [anInvoice()] })
  const push = jest.spyOn(router, 'push').mockImplementation()
  // Both calls start before either is awaited. The first sets the copying flag before it waits for
  // anything, so the second returns at once: two documents and one push.
  await Promise.all([openCopyOf('invoice-1'), openCopyOf('invoice-1')])
  expect([getData().invoices?.length, push.mock.calls.length]).toEqual([2, 1])
  // The flag is cleared once a copy has finished, so this call goes through and makes the third
  // document.
  await openCopyOf('invoice-1')
  expect(getData().invoices).toHaveLength(3)
})

it('says before a deletion what becomes of the money that came in later', async () => {
  const customerId = 'fatima'
  await openTestBusiness({
    customers: [aCustomer({ id: customerId })],
    invoices: [
      anInvoice({ id: 'first', customerId, total: 300_000, date: '2024-05-01' }),
      anInvoice({ id: 'second', customerId, total: 200_000, date: '2024-05-02' }),
      anInvoice({ id: 'third', customerId, total: 50_000, date: '2024-05-03' }),
    ],
  })
  // Asks without answering, so the books are unchanged between one question and the next.
  const question = (id: string) => {
    askToDeleteInvoice(id)
    return openAlerts().at(-1)?.message
  }
  // The 500,000 covers the first two sales exactly, 300,000 and 200,000. The third stays unpaid,
  // so its question serves as the wording without any note on money.
  await payCustomerAccount(customerId, 500_000)
  const unpaid = question('third')
  // The receipt paid the first sale too, so it outlives the second, and the 200 that went to the
  // second becomes credit. The pattern allows no further paragraph, so a note that the payment is
  // deleted as well would fail.
  expect(question('second')).toMatch(new RegExp(`^${unpaid}\\s+يبقى مبلغ 200 .* رصيدًا لمن دفعه، [^\n]*$`))

  await payCustomerAccount(customerId, 50_000)
  // This receipt paid the third sale alone, so it goes with the sale and no credit is mentioned.
  expect(question('third')).toMatch(new RegExp(`^${unpaid}\\s+تُحذف معه دفعة قدرها 50 .* وصلت يوم \\S+\\.$`))
})

it('names what was paid with a sale beside what came in later', async () => {
  const paid = (id: string, amount: number, date: string) => aPayment({ id, amount, date })
  await openTestBusiness({
    invoices: [anInvoice({ total: 300_000 })],
    payments: [
      paid(firstPaymentId('invoice-1'), 100_000, '2024-05-07'),
      paid('later', 50_000, '2024-05-08'),
      paid('latest', 115_000, '2024-05-09'),
    ],
  })
  askToDeleteInvoice('invoice-1')
  // The newest comes first: 115, then 50, then the 100 paid with the sale, which is named because
  // later money goes too.
  expect(openAlerts().at(-1)?.message).toMatch(
    /تُحذف معه دفعة قدرها 115 .*، ودفعة قدرها 50 .*، ودفعة قدرها 100 /,
  )
})

it('refuses to delete a sale that goods came back from, without asking first', async () => {
  await openTestBusiness({
    invoices: [
      anInvoice({ id: 'sale' }),
      anInvoice({ id: 'return', number: 'R-3', type: 'return', returnOfId: 'sale' }),
    ],
  })
  askToDeleteInvoice('sale')
  // `toMatchObject` compares the length of arrays as well, so a question opened beside the refusal
  // would fail here.
  expect(openAlerts()).toMatchObject([
    { title: 'لا يمكن ذلك', message: 'رجعت منها بضاعة في المرتجع R-3. احذف المرتجع أولًا.' },
  ])
})

// The rows differ by one payment on the return. With it, the returned goods count as refunded in
// cash; without it, their worth stays on the customer's account.
it.each([
  { paid: 'in cash', payments: [aPayment({ invoiceId: 'return' })], worth: 'مردودًا للزبون نقدًا' },
  { paid: 'on account', payments: [], worth: 'في حساب الزبون' },
])(
  'says before the deletion of goods that were taken in exchange what becomes of the others, $paid',
  async (row) => {
    const taken = anInvoice({ id: exchangedSaleId('return'), source: FROM_EXCHANGE })
    await openTestBusiness({
      invoices: [anInvoice({ id: 'return', number: 'R-3', type: 'return' }), taken],
      payments: row.payments,
    })
    askToDeleteInvoice(taken.id)
    expect(openAlerts().at(-1)?.message).toMatch(new RegExp(`المرتجع R-3. يبقى المرتجع.*${row.worth}`))
  },
)

// The quote row expects the full stop right after the trash is named, so it also shows that
// nothing is said about stock.
it.each([
  { type: 'sale', goods: 'وتُعاد الكميات إلى المخزون' },
  { type: 'return', goods: 'ويخرج من المخزون ما رجع به' },
  { type: 'quote', goods: 'إلى سلة المحذوفات.' },
] as const)('says before the deletion of a $type what its goods do', async ({ type, goods }) => {
  await openTestBusiness({ invoices: [anInvoice({ type })] })
  askToDeleteInvoice('invoice-1')
  expect(openAlerts().at(-1)?.message).toContain(goods)
})

it('says before a deletion whose goods do not come back to the stock', async () => {
  const items = [anInvoiceLine({ productId: 'ring', name: 'خاتم' }), anInvoiceLine({ productId: 'chain' })]
  await openTestBusiness({
    catalog: [aProduct({ id: 'ring' }), aProduct({ id: 'chain' })],
    invoices: [anInvoice({ items })],
  })
  await deleteProducts(['ring'])
  askToDeleteInvoice('invoice-1')
  // The full stop follows the ring directly, so the chain, which is still in the catalogue, must
  // not be named.
  expect(openAlerts().at(-1)?.message).toContain('لا يعود إلى المخزون: «خاتم».')
})
