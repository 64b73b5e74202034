/*
 * Checks what makes a diary entry worth saving, how its materials are tidied, and how a project's
 * days are put together from the diary, the labour and the expenses. The last test guards against
 * counting a wage twice, once as labour and once as an expense.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { aDiaryEntry, aLabourDay } from '@/core/projects/testing/fixtures'
import { cleanMaterials, diaryDays, diaryProblem, materialsLine } from './siteDiary'

const NOTHING_WRITTEN = 'اكتب ما أُنجز اليوم أو عدد العمال أو ملاحظة.'

// Zero workers, blank notes and a quantity without a material's name count as nothing written,
// while a single real detail is enough.
it.each([
  { why: 'no project', typed: { projectId: '' }, problem: 'اختر المشروع.' },
  { why: 'a day that does not exist', typed: { date: '2025-02-30' }, problem: 'اختر اليوم.' },
  { why: 'half a worker', typed: { workers: 1.5 }, problem: 'اكتب عدد العمال بالأرقام.' },
  {
    why: 'only blanks',
    typed: { workers: 0, notes: ' ', materials: [{ name: ' ', qty: 2 }] },
    problem: NOTHING_WRITTEN,
  },
  { why: 'only the weather', typed: { weather: 'ممطر' }, problem: null },
  { why: 'only a material', typed: { materials: [{ name: 'رمل' }] }, problem: null },
])('checks an entry with $why', ({ typed, problem }) => {
  // The typed values are spread last, so they replace the valid project and day, and each case
  // changes just what it tests.
  expect(diaryProblem({ projectId: 'project-1', date: '2025-02-28', ...typed })).toBe(problem)
})

it('keeps and writes of a material only what was filled in', () => {
  // A quantity of zero and a blank unit are dropped but their material stays; a material without a
  // name goes altogether.
  const materials = cleanMaterials([
    { name: ' إسمنت ', qty: 2.5, unit: ' كيس' },
    { name: 'رمل', qty: 0, unit: ' ' },
    { qty: 3 },
  ])
  expect(materials).toStrictEqual([{ name: 'إسمنت', qty: 2.5, unit: 'كيس' }, { name: 'رمل' }])
  expect(materialsLine(materials)).toBe('إسمنت 2.5 كيس، رمل')
})

it('shows a paid wage under its day of work, and not again as money spent', () => {
  const projectId = 'project-1'
  const entry = aDiaryEntry({ date: '2024-05-08' })
  // The April entry falls before the window, and the third belongs to another project.
  const lists = {
    diary: [entry, aDiaryEntry({ date: '2024-04-30' }), aDiaryEntry({ projectId: 'project-2' })],
    labourDays: [aLabourDay({ rate: 50, expenseId: 'wage' })],
    expenses: [
      anExpense({ id: 'wage', date: '2024-05-09', projectId, amount: 50 }),
      anExpense({ id: 'tea', date: '2024-05-07', projectId, amount: 7 }),
    ],
  }
  // The wage was paid on 9 May for work on 7 May. Its 50 appears as labour on the 7th, beside the
  // 7 spent on tea, and the 9th gets no row because nothing else happened then.
  expect(diaryDays(projectId, lists, { from: '2024-05-01' })).toEqual([
    { date: '2024-05-08', entry, labour: [], labourTotal: 0, spent: 0, expenses: 0 },
    { date: '2024-05-07', labour: [{ name: 'علي', rate: 50 }], labourTotal: 50, spent: 7, expenses: 1 },
  ])
})
