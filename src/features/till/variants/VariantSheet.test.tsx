/*
 * Renders the sheet with small hand-made styles and works it as a user would, finding buttons by
 * their accessible names. One case has sizes and colours, the other colours only, which are the
 * two ways the picker lays out its tiles. Both end by checking which product and quantity reach
 * onAdd.
 */
import { fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { aPromotion, aStyle } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { VariantSheet } from './VariantSheet'

const press = (name: RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))

it('sells the piece that is chosen at the price of today, also one that has run out', async () => {
  const onAdd = jest.fn()
  const variants = [
    { productId: 'blue-s', size: 'S', colour: 'أزرق' },
    { productId: 'blue-m', size: 'M', colour: 'أزرق' },
    { productId: 'white-m', size: 'M', colour: 'أبيض' },
  ]
  // Stock is the position in the list: blue-s has 0, blue-m 1 and white-m 2. The tile names
  // matched below depend on that order.
  await renderAsync(
    <VariantSheet
      visible
      round={1}
      style={aStyle({ sizes: ['S', 'M'], colours: ['أزرق', 'أبيض'], variants })}
      catalog={variants.map(({ productId: id }, at) => aProduct({ id, stock: at, salePrice: 10_000 }))}
      pricer={({ salePrice }) => ({ price: 8_000, listPrice: salePrice, promotion: aPromotion() })}
      decimals={3}
      onAdd={onAdd}
      onClose={jest.fn()}
    />,
  )
  expect(screen.getByRole('button', { name: 'أضف إلى الفاتورة' })).toBeDisabled()
  // The quantity goes from 1 to 2 before any piece is chosen, and must survive the choices that
  // follow.
  await press(/^زد/)
  await press(/^S، نفد$/)
  expect(screen.getByText('تخفيضات الصيف: تخفيض 20%، بدلًا من 10')).toBeTruthy()
  // Two pieces at 8_000 make 16_000, which is 16 with three decimals. The list price of 10_000
  // appears only in the promotion line.
  expect(screen.getByRole('button', { name: 'أضف إلى الفاتورة 16' })).toBeTruthy()

  await press(/^أبيض$/)
  // White exists in M only, so the tile for S must be gone and not merely disabled.
  expect(screen.queryByRole('button', { name: /^S/ })).toBeNull()
  await press(/^M، متوفر 2$/)
  await press(/^أضف إلى/)
  expect(onAdd).toHaveBeenCalledWith(expect.objectContaining({ id: 'white-m' }), 2)
})

it('asks once where a bag has colours and no sizes', async () => {
  const onAdd = jest.fn()
  // The colour doubles as the product id, so the id expected at the end is the colour's name.
  const variants = ['أزرق', 'أبيض'].map((colour) => ({ productId: colour, colour }))
  await renderAsync(
    <VariantSheet
      visible
      round={1}
      style={aStyle({ sizes: [], colours: ['أزرق', 'أبيض'], variants })}
      catalog={variants.map(({ productId: id }) => aProduct({ id, stock: 1 }))}
      pricer={({ salePrice }) => ({ price: salePrice, listPrice: salePrice })}
      decimals={3}
      onAdd={onAdd}
      onClose={jest.fn()}
    />,
  )
  // One press is enough to choose: with no sizes, the colours themselves are the tiles.
  await press(/^أبيض، متوفر 1$/)
  await press(/^أضف إلى/)
  expect(onAdd).toHaveBeenCalledWith(expect.objectContaining({ id: 'أبيض' }), 1)
})
