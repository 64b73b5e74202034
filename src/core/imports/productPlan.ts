/** What a price list or a stock list would add to the catalogue and change in it, row by row. Nothing is written. */
import { findPackByBarcode } from '@/core/catalogue/packs'
import { cleanScientificName, type Product } from '@/core/catalogue/product'
import { cleanLabel } from '@/core/records/fieldCleaners'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { cleanName, cleanText, withoutAbsent } from '@/core/records/record'
import { isAlsoCalled } from '@/core/sales/search'
import { searchKey } from '@/core/values/arabicText'
import { isIsoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount, parseMoney, quantise } from '@/core/values/money'
import { areFarApart, formatNumber } from '@/core/values/numbers'
import { mapInPieces, type Pieces, runThrough } from '@/core/values/pieces'
import { amountLimitProblem, quantityLimitProblem } from '@/core/values/typedLimits'
import { expiryDayReader } from './expiryDay'
import { barcodeIn, goodsIndex } from './goods'
import { asPack, firstUnits, inUnitOf, type ProductFields } from './goodsUnits'
import { foundFields, GOODS_NAMES, type HeadingWords, sharedColumns } from './headings'
import { namesApart } from './namesakes'
import {
  badFigure,
  EASTERN_NOTE,
  type ImportIssue,
  isCutNumber,
  note,
  problem,
  quoted,
  readNumberCell,
  rowHasEasternDigits,
  tidyIssues,
} from './numberCell'
import {
  type ImportPlan,
  type ImportRow,
  KEPT_AS_IT_IS,
  lastWords,
  lineBelow,
  namesListed,
  noRecordReason,
  type ProductImportRow,
  planOf,
  repeatedIn,
  type SheetLines,
} from './plannedRows'
import { priceOver } from './sellingPrices'
import { type GoodsRules, goodsOver } from './statedGoods'
import { isTotalOfGoods, TOTAL_LINE } from './totalLine'

/**
 * The sheets made up in importPlans.ts carry these labels as headings, and mapColumns has to find
 * them again. A label that is changed must therefore stay among the words for its field in
 * HEADINGS, or that column is no longer recognised. The same texts name the field in the issues
 * about a cell.
 */
export const COLUMN_LABEL = {
  name: 'الاسم',
  salePrice: 'سعر البيع',
  costPrice: 'سعر الشراء',
  stock: 'الكمية',
  barcode: 'الباركود',
  unit: 'الوحدة',
  lowStockAt: 'حد التنبيه',
  expiresAt: 'تاريخ الانتهاء',
  category: 'التصنيف',
  scientificName: 'الاسم العلمي',
  wholesalePrice: 'سعر الجملة',
  colour: 'اللون (إن تعدّد الباركود)',
  size: 'المقاس (إن تعدّد الباركود)',
} as const

export type ProductField = keyof typeof COLUMN_LABEL

// biome-ignore format: one field to a row
const HEADINGS: HeadingWords<ProductField> = {
  name: ['الاسم', ...GOODS_NAMES, 'البيان', 'name'],
  salePrice: ['سعر البيع', 'السعر', 'سعر', 'البيع', 'price', 'sale price', 'selling price', 'unit price'],
  wholesalePrice: ['سعر الجملة', 'سعر البيع بالجملة', 'سعر بيع الجملة', 'الجملة', 'جملة', 'wholesale', 'wholesale price'],
  costPrice: ['سعر الشراء', 'التكلفة', 'سعر التكلفة', 'الشراء', 'cost', 'unit cost', 'cost price', 'buy price', 'purchase price'],
  stock: ['الكمية', 'المخزون', 'الرصيد', 'العدد', 'qty', 'quantity', 'stock', 'on hand'],
  barcode: ['الباركود', 'باركود', 'barcode'],
  unit: ['الوحدة', 'وحدة', 'unit', 'uom'],
  lowStockAt: ['حد التنبيه', 'أقل كمية', 'الحد الأدنى', 'low stock', 'reorder', 'min'],
  expiresAt: ['تاريخ الانتهاء', 'الانتهاء', 'انتهاء', 'انتهاء الصلاحية', 'تاريخ الصلاحية', 'الصلاحية', 'expiry', 'expires', 'expiry date', 'best before'],
  category: ['التصنيف', 'الفئة', 'القسم', 'المجموعة', 'category', 'group'],
  scientificName: ['الاسم العلمي', 'المادة الفعالة', 'اسم المادة الفعالة', 'scientific name', 'generic name', 'generic', 'active ingredient'],
  colour: ['اللون', 'colour', 'color'],
  size: ['المقاس', 'القياس', 'size'],
}

