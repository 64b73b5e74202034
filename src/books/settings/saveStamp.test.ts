/*
 * Checks two rules of saving stamps: a new default takes the flag only from those of its own kind,
 * and a stamp is refused when the active business changes while its picture is being stored. Both
 * tests read the outcome from the snapshot.
 */
import type { StampRecord } from '@/core/settings/stamp'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { setActiveShop, shopUid } from '@/store/writes/paths'
import { addStamp, saveStamp } from './saveStamp'

function aDefault(id: string, kind: StampRecord['kind']): StampRecord {
  return { id, kind, assetId: 'image', name: 'ختم المحل', placement: 'footer-end', scale: 1, isDefault: true }
}

it('leaves one default of each kind', async () => {
  await openTestBusiness({ stamps: [aDefault('old', 'stamp'), aDefault('signature', 'signature')] })
  await saveStamp(aDefault('new', 'stamp'))
  // The old default must lose the field itself, so the filter asks for the key and not for its
  // value.
  const defaults = getData().stamps?.filter((stamp) => 'isDefault' in stamp)
  expect(defaults?.map(({ id }) => id).sort()).toEqual(['new', 'signature'])
})

it('puts no new one into a business that was opened while its picture was stored', async () => {
  const { shop } = await openTestBusiness()
  const adding = addStamp('data:image/png;base64,iVBORw0K', aDefault('new', 'stamp'))
  // addStamp pins the business before its first await, so this switch falls within the upload.
  setActiveShop('another-business')
  await expect(adding).rejects.toThrow('نشاط آخر')
  setActiveShop(shop)
  expect([shopUid(), getData().stamps]).toEqual([shop, []])
})
