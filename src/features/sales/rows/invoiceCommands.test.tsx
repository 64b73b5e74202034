import { router } from 'expo-router'

import { payCustomerAccount } from '@/books/sales/collect'
import { issueGroupReceipt } from '@/books/sales/voucherNumbers'
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { askToDeleteInvoice, openCopyOf } from './invoiceCommands'

it('copies a document once for a double tap, and again when asked again', async () => {
  await openTestBusiness({ invoices: [anInvoice()] })
  const push = jest.spyOn(router, 'push').mockImplementation()
  await Promise.all([openCopyOf('invoice-1'), openCopyOf('invoice-1')])
  expect([getData().invoices?.length, push.mock.calls.length]).toEqual([2, 1])
  await openCopyOf('invoice-1')
  expect(getData().invoices).toHaveLength(3)
})

it('says before a deletion which printed receipt covers other documents too, and what becomes of it', async () => {
  const customerId = 'fatima'
  await openTestBusiness({
    customers: [aCustomer({ id: customerId })],
    invoices: [
      anInvoice({ id: 'first', customerId, total: 300_000, date: '2024-05-01' }),
      anInvoice({ id: 'second', customerId, total: 200_000, date: '2024-05-02' }),
      anInvoice({ id: 'third', customerId, total: 50_000, date: '2024-05-03' }),
    ],
  })
  const question = (id: string) => {
    askToDeleteInvoice(id)
    return openAlerts().at(-1)?.message
  }
  const { groupId = '' } = await payCustomerAccount(customerId, 500_000)
  const plain = question('second')
  expect(plain).toMatch(/تُحذف معه دفعة قدرها 200 .* وصلت يوم \S+\.$/)
  const number = await issueGroupReceipt(groupId)
  expect(question('second')).toMatch(
    new RegExp(`^${plain}\\s+الإيصال رقم ${number} بمبلغ 500 .* يصير 300 .* ولا تُحسب للزبون 200 `),
  )

  const unpaid = question('third')
  const alone = await payCustomerAccount(customerId, 50_000)
  await issueGroupReceipt(alone.groupId ?? '')
  expect(question('third')).toBe(`${unpaid}\n\n${plain?.split('\n\n')[1]?.replace('200', '50')}`)
})
