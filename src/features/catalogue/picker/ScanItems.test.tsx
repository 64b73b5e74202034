/*
 * Checks that a barcode shared by two products is refused by the scanner before `takeCode` is
 * asked, and that scanning goes on afterwards.
 */
import { act, fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { aProduct } from '@/core/stock/testing/fixtures'
import type { CodeCameraProps } from '@/platform/device/codeCamera'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { AddItemBar } from './ScanItems'

/**
 * Holds the props of the last drawn camera, so the test can deliver codes by hand. Jest lets a
 * mock factory use this outer variable because its name begins with `mock`.
 */
let mockCamera: CodeCameraProps

jest.mock('@/platform/device/codeCamera', () => ({
  useCameraAccess: () => ['granted', jest.fn()],
  CodeCamera(props: CodeCameraProps) {
    mockCamera = props
    return null
  },
}))

it('takes neither of two goods whose code the camera reads', async () => {
  const cars = ['red', 'blue'].map((id) => aProduct({ id, name: id, barcode: '6901234' }))
  await openTestBusiness({ catalog: [...cars, aProduct({ id: 'doll', name: 'doll', barcode: '6905555' })] })
  const takeCode = jest.fn(() => ({ name: 'doll' }))
  await renderAsync(<AddItemBar onAdd={jest.fn()} takeCode={takeCode} withSound={false} />)
  await fireEventAsync.press(screen.getByRole('button', { name: /كاميرا/ }))
  await act(async () => mockCamera.onCode('6901234'))
  expect(screen.getByText('أكثر من صنف بهذا الرقم. اختره بالاسم.')).toBeOnTheScreen()
  await act(async () => mockCamera.onCode('6905555'))
  // The full list of calls is compared, so a call for the shared code would fail here.
  expect(takeCode.mock.calls).toEqual([['6905555']])
})
