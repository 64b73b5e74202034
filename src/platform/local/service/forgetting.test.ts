/*
 * Checks that deleting a business or an account also clears its name from the stored log, not just
 * from what queries return. The database is opened on an in-memory home that the test keeps hold
 * of, so it can read the raw log before and after.
 */
import { accessRules } from '@/platform/local/access/rules'
import { openFreshDatabase } from '@/platform/local/database/builtInDatabase'
import { deviceServer } from '@/platform/local/database/deviceServer'
import { memoryHome } from '@/platform/local/database/log/memoryHome'
import { callService, resetBackend, signUp } from '@/platform/local/testing/testBackend'

it.each([
  [
    'a business',
    (shop: string) => callService('POST /api/business/delete', { confirmName: 'مكتبة الأمل' }, shop),
  ],
  ['an account', () => callService('DELETE /api/account')],
])('leaves nothing readable on the device of %s that was deleted', async (_, remove) => {
  resetBackend()
  const home = memoryHome()
  openFreshDatabase({ home, rules: accessRules })
  await signUp()
  const { shop = '' } = await callService('POST /api/business', { name: 'مكتبة الأمل' })
  const log = async () => {
    const positions = (await home.headingsAfter(0)).map(({ position }) => position)
    return (await home.read(positions)).flat().join('')
  }
  expect(await log()).toContain('مكتبة الأمل')

  await remove(shop)
  // The log is read only once the server has no work left.
  await deviceServer().idle()
  expect(await log()).not.toContain('مكتبة الأمل')
})
