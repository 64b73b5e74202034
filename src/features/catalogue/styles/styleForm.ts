/** A style as the texts of its form, and what these texts say. */

import type { StyleInput } from '@/books/catalogue/styles/saveStyle'
import type { Product } from '@/core/catalogue/product'
import { hasNewCells, type Renaming, renamingsOf } from '@/core/catalogue/renamings'
import { type ProductStyle, styleProblem } from '@/core/catalogue/styles'
import { parseColours, parseSizes } from '@/core/catalogue/variantText'
import { NO_ROWS } from '@/core/records/lists'
import { isolate } from '@/core/values/arabicText'
import { parseFilled, parseUnitCost, toDecimalString, unitCostText } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'

export type StyleFields = {
  readonly name: string
  readonly sizes: string
  readonly colours: string
  readonly price: string
  /** Empty for whoever may not see costs. */
  readonly cost: string
  readonly lowAt: string
  readonly priceAll: boolean
  /** Empty for none, as is the season. */
  readonly categoryId: string
  /** Of a new one. */
  readonly categoryName: string
  readonly season: string
}

type Setting = {
  /** The product of the style's first size and colour. */
  readonly first: Product | undefined
  readonly decimals: number
  readonly seeCost: boolean
}

export const COLOUR_SEPARATOR = '، '

export function fieldsOf(
  style: ProductStyle | undefined,
  { first, decimals, seeCost }: Setting,
): StyleFields {
  const {
    name = '',
    sizes = NO_ROWS,
    colours = NO_ROWS,
    lowAt,
    categoryId = '',
    season = '',
  } = style ?? { lowAt: 1 }
  return {
    name,
    sizes: sizes.join(' '),
    colours: colours.join(COLOUR_SEPARATOR),
    price: first ? toDecimalString(first.salePrice, decimals) : '',
    cost: first && seeCost ? unitCostText(first.costPrice, decimals) : '',
    lowAt: String(lowAt ?? ''),
    priceAll: false,
    categoryId,
    categoryName: '',
    season,
  }
}

const isBlank = (figure: string) => !/\d/.test(figure)

/** Why the form can't be saved as it is. */
export function fieldsProblem({ name, sizes, colours, price }: StyleFields): string | null {
  const problem = styleProblem({ name, sizes: parseSizes(sizes), colours: parseColours(colours) })
  return problem ?? (isBlank(price) ? 'اكتب سعر البيع.' : null)
}

/** What the goods that there are will be called once this is saved. */
export function renamingNotes(opened: ProductStyle, { sizes, colours }: StyleFields): string[] {
  const { size, colour } = renamingsOf(opened, { sizes: parseSizes(sizes), colours: parseColours(colours) })
  return [...(size ? [renamingNote('مقاس', size)] : []), ...(colour ? [renamingNote('لون', colour)] : [])]
}

function renamingNote(noun: 'مقاس' | 'لون', { from, to }: Renaming): string {
  if (!from) return `البضاعة الموجودة يصبح ${noun}ها ${isolate(to)}. إن كان غير ذلك فاكتب ${noun}ها أولًا.`
  if (!to) return `البضاعة الموجودة تبقى بلا ${noun}.`
  return `ال${noun} ${isolate(from)} يصبح ${isolate(to)}، ببضاعته وسعره وحركته. إن أردت حذفه فاحفظ قبل أن تضيف غيره.`
}

/** What was typed for new sizes and colours where there are none, and would change nothing. */
export function typedForNone(opened: ProductStyle, fields: StyleFields, setting: Setting) {
  const { first } = setting
  const input = inputOf(fields, setting)
  const isForNone = first !== undefined && !hasNewCells(opened, input)
  return {
    price: isForNone && !input.priceAll && input.price !== first.salePrice,
    cost: isForNone && input.cost !== undefined && input.cost !== first.costPrice,
  }
}

export function inputOf(fields: StyleFields, { first, decimals, seeCost }: Setting): StyleInput {
  const { name, sizes, colours, price, cost, lowAt, priceAll, categoryId, categoryName, season } = fields
  return {
    name,
    sizes: parseSizes(sizes),
    colours: parseColours(colours),
    categoryId: categoryId || undefined,
    categoryName: categoryName || undefined,
    season: season || undefined,
    price: parseFilled(price, decimals, first?.salePrice),
    ...(priceAll && { priceAll }),
    ...(seeCost && !isBlank(cost) && { cost: parseUnitCost(cost, decimals, first?.costPrice) }),
    lowAt: isBlank(lowAt) ? undefined : parseQty(lowAt),
  }
}
