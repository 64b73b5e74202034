/*
 * Runs saveName against the local server and reads the stored roster row back, to see how a rename
 * fares when the caller's list of businesses is out of date or the line is down.
 */
import { rosterRowPath } from '@/platform/local/access/member'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { renameError, saveName } from './saveName'

/** He saves with a list of businesses that still calls him a manager. Gives his row on the server. */
async function renameAfter(change: object | 'removal') {
  const { shop } = await openTestBusiness()
  // The server's row is changed directly, past the signed-in user, so the list handed to saveName
  // below no longer agrees with it.
  const row = rosterRowPath(shop, (await continueAs('manager')).uid)
  await privilegedDb.transact((documents) =>
    change === 'removal' ? documents.delete(row) : documents.update(row, change),
  )

  // The entry must be neither his own nor have the role of owner, or saveName would skip this team
  // and the test would prove nothing.
  await saveName('سالم علي', [{ uid: shop, name: 'محل النور', role: 'manager', own: false }])
  // Reading the row before the writes are answered could show its state from before the rename.
  await writesAnswered()
  return privilegedDb.read((documents) => documents.get(row))
}

it('renames his row and leaves the rest of it as the owner has since made it', async () => {
  const change = { role: 'cashier', grants: { sell: false } }
  expect(await renameAfter(change)).toMatchObject({ name: 'سالم علي', ...change })
})

it('does not bring him back into a team that he was removed from', async () => {
  expect(await renameAfter('removal')).toBeUndefined()
})

it('says that the line is missing when it is', async () => {
  await openTestBusiness()
  await setDatabaseLine({ state: 'unreachable' })
  // With no businesses in the list, only saving the profile can fail here. Had it succeeded, the
  // answer would be undefined and not a text.
  const answer = await saveName('علي', []).catch(renameError)
  expect(answer).toBe('لا يوجد اتصال. هذه العملية تحتاج إنترنت.')
})
