/*
 * Opens the step inside a small router with a real session provider and reads which path it ends
 * on, first signed in, then signed out.
 */
import { act, screen } from '@testing-library/react-native'
import { Slot } from 'expo-router'
import { renderRouter } from 'expo-router/testing-library'

import { getFirebaseAuth, signOut } from '@/platform/signIn/auth'
import { AuthProvider } from '@/store/session/session'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { BusinessTypeStep } from './BusinessTypeStep'

async function openStep(): Promise<string> {
  const layout = () => (
    <AuthProvider>
      <Slot />
    </AuthProvider>
  )
  const routes = { _layout: layout, index: () => null, 'business-type': () => <BusinessTypeStep /> }
  const app = renderRouter(routes, { initialUrl: '/business-type' })
  // Lets the session and a possible redirect settle before the path is read.
  await act(async () => {})
  return app.getPathname()
}

it('asks newcomers alone: a choice of somebody who is signed in would change nothing', async () => {
  await openTestBusiness()
  await continueAs('cashier')
  expect(await openStep()).toBe('/')
  // Removes the first router, so that the second opening starts afresh.
  screen.unmount()

  await signOut(getFirebaseAuth())
  expect(await openStep()).toBe('/business-type')
})