/** What some lists have in place of barcodes, and others beside them. */
const CODES = ['الرمز', 'رمز الصنف', 'sku', 'code']

/** The maker's number of a part, or only its place in the list. */
// biome-ignore format: by language
const ITEM_NUMBERS = [
  'رقم القطعة', 'رقم الصنف', 'رقم المنتج', 'رقم المادة', 'الكود', 'كود', 'كود الصنف', 'كود القطعة', 'كود المنتج', 'رمز القطعة',
  'part no', 'part no.', 'part number', 'part #', 'oem', 'oem no', 'oem number', 'item code', 'item no', 'item no.', 'item number',
  'product code',
]

/** Two suppliers number their goods 1, 2, 3 and 1001, 1002 alike, and one list would be written over the other. */
const SHORTEST_NUMBER = 5

/** Without the rows below the headings, nothing tells what the goods are numbered by. */
export function mapColumns(header: readonly string[], rows: readonly (readonly string[])[] = NO_ROWS) {
  // Swaps the words for the barcode alone, so the other fields are looked up by the same words in
  // each attempt. A field without a column comes back below 0.
  const columnsWith = (barcode: readonly string[]) =>
    sharedColumns(header, { ...HEADINGS, barcode }, { keepsLongest: true })
  // A real barcode heading wins over a code, and a code over an item number. A sheet with both
  // "sku" and "barcode" is matched by its barcodes.
  const [columns, coded] = [columnsWith(HEADINGS.barcode), columnsWith(CODES)]
  if (columns.barcode >= 0 || coded.barcode >= 0) return columns.barcode >= 0 ? columns : coded
  const numbered = columnsWith(ITEM_NUMBERS)
  const numbers = rows.map((cells) => cells[numbered.barcode]?.trim() ?? '').filter(Boolean)
  const long = numbers.filter((number) => number.length >= SHORTEST_NUMBER)
  // Item numbers serve as barcodes only when more than half of the filled cells are long enough.
  // Of 1, 2, 10452, 10453 and 10454, three of five pass, and 3 > 2.5. Two of four do not suffice.
  // Without rows, 0 > 0 is false and the goods stay without a barcode.
  return long.length > numbers.length / 2 ? numbered : columns
}

/**
 * The decimals are left out of `goods` because productPlanning puts in its own, so that both
 * cannot differ.
 */
export type ProductPlanOptions = {
  readonly onExisting?: 'update' | 'skip'
  readonly lines?: SheetLines
  /** Without them, the sheet has the last word on quantities and costs, whatever came after them. */
  readonly goods?: Omit<GoodsRules, 'decimals'>
}

/** The first row holds the headings. */
export function planProductImport(
  ...given: Parameters<typeof productPlanning>
): ImportPlan<ProductImportRow> {
  // Runs the generator to its end in one go. The parameters are taken from it, so a new one there
  // is accepted here as well.
  return runThrough(productPlanning(...given))
}

