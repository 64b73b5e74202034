/** Sizes and colours of a style that were given another name: their goods stay with them. */
import { normalizeArabic } from '@/core/values/arabicText'
import { orBlank } from './orBlank'
import { cleanSize } from './sizes'
import { cellKey, type ProductStyle, type SizeAndColour, variantsOf, wantedCells } from './styles'

type Lists = Pick<ProductStyle, 'sizes' | 'colours'>

/** `from` is blank where the style had no sizes, or no colours, and `to` where it has none any more. */
export type Renaming = { readonly from: string; readonly to: string }

type Renamings = { readonly size: Renaming | undefined; readonly colour: Renaming | undefined }

export function renamingsOf(before: Lists, now: Lists): Renamings {
  return {
    size: renamingOf(before.sizes, now.sizes, cleanSize),
    colour: renamingOf(before.colours, now.colours, normalizeArabic),
  }
}

/** One that is missing has the name of the only one that came. Goods without a colour have the first of their style's first colours. */
function renamingOf(
  before: readonly string[],
  now: readonly string[],
  keyOf: (name: string) => string,
): Renaming | undefined {
  const notIn = (list: readonly string[]) => {
    const keys = new Set(orBlank(list).map(keyOf))
    return (name: string) => !keys.has(keyOf(name))
  }
  const [from, ...othersGone] = orBlank(before).filter(notIn(now))
  const [to, ...othersCome] = orBlank(now).filter(notIn(before))
  if (from === undefined || to === undefined || othersGone.length > 0) return undefined
  return othersCome.length === 0 || from === '' ? { from, to } : undefined
}

/** What a size and colour from before are called now. */
export function renamedCell({ size, colour }: SizeAndColour, renamings: Renamings): SizeAndColour {
  return { size: nameNow(size, renamings.size), colour: nameNow(colour, renamings.colour) }
}

/** Whether the style gets a size and colour that it had under no name before. */
export function hasNewCells(before: ProductStyle, now: Lists): boolean {
  const renamings = renamingsOf(before, now)
  const had = new Set(variantsOf(before).map((variant) => cellKey(renamedCell(variant, renamings))))
  return wantedCells(now.sizes, now.colours).some((cell) => !had.has(cellKey(cell)))
}

function nameNow(name = '', renaming: Renaming | undefined): string | undefined {
  return (name === renaming?.from ? renaming.to : name) || undefined
}
