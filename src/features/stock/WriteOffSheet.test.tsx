/*
 * Drives the write-off sheet as a user would and checks the stock moves that it leaves behind. The
 * cases cover the quantity that is proposed, a refusal followed by a successful write-off, devices
 * with numbers, and stock that shrinks while the sheet is open. Each opens its own business, and
 * waits for the writes to be answered before it reads the stored data.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import type { ComponentProps } from 'react'

import { adjustStock } from '@/books/stock/adjustments'
import { aBatch, aProduct, aSerialUnit } from '@/core/stock/testing/fixtures'
import { unitStatesIn, unitsInStock } from '@/core/stock/unitStates'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { WriteOffSheet } from './WriteOffSheet'

/**
 * Of these 10, the batches below account for 3 and 5, so 2 are left without an expiry day.
 */
const product = aProduct({ stock: 10 })

/**
 * `start` is spread last, so a test can override any prop. The returned `onClose` is the mock that
 * the sheet got.
 */
async function open(start: Partial<ComponentProps<typeof WriteOffSheet>> = {}) {
  await openTestBusiness({
    catalog: [product],
    batches: [
      aBatch({ id: 'soon', opening: 3, expiresAt: '2098-01-01' }),
      aBatch({ id: 'late', opening: 5, expiresAt: '2099-01-01' }),
    ],
  })
  const onClose = jest.fn()
  render(<WriteOffSheet visible product={product} onClose={onClose} {...start} />)
  return onClose
}

const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }))

/**
 * The picker's button is named after its label and current option, hence the match on the
 * beginning only.
 */
const choose = (option: RegExp) => {
  press(/^تاريخ الانتهاء: /)
  press(option)
}

const quantity = () => screen.getByLabelText('الكمية المُتلَفة')

it("follows the chosen batch's quantity until one is typed", async () => {
  await open()
  expect(quantity().props.value).toBe('3')
  // The goods without a day: 10 − 3 − 5 = 2.
  choose(/^بدون تاريخ/)
  expect(quantity().props.value).toBe('2')
  fireEvent.changeText(quantity(), '1')
  // This batch holds 5, yet the typed 1 stays: a typed quantity is no longer replaced.
  choose(/01\/2099/)
  expect(quantity().props.value).toBe('1')
})

it('keeps a quantity that it was given, says why it is refused, and closes once it is written off', async () => {
  const onDone = jest.fn()
  // Asks for 6 of a batch that holds 5, so the first press has to be refused and the sheet has to
  // stay open.
  const onClose = await open({ batchId: 'late', qty: 6, kind: 'expired', onDone })
  press('إتلاف')
  await act(writesAnswered)
  expect(screen.getByText('الكمية أكبر من الموجود بهذا التاريخ (5).')).toBeTruthy()
  expect(onClose).not.toHaveBeenCalled()

  // An Arabic-Indic digit, which has to be read as 5.
  fireEvent.changeText(quantity(), '٥')
  press('إتلاف')
  await act(writesAnswered)
  // Only one move is stored: the refused press left none.
  expect(getData().stockMoves).toMatchObject([{ qty: -5, batchId: 'late', writeOff: 'expired' }])
  expect(onDone).toHaveBeenCalledWith(expect.objectContaining({ message: `أُتلف 5 حبة من «${product.name}»` }))
  expect(onClose).toHaveBeenCalledTimes(1)
})

// Three phones are in stock and two have numbers, so just one can be written off by quantity.
it('counts devices by their numbers, and by a typed quantity only those that have none', async () => {
  const phone = aProduct({ id: 'phone', stock: 3, serialized: true })
  await openTestBusiness({
    settings: { modules: ['serials'] },
    catalog: [phone],
    serialUnits: ['SN1001', 'SN1002'].map((serial) =>
      aSerialUnit({ id: serial, serial, productId: 'phone' }),
    ),
  })
  render(<WriteOffSheet visible product={phone} onClose={() => {}} />)
  expect(quantity().props.value).toBe('1')
  // One more than the phones without numbers, so the sheet asks for devices instead.
  fireEvent.changeText(quantity(), '2')
  expect(screen.getByText('لهذه القطع أرقام. اختر الأجهزة المُتلَفة.')).toBeTruthy()

  press('اختر الجهاز')
  // Both are ticked and one is removed again, which leaves SN1002 alone to be written off.
  for (const name of [/SN1001/, /SN1002/]) fireEvent.press(screen.getByRole('checkbox', { name }))
  press('أضف (2)')
  press('أزل الجهاز SN1001')
  press('إتلاف')
  await act(writesAnswered)
  // One device makes a quantity of −1; the 2 typed earlier is not added.
  expect(getData().stockMoves).toMatchObject([{ qty: -1, writeOff: 'damaged', units: [{ id: 'SN1002' }] }])
  expect(unitsInStock('phone', unitStatesIn(getData())).map(({ id }) => id)).toEqual(['SN1001'])
})

it('offers no more than is left when another phone sells of it meanwhile', async () => {
  await openTestBusiness({ catalog: [product] })
  render(<WriteOffSheet visible product={product} onClose={() => {}} />)
  expect(quantity().props.value).toBe('10')
  // The quantity was not touched, so it follows the stock down from 10 to 7.
  await act(() => adjustStock(product.id, -3))
  expect(quantity().props.value).toBe('7')
})
