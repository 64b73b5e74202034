import { act, renderHook } from '@testing-library/react-native'

import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useCorrection } from './useCorrection'

it('does not write over an opening balance that another device changed while the form was open', async () => {
  const account = { party: 'supplier', partyId: 'supplier-1' } as const
  const opening = aPartyEntry({ ...account, kind: 'opening', amount: 30_000 })
  const changed = { ...opening, amount: 50_000 }
  await openTestBusiness({ entries: [changed] })
  const onSaved = jest.fn()
  const { result, rerender, unmount } = renderHook(
    (props: { opening: typeof opening }) => useCorrection('opening', account, props.opening, onSaved),
    { initialProps: { opening } },
  )
  rerender({ opening: changed })
  await act(() => result.current.save())
  expect(result.current.error).toContain('تغيّر هذا المستند في مكان آخر')
  unmount()
  expect(onSaved).not.toHaveBeenCalled()
  expect(getData().entries).toMatchObject([{ amount: 50_000 }])
})