/** The same in pieces, for a page with a long sheet. */
export function* productPlanning(
  rows: readonly (readonly string[])[],
  existing: Rows<Product>,
  decimals = 3,
  { onExisting = 'update', lines, goods }: ProductPlanOptions = {},
): Pieces<ImportPlan<ProductImportRow>> {
  // An empty sheet gives an empty plan. Without a column of names nothing can be matched or added,
  // so that plan lists the columns that were found and no rows.
  const [header, ...data] = rows
  if (!header) return planOf([])
  const columns = mapColumns(header, data)
  if (columns.name < 0) return planOf(foundFields(columns))

  const stored = yield* goodsIndex(existing, namesListed(data, columns.name))
  const nameApart = yield* namesApart(data, columns)
  // `stored` knows only the goods of the catalogue. Goods that this sheet adds are remembered in
  // these two maps with the line they first stood in, so the rows must be gone through from top to
  // bottom.
  const lineByName = new Map<string, number>()
  const lineByBarcode = new Map<string, number>()
  const overStock = lastWords<string>(COLUMN_LABEL.stock, formatNumber)
  const inOneUnit = firstUnits()
  // The reader gets the whole column before the first row is read. A missing column has the index
  // -1, which gives undefined for each row and so an empty text.
  const dayIn = expiryDayReader(data.map((cells) => cells[columns.expiresAt] ?? ''))

  const planned = yield* mapInPieces(data, (cells, index): ImportRow<ProductImportRow> => {
    const line = lineBelow(lines, index)
    // One list for the whole row: the helpers below push onto it instead of returning what they
    // found.
    const issues: ImportIssue[] = []
    const listed = productIn((field) => cells[columns[field]] ?? '', dayIn, decimals, issues)
    // The name may come back changed, so the key and the second search are made from the new one.
    // Searching by `listed.name` further down could match other goods than the row ends up naming.
    const read = { ...listed, name: nameApart(cells, stored.find(searchKey(listed.name), listed.barcode)) }
    const key = searchKey(read.name)
    const packed = findPackByBarcode(existing, read.barcode ?? '')
    const known = stored.find(key, read.barcode) ?? packed?.product
    // The row is read as a pack only where the goods that were found are those of the pack. If its
    // name leads to other goods than its barcode, it stays as it is written.
    const sized = known && packed?.product === known ? asPack(packed, read) : read
    const meant = known ? underItsOwnName(known, sized, issues) : read
    const told = known ? inUnitOf(known, atStoredPrices(known, meant, decimals), issues) : read
    // Known goods go by their id and new ones by their key, so that rows which spell one product
    // differently still count as the same goods.
    const inUnit = inOneUnit(known?.id ?? key, told, issues)
    // Only a row that will change stored goods is weighed against the books. New goods have
    // nothing there, and under 'skip' the row is left alone anyway.
    const isUpdated = known !== undefined && onExisting === 'update'
    const fields = isUpdated && goods ? goodsOver(known, inUnit, { ...goods, decimals }, issues) : inUnit
    if ((isUpdated || !known) && isSoldBelowCost(fields)) issues.push(note('سعر البيع أقل من سعر الشراء'))
    // Asked of new goods only. For known ones, `slips` compares each price with the stored one,
    // which tells more than the distance between the two.
    if (!known && isFarAboveCost(fields)) issues.push(problem('سعر البيع أضعاف سعر الشراء: تأكد منه'))
    if (rowHasEasternDigits(cells)) issues.push(note(EASTERN_NOTE))
    // Takes the issues as they stand when it is called, so whatever is to be shown with the row
    // must be pushed before that.
    const row = (fate: Pick<ImportRow<ProductImportRow>, 'outcome' | 'reason' | 'existingId'>) =>
      withoutAbsent({ line, ...fields, ...fate, issues: tidyIssues(issues) })

    const { barcode } = fields
    // A row without a usable name and a line of totals leave here, before the maps are written.
    // Otherwise a later row could be called a repeat of a line that adds nothing.
    const reason = noRecordReason(read.name) ?? (isTotalOfGoods(read.name) ? TOTAL_LINE : undefined)
    if (reason) return row({ outcome: 'skip', reason })
    const existingId = known?.id
    // Comes before `overStock`, so the quantity of a row that is not taken does not count as an
    // earlier word on the stock.
    if (existingId !== undefined && onExisting === 'skip') {
      return row({ outcome: 'skip', reason: KEPT_AS_IT_IS, existingId })
    }
    if (known) issues.push(...renaming(known, fields), ...slips(known, fields, decimals))
    issues.push(...overStock(existingId ?? key, fields.stock))
    // Known goods leave before the two maps, so the same stored product in two rows is an update
    // both times, not a repeat of a line. The price it was sold at is added only when `goods` was
    // given.
    if (known) return { ...row({ outcome: 'update', existingId }), ...(goods && priceOver(known, fields)) }

    // An earlier row that adds goods of the same name. The row is then merged with that one, which
    // is why neither warning about the barcode is given for it.
    const namesake = lineByName.get(key)
    const sameCode = barcode ? lineByBarcode.get(barcode) : undefined
    const holder = stored.holderOf(barcode)
    if (holder && !namesake) {
      issues.push(problem(`الباركود نفسه عندك للصنف «${holder.name}»: يُضاف هذا وحده`))
    } else if (sameCode && !namesake) {
      issues.push(problem(`الباركود نفسه مستعمل لصنف آخر في السطر ${sameCode}`))
    }
    // The first line with a barcode keeps it, so a third row with the same code still points to
    // the first. A merged row enters its barcode too, if that is new.
    if (barcode && !sameCode) lineByBarcode.set(barcode, line)
    if (namesake) {
      issues.push(repeatedIn(namesake))
      return row({ outcome: 'update' })
    }
    lineByName.set(key, line)
    if (isNegative(fields.stock) && !fields.lowStockAt) issues.push(note('يُضاف دون تتبّع كميته'))
    return row({ outcome: 'add' })
  })
  return planOf(foundFields(columns), planned)
}

