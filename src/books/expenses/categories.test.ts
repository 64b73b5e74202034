/*
 * Exercises how categories are saved, found, made, hidden and deleted, on books that start with
 * one expense category, `hosting`. Most tests call one function and then read the stored rows
 * back, so that a second row made by mistake shows up in the count or in the list of names.
 */
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { aCategory, aManualEntry, aManualLine } from '@/core/money/testing/fixtures'
import { getData, publishRows, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, type Seed, seed, writesAnswered } from '@/store/testing/testBusiness'
import {
  archiveCategory,
  deleteCategory,
  ensureExpenseCategory,
  resolveCategory,
  saveCategory,
  setCategoryCostKind,
} from './categories'

beforeEach(() => openTestBusiness({ categories: [aCategory({ id: 'hosting', name: 'إقامة' })] }))

it('keeps its marks through a change of name', async () => {
  await archiveCategory('hosting', true)
  await setCategoryCostKind('hosting', 'other')
  // No `archived` is passed, so the stored flag is kept. The import mark is ignored because the
  // row already exists, and the spaces around the name are cut.
  await saveCategory(' ضيافة ', 'expense', 'hosting', undefined, {
    batch: 'import',
    at: '2024-05-07T08:00:00.000Z',
  })
  expect(getData().categories).toMatchObject([{ name: 'ضيافة', archived: true, costKind: 'other' }])
  expect(storedRow('categories', 'hosting')).not.toHaveProperty('imported')
})

describe('ensureExpenseCategory', () => {
  it('finds a name however it is spelled, makes a suggestion once, and refuses a blank', async () => {
    // Both spellings come to the same key once normalised, so the stored row is found and nothing
    // is written.
    expect(await ensureExpenseCategory(' اقامه ')).toBe('hosting')
    expect(await ensureExpenseCategory('x-rent')).toBe('x-rent')
    // The suggestion was stored under its own id by the call above; here its name is typed without
    // the hamza and still leads to it.
    expect(await ensureExpenseCategory('ايجار')).toBe('x-rent')
    await expect(ensureExpenseCategory(' ')).rejects.toThrow('اكتب اسم النوع.')
    expect(getData().categories).toHaveLength(2)
  })

  it('makes a new name once when it is asked for twice at the same time', async () => {
    // The calls wait for one another, so the second looks only after the first has saved. Side by
    // side, both could miss the name and make two rows.
    const [one, other] = await Promise.all([ensureExpenseCategory('صيانة'), ensureExpenseCategory('صيانه')])
    expect(one).toBe(other)
    expect(getData().categories).toHaveLength(2)
  })

  it('shows a hidden one again under its own name, for an engineer too', async () => {
    // Stored under the id of a suggestion but with a name of the business's own. The id is matched
    // before the name, and only the archived flag is changed.
    await seed({ categories: [aCategory({ id: 'x-wage', name: 'يوميات', archived: true })] })
    await continueAs('engineer')
    await ensureExpenseCategory('x-wage')
    await writesAnswered()
    expect(storedRow('categories', 'x-wage')?.name).toBe('يوميات')
    expect(storedRow('categories', 'x-wage')).not.toHaveProperty('archived')
  })

  it('writes no suggestion over one that has not loaded yet', async () => {
    // Rows that are undefined have not loaded, unlike an empty list. The id is still returned, so
    // the caller can file under it.
    publishRows('categories', undefined)
    expect(await ensureExpenseCategory('x-rent')).toBe('x-rent')
    expect(getData().categories).toBeUndefined()
  })
})

it.each([
  { chosen: '', id: undefined },
  { chosen: 'hosting', id: 'hosting' },
  { chosen: 'name:اقامه', id: 'hosting' },
  { chosen: 'x-rent', id: 'x-rent', made: ['إيجار'] },
  { chosen: 'gone', id: 'gone' },
])('an expense names "$id" where "$chosen" was chosen', async ({ chosen, id, made = [] }) => {
  // Hidden first, to show that a hidden category is still named by its id or its typed name, and
  // that no second one is made.
  await archiveCategory('hosting', true)
  expect(await resolveCategory(chosen)).toBe(id)
  // Leaves `hosting` out, so that only the names of newly made rows remain.
  expect(getData().categories?.flatMap(({ id, name }) => (id === 'hosting' ? [] : name))).toEqual(made)
})

describe('deleteCategory', () => {
  it('removes one that nothing names', async () => {
    await deleteCategory('hosting')
    expect(getData()).toMatchObject({ categories: [], trail: [{ coll: 'categories', docId: 'hosting' }] })
  })

  // A schedule names the category by `categoryId`, a manual entry only through the category's
  // account, `expense:hosting`. Each is looked up in its own way, so each needs a case.
  it.each<{ by: string; books: Seed }>([
    { by: 'a schedule', books: { expenseSchedules: [anExpenseSchedule({ categoryId: 'hosting' })] } },
    {
      by: 'a manual entry',
      books: { manualEntries: [aManualEntry({ lines: [aManualLine({ accountId: 'expense:hosting' })] })] },
    },
  ])('refuses one that is named by $by', async ({ books }) => {
    await seed(books)
    await expect(deleteCategory('hosting')).rejects.toThrow('هذا النوع مستخدم')
  })
})
