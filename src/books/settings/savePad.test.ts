/*
 * Drives savePadPicture and savePad against a test business that is opened before each test, and
 * reads the a4 pad back from the snapshot. One test walks a pad through its first picture, a
 * replacement and a removal; the other cuts the database line and expects the pad to stay as it
 * was.
 */
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { getData } from '@/store/state/snapshot'
import { pictureDeleted } from '@/store/testing/pictures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { loadAsset } from '@/store/webService/assets'
import { savePad, savePadPicture } from './savePad'

const PICTURE = 'data:image/webp;base64,UklGRg=='
const OTHER = 'data:image/png;base64,iVBORw0K'
const FIRST = { safe: { top: 14, right: 12, bottom: 14, left: 12 } }

const padNow = () => getData().settings?.stationery?.a4

beforeEach(() => openTestBusiness())

it('gives a pad its picture, another one, and none', async () => {
  await savePadPicture('a4', PICTURE, { imageAspect: 0.7 }, FIRST)
  await savePad('a4', { enabled: true, offset: { x: 2, y: 0 } })
  const first = padNow()?.imageAssetId ?? ''
  expect(padNow()).toMatchObject({ ...FIRST, enabled: true, imageAspect: 0.7 })

  await savePadPicture('a4', OTHER, { safe: { ...FIRST.safe, top: 40 } })
  expect(padNow()).toMatchObject({ enabled: true, offset: { x: 2, y: 0 }, safe: { top: 40, left: 12 } })
  // savePadPicture does not await the deletion of the old picture, so the test waits for it here.
  await pictureDeleted(first)
  expect(await loadAsset(padNow()?.imageAssetId ?? '')).toBe(OTHER)

  await savePadPicture('a4', undefined)
  expect(padNow()).toMatchObject({ enabled: false, imageAssetId: '', safe: { top: 40 } })
})

it('leaves the pad as it is where the picture does not get through', async () => {
  await savePadPicture('a4', PICTURE, {}, FIRST)
  const before = padNow()
  await setDatabaseLine({ state: 'unreachable' })
  // The upload comes before savePad, so its failure leaves the settings unwritten.
  await expect(savePadPicture('a4', OTHER)).rejects.toThrow('offline')
  expect(padNow()).toEqual(before)
})
