/*
 * Saves, stops, resumes and deletes promotions in a test business that is opened anew before each
 * test, and reads the outcome back from the stored rows. Days are counted from today, so the
 * running promotion covers the present whenever the tests run, and the one named 'over' has ended.
 */
import { aPromotion } from '@/core/catalogue/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { deletePromotion, resumePromotion, savePromotion, stopPromotion } from './promotions'

const today = isoDay()
const [yesterday, tomorrow] = [addDays(today, -1), addDays(today, 1)]

const running = aPromotion({ from: yesterday, to: tomorrow })

beforeEach(() =>
  openTestBusiness({ promotions: [running, aPromotion({ id: 'over', from: yesterday, to: yesterday })] }),
)

/**
 * Without `id` and `createdAt` this is what a form for a new promotion hands over. With an `id`
 * the save would mean a stored one.
 */
const { id: _, createdAt: __, ...input } = running

it('stores a new promotion clean, and once', async () => {
  const typed = {
    ...input,
    name: ' العيد ',
    pct: 12.346,
    scope: { season: ' ', categoryIds: ['', 'shirts', 'shirts'], styleIds: [''] },
  }
  expect(await savePromotion(typed, 'new')).toBe('new')
  // The same id for a new one finds the row of the first press and rewrites it, so no second row
  // appears.
  expect(await savePromotion(typed, 'new')).toBe('new')
  expect(storedRow('promotions', 'new')).toMatchObject({ name: 'العيد', pct: 12.35 })
  expect(storedRow('promotions', 'new')?.scope).toEqual({ categoryIds: ['shirts'] })
})

// Rounding comes before the check: 0.004 becomes 0 and counts as no cut, while 90.01 stays above
// the limit.
it.each([
  { what: 'a cut that rounds to nothing', fields: { pct: 0.004 }, refusal: 'اكتب نسبة التخفيض.' },
  { what: 'a cut above 90', fields: { pct: 90.01 }, refusal: 'أقصى نسبة تخفيض 90%.' },
  {
    what: 'a scope of blanks',
    fields: { scope: { categoryIds: ['', ' '] } },
    refusal: 'اختر ما يشمله التخفيض.',
  },
  {
    what: 'one that another phone has deleted',
    fields: { id: 'deleted' },
    refusal: 'هذا التخفيض غير موجود. ربما حُذف من جهاز آخر.',
  },
])('refuses $what', async ({ fields, refusal }) => {
  await expect(savePromotion({ ...input, ...fields })).rejects.toThrow(refusal)
})

it.each([
  { typed: 90.004, stored: 90 },
  { typed: 8.325, stored: 8.33 },
])('keeps $typed percent in hundredths', async ({ typed, stored }) => {
  await savePromotion({ ...input, pct: typed }, 'new')
  expect(storedRow('promotions', 'new')?.pct).toBe(stored)
})

it('stops a promotion for the day, and lets it run again when it is resumed or saved with days to come', async () => {
  await stopPromotion(running.id)
  expect(storedRow('promotions', running.id)?.stoppedAt).toBe(today)
  await resumePromotion(running.id)
  expect(storedRow('promotions', running.id)).not.toHaveProperty('stoppedAt')

  await stopPromotion(running.id, yesterday)
  // This end is not after today, so the day of the stop is kept. With tomorrow as its end it is
  // dropped.
  await savePromotion({ ...input, id: running.id, to: today })
  expect(storedRow('promotions', running.id)?.stoppedAt).toBe(yesterday)
  await savePromotion({ ...input, id: running.id, to: tomorrow })
  expect(storedRow('promotions', running.id)).not.toHaveProperty('stoppedAt')
})

it('lets no form that was opened before run a promotion again that another phone has stopped', async () => {
  const { id } = running
  const renamed = { ...input, id, name: 'الصيف' }
  const save = (opened = storedRow('promotions', id)) => savePromotion({ ...renamed, opened })
  const before = storedRow('promotions', id)
  await stopPromotion(id)
  await expect(save(before)).rejects.toThrow('تغيّر هذا المستند في مكان آخر')
  expect(storedRow('promotions', id)).toMatchObject({ name: running.name, stoppedAt: today })
  // The default reads the row at this call, so the form knows of the stop by now and may save.
  expect(await save()).toBe(id)
})

it('stops nothing that is over, and makes no record out of one that is gone', async () => {
  await stopPromotion('over')
  expect(storedRow('promotions', 'over')).not.toHaveProperty('stoppedAt')

  await deletePromotion(running.id)
  await expect(stopPromotion(running.id)).rejects.toThrow('هذا التخفيض غير موجود.')
  // Without a row, resuming and deleting return before any write, while stopping refuses.
  await resumePromotion(running.id)
  await deletePromotion(running.id)
  expect(storedRow('promotions', running.id)).toBeUndefined()
})
