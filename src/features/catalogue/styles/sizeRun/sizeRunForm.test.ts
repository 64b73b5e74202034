/*
 * Checks that `spreadOver` shares pieces out in two steps, with a style of two sizes and three
 * colours.
 */
import { styleCells } from '@/core/catalogue/styleStock'
import { aStyle } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { spreadOver } from './sizeRunForm'

const [sizes, colours] = [
  ['S', 'M'],
  ['أزرق', 'أبيض', 'أسود'],
]

it('spreads pieces over sizes and then colours, and drops what falls on a missing pair', () => {
  const variants = sizes.flatMap((size) =>
    colours.map((colour) => ({ productId: `${size} ${colour}`, size, colour })),
  )
  const catalog = variants.map(({ productId }) => aProduct({ id: productId }))
  const style = aStyle({ sizes, colours, variants })
  const spread = (pieces: number, products = catalog) =>
    Object.values(spreadOver(pieces, style, styleCells(style, products)))
  // S gets 4 and M gets 3; the odd piece of S goes to its middle colour.
  expect(spread(7)).toEqual(['1', '2', '1', '1', '1', '1'])
  expect(spread(1)).toEqual(['', '1', '', '', '', ''])
  // Without the first two products of S, their 3 pieces are lost and 4 remain.
  expect(spread(7, catalog.slice(2))).toEqual(['1', '1', '1', '1'])
})
