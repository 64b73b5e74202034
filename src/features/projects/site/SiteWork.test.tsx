/*
 * Drives the site engineer's page through its buttons and fields, and checks both the screen and
 * the rows that end up in the store. openSite has to be awaited before rendering, because it opens
 * the business, continues as the engineer and seeds his custody. Amounts are stored in
 * thousandths, so 100_000 reads as 100.
 */
import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { anExpense, aTransfer } from '@/core/money/testing/fixtures'
import { aCustody, aLabourDay, aProject } from '@/core/projects/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { SiteWork } from './SiteWork'

const villa = aProject({ id: 'villa', name: 'الفيلا', contractValue: 90_000 })

/**
 * getByRole throws when there is no such button, so a press also checks that it is on the screen.
 */
const press = (name: string) => fireEventAsync.press(screen.getByRole('button', { name }))

/**
 * What is passed in overrides the custody's own fields, such as closedAt for a closed one.
 */
async function openSite(custody: Parameters<typeof aCustody>[0] = {}) {
  await openTestBusiness({
    settings: { businessType: 'contracting' },
    projects: [villa, aProject({ id: 'school', name: 'المدرسة' })],
    workers: [{ id: 'ali', name: 'علي', dailyWage: 40_000, active: true }],
  })
  // Has to come before the seeding, since the custody and its moves carry the uid that it returns.
  // He is put on the villa and not on the school.
  const { uid } = await continueAs('engineer', { projects: ['villa'] })
  const mark = { custodyId: '1', custodyHolder: uid }
  // Feeds 100 and spends 30, which is the 70 that the tests start from.
  await seed({
    staffCustodies: [aCustody({ holderUid: uid, ...custody })],
    transfers: [aTransfer({ to: 'money:custody-1', amount: 100_000, ...mark })],
    expenses: [anExpense({ method: 'custody-1', amount: 30_000, projectId: 'villa', ...mark })],
    labourDays: [aLabourDay({ workerId: 'ali', projectId: 'villa' })],
  })
}

it('spends from his custody more than it holds, and the company owes him the rest', async () => {
  await openSite()
  await renderAsync(<SiteWork spend />)
  expect(screen.getByText('في عهدتك 70')).toBeTruthy()
  expect(screen.queryByText(/المدرسة/)).toBeNull()

  // Pressed with no amount typed, which must be refused and leave the form open.
  await press('سجّل الصرف')
  expect(screen.getByText('اكتب المبلغ.')).toBeTruthy()
  // Typed in Arabic digits: 90 out of 70 is 20 too much, which warns but doesn't stop the save.
  await fireEventAsync.changeText(screen.getByLabelText('المبلغ'), '٩٠')
  expect(screen.getByText(/^هذا أكثر من الباقي في العهدة بـ 20/)).toBeTruthy()
  await press('سجّل الصرف')
  await screen.findByText('سُجّل على الفيلا')
  // Matches several, since the card and the newest move both say it.
  expect(screen.getAllByText('لك على الشركة 20').length).toBeGreaterThan(0)
  expect(getData().expenses).toContainEqual(
    expect.objectContaining({ amount: 90_000, projectId: 'villa', method: 'custody-1' }),
  )
})

it('pays a labourer from his custody, and takes it back', async () => {
  await openSite()
  await renderAsync(<SiteWork />)
  await press('اليومية')
  await press('ادفع من العهدة')
  // One expense was seeded, so the second is the wage.
  await waitFor(() => expect(getData().expenses).toHaveLength(2))
  expect(screen.queryByText('لم تُدفع بعد على هذا المشروع')).toBeNull()
  await press('تراجع')
  expect(await screen.findByText('لم تُدفع بعد على هذا المشروع')).toBeTruthy()
})

it("keeps the office's wage for a day that is unticked by mistake", async () => {
  await openSite()
  // A rate of 70 against the worker's usual 40 shows whether ticking again brings back the day's
  // own rate.
  const day = aLabourDay({ workerId: 'ali', projectId: 'villa', date: isoDay(), rate: 70_000 })
  await seed({ labourDays: [day] })
  await renderAsync(<SiteWork />)
  await press('اليومية')
  const tick = () => fireEventAsync.press(screen.getByRole('checkbox', { name: /^علي/ }))
  await tick()
  await waitFor(() => expect(storedRow('labourDays', day.id)).toBeUndefined())
  await tick()
  await waitFor(() => expect(storedRow('labourDays', day.id)?.rate).toBe(70_000))
})

it('shows a closed custody, and spends nothing from it', async () => {
  await openSite({ closedAt: '2024-06-01' })
  // Asks for the form to open at once, which a closed custody must override. The diary stays
  // within reach.
  await renderAsync(<SiteWork spend />)
  expect(screen.getByText('عهدتي (مقفلة)')).toBeTruthy()
  expect(screen.queryByRole('button', { name: 'صرف من العهدة' })).toBeNull()
  expect(screen.queryByText('سجّل الصرف')).toBeNull()
  expect(screen.getByRole('button', { name: 'يومية الموقع' })).toBeTruthy()
})
