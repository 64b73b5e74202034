/*
 * Saves budgets into the contract row of a project and checks that the other terms in that row
 * survive. A save replaces the earlier budget instead of merging with it, and amounts of 0 are not
 * stored.
 */
import { aContract } from '@/core/projects/testing/fixtures'
import { storedRow } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { saveBudget } from './budget'

const terms = aContract({ id: 'villa', retentionPct: 10, earn: 'pct', createdAt: '2024-01-01T08:00:00.000Z' })

it('replaces the budget as a whole, and leaves the terms beside it', async () => {
  await openTestBusiness({ contracts: [terms] })
  await saveBudget('villa', { materials: 50_000, labour: 20_000 })
  // Materials at 0 drop out, leaving labour alone.
  await saveBudget('villa', { materials: 0, labour: 30_000 })
  await writesAnswered()
  expect(storedRow('contracts', 'villa')).toMatchObject(terms)
  expect(storedRow('contracts', 'villa')?.budget).toEqual({ labour: 30_000 })

  // With no amount left, the field itself goes, not just its contents.
  await saveBudget('villa', { labour: 0 })
  await writesAnswered()
  expect(storedRow('contracts', 'villa')).toMatchObject(terms)
  expect(storedRow('contracts', 'villa')).not.toHaveProperty('budget')
})

it('opens the row of a project without terms, and refuses an amount below 0 before it writes', async () => {
  await openTestBusiness()
  await expect(saveBudget('villa', { equipment: -1 })).rejects.toThrow('اكتب ميزانية المعدات بالأرقام.')
  // The refusal comes before the row is opened, so none exists yet.
  expect(storedRow('contracts', 'villa')).toBeUndefined()

  // The first save creates the row and gives it its time of creation.
  await saveBudget('villa', { equipment: 7_000 })
  await writesAnswered()
  expect(storedRow('contracts', 'villa')).toMatchObject({
    budget: { equipment: 7_000 },
    createdAt: expect.any(String),
  })
})