/** A list that calls goods by another of their names gives them no new one, and no other barcode. */
function underItsOwnName(known: Product, fields: ProductFields, issues: ImportIssue[]): ProductFields {
  // It is enough that either the name or the barcode is another one of these goods. Then both
  // stored values take the place of the stated ones, except that goods stored without a barcode
  // receive the one in the sheet. The note appears only where the names differ as search keys.
  const { name, barcode } = fields
  if (![name, barcode].some((text) => isAlsoCalled(known, text))) return fields
  if (searchKey(name) !== searchKey(known.name)) issues.push(note(`اسمه عندك «${known.name}»`))
  return { ...fields, name: known.name, barcode: known.barcode ?? barcode }
}

/** One piece of a pack may cost a fraction that no sheet writes. Rounded, it would give all goods on the shelf another worth. */
function atStoredPrices(known: Product, fields: ProductFields, decimals: number): ProductFields {
  const { salePrice, costPrice } = fields
  // A stored 333.3 that is quantised to 333 is what a sheet stating 333 means, so 333.3 is kept. A
  // stated 334 is a new price and passes through, and so does a price that is not stated.
  const isStored = (stated: MoneyAmount | undefined, stored: MoneyAmount) =>
    stated !== undefined && stated !== stored && stated === quantise(stored, decimals)
  const [isSold, isBought] = [isStored(salePrice, known.salePrice), isStored(costPrice, known.costPrice)]
  if (!isSold && !isBought) return fields
  return {
    ...fields,
    salePrice: isSold ? known.salePrice : salePrice,
    costPrice: isBought ? known.costPrice : costPrice,
  }
}

/** Two suppliers may have numbered their goods alike, and one list would be written over the other. */
function renaming({ name: stored }: Product, { name }: ProductFields): ImportIssue[] {
  // Names are compared word by word as search keys, so a mere difference in spelling that the key
  // evens out says nothing. One word in common makes the new name a note; with none in common, the
  // barcode may belong to other goods and it is a problem.
  const [words, storedWords] = [searchKey(name).split(' '), searchKey(stored).split(' ')]
  if (!name || words.join() === storedWords.join()) return []
  const tell = words.some((word) => storedWords.includes(word)) ? note : problem
  return [tell(`الباركود نفسه عندك للصنف «${stored}»: يصير اسمه «${name}»`)]
}

/** By its own figures. Where its cost is not taken, the one in the books tells. */
const isSoldBelowCost = ({ salePrice = 0, costPrice = 0 }: ProductFields) =>
  salePrice > 0 && salePrice < costPrice

/** "25,000" may have been meant for 25. */
const isFarAboveCost = ({ salePrice = 0, costPrice = 0 }: ProductFields) =>
  costPrice > 0 && salePrice >= costPrice * 100

