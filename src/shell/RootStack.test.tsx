/*
 * Checks what `RootStack` does with an open page when the account beneath it changes. Each test
 * opens a business, renders a small set of routes in memory, and then ends a demo or continues as
 * a cashier.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { router, Slot } from 'expo-router'
import { renderRouter } from 'expo-router/testing-library'
import { type ReactNode, useState } from 'react'
import { Text, TextInput } from 'react-native'

import { startDemo, stopDemo } from '@/features/demo/demoController'
import { markShotsBuild } from '@/store/demo/demoMode'
import { AuthProvider } from '@/store/session/session'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { RootStack } from './RootStack'

/**
 * Its text lives only in component state, so the field shows whether the page stayed mounted.
 */
function Form() {
  const [typed, setTyped] = useState('')
  return <TextInput aria-label="الاسم" value={typed} onChangeText={setTyped} />
}

/**
 * Given pages are spread last, so a test can also replace one of the fixed routes.
 */
const renderPages = (pages: { [path: string]: () => ReactNode }, initialUrl: string) =>
  renderRouter(
    {
      _layout: () => (
        <AuthProvider>
          <RootStack />
        </AuthProvider>
      ),
      index: () => null,
      '(tabs)/_layout': () => <Slot />,
      '(tabs)/home': () => null,
      ...pages,
    },
    { initialUrl },
  )

it('takes what was typed in a demo off the page before the real books are open', async () => {
  markShotsBuild()
  await openTestBusiness()
  startDemo()
  renderPages({ customers: Form }, '/customers')
  fireEvent.changeText(await screen.findByLabelText('الاسم'), 'زبون العرض')
  await act(stopDemo)
  // An empty field means that the form was mounted anew.
  expect((await screen.findByLabelText('الاسم')).props.value).toBe('')
})

it('keeps what was typed on a page while its right is taken away', async () => {
  await openTestBusiness()
  renderPages({ purchases: Form }, '/purchases')
  fireEvent.changeText(await screen.findByLabelText('الاسم'), 'فاتورة')
  await act(() => continueAs('cashier'))
  // The same text is still there, so the form was never unmounted.
  expect(screen.getByLabelText('الاسم').props.value).toBe('فاتورة')
})

it('draws no page beneath the refusal of the guard', async () => {
  await openTestBusiness()
  await continueAs('cashier')
  const pages = { customers: () => <Text>له</Text>, purchases: () => <Text>ليس له</Text> }
  // The allowed page comes first, to show that a cashier's pages do get drawn here.
  renderPages(pages, '/customers')
  expect(await screen.findByText('له')).toBeTruthy()
  act(() => router.push('/purchases'))
  expect(await screen.findByLabelText('جارٍ التحميل')).toBeTruthy()
  // `queryByText` gives null for missing text, where `getByText` would throw.
  expect(screen.queryByText('ليس له')).toBeNull()
})
