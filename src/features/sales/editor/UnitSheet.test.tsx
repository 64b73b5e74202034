import { render, screen } from '@testing-library/react-native'

import { aSerialUnit } from '@/core/stock/testing/fixtures'
import { UnitSheet } from './UnitSheet'

it('lists devices by the value of their numbers, however long these are', () => {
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