/** A list without units may mean cartons, and a supplier's price what the shop pays him. */
function slips(known: Product, fields: ProductFields, decimals: number): ImportIssue[] {
  // Where the row says how many units are in one, its prices are not held against the stored ones.
  if (fields.unitsInOne) return []
  const write = (amount: MoneyAmount) => formatMoney(amount, decimals)
  const found = (['salePrice', 'costPrice'] as const).flatMap((field) => {
    const [stored, stated = 0] = [known[field], fields[field]]
    if (!areFarApart(stored, stated)) return []
    return [problem(`${COLUMN_LABEL[field]} ${write(stated)} بدل ${write(stored)}: تأكد منه`)]
  })
  const { salePrice = 0, costPrice } = fields
  // Needed where the sheet states no cost, since isSoldBelowCost then counts it as 0 and finds
  // nothing. With a stored cost of 2_500 and price of 3_000, a stated 2_000 is reported. Repeating
  // the stored price is not, even below cost, as it changes nothing.
  const isBelowCost = costPrice === undefined && salePrice > 0 && salePrice < known.costPrice
  if (isBelowCost && salePrice !== known.salePrice) {
    found.push(problem(`سعر البيع ${write(salePrice)} أقل من تكلفته ${write(known.costPrice)}`))
  }
  return found
}

/** What can't be read is left out, and stays as it is stored. */
function productIn(
  cell: (field: ProductField) => string,
  dayIn: ReturnType<typeof expiryDayReader>,
  decimals: number,
  issues: ImportIssue[],
): ProductFields {
  // A cell that reads badly is reported under its label, and whatever value was read from it still
  // goes on.
  const figure = (field: ProductField): number | undefined => {
    const { value, bad } = readNumberCell(cell(field))
    if (bad) issues.push(badFigure(COLUMN_LABEL[field], cell(field)))
    return value
  }
  /** A barcode in the column of a price would stop the whole file when it is written. */
  const within = (
    value: number | undefined,
    limitProblem: typeof amountLimitProblem,
    field: ProductField,
  ) => {
    // An empty cell is tested as 0 but comes out undefined. A figure over the limit becomes
    // undefined too, so the row carries no value for it.
    const tooLarge = limitProblem(value ?? 0, COLUMN_LABEL[field])
    if (tooLarge) issues.push(problem(`${tooLarge} تُرك كما هو.`))
    return tooLarge ? undefined : value
  }
  const money = (field: ProductField): MoneyAmount | undefined => {
    const value = figure(field)
    // Parsed first, because the limit is tested on the amount as it would be stored, not on the
    // number in the cell.
    return value === undefined ? undefined : within(parseMoney(value, decimals), amountLimitProblem, field)
  }

  const [salePrice, costPrice, wholesale] = [money('salePrice'), money('costPrice'), money('wholesalePrice')]
  if (isNegative(wholesale)) issues.push(problem('سعر الجملة سالب'))
  const [stock, lowStockAt] = [within(figure('stock'), quantityLimitProblem, 'stock'), figure('lowStockAt')]
  const day = dayIn(cell('expiresAt'), issues)
  // Only a real day passes. A blank cell means that no day is stated and gives no issue, while a
  // filled one that yields no day does.
  const expiresAt = isIsoDay(day) ? day : undefined
  if (cell('expiresAt').trim() && !expiresAt) {
    issues.push(problem(`تاريخ الانتهاء غير مفهوم (${quoted(cell('expiresAt'))})، تُرك كما هو`))
  }
  if (isNegative(salePrice)) issues.push(problem('سعر البيع سالب'))
  if (isNegative(costPrice)) issues.push(problem('سعر الشراء سالب'))
  if (isNegative(stock)) issues.push(note('الكمية سالبة'))
  if (isCutNumber(cell('barcode').trim())) issues.push(badFigure(COLUMN_LABEL.barcode, cell('barcode')))

  // Undefined means "not stated" here, and `row` drops such fields at the end. A negative
  // wholesale price and a low stock limit of 0 count as not stated, whereas a negative price, cost
  // or quantity stays in the row beside its issue.
  return {
    name: cleanName(cell('name')),
    barcode: barcodeIn(cell('barcode')),
    salePrice,
    costPrice,
    wholesalePrice: isNegative(wholesale) ? undefined : wholesale,
    stock,
    unit: cleanText(cell('unit')),
    lowStockAt: lowStockAt || undefined,
    expiresAt,
    category: cleanLabel(cell('category')),
    scientificName: cleanScientificName(cell('scientificName')),
  }
}

/**
 * An absent figure is not negative. As a constant it is set after the functions above are
 * declared, which works because they run only once the module has loaded.
 */
const isNegative = (figure: number | undefined) => figure !== undefined && figure < 0
