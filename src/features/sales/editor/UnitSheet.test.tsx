/*
 * Checks the device sheet from outside, through its texts and rows: what an empty list says, and
 * in which order devices are listed.
 */
import { render, renderAsync, screen } from '@testing-library/react-native'

import { aProduct, aSerialUnit } from '@/core/stock/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { UnitSheet } from './UnitSheet'

it.each([
  { stock: 0, hint: 'الأجهزة الجديدة تُستلم بفاتورة شراء.' },
  { stock: 1, hint: 'أجهزة دون أرقام: في المخزون 1 دون أرقام' },
])('says how devices come onto an empty list, with $stock on the shelf', async ({ stock, hint }) => {
  await openTestBusiness({ catalog: [aProduct({ id: 'phone', serialized: true, stock })] })
  await renderAsync(
    <UnitSheet
      product={{ name: 'هاتف' }}
      productId="phone"
      units={[]}
      onAdd={jest.fn()}
      onClose={jest.fn()}
    />,
  )
  expect(screen.getByText('لا توجد أجهزة في المخزون من هذا الصنف.')).toBeTruthy()
  // The pattern matches either hint, so comparing with a list of one text also proves that the
  // other is absent.
  expect(screen.getAllByText(/^(الأجهزة الجديدة|أجهزة دون)/).map(({ props }) => props.children)).toEqual([
    hint,
  ])
})

it('lists devices by the value of their numbers, however long these are', () => {
  // The two long numbers differ by 1 but become equal as JavaScript numbers, and SN9 must precede
  // SN10 although plain text order says otherwise.
  const inOrder = ['8921800000000000001', '8921800000000000002', 'SN9', 'SN10']
  const units = [...inOrder].reverse().map((serial) => aSerialUnit({ id: serial, serial }))
  render(
    <UnitSheet
      product={{ name: 'هاتف' }}
      productId="phone"
      units={units}
      onAdd={jest.fn()}
      onClose={jest.fn()}
    />,
  )
  const rows = screen.getAllByRole('checkbox')
  expect(rows.map((row) => row.props.accessibilityLabel ?? row.props['aria-label'])).toEqual(inOrder)
})
