/** The price labels of a style: one for each piece on the shelf, or one for each size and colour. */
import { pricerFor } from '@/core/catalogue/promotions'
import { type StyleCell, styleCells } from '@/core/catalogue/styleStock'
import { type ProductStyle, variantLabel } from '@/core/catalogue/styles'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { Paper } from '@/core/settings/documentDesign'
import { type IsoDay, isoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { paperFor } from '@/features/print/invoiceJobs'
import type { PrintJob } from '@/features/print/resolvePrint'
import type { LabelsSheetView } from '@/features/print/sheets/labels/LabelsSheet'
import { getData, storedRow } from '@/store/state/snapshot'
import { useProducts } from '@/store/views/lists'

type Choice = { readonly perPiece: boolean }

const copiesOf = ({ stock }: StyleCell, { perPiece }: Choice) =>
  perPiece ? Math.max(0, Math.floor(stock)) : 1

/** How many the sheet would have. It need not be drawn up for that: a stock that was mistyped gives millions. */
export const labelCount = (cells: readonly StyleCell[], choice: Choice) =>
  sumOf(cells, (cell) => copiesOf(cell, choice))

/** As things stand now: with the prices of the day. */
export function labelsSheetFor(
  style: ProductStyle,
  { perPiece, day = isoDay() }: Choice & { readonly day?: IsoDay },
): LabelsSheetView {
  const { settings, promotions, styles } = getData()
  const decimals = settings?.decimals ?? 3
  const priceOf = pricerFor(promotions, styles, day, decimals)
  const labels = styleCells(style, useProducts.read()).flatMap((cell) => {
    const { price, listPrice, promotion } = priceOf(cell.product)
    const label = withoutAbsent({
      name: style.name,
      variant: variantLabel(cell) || undefined,
      price: formatMoney(price, decimals),
      was: promotion && formatMoney(listPrice, decimals),
      code: cell.product.barcode || undefined,
    })
    return Array.from({ length: copiesOf(cell, { perPiece }) }, () => label)
  })
  return { title: style.name, labels }
}

type LabelsRequest = Choice & { readonly target: PrintJob['target']; readonly paper?: Paper }

/** Nothing where there is nothing to print. */
export function labelsJob(
  styleId: RecordId,
  { perPiece, target, paper }: LabelsRequest,
): PrintJob | undefined {
  const { settings } = getData()
  const style = storedRow('styles', styleId)
  if (!settings || !style) return undefined
  const sheet = labelsSheetFor(style, { perPiece })
  if (sheet.labels.length === 0) return undefined
  const doc = { kind: 'labels', sheet } as const
  return { doc, settings, paper: paper ?? paperFor(target, settings), copies: 1, target }
}
