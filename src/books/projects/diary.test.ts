/*
 * Saves, rewrites and deletes the diary entry of a project's day against the device's own
 * database, and checks both the rows in the store and what the database lets through. Each test
 * opens a fresh business with two projects, and some continue as an engineer who is only on the
 * villa. A save can resolve before the database has answered, so tests that depend on the answer
 * wait for it or collect the refusals.
 */
import { aProject } from '@/core/projects/testing/fixtures'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, takeRefusedWrites, writesAnswered } from '@/store/testing/testBusiness'
import { requireShopUid } from '@/store/writes/paths'
import { deleteDiaryEntry, saveDiaryEntry } from './diary'

const villa = aProject({ id: 'villa' })
const day = { projectId: villa.id, date: '2024-05-07' }

beforeEach(() => openTestBusiness({ projects: [villa, aProject({ id: 'school' })] }))

it('writes the day of a project anew each time, and forgets what it no longer says', async () => {
  await continueAs('engineer', { projects: [villa.id] })
  // The spaces around the name are to be trimmed, and the second material, whose name is blank, is
  // to be dropped.
  const cement = { name: ' إسمنت ', qty: 2.5, unit: 'كيس' }
  const id = await saveDiaryEntry({
    ...day,
    workers: 4,
    workDone: ' صب ',
    materials: [cement, { name: ' ' }],
  })
  const { createdAt } = storedRow('siteDiary', id) ?? {}
  expect(storedRow('siteDiary', id)).toMatchObject({
    id: '2024-05-07_villa',
    workDone: 'صب',
    materials: [{ name: 'إسمنت', qty: 2.5, unit: 'كيس' }],
  })

  // The id comes from the day and the project, so this replaces the same row and keeps its
  // `createdAt`. Zero workers is stored as no field at all, like the content left out here.
  await saveDiaryEntry({ ...day, workers: 0, weather: 'ممطر' })
  expect(getData().siteDiary).toMatchObject([{ weather: 'ممطر', createdAt }])
  for (const gone of ['workers', 'workDone', 'materials']) {
    expect(storedRow('siteDiary', id)).not.toHaveProperty(gone)
  }
  await deleteDiaryEntry(id)
  await writesAnswered()
  expect(getData().siteDiary).toEqual([])
})

it('keeps what the office added to the day while the engineer had no line', async () => {
  const id = await saveDiaryEntry({ ...day, workers: 4, workDone: 'صب' })
  await setDatabaseLine({ state: 'unreachable' })
  // Merged straight into the database, so the phone without a line has not seen this note.
  await privilegedDb.transact((documents) =>
    documents.set(`users/${requireShopUid()}/siteDiary/${id}`, { notes: 'تأخر الحديد' }, { merge: true }),
  )
  // Only `workers` differs from the phone's row. The missing notes equal its own missing notes and
  // so stay out of the write; sent as a removal, they would wipe out the office's note.
  await saveDiaryEntry({ ...day, workers: 6, workDone: 'صب' })
  await setDatabaseLine({ state: 'reachable' })
  await writesAnswered()
  expect(getData().siteDiary).toMatchObject([{ workers: 6, workDone: 'صب', notes: 'تأخر الحديد' }])
})

it('is refused by the database to an engineer who is not on the project', async () => {
  await continueAs('engineer', { projects: [villa.id] })
  // The save itself does not fail: the database's refusal comes later and is collected below.
  await saveDiaryEntry({ ...day, projectId: 'school', notes: 'لا ماء' })
  expect(await takeRefusedWrites()).toEqual([expect.stringContaining('permission')])
})

it.each([
  [{ projectId: '' }, 'اختر المشروع.'],
  [{ workers: 1.5 }, 'اكتب عدد العمال بالأرقام.'],
  [{ workers: 0, notes: ' ' }, 'اكتب ما أُنجز اليوم أو عدد العمال أو ملاحظة.'],
])('refuses %j', async (fields, sentence) => {
  // The problem is raised before anything is written, so the diary stays empty. In the last row,
  // zero workers and a blank note count as nothing said.
  await expect(saveDiaryEntry({ ...day, ...fields })).rejects.toThrow(sentence)
  expect(getData().siteDiary).toEqual([])
})
