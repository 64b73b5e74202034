/** Writes a planned sheet of products, and the categories that it names. */

import { packTyped } from '@/books/catalogue/anotherUnit'
import { laterMoment, type PlannedProduct, plannedProduct, withOldCode } from '@/books/catalogue/saveProduct'
import { saveCategory } from '@/books/expenses/categories'
import { startLongRun } from '@/books/frame/longRun'
import { getSettings, saveSettings, switchOnModule } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { pricesIn } from '@/core/catalogue/anotherUnit'
import { packPrice } from '@/core/catalogue/packs'
import { isOfPiece, type PricedPack, wereCalledPieces } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { type ProductInput, productLimitProblem } from '@/core/catalogue/productInput'
import {
  type ImportCounts,
  type ImportProgress,
  type ProductImportRow,
  type Stoppable,
  stoppedImport,
} from '@/core/imports/plannedRows'
import { movedBy } from '@/core/imports/statedGoods'
import { cleanName, type ImportMark, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { replacedBy } from '@/core/records/replaced'
import { unitsNow } from '@/core/stock/recounts'
import { normalizeArabic, searchKey } from '@/core/values/arabicText'
import { mapInPieces, type Pieces } from '@/core/values/pieces'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { type Quantity, roundQty, sameUnit } from '@/core/values/units'
import { inPieces } from '@/platform/device/inPieces'
import { getData, storedRow } from '@/store/state/snapshot'
import { BATCH_SIZE } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { refuseUntilLoaded } from './whenLoaded'

/**
 * A stored product takes five writes at most: its fields, a stock move, the stock, the batch of its expiry day, and what
 * another cost changes in the books.
 */
const WRITES_OF_STORED = 5

/** With the batch of its expiry day, and what its goods are worth. */
const writesOfNew = ({ expiresAt, stock }: ProductImportRow) => 1 + (expiresAt ? 1 : 0) + (stock ? 1 : 0)

const NOTE = 'من ملف الأصناف'

type NextStep = ReturnType<typeof startLongRun>

export type ProductImportCounts = ImportCounts & {
  /** How many categories it made. */
  readonly categories: number
  /** The business sells at wholesale prices from now on. */
  readonly wholesalePrices?: true
}

export async function importProducts(
  plannedRows: readonly ProductImportRow[],
  onProgress?: ImportProgress,
  { mark, shouldStop }: { readonly mark?: ImportMark } & Stoppable = {},
): Promise<ProductImportCounts> {
  requireUid()
  refuseUntilLoaded('catalog', 'categories', 'stockMoves', 'batches')
  const rows = plannedRows.filter(({ outcome }) => outcome !== 'skip')
  const nextStep = startLongRun()
  await inPieces(refuseUnwritable(rows))
  if (rows.some(({ expiresAt }) => expiresAt)) {
    await nextStep()
    await switchOnModule('batches')
  }
  const { idOf, made } = await categoriesFor(rows, nextStep, mark)
  const filed = await inPieces(
    mapInPieces(rows, (row) =>
      row.categoryId || !row.category ? row : withoutAbsent({ ...row, categoryId: idOf.get(row.category) }),
    ),
  )
  const counts = await writeRows(filed, nextStep, onProgress, mark, shouldStop)
  const wholesalePrices = counts.added + counts.updated > 0 ? await sellAtWholesale(filed) : undefined
  return withoutAbsent({ ...counts, categories: made, wholesalePrices })
}

/** Until the business sells at them, nobody sees the wholesale prices of a list, and no sale takes them. */
async function sellAtWholesale(rows: readonly ProductImportRow[]): Promise<true | undefined> {
  const { wholesalePrices } = await getSettings()
  if (wholesalePrices || !rows.some(({ wholesalePrice }) => wholesalePrice)) return undefined
  await saveSettings({ wholesalePrices: true })
  return true
}

/** Finds the categories by the names that the sheet gives them, and makes those that are missing. */
async function categoriesFor(
  rows: readonly ProductImportRow[],
  nextStep: NextStep,
  mark: ImportMark | undefined,
) {
  const idByKey = new Map<string, RecordId>()
  for (const { id, kind, name } of getData().categories ?? []) {
    const key = normalizeArabic(name)
    if (kind === 'product' && !idByKey.has(key)) idByKey.set(key, id)
  }
  const idOf = new Map<string, RecordId>()
  let made = 0
  const unfiled = rows.filter(({ categoryId }) => !categoryId)
  for (const name of new Set(unfiled.map(({ category }) => category))) {
    const key = normalizeArabic(name ?? '')
    if (!name || !key) continue
    let id = idByKey.get(key)
    if (!id) {
      await nextStep()
      id = await saveCategory(name, 'product', undefined, undefined, mark)
      idByKey.set(key, id)
      made++
    }
    idOf.set(name, id)
  }
  return { idOf, made }
}

/** Batch by batch: a run that is stopped leaves whole products, and tells how many. */
async function writeRows(
  rows: readonly ProductImportRow[],
  nextStep: NextStep,
  onProgress?: ImportProgress,
  mark?: ImportMark,
  shouldStop?: Stoppable['shouldStop'],
): Promise<ImportCounts> {
  const planned = await inPieces(mergedRows(rows))
  let [added, done] = [0, 0]
  for (const batch of inBatches(planned)) {
    if (shouldStop?.()) break
    try {
      await writeProducts(batch, nextStep, mark)
    } catch (error) {
      if (!(error instanceof LedgerRefusal)) throw error
      throw new LedgerRefusal(stoppedImport({ added, updated: done - added }, error.message))
    }
    for (const { isNew, rowCount } of batch) {
      if (isNew) added++
      for (let row = 0; row < rowCount; row++) {
        done++
        onProgress?.(done, rows.length)
      }
    }
  }
  return { added, updated: done - added }
}

function* refuseUnwritable(rows: readonly ProductImportRow[]): Pieces<void> {
  yield* mapInPieces(rows, (row) => {
    const problem = productLimitProblem(row)
    refuseIf(problem && `«${row.name}»: ${problem}`)
  })
}

type Planned = {
  readonly id: RecordId
  readonly isNew: boolean
  row: ProductImportRow
  /** How many rows of the sheet speak of it. */
  rowCount: number
}

/** One row for each product, in which the later rows of the sheet have the last word. */
function* mergedRows(rows: readonly ProductImportRow[]): Pieces<Planned[]> {
  const { catalog = [] } = getData()
  const planned = new Map<RecordId, Planned>()
  const idByName = new Map<string, RecordId>()
  const nameOf = new Map<RecordId, string>()
  const call = (id: RecordId, name: string) => {
    const [key, former = ''] = [searchKey(name), nameOf.get(id)]
    if (former !== key && idByName.get(former) === id) idByName.delete(former)
    if (!idByName.has(key)) idByName.set(key, id)
    nameOf.set(id, key)
  }
  yield* mapInPieces(catalog, ({ id, name }) => call(id, name))
  yield* mapInPieces(rows, (row) => {
    const matched = row.existingId && storedRow('catalog', row.existingId) ? row.existingId : undefined
    const known = matched ?? idByName.get(searchKey(row.name))
    const id = known ?? newId()
    const earlier = planned.get(id)
    if (earlier) {
      earlier.row = { ...earlier.row, ...withoutAbsent(row) }
      earlier.rowCount++
    } else planned.set(id, { id, isNew: !known, row, rowCount: 1 })
    call(id, row.name)
  })
  return [...planned.values()]
}

function* inBatches(planned: readonly Planned[]): Generator<readonly Planned[]> {
  let batch: Planned[] = []
  let size = 0
  for (const each of planned) {
    const writes = each.isNew ? writesOfNew(each.row) : WRITES_OF_STORED
    if (size + writes > BATCH_SIZE) {
      yield batch
      batch = []
      size = 0
    }
    batch.push(each)
    size += writes
  }
  if (batch.length > 0) yield batch
}

/** The sheet's stock of a stored product arrives as a move, so that its history still adds up to it. */
function writeProducts(
  batch: readonly Planned[],
  nextStep: NextStep,
  imported: ImportMark | undefined,
): Promise<void> {
  return inTurn(async () => {
    const recounted = await countAnew(batch, nextStep, imported)
    const products: PlannedProduct[] = []
    for (const { id, row } of batch) {
      await nextStep()
      products.push(await plannedProduct(recounted.get(id) ?? inputOf(id, row, imported), NOTE))
    }
    await writeAll(products)
  })
}

/** First the same goods in another unit. Gives what is stated of them: whatever differs is written after. */
async function countAnew(batch: readonly Planned[], nextStep: NextStep, imported: ImportMark | undefined) {
  const inputs = new Map<RecordId, ProductInput>()
  const products: PlannedProduct[] = []
  for (const { id, row } of batch) {
    const stored = storedRow('catalog', id)
    if (!stored || !row.unitsInOne) continue
    const stated = inputOf(id, row, imported)
    const pack = isInOtherUnit(row, stored) ? undefined : packTyped(stored, stated)
    const input = pack ? withPackApart(stored, stated, pack) : stated
    const pricedPack = pack && packTyped(stored, input)
    const unitsInOne = isInOtherUnit(row, stored) ? row.unitsInOne : pricedPack?.per
    if (!unitsInOne) continue
    await nextStep()
    inputs.set(id, input)
    const wasPiece = wereCalledPieces(stored, pricedPack)
    products.push(await plannedProduct(input, NOTE, { unitsInOne, pricedPack, wasPiece }))
  }
  if (products.length > 0) {
    await writeAll(products)
    await laterMoment()
  }
  return inputs
}

/** Boxes that had been called pieces were mostly priced and scanned as boxes too, and go on so. One piece costs its share. */
function withPackApart(stored: Product, stated: ProductInput, { per }: PricedPack): ProductInput {
  const { salePrice } = stored
  if (salePrice > 0 && isOfPiece(salePrice, { per, price: (stated.costPrice ?? 0) * per })) return stated
  const input = { ...withoutAbsent(pricesIn(stored, per, decimalsNow())), ...stated }
  // A box costs what it did, also where its pieces come to another sum.
  const packs = stored.packs?.map((pack) =>
    pack.per !== per || packPrice(input, pack) === salePrice ? pack : { price: salePrice, ...pack },
  )
  return { barcode: '', ...withOldCode({ ...input, packs }, stored, per) }
}

const writeAll = (products: readonly PlannedProduct[]) =>
  together((writes) => {
    for (const { write } of products) write(writes)
  })

function inputOf(id: RecordId, row: ProductImportRow, imported: ImportMark | undefined): ProductInput {
  const stored = storedRow('catalog', id)
  const stated = statedFields(row, stored)
  return withoutAbsent({
    ...stated,
    id,
    // Goods that nobody follows would begin with so many missing, once somebody does.
    stock: stated.trackStock || (row.stock ?? 0) >= 0 ? stockStated(row, id) : undefined,
    imported,
    replaced: stored && imported && detailsReplaced(imported, stored, stated, row),
  })
}

/** Its name and its prices. The former ones of goods that are counted in another unit from now on would be wrong. */
function detailsReplaced(
  mark: ImportMark,
  stored: Product,
  stated: ProductInput,
  { unitsInOne }: ProductImportRow,
): Product['replaced'] {
  if (unitsInOne) return stored.replaced
  const { name, salePrice, wholesalePrice } = stated
  return replacedBy(mark, stored, {
    ...withoutAbsent({ name: cleanName(name), salePrice }),
    // Goods listed at 0 have no wholesale price any more.
    ...(wholesalePrice !== undefined && { wholesalePrice: wholesalePrice || undefined }),
  })
}

/** Somebody may go on selling while another looks through the plan, and another phone may count the goods in another unit. */
function stockStated(
  { stock, movedThen, unitSince, unitsInOne = 1 }: ProductImportRow,
  productId: RecordId,
): Quantity | undefined {
  if (stock === undefined || movedThen === undefined) return stock
  const { stockMoves } = getData()
  // How many of the present unit, which may be that of the sheet by now, one of the plan's was.
  const units = unitsNow({ productId, unitSince }, stockMoves)
  const movedSince = movedBy(productId, stockMoves) / units - movedThen
  return roundQty(stock + movedSince * unitsInOne)
}

/** Another phone may have counted them in that of the sheet since the file was read, or an earlier press. */
const isInOtherUnit = ({ unit }: ProductImportRow, stored: Product) =>
  unit !== undefined && !sameUnit(stored.unit, unit)

const decimalsNow = () => getData().settings?.decimals ?? 3

/** A field that the row does not state is not named, and so stays as it is stored. */
function statedFields(row: ProductImportRow, stored: Product | undefined): ProductInput {
  const { unitsInOne } = row
  const isRepriced = stored && unitsInOne && isInOtherUnit(row, stored)
  const prices = isRepriced ? pricesIn(stored, unitsInOne, decimalsNow()) : undefined
  return withoutAbsent({
    name: row.name,
    barcode: row.barcode,
    salePrice: row.salePrice ?? prices?.salePrice,
    costPrice: row.costPrice,
    trackStock: stored?.trackStock || tracksStock(row, stored),
    lowStockAt: row.lowStockAt,
    unit: row.unit,
    expiresAt: row.expiresAt,
    scientificName: row.scientificName,
    wholesalePrice: row.wholesalePrice ?? prices?.wholesalePrice,
    categoryId: row.categoryId,
    supplierId: row.supplierId,
  })
}

/** A list that says 0 counts its goods: they have run out. Those that the business has and does not follow stay so. */
function tracksStock(
  { stock, lowStockAt }: ProductImportRow,
  stored: Product | undefined,
): boolean | undefined {
  if (lowStockAt !== undefined) return true
  return stock === undefined ? undefined : stock > 0 || (stock === 0 && !stored)
}
