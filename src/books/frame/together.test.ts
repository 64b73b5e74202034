/*
 * Runs the same save twice, the second time with a switch of business while it is under way, and
 * counts the follow-ups.
 */
import { aCustomer } from '@/core/sales/testing/fixtures'
import { switchShop } from '@/store/session/switching'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { batchPut } from '@/store/writes/batch'
import { afterwards } from './followUps'
import { together } from './together'

it('follows nothing up in a business that was opened meanwhile', async () => {
  await openTestBusiness()
  const followUp = jest.fn()
  const save = () =>
    together((writes) => {
      batchPut(writes, 'customers', aCustomer())
      afterwards(writes, followUp)
    })

  await save()
  expect(followUp).toHaveBeenCalledTimes(1)
  // `together` has noted its business and filled the batch before this returns, so the switch
  // comes during the commit and the follow-up is skipped afterwards.
  const saving = save()
  switchShop('another')
  await saving
  expect(followUp).toHaveBeenCalledTimes(1)
})
