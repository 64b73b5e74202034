/** The lines of an open form, in whichever editor. Each is found, changed and removed by its key. */
import { type PackSize, packCountedBefore } from '@/core/catalogue/packs'
import { packSizeIn } from '@/core/catalogue/printedCodes'
import { byId, groupBy, perList } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { unitCalled, unitSinceOf } from '@/core/stock/recounts'
import { isAsSaved, type OpenedLine, unitsOnUnsaved } from '@/core/stock/unsavedLines'
import type { IsoTime } from '@/core/values/days'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import { getData } from '@/store/state/snapshot'

type FormLine = { readonly key: string; readonly name: string }

type TypedLine = Parameters<typeof isBlankLine>[0] & {
  readonly key: string
  readonly productId?: RecordId
  readonly toCatalogue?: boolean
}

const becomesProduct = (line: TypedLine) => Boolean(line.toCatalogue) && !line.productId && !isBlankLine(line)

type NewGoods<Line> = { readonly id: RecordId; readonly name: string; readonly lines: readonly Line[] }

/**
 * The products that typed lines become. Several of one name make one, as where its goods spoil on two days. It has the key of the
 * first for its id, and so is the same however often they are saved. One that was made by that name while the form lay as a draft is
 * meant by it.
 */
export function newGoodsOn<Line extends TypedLine>(lines: readonly Line[]): readonly NewGoods<Line>[] {
  const byName = groupBy(lines.filter(becomesProduct), ({ name }) => name.trim())
  return Array.from(byName).flatMap(([name, own]) => {
    const [first] = own
    const made = getData().catalog?.find((product) => product.name === name)
    return first ? { id: made?.id ?? first.key, name, lines: own } : []
  })
}

export function withNewGoods<Line extends TypedLine>(lines: readonly Line[]): readonly Line[] {
  const goods = newGoodsOn(lines)
  return lines.map((line) => {
    const its = goods.find((product) => product.lines.includes(line))
    return its ? { ...line, productId: its.id } : line
  })
}

const linesByKey = perList((lines: readonly FormLine[]) => new Map(lines.map((line) => [line.key, line])))

export function lineWithKey<Line extends FormLine>(lines: readonly Line[], key: string): Line | undefined {
  return linesByKey(lines).get(key) as Line | undefined
}

/** Puts a changed line in the place of the one with its key. The others keep their identity. */
export function withLine<Line extends FormLine>(lines: readonly Line[], changed: Line): readonly Line[] {
  return lines.map((line) => (line.key === changed.key ? changed : line))
}

/** What the unit of a line is by now, of which one is so many of today's. Nothing where it is that of today. */
export function packNow({ productId = '', pack }: OpenedLine, units: number): PackSize | undefined {
  const { stockMoves, catalog } = getData()
  const per = packSizeIn(pack?.per ?? 1, units)
  const before = pack ?? packCountedBefore(byId(catalog).get(productId), units)
  const unit = before?.unit ?? unitCalled(productId, units, stockMoves) ?? 'وحدة قديمة'
  return per === 1 ? undefined : { unit, per }
}

/**
 * A form that was written before its goods were counted in another unit: 120 cans stay 120 cans, each at what was typed for it.
 * What a stored line says of its own time stays. `writtenAt` tells the unit of lines that name none.
 */
export function recounted<Form extends { readonly lines: readonly OpenedLine[] }>(
  form: Form,
  writtenAt?: IsoTime,
): Form {
  const { stockMoves, catalog } = getData()
  const lines = form.lines.map((line) => {
    const { productId, pack, unitSince = writtenAt } = line
    if (!productId || unitSince === undefined || isAsSaved(line)) return line
    const units = unitsOnUnsaved({ productId, unitSince, pack }, stockMoves, catalog)
    if (units === 1) return line
    return {
      ...line,
      unitSince: unitSinceOf(productId, stockMoves) ?? '',
      pack: packNow(line, units),
    }
  })
  return lines.every((line, at) => line === form.lines[at]) ? form : { ...form, lines }
}

export function lineChanges<Line extends FormLine>(
  getLines: () => readonly Line[],
  setLines: (lines: readonly Line[]) => void,
  blankLine: () => Line,
) {
  return {
    setLines,
    change(key: string, changed: (line: Line) => Line) {
      const lines = getLines()
      const line = lineWithKey(lines, key)
      if (line) setLines(withLine(lines, changed(line)))
    },
    remove: (key: string) => setLines(getLines().filter((line) => line.key !== key)),
    /** Gives the blank line at the end. It is made only when there is none. */
    blankAtEnd(): Line {
      const lines = getLines()
      const last = lines.at(-1)
      if (last && isBlankLine(last)) return last
      const line = blankLine()
      setLines([...lines, line])
      return line
    },
  }
}
