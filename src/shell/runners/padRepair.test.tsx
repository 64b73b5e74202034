/*
 * Mounts the repair hook over settings in which a5 is switched on without a scan, and compares the
 * pads that are left once the writes are answered.
 */
import { act, renderHook } from '@testing-library/react-native'

import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { usePadRepair } from './padRepair'

const stationery = {
  a4: { enabled: true, imageAssetId: 'scan' },
  a5: { enabled: true, offset: { x: 2, y: 1 } },
}

async function padsAfterRepair() {
  const { unmount } = renderHook(usePadRepair)
  // The hook sends its repair from an effect and hands back no promise, so the settings can be
  // read only after this.
  await act(writesAnswered)
  unmount()
  return getData().settings?.stationery
}

beforeEach(() => openTestBusiness({ settings: { stationery } }))

it('switches off the pad that has no scan, and keeps all else', async () => {
  expect(await padsAfterRepair()).toEqual({
    a4: stationery.a4,
    a5: { ...stationery.a5, enabled: false, updatedAt: expect.any(String) },
  })
})

// The a5 pad stays on and gets no updatedAt: without manageSettings the hook never reaches the
// repair.
it('is not tried by a member who may not change the settings', async () => {
  await continueAs('cashier')
  expect(await padsAfterRepair()).toEqual(stationery)
})
