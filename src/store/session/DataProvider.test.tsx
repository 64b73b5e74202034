/*
 * Renders the real providers and hooks over a test business to check what a screen sees. The
 * session decides the user, DataProvider opens or closes his books in an effect, and the hooks
 * read the shared store. Since that store outlives a render, each test unmounts its tree at the
 * end.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native'
import type { ReactNode } from 'react'

import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { aMembership } from '@/core/team/testing/fixtures'
import { setDemoFlag } from '@/store/demo/demoMode'
import { getShopState } from '@/store/state/shopState'
import { useData, useRecord } from '@/store/state/snapshot'
import { useActingUid, useCapabilities } from '@/store/team/capabilities'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { startViewAs } from '@/store/writes/viewAs'
import { DataProvider } from './DataProvider'
import { AuthProvider, useSession } from './session'
import { signOutUser } from './signOut'

/**
 * DataProvider reads the session, so it has to stand inside AuthProvider.
 */
function App({ children }: { children: ReactNode }) {
  return (
    <AuthProvider>
      <DataProvider>{children}</DataProvider>
    </AuthProvider>
  )
}

describe('the providers', () => {
  it('open the books of whoever is signed in, and close them when he signs out', async () => {
    await openTestBusiness({ customers: [aCustomer()] })
    const { result, unmount } = renderHook(
      () => [useSession().status, useData((books) => books.customers?.length)],
      {
        wrapper: App,
      },
    )
    // The first render comes before the session is known, so no books are open although the test
    // business exists.
    expect(result.current).toEqual(['loading', undefined])
    await waitFor(() => expect(result.current).toEqual(['authed', 1]))

    await act(signOutUser)
    await waitFor(() => expect(result.current).toEqual(['anon', undefined]))
    expect(getShopState().activeShopUid).toBeUndefined()

    act(() => setDemoFlag(true))
    expect(result.current[0]).toBe('authed')
    unmount()
  })
})

describe('a screen', () => {
  it('is drawn again only for the record that it shows', async () => {
    await openTestBusiness({ customers: [aCustomer({ id: 'shown', name: 'علي' })] })
    // The mock counts renders. The id "gone" exists nowhere and must give null, without causing
    // renders of its own.
    const draw = jest.fn(() => [useRecord('customers', 'shown'), useRecord('customers', 'gone')])
    const { result, unmount } = renderHook(draw)

    await act(() => seed({ customers: [aCustomer({ id: 'other' })], invoices: [anInvoice()] }))
    // Another customer changed the collection, but the selected record kept its identity, so
    // nothing was drawn.
    expect(draw).toHaveBeenCalledTimes(1)
    await act(() => seed({ customers: [aCustomer({ id: 'shown', name: 'عمر' })] }))
    expect(result.current).toMatchObject([{ name: 'عمر' }, null])
    unmount()
  })

  it('follows the rights of a demo, and above them those of a member who is viewed', async () => {
    const { shop } = await openTestBusiness()
    const { result, unmount } = renderHook(() => [useActingUid(), useCapabilities().seeCost])
    expect(result.current).toEqual([shop, true])

    act(() => setDemoFlag(true, 'cashier'))
    expect(result.current).toEqual(['demo', false])
    act(() => startViewAs(aMembership({ uid: 'viewed', grants: { seeCost: true } })))
    // The viewed member's grants decide the rights, while the acting uid remains the demo's.
    expect(result.current).toEqual(['demo', true])
    act(() => setDemoFlag(false))
    // Viewing outlasts the demo, and now the uid is the viewed member's too.
    expect(result.current).toEqual(['viewed', true])
    unmount()
  })
})
