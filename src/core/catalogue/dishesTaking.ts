/** What dishes take of a product, by their recipes and with options, once its quantities are told anew. */
import type { Books } from '@/core/books'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { roundHalfUp } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import { packOfCode, packsIn, partTelling, qtyOfPacks, smallestPart } from './packs'
import type { Product } from './product'

type Dishes = Pick<Books, 'catalog' | 'modifierGroups'>

type Retold = { readonly coll: keyof Dishes; readonly id: RecordId; readonly fields: object }

/** `anew` gives what a quantity is from now on. With an option, the customer goes on paying for it what he did. */
export function dishesTaking(
  { catalog, modifierGroups }: Dishes,
  productId: RecordId,
  anew: (qty: Quantity) => Quantity,
): readonly Retold[] {
  const isOwn = (line: { readonly productId?: RecordId }) => line.productId === productId
  return [
    ...(catalog ?? NO_ROWS).flatMap(({ id, recipe }): readonly Retold[] => {
      if (id === productId || !recipe?.lines.some(isOwn)) return NO_ROWS
      const lines = recipe.lines.map((line) => (isOwn(line) ? { ...line, qty: anew(line.qty) } : line))
      return [{ coll: 'catalog', id, fields: { recipe: { ...recipe, lines } } }]
    }),
    ...(modifierGroups ?? NO_ROWS).flatMap(({ id, options: all }): readonly Retold[] => {
      if (!all.some(isOwn)) return NO_ROWS
      const options = all.map((option) => {
        if (!isOwn(option)) return option
        const { qty: before = 1, price } = option
        const qty = anew(before)
        return { ...option, qty, price: roundHalfUp((price * before) / qty) }
      })
      return [{ coll: 'modifierGroups', id, fields: { options } }]
    }),
  ]
}

/** Two cans stay two, however many of them a carton turns out to hold. */
export function dishesTakingParts(
  dishes: Dishes,
  before: Product,
  { packs }: Pick<Product, 'packs'>,
): readonly Retold[] {
  const part = smallestPart(before)
  const now = part && packOfCode(packs, { unit: part.unit })
  if (!part || !now || now.per === part.per) return NO_ROWS
  return dishesTaking(dishes, before.id, (qty) =>
    partTelling(before, qty) ? qtyOfPacks(packsIn(qty, part.per), now) : qty,
  )
}
