/*
 * Checks when a personal space gets its first records, and that it stays apart from a business of
 * the same owner. The tests switch between the two with chooseShop and wait for the data to load
 * before they go on, since the seeding looks at the snapshot of whichever is open. The last test
 * cuts the database line to show the space as a phone sees it before its first load.
 */
import { aPersonalAccount } from '@/core/personal/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { forgetFirstLoad } from '@/store/live/firstLoad'
import { isInPersonalSpace } from '@/store/live/personalSpace'
import { chooseShop } from '@/store/session/switching'
import { getData, whenData } from '@/store/state/snapshot'
import { savePfAccount } from './accounts'
import { ensurePersonalSeeds } from './seeds'
import { openPersonalSpace, whenLoaded } from './testing/openSpace'

it('is seeded once, in its home currency', async () => {
  await openPersonalSpace()
  await ensurePersonalSeeds()
  const seeded = getData()
  expect(seeded.pfAccounts).toMatchObject([{ id: 'cash', name: 'نقدًا', currency: 'LYD', opening: 0 }])
  expect(seeded.pfCategories?.length).toBe(28)
  expect(seeded.settings?.personal?.seeds).toBe(2)

  await ensurePersonalSeeds()
  // An unchanged snapshot object shows that the second call wrote nothing.
  expect(getData()).toBe(seeded)
})

it('shares nothing with a business', async () => {
  const { shop, space } = await openPersonalSpace({ customers: [aCustomer()] })
  await ensurePersonalSeeds()
  expect([isInPersonalSpace(), getData().customers]).toEqual([true, []])

  chooseShop(shop)
  await whenLoaded(shop)
  // The open books are those of a business, so the call returns without seeding and pfAccounts
  // stays empty.
  await ensurePersonalSeeds()
  expect([isInPersonalSpace(), getData().pfAccounts, getData().customers?.length]).toEqual([false, [], 1])
  const { id: _, ...account } = aPersonalAccount()
  await expect(savePfAccount(account)).rejects.toThrow('هذا يُحفظ في «محفظتي» وحدها')

  chooseShop(space)
  await whenLoaded(space)
  expect(getData().pfAccounts).toHaveLength(1)
})

it('does not lay its seeds over the real books that a new phone without a line has yet to load', async () => {
  const { shop, owner, space } = await openPersonalSpace()
  chooseShop(shop)
  await whenLoaded(shop)
  // The space must look as if this phone had never loaded it, and the line must be down before it
  // is chosen again.
  forgetFirstLoad(space, owner.uid)
  await setDatabaseLine({ state: 'unreachable' })
  const cash = aPersonalAccount({ opening: 500_000 })
  await privilegedDb.transact((documents) => documents.set(`users/${space}/pfAccounts/cash`, cash))

  chooseShop(space)
  // Waits until the lists exist, not until they are complete. They are empty here, and isComplete
  // is what tells this from a space that is really new.
  await whenData(({ pfAccounts, pfCategories, settings }) => !!pfAccounts && !!pfCategories && !!settings)
  await ensurePersonalSeeds()
  expect(getData()).toMatchObject({ pfAccounts: [], pfCategories: [], isComplete: false })

  await setDatabaseLine({ state: 'reachable' })
  await whenLoaded(space)
  await ensurePersonalSeeds()
  // The real account kept its 500_000; a seed laid over it would have set 0.
  expect(getData().pfAccounts).toMatchObject([{ opening: 500_000 }])
  expect(getData().pfCategories).toHaveLength(28)
})
