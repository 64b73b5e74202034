/*
 * Plays the first setup through the rendered page, with a real session and store behind it and
 * only the redirect replaced. A case stores settings that are not yet onboarded, opens the page,
 * presses its buttons by their Arabic names, and then looks at the saved settings or at where the
 * page sent the user. Pending writes are awaited before the settings are read.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'

import { AuthProvider, useSession } from '@/store/session/session'
import { getData, replaceData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { Setup } from './Setup'

/**
 * Records where the page leads instead of going there. The prefix `mock` is needed: Jest lifts
 * `jest.mock` above the imports and refuses other outside names in its factory.
 */
const mockRedirect = jest.fn((_: { href: unknown }) => null)
jest.mock('expo-router', () => ({
  ...jest.requireActual('expo-router'),
  // Wrapped in a function so that `mockRedirect` is looked up at render. The factory itself can
  // run before that constant is set.
  Redirect: (props: { href: unknown }) => mockRedirect(props),
}))

const NAME = 'اسم المحل'

const stored = {
  onboarded: false,
  merchantName: 'محل السرايا',
  nextNumber: 40,
  currencySymbol: '$',
  decimals: 2,
}

/** As the app shows every page of the signed-in: once it knows who he is. */
const SignedIn = () => (useSession().user ? <Setup /> : null)

async function openSetup(): Promise<void> {
  // The mock is shared by all cases, so calls of an earlier one must be dropped before the page
  // renders.
  mockRedirect.mockClear()
  render(<SignedIn />, { wrapper: AuthProvider })
  await act(writesAnswered)
}

const press = (name: string) => act(async () => fireEvent.press(screen.getByRole('button', { name })))

it('waits for the stored settings, and keeps what is not changed', async () => {
  await openTestBusiness({ settings: stored })
  const loaded = getData()
  // Emptying the store after opening stands for settings that have not arrived. Putting the same
  // snapshot back below lets them arrive.
  replaceData({})
  await openSetup()
  expect(screen.queryByLabelText(NAME)).toBeNull()
  expect(mockRedirect).not.toHaveBeenCalled()

  await act(async () => replaceData(loaded))
  expect(screen.getByLabelText(NAME).props.value).toBe('محل السرايا')
  // Three times "next" and once "done" pass through all four steps without an answer.
  for (const name of ['التالي', 'التالي', 'التالي', 'تم']) await press(name)
  await act(writesAnswered)
  expect(getData().settings).toMatchObject({ ...stored, onboarded: true })
  expect(mockRedirect).toHaveBeenCalledWith({
    href: { pathname: '/wallet-intro', params: { after: 'setup' } },
  })
})

it('reads a first number that is typed in Arabic digits', async () => {
  await openTestBusiness({ settings: stored })
  await openSetup()
  for (const name of ['التالي', 'التالي', 'التالي']) await press(name)
  fireEvent.changeText(screen.getByLabelText(/^رقم أول فاتورة/), '١٠٥٠')
  await press('تم')
  await act(writesAnswered)
  expect(getData().settings).toMatchObject({ nextNumber: 1050, onboarded: true })
})

it('saves no answer when it is put off', async () => {
  await openTestBusiness({ settings: stored })
  await openSetup()
  fireEvent.changeText(screen.getByLabelText(NAME), 'محل آخر')
  await press('لاحقًا')
  await act(writesAnswered)
  expect(getData().settings).toMatchObject({ ...stored, onboarded: true })
})

describe('put off on another device', () => {
  // Stands for a write from elsewhere: setup is put off there, and the next number has moved from
  // 40 to 43.
  const putOff = () => act(() => seed({ settings: { ...stored, onboarded: true, nextNumber: 43 } }))

  it('is finished by whoever has begun, over what was changed meanwhile', async () => {
    await openTestBusiness({ settings: stored })
    await openSetup()
    fireEvent.changeText(screen.getByLabelText(NAME), 'محل آخر')
    await putOff()
    expect(mockRedirect).not.toHaveBeenCalled()

    for (const name of ['التالي', 'التالي', 'التالي', 'تم']) await press(name)
    await act(writesAnswered)
    // The typed name wins, while the number, which he left at 40, takes the newer 43.
    expect(getData().settings).toMatchObject({ merchantName: 'محل آخر', nextNumber: 43 })
    expect(mockRedirect).toHaveBeenCalled()
  })

  it('is left by whoever has not', async () => {
    await openTestBusiness({ settings: stored })
    await openSetup()
    await putOff()
    expect(mockRedirect).toHaveBeenCalled()
  })
})

it('is not for the staff', async () => {
  await openTestBusiness({ settings: stored })
  await continueAs('cashier')
  await openSetup()
  expect(mockRedirect).toHaveBeenCalledWith({ href: '/home' })
})
