/*
 * Marks labour days, pays them, takes payments back and saves workers in a test business, then
 * reads the stored rows and the project figures. Each test starts with the projects villa and
 * school; seed adds the rows it needs, and the calls under test work on what is stored by then. A
 * payment shows in two places, the expense and the expenseId on its days, so the tests compare
 * both. Steps within a test build on each other: a payment is undone, restored or repeated on the
 * rows that the step before it left.
 */
import { deleteExpense, restoreExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { setCostProject } from '@/books/projects/projects'
import { aCategory, anExpense } from '@/core/money/testing/fixtures'
import { projectFigures, projectInputsOf } from '@/core/projects/projectFigures'
import type { LabourDay } from '@/core/projects/site/labour'
import { aCustody, aLabourDay, aProject } from '@/core/projects/testing/fixtures'
import { getData, publishRows, storedRow } from '@/store/state/snapshot'
import { beginFirstLoad } from '@/store/sync/progress'
import { continueAs, openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { markLabourDay, unmarkLabourDay } from './labourDays'
import { payLabour, unpayLabour, type WagePayment } from './wages'
import { saveWorker } from './workers'

const villa = aProject({ id: 'villa', name: 'الفيلا' })
const ali = { id: 'ali', name: 'علي' }

/**
 * A ready row for seed, which skips the checks of markLabourDay. Its id comes out as the date and
 * the worker, such as 2024-05-05_ali, and its rate is 50,000 unless given.
 */
const aDay = (date: string, fields: Partial<LabourDay> = {}) =>
  aLabourDay({ workerId: 'ali', projectId: 'villa', date, ...fields })

/**
 * Goes through markLabourDay, so a paid day or a bad rate is refused here, unlike with a seeded
 * day.
 */
const mark = (fields: Partial<Parameters<typeof markLabourDay>[0]> = {}) =>
  markLabourDay({ worker: ali, projectId: 'villa', date: '2024-05-07', rate: 50_000, ...fields })

/**
 * Only the ids of the days count: payLabour looks up the stored rows, so a list read before an
 * earlier payment does no harm.
 */
const pay = (days: readonly { readonly id: string }[], fields: Partial<WagePayment> = {}) =>
  payLabour({ workerName: 'علي', days, project: villa, date: '2024-05-10', ...fields })

beforeEach(() => openTestBusiness({ projects: [villa, aProject({ id: 'school' })] }))

it('keeps a worker through a stop, and clears what is no longer given', async () => {
  const id = await saveWorker({ name: ' علي ', dailyWage: 50_000, phone: '0912345678' })
  expect(storedRow('workers', id)).toMatchObject({ name: 'علي', active: true })
  await saveWorker({ id, name: 'علي', dailyWage: 60_000, active: false })
  // Without active the stored value stays, so the worker remains stopped; only a new worker falls
  // back to true. The phone has no such fallback: leaving it out clears it.
  await saveWorker({ id, name: 'علي', dailyWage: 60_000 })
  expect(getData().workers).toMatchObject([{ dailyWage: 60_000, active: false }])
  expect(storedRow('workers', id)).not.toHaveProperty('phone')
})

it('moves the day of a worker who is marked on another project', async () => {
  await mark({ note: 'نصف يوم' })
  const before = storedRow('labourDays', '2024-05-07_ali')
  // The same date and worker give the same id, so this writes over the first mark instead of
  // adding a second day. Project and rate are replaced, while createdAt is carried over from the
  // stored row.
  await mark({ projectId: 'school', rate: 70_000 })
  expect(getData().labourDays).toMatchObject([
    { projectId: 'school', rate: 70_000, createdAt: before?.createdAt },
  ])
  // Only expenseId and paidOn can be kept from the stored row, so a note that is not given again
  // goes.
  expect(getData().labourDays?.[0]).not.toHaveProperty('note')
  await unmarkLabourDay('2024-05-07_ali')
  expect(getData().labourDays).toEqual([])
})

it('pays what is owed on the project in one expense, once, and then holds the days fast', async () => {
  // Out of date order: owedDays sorts them, so the note runs from the 2nd to the 9th. The amount
  // is 50,000 + 50,000 + 45,000 = 145,000.
  const days = [aDay('2024-05-02'), aDay('2024-05-09'), aDay('2024-05-05', { rate: 45_000 })]
  const elsewhere = aDay('2024-05-06', { projectId: 'school' })
  await seed({ labourDays: [...days, elsewhere] })
  await continueAs('accountant')
  // Both payments are started before either has finished. They run in turn, so the second finds
  // each day already naming an expense and has nothing left to pay. The day on the school is
  // passed to the first one and is dropped by its project.
  const [id] = await Promise.all([
    pay([...days, elsewhere]),
    expect(pay(days)).rejects.toThrow('لا أيام غير مدفوعة لهذا العامل.'),
  ])

  expect(getData().expenses).toMatchObject([
    {
      id,
      amount: 145_000,
      method: 'cash',
      categoryId: 'x-wage',
      projectId: 'villa',
      note: 'يومية علي: 3 أيام من 02/05/2024 إلى 09/05/2024 · الفيلا',
    },
  ])
  expect(storedRow('labourDays', '2024-05-05_ali')).toMatchObject({ expenseId: id, paidOn: '2024-05-10' })
  expect(storedRow('labourDays', elsewhere.id)).not.toHaveProperty('expenseId')
  await expect(mark({ date: '2024-05-05' })).rejects.toThrow('دُفعت يومية هذا اليوم، فلا تُعدَّل.')
  await expect(unmarkLabourDay('2024-05-05_ali')).rejects.toThrow('احذف الدفعة أولًا إن كانت خطأ.')
})

it('owes the days again once their payment is undone, and counts them once should it come back', async () => {
  const labour = () => projectFigures(villa, projectInputsOf(getData(), villa.id))
  await seed({ labourDays: [aDay('2024-05-02'), aDay('2024-05-03')] })
  const wage = storedRow('expenses', await pay(getData().labourDays ?? []))
  if (!wage) throw new Error('The wage was not paid.')
  // Deletes the expense and leaves the days untouched. They still name it, but a name without an
  // expense counts as unpaid, so the full 2 × 50,000 is owed.
  await unpayLabour(wage.id)
  expect(labour()).toMatchObject({ labour: 100_000, labourUnpaid: 100_000 })
  // The expense returns under its old id, which both days still name, so nothing is owed and no
  // day had to be written again.
  await restoreExpense(wage)
  expect(labour()).toMatchObject({ labour: 100_000, labourUnpaid: 0 })

  await deleteExpense(wage.id)
  // The stored day names an expense that is gone, so marking it clears both payment fields instead
  // of keeping them. The other day still carries the old name and is owed all the same: 10,000 +
  // 50,000 = 60,000.
  await mark({ date: '2024-05-02', rate: 10_000 })
  expect(storedRow('labourDays', '2024-05-02_ali')).not.toHaveProperty('paidOn')
  const again = await pay(getData().labourDays ?? [])
  expect(storedRow('expenses', again)?.amount).toBe(60_000)
  expect(getData().labourDays).toMatchObject([{ expenseId: again }, { expenseId: again }])
})

it('follows a wage whose amount was corrected, and leaves it on the project of its days', async () => {
  await seed({ labourDays: [aDay('2024-05-02'), aDay('2024-05-03')] })
  const wage = storedRow('expenses', await pay(getData().labourDays ?? []))
  if (!wage) throw new Error('The wage was not paid.')
  // The days still add up to 100,000, but the project's costs follow the expense. The missing
  // 5,000 does not come back as unpaid, since a day is settled by the expense it names and not by
  // the amount.
  await saveExpense({ ...wage, amount: 95_000 })
  expect(projectFigures(villa, projectInputsOf(getData(), villa.id))).toMatchObject({
    costs: 95_000,
    labourUnpaid: 0,
  })

  // Part of the refusal's sentence; toThrow matches a substring. Both ways of moving the expense
  // have to give it.
  const elsewhere = 'فلا يُنقل إلى غيره'
  await expect(saveExpense({ ...wage, projectId: 'school' })).rejects.toThrow(elsewhere)
  await expect(setCostProject('expenses', wage.id)).rejects.toThrow(elsewhere)
  expect(storedRow('expenses', wage.id)?.projectId).toBe(villa.id)
})

it('pays a day anew that another phone took off while it was paid', async () => {
  const day = await mark()
  const first = await pay([{ id: day }])
  // Lays the day down without its payment marks while the first expense still stands. The new
  // payment needs an id of its own, or it would write over that expense and leave one where two
  // were paid.
  await seed({ labourDays: [aDay('2024-05-07')] })
  expect(await pay([{ id: day }])).not.toBe(first)
  expect(getData().expenses).toHaveLength(2)
})

it('pays from the custody of an engineer, under the category that the app knows', async () => {
  const engineer = await continueAs('engineer', { projects: ['villa'] })
  // Custody 2 is closed and stands beside the open one, which the payment names by its id.
  await seed({
    staffCustodies: [aCustody({ holderUid: engineer.uid }), aCustody({ id: '2', closedAt: '2024-05-01' })],
    labourDays: [aDay('2024-05-02')],
    workers: [{ ...ali, dailyWage: 50_000, active: true }],
  })
  const id = await pay(getData().labourDays ?? [], { custody: { id: '1' } })
  await writesAnswered()
  expect(storedRow('expenses', id)).toMatchObject({
    method: 'custody-1',
    custodyId: '1',
    custodyHolder: engineer.uid,
    categoryId: 'x-wage',
  })
  // A wage from a custody keeps the built-in category id, and payLabour puts that category in the
  // same batch as the expense, so the expense does not point to a missing row.
  expect(storedRow('categories', 'x-wage')).toMatchObject({ kind: 'expense' })

  // He may also take it back: the end of the test hears of every write that the database refused.
  await unpayLabour(id)
  expect(getData().expenses).toEqual([])
})

it('takes a paid day for paid while a new phone still loads the expenses', async () => {
  await seed({ labourDays: [aDay('2024-05-07')] })
  const expenseId = await pay([{ id: '2024-05-07_ali' }])
  // An expense list that is empty because it is still loading must not be read as a deleted
  // expense. Otherwise the day would count as owed and could be paid or changed a second time.
  beginFirstLoad(['expenses'])
  publishRows('expenses', [])
  await expect(pay([{ id: '2024-05-07_ali' }])).rejects.toThrow('لا أيام غير مدفوعة لهذا العامل.')
  await expect(mark({ rate: 60_000 })).rejects.toThrow('دُفعت يومية هذا اليوم، فلا تُعدَّل.')
  expect(storedRow('labourDays', '2024-05-07_ali')).toMatchObject({ expenseId })
})

it("uses the office's own category of that name", async () => {
  // The name matches the built-in wage category, so the expense takes the id wages instead of
  // x-wage.
  await seed({
    categories: [aCategory({ id: 'wages', name: 'أجور يومية' })],
    labourDays: [aDay('2024-05-02')],
  })
  expect(storedRow('expenses', await pay(getData().labourDays ?? []))?.categoryId).toBe('wages')
})

// Each write is a function, so that it runs only after the test has seeded its rows. In the last
// case the mark on 7 May passes and only the payment, dated 1 April, falls in the books closed
// through 30 April.
it.each([
  ['اكتب اليومية بالأرقام.', () => mark({ rate: Number.NaN })],
  ['اكتب اسم العامل.', () => saveWorker({ name: ' ', dailyWage: 1 })],
  ['اليومية صفر، فلا شيء يُدفع.', () => mark({ rate: 0 }).then((id) => pay([{ id }]))],
  ['الدفاتر مقفلة', () => mark().then((id) => pay([{ id }], { date: '2024-04-01' }))],
])('refuses with "%s"', async (sentence, write) => {
  await seed({ settings: { booksClosedThrough: '2024-04-30' }, expenses: [anExpense()] })
  await expect(write()).rejects.toThrow(sentence)
  // The one expense is the seeded one. plannedWage asks for the category only after plannedExpense
  // has passed, so a payment refused there leaves no category behind either.
  expect(getData().expenses).toHaveLength(1)
  expect(getData().categories).toEqual([])
})
