/*
 * Drives setRecordImage against a business opened anew before each test, with one customer, one
 * supplier and one product. What it did is read from three places: the stored row that names the
 * photo, the asset behind that id, and the view that shows an item's picture. The id returned by
 * one call goes into the next as the old one, for only so is the old photo taken away.
 */
import { upsertCustomer } from '@/books/parties/customers'
import { saveSupplier } from '@/books/parties/suppliers'
import { aCustomer, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { removeKeptFiles } from '@/platform/device/keptFiles'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { storedRow } from '@/store/state/snapshot'
import { pictureDeleted } from '@/store/testing/pictures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { itemImageFor } from '@/store/views/recordImages'
import { loadAsset } from '@/store/webService/assets'
import { setRecordImage } from './recordImages'

const PHOTO = 'data:image/webp;base64,UklGRg=='
const OTHER = 'data:image/png;base64,iVBORw0K'

beforeEach(() =>
  openTestBusiness({
    customers: [aCustomer({ id: 'c', name: 'أحمد' })],
    suppliers: [aSupplier({ id: 's', name: 'النور' })],
    catalog: [aProduct({ id: 'p' })],
  }),
)

it('gives a customer a photo, replaces it, and takes it away', async () => {
  const first = await setRecordImage('customer', { id: 'c' }, PHOTO)
  expect(storedRow('customers', 'c')?.imageId).toBe(first)
  // Without the pictures kept on the device, so that the photo cannot come from that shelf.
  await removeKeptFiles('pictures')
  expect(await loadAsset(first ?? '')).toBe(PHOTO)

  const second = await setRecordImage('customer', { id: 'c', imageId: first }, OTHER)
  expect(storedRow('customers', 'c')?.imageId).toBe(second)
  // setRecordImage does not wait for the old photo's deletion, so the test has to.
  await pictureDeleted(first ?? '')
  expect(await loadAsset(second ?? '')).toBe(OTHER)

  await setRecordImage('customer', { id: 'c', imageId: second }, null)
  expect(storedRow('customers', 'c')).not.toHaveProperty('imageId')
})

it('keeps the photo of a party whose details are saved', async () => {
  const photos = [
    await setRecordImage('customer', { id: 'c' }, PHOTO),
    await setRecordImage('supplier', { id: 's' }, PHOTO),
  ]
  // Neither save passes an imageId, and that must not be read as taking the photo away.
  await upsertCustomer({ id: 'c', name: 'أحمد', phone: '0912345678' })
  await saveSupplier({ id: 's', name: 'النور', city: 'طرابلس' })
  expect([storedRow('customers', 'c')?.imageId, storedRow('suppliers', 's')?.imageId]).toEqual(photos)
})

it('leaves the old photo where the new one does not get through', async () => {
  const imageId = await setRecordImage('product', { id: 'p' }, PHOTO)
  // The failure comes before the old photo is forgotten, so the row and the view still agree.
  await setDatabaseLine({ state: 'unreachable' })
  await expect(setRecordImage('product', { id: 'p', imageId }, OTHER)).rejects.toThrow('offline')
  expect(storedRow('catalog', 'p')?.imageId).toBe(imageId)
  expect(itemImageFor({ productId: 'p' })).toBe(PHOTO)
})
