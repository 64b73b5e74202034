/*
 * Lets forms change under a keeping and then asks findDrafts what is left on the device. The
 * keeping has to run before its form changes, since stop writes only where a change has set the
 * timer. Signing in as another user, or viewing as one, changes whether and where drafts are
 * found.
 */
import { createCell } from '@/store/base/cell'
import { continueAs, continueAsUser, openTestBusiness } from '@/store/testing/testBusiness'
import { type DraftKind, dropDraft, findDrafts, keepDraft } from './drafts'
import { startViewAs, stopViewAs } from './viewAs'

const NOTE: DraftKind = { name: 'note', shape: 1 }

const drafts = async (kind = NOTE) => (await findDrafts<string>(kind)).map(({ id, form }) => `${id}: ${form}`)

/** What a form leaves behind whose page goes away unsaved. */
function write(id: string, text: string | undefined) {
  const form = createCell<string | undefined>(undefined)
  const keeping = keepDraft(NOTE, id, form)
  form.set(text)
  keeping.stop()
}

afterEach(() => void jest.useRealTimers())

it('keeps what was typed last, and drops what was saved', async () => {
  await openTestBusiness()
  write('a', 'سكر')
  write('b', 'شاي')
  write('b', 'شاي أخضر')
  write('emptied', undefined)
  expect((await drafts()).sort()).toEqual(['a: سكر', 'b: شاي أخضر'])

  const form = createCell('زيت')
  const keeping = keepDraft(NOTE, 'saved', form)
  form.set('زيت زيتون')
  keeping.drop()
  // After drop there is no timer and no subscription left, so this writes nothing back.
  keeping.stop()
  dropDraft(NOTE, 'a')
  expect(await drafts()).toEqual(['b: شاي أخضر'])
})

it('belongs to one user, and to nobody who is only looked at', async () => {
  const { shop } = await openTestBusiness()
  write('mine', 'سكر')
  // While somebody is viewed there is no place for drafts: 'viewed' is never written, and even
  // 'mine' stays hidden.
  startViewAs({ uid: 'cashier', shopUid: shop, role: 'cashier' })
  write('viewed', 'شاي')
  expect(await drafts()).toEqual([])
  stopViewAs()
  await continueAs('cashier')
  expect(await drafts()).toEqual([])
  await continueAsUser()
  expect(await drafts()).toEqual(['mine: سكر'])
})

it('gives up a form that was closed, and keeps one whose user was signed out under it', async () => {
  await openTestBusiness()
  const keepings = ['given up', 'cut off'].map((id) => {
    const form = createCell<string | undefined>(undefined)
    const keeping = keepDraft(NOTE, id, form)
    form.set('سكر')
    return keeping
  })
  keepings[0]?.close()
  await continueAs('cashier')
  // The place is the cashier's by now, so close stops instead of dropping, and writes under the
  // key taken at the start.
  keepings[1]?.close()
  await continueAsUser()
  expect(await drafts()).toEqual(['cut off: سكر'])
})

it('writes once for many keystrokes, after them', async () => {
  await openTestBusiness()
  jest.useFakeTimers()
  const form = createCell('')
  const get = jest.fn(form.get)
  const keeping = keepDraft(NOTE, 'a', { get, subscribe: form.subscribe })
  // The first change sets the 800 ms timer and the next two leave it running, so 1,000 ms see a
  // single write.
  for (const text of ['س', 'سك', 'سكر']) form.set(text)
  expect(get).not.toHaveBeenCalled()
  jest.advanceTimersByTime(1_000)
  expect(get).toHaveBeenCalledTimes(1)
  expect(await drafts()).toEqual(['a: سكر'])
  keeping.stop()
})

it('leaves out what is a month old, and what an older app wrote in another shape', async () => {
  await openTestBusiness()
  write('a', 'سكر')
  // One day more than the 30 for which a draft is kept.
  jest.useFakeTimers({ now: Date.now() + 31 * 86_400_000 })
  write('b', 'شاي')
  // A tab with older code cannot read it, and leaves it to those that can.
  expect(await drafts({ ...NOTE, shape: 0 })).toEqual([])
  expect(await drafts()).toEqual(['b: شاي'])
  // Shape 1 is lower than 2, so this search deletes 'b', and the next finds nothing even for shape
  // 1.
  expect(await drafts({ ...NOTE, shape: 2 })).toEqual([])
  expect(await drafts()).toEqual([])
})
