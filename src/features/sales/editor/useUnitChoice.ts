import { isSamePack, type PackSize, packChoice, packLine, packOfLine } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { isOfOlderUnit, type Paper, unitChosenSince, unitsEachOn } from '@/core/stock/recounts'
import { isAsSaved, type OpenedLine } from '@/core/stock/unsavedLines'
import { getData, useData } from '@/store/state/snapshot'
import { useHasModule } from '@/store/views/settings'
import { packNow } from './formLines'

export type UnitChoice = ReturnType<typeof packChoice> & {
  /** What a line has to say beside its figures once this unit is chosen. */
  readonly saidWith: (pack: PackSize | undefined) => Pick<OpenedLine, 'pack' | 'unitSince'>
}

/**
 * The units in which a line of either editor may be counted, and its own among them. One from before its goods were counted in that of
 * today stands in the pack that its unit is by now. With another it is one of today's, and with its own again as it was saved.
 */
export function useUnitChoice(
  paper: Paper | undefined,
  line: OpenedLine,
  product: Product | undefined,
): UnitChoice {
  const { productId = '', saved, pack } = line
  const hasPacks = useHasModule('packs') || pack !== undefined
  const isOlder = useData(({ stockMoves }) => isOfOlderUnit(paper, saved, stockMoves))
  const unitsEach = useData(({ stockMoves }) => unitsEachOn(paper, saved, stockMoves))
  const packs = hasPacks ? product?.packs : undefined
  if (!saved || !isOlder) return { ...packChoice(packs, pack, saved, unitsEach), saidWith: () => ({}) }

  const packSaved = packOfLine(saved)
  const held = packNow({ productId, pack: packSaved }, unitsEach)
  const counted = held && packLine(held, 1, 0)
  const { chosen: own } = packChoice(packs, held, counted)
  return {
    ...packChoice(packs, isAsSaved(line) ? own : pack, counted),
    saidWith: (chosen) =>
      isSamePack(chosen, own)
        ? { pack: packSaved, unitSince: undefined }
        : { unitSince: unitChosenSince(productId, getData().stockMoves) },
  }
}
