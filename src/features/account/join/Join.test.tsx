/*
 * Drives the joining page through a test backend, from an invite code to the arrival at home. The
 * cases differ in where the code comes from and who is signed in: a pending code is redeemed
 * unasked, one from a link waits for a tap, and an owner's own code is dropped quietly.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { signUp } from '@/platform/local/testing/testBackend'
import * as service from '@/platform/service'
import { getFirebaseAuth } from '@/platform/signIn/auth'
import { AuthProvider } from '@/store/session/session'
import * as switching from '@/store/session/switching'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { createInvite } from '@/store/webService/invites'
import { Join } from './Join'
import { getPendingInvite, setPendingInvite } from './pendingInvite'

/**
 * This spy lets calls through to the test backend, while the two below replace the real navigation
 * and the switch of business.
 */
const send = jest.spyOn(service, 'sendToService')
const replace = jest.spyOn(router, 'replace').mockImplementation()
const chooseShop = jest.spyOn(switching, 'chooseShop').mockImplementation()

let shop: string
let code: string

// The invite is made by the business's owner, who stays signed in unless a test signs up someone
// else. The mocks are cleared last, so requests made during this setup don't enter the counts
// below.
beforeEach(async () => {
  shop = (await openTestBusiness({ settings: { merchantName: 'المدار' } })).shop
  code = (await createInvite('cashier')).code ?? ''
  jest.clearAllMocks()
})

function open(given?: string) {
  render(
    <AuthProvider>
      <Join given={given} />
    </AuthProvider>,
  )
}

const joinButton = () => screen.findByRole('button', { name: 'انضم' })
const untilHome = () => waitFor(() => expect(replace).toHaveBeenCalledWith('/home'))

it('redeems a pending invite by itself once, and keeps it when the service stumbles', async () => {
  await signUp()
  setPendingInvite(code)
  // Only the first request fails. The tap further down reaches the backend and succeeds with the
  // same code.
  send.mockResolvedValueOnce(new Response('', { status: 502 }))
  open()
  await screen.findByText(/تعذّر استخدام هذا الرمز/)
  expect(getPendingInvite()).toBe(code)
  expect(send).toHaveBeenCalledTimes(1)

  fireEvent.press(await joinButton())
  await untilHome()
  expect(chooseShop).toHaveBeenCalledWith(shop, 'المدار')
  expect(getPendingInvite()).toBeNull()
})

it("redeems a link's code only on a tap, and only once the account has a name", async () => {
  await signUp({ name: '' })
  open(`https://example.com/join/?code=${code}`)
  // This first tap only brings up the name field. The second one saves the trimmed name and
  // redeems the code, in a single request to the service.
  fireEvent.press(await joinButton())
  fireEvent.changeText(await screen.findByLabelText('الاسم'), ' سالم ')
  expect(send).not.toHaveBeenCalled()

  fireEvent.press(await joinButton())
  await untilHome()
  expect(getFirebaseAuth().currentUser?.displayName).toBe('سالم')
  expect(send).toHaveBeenCalledTimes(1)
})

it('takes an owner with his own code home without a word', async () => {
  // No `signUp` here, so the code meets the very owner who issued it.
  setPendingInvite(code)
  open()
  await untilHome()
  expect(screen.queryByText(/نشاطك أنت/)).toBeNull()
  expect(chooseShop).not.toHaveBeenCalled()
  expect(getPendingInvite()).toBeNull()
})
