/*
 * Checks that a style without stock can't be printed for each piece and says why, and that
 * choosing one label for each size clears both.
 */
import { fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { aStyle } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { LabelsScreen } from './LabelsScreen'

it('says why there is nothing to print for each piece, and prints one for each size', async () => {
  const style = aStyle({ variants: [{ productId: 'product' }] })
  await openTestBusiness({ styles: [style], catalog: [aProduct({ stock: 0 })] })
  await renderAsync(<LabelsScreen styleId={style.id} />)
  // A function, so that the button is looked up afresh after the mode has changed.
  const print = () => screen.getByRole('button', { name: 'طباعة' })
  expect(print()).toBeDisabled()
  expect(screen.getByText(/لا توجد قطع/)).toBeTruthy()

  // Stock no longer counts here: the one variant gives one label, so the count goes from 0 to 1.
  await fireEventAsync.press(screen.getByText('لكل مقاس ولون'))
  expect(print()).toBeEnabled()
  expect(screen.queryByText(/لا توجد قطع/)).toBeNull()
})
