import type { StampRecord } from '@/core/settings/stamp'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { saveStamp } from './saveStamp'

function aDefault(id: string, kind: StampRecord['kind']): StampRecord {
  return { id, kind, assetId: 'image', name: 'ختم المحل', placement: 'footer-end', scale: 1, isDefault: true }
}

it('leaves one default of each kind', async () => {
  await openTestBusiness({ stamps: [aDefault('old', 'stamp'), aDefault('signature', 'signature')] })
  await saveStamp(aDefault('new', 'stamp'))
  const defaults = getData().stamps?.filter((stamp) => 'isDefault' in stamp)
  expect(defaults?.map(({ id }) => id).sort()).toEqual(['new', 'signature'])
})
