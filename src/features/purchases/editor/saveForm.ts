/** From the form into the books: its refusals, its new products, and the bill with the devices that it brought. */
import { type NewProducts, newProducts } from '@/books/catalogue/newProducts'
import { type PurchaseInput, savePurchase } from '@/books/purchases/savePurchase'
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { isHome, rateProblem } from '@/core/money/currencies'
import { pickBankAccount, pickMethod, visibleMethods } from '@/core/money/paymentMethods'
import type { RecordId } from '@/core/records/record'
import { linesLimitProblem } from '@/core/sales/totals'
import { hasModule, type ModuleSettings } from '@/core/trade/modules'
import { parseMoney } from '@/core/values/money'
import { refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import { newGoodsOn, withLine, withNewGoods } from '@/features/sales/editor/formLines'
import { isFilled } from '@/features/stock/serials/serialEntries'
import { chosenDrawer } from '@/features/till/shift/useCashDrawer'
import { getData, hasLoaded, storedRow } from '@/store/state/snapshot'
import { useWords } from '@/store/views/settings'
import { cashOf, formFigures, keepsDinars, rateOf, tenderOf } from './formFigures'
import { awaitsAnswer, partsOf, withFoundAt } from './foundGoods'
import { hasTypedSerials, receiptsOf } from './numberedLines'
import { billDecimals, type PurchaseForm, withDaysNow } from './purchaseForm'
import {
  boughtOn,
  isFirstBilled,
  isOfDeleted,
  keepsForGood,
  type PurchaseFormLine,
  productOn,
} from './purchaseLine'

type FormBooks = Pick<Books, 'catalog' | 'purchases'> & { readonly settings?: ModuleSettings }

/** What the goods of a line ask for besides their quantity and cost. */
export type LineNeeds = {
  readonly numbers: boolean
  /** It may carry an expiry day and the code of its batch. */
  readonly expiry: boolean
}

export function needsOf(
  line: PurchaseFormLine,
  product: Product | undefined,
  modules: { readonly serials: boolean; readonly batches: boolean; readonly isFirst: boolean },
): LineNeeds {
  const { toCatalogue, expiresAt, serials, uncounted } = line
  // Numbers were typed for a product that was deleted since. They go on with the one that takes its place.
  const isNumbered = product ? product.serialized : toCatalogue && serials
  const numbers = modules.serials && Boolean(isNumbered)
  const isBegun = modules.isFirst && !uncounted
  const isCounted = product ? product.trackStock || isBegun : toCatalogue
  // A numbered device does not spoil.
  return { numbers, expiry: modules.batches && Boolean(isCounted) && (!numbers || Boolean(expiresAt)) }
}

function storedNeedsOf(line: PurchaseFormLine, books: FormBooks): LineNeeds {
  const { catalog, settings } = books
  return needsOf(line, productOn(line, catalog), {
    isFirst: isFirstBilled(line, books),
    serials: hasModule(settings, 'serials'),
    batches: hasModule(settings, 'batches'),
  })
}

/** Why the bill may not be saved yet. */
function lineProblem(line: PurchaseFormLine, books: FormBooks): string | null {
  const name = line.name.trim()
  if (!name) return line.cost.trim() === '' ? null : 'اختر الصنف الذي كتبت سعره.'
  const needs = storedNeedsOf(line, books)
  // One that was stored without a day may stay as it is.
  const isOld = line.saved?.productId === line.productId && line.saved !== undefined && !line.saved.expiresAt
  const isAsked = needs.expiry && !line.expiresAt && !isOld && !keepsForGood(line, books.purchases)
  if (isAsked) return `اختر تاريخ انتهاء «${name}».`
  const halfTyped = line.serials?.find((entry) => !isFilled(entry) && (entry.serial2 + entry.note).trim())
  if (needs.numbers && halfTyped) return `اكتب الرقم الأول لكل جهاز من «${name}».`
  return null
}

/** Whether the next line may be begun. The bill itself is saved without the numbers that are still to be typed. */
export function isComplete(line: PurchaseFormLine, books: FormBooks): boolean {
  if (isBlankLine(line) || lineProblem(line, books)) return false
  return !storedNeedsOf(line, books).numbers || (line.serials ?? []).every(isFilled)
}

/** A line of no quantity is left out, whatever else it says or lacks. */
const boughtLines = (form: PurchaseForm) =>
  form.lines.filter((line) => boughtOn(line, billDecimals(form)).qty !== 0)

export function formProblem(form: PurchaseForm, books: FormBooks): string | null {
  const rate = rateProblem(form.currency, rateOf(form))
  if (rate) return rate
  const lines = boughtLines(form)
  for (const line of lines) {
    const problem = lineProblem(line, books)
    if (problem) return problem
    if (isOfDeleted(line, books.catalog)) {
      return `حُذف «${line.name.trim()}» من أصنافك بعد أن اخترته. اختر غيره، أو اضغط الزر الذي تحته.`
    }
  }
  const { items, total, paid } = formFigures(form)
  if (items.length === 0) return 'أضف صنفًا واحدًا على الأقل.'
  // Left blank it would bring the goods in for nothing, and lower the cost of those in stock.
  const unpriced = lines.find((line) => !isBlankLine(line) && line.cost.trim() === '')
  if (unpriced)
    return `اكتب سعر شراء «${unpriced.name.trim()}»، أو 0 إن وصلك بلا ثمن. وإن لم تعرفه بعد فاكتب 0، وصحّحه هنا حين تعرفه.`
  const billed = items.map(({ name, qty, unitCost: unitPrice }) => ({ name, qty, unitPrice }))
  return linesLimitProblem(billed, total) ?? amountLimitProblem(paid, 'المدفوع')
}

/** He was deleted while the form was open, and nobody would see what he is owed. */
function supplierProblem({ supplier, saved }: PurchaseForm): string | null {
  if (!supplier || supplier.isNew || supplier.id === saved?.supplierId) return null
  return hasLoaded('suppliers') && !storedRow('suppliers', supplier.id)
    ? `حُذف المورّد «${supplier.name}» بعد فتح الفاتورة. اختر مورّدًا آخر.`
    : null
}

/** Nobody would see what his deleted project has cost. */
function projectProblem({ projectId, saved }: PurchaseForm): string | null {
  if (!projectId || projectId === saved?.projectId) return null
  const { project, projectThe } = useWords.read()
  return hasLoaded('projects') && !storedRow('projects', projectId)
    ? `حُذف ${projectThe} بعد فتح الفاتورة. اختر غيره، أو «بدون ${project}».`
    : null
}

/** The form that leads him to the first question without whose answer it can't be saved. Nothing where there is none. */
export function askingForm(form: PurchaseForm): PurchaseForm | undefined {
  const asked = boughtLines(form).find((line) => awaitsAnswer(line, form))
  return asked && { ...form, lines: withLine(form.lines, { ...asked, waits: (asked.waits ?? 0) + 1 }) }
}

/** Gives the purchase's id. After a refusal nothing is written, and the form may be saved again. */
export async function saveForm(form: PurchaseForm): Promise<RecordId> {
  refuseIf(formProblem(form, getData()) ?? supplierProblem(form) ?? projectProblem(form))
  return savePurchase(inputOf(withDaysNow(form), getData()))
}

/** What the typed goods of the bill become. Their stock and their cost come with it. */
function newProductsOf(form: PurchaseForm): NewProducts {
  const bought = boughtLines(form)
  const typed = newGoodsOn(form.lines)
    .filter(({ lines }) => lines.some((line) => bought.includes(line)))
    .map(({ id, name, lines }) => ({
      id,
      name,
      salePrice: lines.map((line) => parseMoney(line.salePrice, form.homeDecimals)).find(Boolean) ?? 0,
      trackStock: true,
      serialized: lines.some(hasTypedSerials),
    }))
  return newProducts(typed)
}

function inputOf(form: PurchaseForm, books: FormBooks): PurchaseInput {
  const { id, saved, date, supplier, currency, rateSource } = form
  const parts = withNewGoods(form.lines).flatMap((line) => partsOf(line, form))
  const lines = parts.map((line) => withFoundAt(line, form))
  const { owed: _owed, ...figures } = formFigures({ ...form, lines })
  const numbered = lines.filter((line) => storedNeedsOf(line, books).numbers)
  const { paymentMethods, bankAccounts } = getData().settings ?? {}
  const tender = tenderOf(form)
  const method = pickMethod(tender.method, visibleMethods(paymentMethods), saved?.method)
  return {
    ...figures,
    id,
    opened: saved,
    date,
    supplierId: supplier?.id,
    supplierName: supplier?.name,
    isNewSupplier: supplier?.isNew,
    supplierRef: form.supplierRef,
    note: saved?.note,
    currency,
    rateSource: isHome(currency) ? undefined : rateSource || undefined,
    method,
    bankAccountId: pickBankAccount(method, tender.bankAccountId, bankAccounts, 'out'),
    drawerOf: chosenDrawer(cashOf(form, method)),
    keepsDinars: keepsDinars(form),
    received: receiptsOf(numbered),
    newProducts: newProductsOf(form),
    uncounted: lines.flatMap(({ productId, uncounted }) => (uncounted && productId) || []),
    ...(hasModule(books.settings, 'projects') && {
      projectId: form.projectId || undefined,
      delivery: form.projectId ? form.delivery : undefined,
    }),
  }
}
