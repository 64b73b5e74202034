import { router } from 'expo-router'

import { anInvoice } from '@/core/sales/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { openCopyOf } from './invoiceCommands'

it('copies a document once for a double tap, and again when asked again', async () => {
  await openTestBusiness({ invoices: [anInvoice()] })
  const push = jest.spyOn(router, 'push').mockImplementation()
  await Promise.all([openCopyOf('invoice-1'), openCopyOf('invoice-1')])
  expect([getData().invoices?.length, push.mock.calls.length]).toEqual([2, 1])
  await openCopyOf('invoice-1')
  expect(getData().invoices).toHaveLength(3)
})
