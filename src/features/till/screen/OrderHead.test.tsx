/*
 * Checks that a way chosen on an empty bill is kept by the till and not only by the cart. The
 * button must still be selected after the cart is emptied, and the first product put on the bill
 * must carry the chosen channel into it.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'

import { aProduct } from '@/core/stock/testing/fixtures'
import { EMPTY_CART } from '@/core/till/cart'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { getPosCart, setPosCart } from '@/store/till/carts'
import { OrderHead } from './OrderHead'
import type { OrderWay } from './orders'
import { put } from './putting'
import { type Approvals, openTill, TillContext } from './till'

const WAYS = [
  { channel: 'takeaway', label: 'طلب خارجي' },
  { channel: 'dinein', label: 'في المطعم' },
] as const satisfies readonly (OrderWay & { label: string })[]

it('shows on the next, still empty bill how its goods will leave', async () => {
  await openTestBusiness()
  setPosCart(EMPTY_CART)
  const till = openTill()
  // Nothing needs approval here, so no question can come between the press and its effect.
  const approvals: Approvals = { needs: () => false, ask: async () => undefined, sheet: <></>, asking: false }
  const content = { till, approvals }
  const head = (
    <TillContext value={content}>
      <OrderHead ways={WAYS} />
    </TillContext>
  )
  const { rerender } = render(head)
  fireEvent.press(screen.getByText('في المطعم'))
  // Wipes whatever the press wrote into the cart, which leaves the till's own state as the source
  // of the choice.
  setPosCart(EMPTY_CART)
  rerender(head)
  expect(screen.getByRole('button', { name: 'في المطعم', selected: true })).toBeTruthy()
  put(till, aProduct())
  expect(getPosCart().channel).toBe('dinein')
})
