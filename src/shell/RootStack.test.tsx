import { act, fireEvent, screen } from '@testing-library/react-native'
import { Slot } from 'expo-router'
import { renderRouter } from 'expo-router/testing-library'
import { useState } from 'react'
import { TextInput } from 'react-native'

import { startDemo, stopDemo } from '@/features/demo/demoController'
import { markShotsBuild } from '@/store/demo/demoMode'
import { AuthProvider } from '@/store/session/session'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { RootStack } from './RootStack'

function Form() {
  const [typed, setTyped] = useState('')
  return <TextInput aria-label="الاسم" value={typed} onChangeText={setTyped} />
}

it('takes what was typed in a demo off the page before the real books are open', async () => {
  markShotsBuild()
  await openTestBusiness()
  startDemo()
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
      customers: Form,
    },
    { initialUrl: '/customers' },
  )
  fireEvent.changeText(await screen.findByLabelText('الاسم'), 'زبون العرض')
  await act(stopDemo)
  expect((await screen.findByLabelText('الاسم')).props.value).toBe('')
})
