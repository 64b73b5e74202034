/*
 * Checks that a mounted `PushSilence` deletes the phone's token once its user is signed out.
 */
import { act, renderAsync, waitFor } from '@testing-library/react-native'

import { push } from '@/platform/device/push'
import { getFirebaseAuth, signOut } from '@/platform/signIn/auth'
import { AuthProvider } from '@/store/session/session'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { PUSH_KINDS, type PushWants } from './devices'
import { PushSilence } from './PushSilence'
import { startPush, stopPush } from './pushRegistration'

const WANTS = Object.fromEntries(PUSH_KINDS.map((kind) => [kind, false])) as PushWants

it('silences a phone whose user was signed out from elsewhere', async () => {
  const { shop } = await openTestBusiness()
  await continueAs('cashier')
  jest.spyOn(push, 'token').mockResolvedValue('phone')
  const deleteToken = jest.spyOn(push, 'deleteToken')
  // Notes the user as the token's holder. Without a holder, `dropTokenOfOthers` returns before it
  // deletes anything.
  await startPush(shop, WANTS, 9)
  await renderAsync(
    <AuthProvider>
      <PushSilence />
    </AuthProvider>,
  )
  expect(deleteToken).not.toHaveBeenCalled()
  // Ends the session at the auth layer, not through `signOutUser`, so only the changed status can
  // set off the deletion.
  await act(() => signOut(getFirebaseAuth()))
  await waitFor(() => expect(deleteToken).toHaveBeenCalledTimes(1))
  await stopPush()
})
