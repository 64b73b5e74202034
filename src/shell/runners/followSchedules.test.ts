/*
 * Checks when the runner of schedules starts a run and, just as much, when it must not. Each test
 * opens a business, starts the runner, lets the writes settle, and then makes one change to the
 * books. The sales or the attempts are counted before and after that change.
 */
import * as invoices from '@/books/sales/saveInvoice'
import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, whenData } from '@/store/state/snapshot'
import { openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { followSchedules } from './followSchedules'

const due = aRecurringInvoice({ nextRunOn: isoDay() })

/**
 * An answered write can start a run, whose own writes need answers too. A single wait could end in
 * the middle of such a chain.
 */
async function comeToRest(): Promise<void> {
  for (let turn = 0; turn < 20; turn++) await writesAnswered()
}

describe('followSchedules', () => {
  let stop: () => void

  // In here it comes before the sign-out, which would start a run that waits for books that never arrive.
  afterEach(() => {
    stop()
    jest.restoreAllMocks()
  })

  it.each([
    {
      change: 'makes its schedule due',
      before: { customers: [aCustomer()], recurring: [{ ...due, nextRunOn: addDays(isoDay(), 3) }] },
      after: { recurring: [due] },
    },
    {
      change: 'brings its customer back',
      before: { recurring: [due] },
      after: { customers: [aCustomer()] },
    },
  ])('issues a sale, once, when a change $change', async ({ before, after }) => {
    await openTestBusiness(before)
    stop = followSchedules()
    await comeToRest()
    // The run at the start had nothing to bill: the schedule is three days off, or its customer is
    // missing. So the sale below can come only from the change.
    expect(getData().invoices).toEqual([])

    await seed(after)
    await whenData((books) => books.invoices?.length === 1)
    // The wait above ends at the first sale; this one gives a second the time to appear.
    await comeToRest()
    expect(getData().invoices).toMatchObject([{ recurringId: due.id }])
  })

  it('does not start itself again by claiming and releasing a schedule whose sale always fails', async () => {
    const save = jest
      .spyOn(invoices, 'plannedInvoice')
      .mockRejectedValue(new LedgerRefusal('ينقصه رقم تسلسلي'))
    const warn = jest.spyOn(console, 'warn').mockImplementation()
    await openTestBusiness({ customers: [aCustomer()], recurring: [due] })
    stop = followSchedules()
    await comeToRest()
    expect(save).toHaveBeenCalledTimes(1)

    // The note is among the terms that are compared, so this does start a run. Its failure has the
    // same id and reason as the first, hence two attempts but one warning.
    await seed({ recurring: [{ ...due, note: 'تغيّر' }] })
    await comeToRest()
    expect(save).toHaveBeenCalledTimes(2)
    expect(warn.mock.calls).toEqual([['recurring skipped', due.customerName, 'ينقصه رقم تسلسلي']])
  })
})
