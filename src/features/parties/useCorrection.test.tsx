/*
 * Checks how useCorrection treats a supplier's opening balance that was changed elsewhere, left
 * alone, closed with its month, or typed over before a crash. Each test opens a test business,
 * gives the hook an account and an entry, and then looks at the error, the stored entries or the
 * alerts.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native'

import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { nextTask } from '@/platform/device/nextTask'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { keepThroughCrash } from '@/store/writes/drafts'
import { type CorrectionKind, useCorrection } from './useCorrection'

it('does not write over an opening balance that another device changed while the form was open', async () => {
  const account = { party: 'supplier', partyId: 'supplier-1' } as const
  const opening = aPartyEntry({ ...account, kind: 'opening', amount: 30_000 })
  const changed = { ...opening, amount: 50_000 }
  // The books hold 50,000 from the start, while the form below opens on 30,000.
  await openTestBusiness({ entries: [changed] })
  const onSaved = jest.fn()
  const { result, rerender, unmount } = renderHook(
    (props: { opening: typeof opening }) => useCorrection('opening', account, props.opening, onSaved),
    { initialProps: { opening } },
  )
  // The changed entry now reaches the open form too. Saving must still be refused, so the form has
  // to compare with the entry it was opened on and not with the latest one.
  rerender({ opening: changed })
  await act(() => result.current.save())
  expect(result.current.error).toContain('تغيّر هذا المستند في مكان آخر')
  unmount()
  expect(onSaved).not.toHaveBeenCalled()
  // The 50,000 stands, and no second entry was added beside it.
  expect(getData().entries).toMatchObject([{ amount: 50_000 }])
})

it('leaves an opening balance that nobody changed on its day', async () => {
  const account = { party: 'supplier', partyId: 'supplier-1' } as const
  const opening = aPartyEntry({ ...account, kind: 'opening', amount: 30_000 })
  await openTestBusiness({ entries: [opening] })
  const onSaved = jest.fn()
  const { result } = renderHook(() => useCorrection('opening', account, opening, onSaved))
  await act(() => result.current.save())
  expect(onSaved).toHaveBeenCalled()
  // Compares the whole entry, its date included, so a save that moved it to another day would fail
  // here.
  expect(getData().entries).toEqual([opening])
})

it('says at once that an opening balance of a closed month may not change, and lets the account be corrected', async () => {
  const account = { party: 'supplier', partyId: 'supplier-1' } as const
  const opening = aPartyEntry({ ...account, kind: 'opening' })
  // The books are closed through the very day of the entry, so that last day counts as closed.
  await openTestBusiness({ entries: [opening], settings: { booksClosedThrough: opening.date } })
  // Reads the error straight after the first render, with no save: the user learns of the lock
  // before he types.
  const errorOf = (kind: CorrectionKind) =>
    renderHook(() => useCorrection(kind, account, opening, jest.fn())).result.current.error
  expect(errorOf('opening')).toMatch(/^الدفاتر مقفلة حتى/)
  // The same account and entry with another kind: the closed month bars only the change of the
  // opening balance itself.
  expect(errorOf('adjust')).toBeUndefined()
})

it('does not bring back what was typed over an opening balance that has changed since', async () => {
  await openTestBusiness()
  const account = { party: 'supplier', partyId: 'supplier-1' } as const
  const opening = aPartyEntry({ ...account, kind: 'opening', amount: 30_000 })
  const open = (entry: typeof opening) =>
    renderHook(() => useCorrection('opening', account, entry, jest.fn()))

  const typing = open(opening)
  // Typing is kept once the device has told what it has already.
  await act(nextTask)
  act(() => typing.result.current.money.setTyped('70'))
  // Put around the unmount so that the typed 70 outlives it, as it would when the app dies in the
  // middle of typing.
  const endCrash = keepThroughCrash()
  typing.unmount()
  endCrash()

  open({ ...opening, amount: 50_000 })
  // Gives an alert time to open; without the wait, the empty list would prove nothing.
  await act(nextTask)
  expect(openAlerts()).toEqual([])
  // Opened on the 30,000 it was typed over, the draft is offered again. So it was still kept, and
  // only the changed amount held it back above.
  open(opening)
  await waitFor(() => expect(openAlerts()).toMatchObject([{ title: 'بقي دون حفظ' }]))
})
