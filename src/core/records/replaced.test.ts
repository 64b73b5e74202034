/*
 * Plays random histories of imported, typed and undone prices against a plain list of the steps
 * still standing, and compares the price after each step.
 */
import fc from 'fast-check'
import { detailsWithout, type Replaced, replacedBy } from './replaced'

type Priced = Replaced & { readonly id: string; readonly salePrice?: number }
type Step = { readonly list?: string; readonly price?: number }

const at = '2024-05-07T09:00:00.000Z'
const own: Priced = { id: 'filter', salePrice: 1 }

/** Without a price, the list is undone. */
function after(product: Priced, { list: batch, price: salePrice }: Step): Priced {
  if (salePrice === undefined) return { ...product, ...detailsWithout(batch ?? '', product) }
  return {
    ...product,
    salePrice,
    replaced: batch ? replacedBy({ batch, at }, product, { salePrice }) : product.replaced,
  }
}

/**
 * Four lists stay below `IMPORTS_REMEMBERED`, so no mark is dropped that an undo needs.
 */
const list = fc.constantFrom('first', 'second', 'third', 'fourth')
const listed = fc.record({ list, price: fc.constantFrom(2, 3, 4) })
/**
 * Typed prices start at 10, above the listed 2 to 4: an equal one would pass for the import's own.
 */
const typed = fc.record({ price: fc.integer({ min: 10 }) })
const undone = fc.record({ list })

it('leaves the price that was listed or typed last, of all but the lists that were undone', () => {
  const history = fc.uniqueArray<Step, string>(fc.oneof(listed, typed, undone), {
    selector: ({ list, price }) => (list ? `${list} ${price === undefined}` : `${price}`),
    maxLength: 12,
  })
  fc.assert(
    fc.property(history, (steps) => {
      let [product, standing]: [Priced, readonly Step[]] = [own, []]
      for (const step of steps) {
        product = after(product, step)
        // From 1, 'first' gives 2 and 'second' 3. Undoing 'first' leaves 3, and undoing 'second'
        // then gives 1.
        standing = step.price ? [...standing, step] : standing.filter((each) => each.list !== step.list)
        expect(product.salePrice).toBe(standing.at(-1)?.price ?? own.salePrice)
      }
    }),
  )
})
