/*
 * Checks that a crash does not lose typed text. A small form stands inside the router's own error
 * boundary, is made to throw, and is then mended and reopened through the button of the crash
 * page.
 */
import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'
import { Try } from 'expo-router/build/views/Try'

import { openAlerts } from '@/platform/device/alerts'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Input } from '@/ui/forms/Input'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { CrashPage } from './CrashPage'

function Note({ isBroken = false }: { isBroken?: boolean }) {
  const { fields, type } = useTypedFields(() => ({ text: '' }), 'note')
  if (isBroken) throw new Error('broken')
  return <Input aria-label="ملاحظة" value={fields.text} onChangeText={(text) => type({ text })} />
}

it('keeps what was typed on the page whose place it takes', async () => {
  await openTestBusiness()
  // React reports a caught render error on the console, which would fill the test's output.
  jest.spyOn(console, 'error').mockImplementation()
  const page = (isBroken: boolean) => (
    <Try catch={CrashPage}>
      <Note isBroken={isBroken} />
    </Try>
  )
  const { rerenderAsync } = await renderAsync(page(false))
  await fireEventAsync.changeText(screen.getByLabelText('ملاحظة'), 'سكر')
  await rerenderAsync(page(true))
  expect(screen.getByText('حدث خطأ غير متوقع')).toBeTruthy()

  // The boundary goes on showing the crash page until `retry` runs, so the mended form must be in
  // place before the press.
  await rerenderAsync(page(false))
  await fireEventAsync.press(screen.getByRole('button', { name: 'أعد فتح التطبيق' }))
  await waitFor(() => expect(openAlerts()).toMatchObject([{ title: 'بقي دون حفظ' }]))
})
