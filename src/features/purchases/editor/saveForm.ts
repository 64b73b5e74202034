/** From the form into the books: its refusals, its new products, and the bill with the devices that it brought. */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { pinBusiness } from '@/books/frame/turns'
import { type PurchaseInput, savePurchase } from '@/books/purchases/savePurchase'
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { isHome, rateProblem } from '@/core/money/currencies'
import { pickBankAccount, pickMethod, visibleMethods } from '@/core/money/paymentMethods'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { linesLimitProblem } from '@/core/sales/totals'
import { hasModule, type ModuleSettings } from '@/core/trade/modules'
import { parseMoney } from '@/core/values/money'
import { refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import { withLine } from '@/features/sales/editor/formLines'
import { isFilled } from '@/features/stock/serials/serialEntries'
import { chosenDrawer } from '@/features/till/shift/useCashDrawer'
import type { Cell } from '@/store/base/cell'
import { getData, hasLoaded, storedRow } from '@/store/state/snapshot'
import { cashOf, formFigures, rateOf } from './formFigures'
import { receiptsOf } from './numberedLines'
import type { PurchaseForm } from './purchaseForm'
import type { PurchaseFormLine } from './purchaseLine'

type FormBooks = Pick<Books, 'catalog'> & { readonly settings?: ModuleSettings }

/** What the goods of a line ask for besides their quantity and cost. */
export type LineNeeds = {
  readonly numbers: boolean
  /** It may carry an expiry day and the code of its batch. */
  readonly expiry: boolean
}

export function needsOf(
  { toCatalogue, expiresAt }: PurchaseFormLine,
  product: Product | undefined,
  modules: { readonly serials: boolean; readonly batches: boolean },
): LineNeeds {
  const numbers = modules.serials && Boolean(product?.serialized)
  const isCounted = product ? product.trackStock : toCatalogue
  // A numbered device does not spoil.
  return { numbers, expiry: modules.batches && Boolean(isCounted) && (!numbers || Boolean(expiresAt)) }
}

function storedNeedsOf(line: PurchaseFormLine, { catalog, settings }: FormBooks): LineNeeds {
  return needsOf(line, byId(catalog).get(line.productId ?? ''), {
    serials: hasModule(settings, 'serials'),
    batches: hasModule(settings, 'batches'),
  })
}

/** Why the next line may not be begun yet, nor the bill be saved. */
export function lineProblem(line: PurchaseFormLine, books: FormBooks): string | null {
  const name = line.name.trim()
  if (!name) return line.cost.trim() === '' ? null : 'اختر الصنف الذي كتبت سعره.'
  const needs = storedNeedsOf(line, books)
  // One that was stored without a day may stay as it is.
  const isOld = line.saved?.productId === line.productId && line.saved !== undefined && !line.saved.expiresAt
  if (needs.expiry && !line.expiresAt && !isOld) return `اختر تاريخ انتهاء «${name}».`
  const halfTyped = line.serials?.find((entry) => !isFilled(entry) && (entry.serial2 + entry.note).trim())
  if (needs.numbers && halfTyped) return `اكتب الرقم الأول لكل جهاز من «${name}».`
  return null
}

export function formProblem(form: PurchaseForm, books: FormBooks): string | null {
  const rate = rateProblem(form.currency, rateOf(form))
  if (rate) return rate
  for (const line of form.lines) {
    const problem = lineProblem(line, books)
    if (problem) return problem
  }
  const { items, total, paid } = formFigures(form)
  if (items.length === 0) return 'أضف صنفًا واحدًا على الأقل.'
  // Left blank it would bring the goods in for nothing, and lower the cost of those in stock.
  const unpriced = form.lines.find((line) => !isBlankLine(line) && line.cost.trim() === '')
  if (unpriced) return `اكتب سعر شراء «${unpriced.name.trim()}»، أو 0 إن وصلك بلا ثمن.`
  const lines = items.map(({ name, qty, unitCost: unitPrice }) => ({ name, qty, unitPrice }))
  return linesLimitProblem(lines, total) ?? amountLimitProblem(paid, 'المدفوع')
}

/** He was deleted while the form was open, and nobody would see what he is owed. */
function supplierProblem({ supplier, saved }: PurchaseForm): string | null {
  if (!supplier || supplier.isNew || supplier.id === saved?.supplierId) return null
  return hasLoaded('suppliers') && !storedRow('suppliers', supplier.id)
    ? `حُذف المورّد «${supplier.name}» بعد فتح الفاتورة. اختر مورّدًا آخر.`
    : null
}

/** Gives the purchase's id. After a refusal the form is as it was typed, and may be saved again. */
export async function saveForm(held: Cell<PurchaseForm>): Promise<RecordId> {
  const assertSameBusiness = pinBusiness()
  refuseIf(formProblem(held.get(), getData()) ?? supplierProblem(held.get()))
  await addTypedProducts(held, assertSameBusiness)
  assertSameBusiness()
  return savePurchase(inputOf(held.get(), getData()))
}

/** Each line is tied to its product at once, so that a second try after a refusal makes no second product. */
async function addTypedProducts(held: Cell<PurchaseForm>, assertSameBusiness: () => void): Promise<void> {
  const { lines, homeDecimals } = held.get()
  for (const line of lines) {
    if (!line.toCatalogue || line.productId || isBlankLine(line)) continue
    assertSameBusiness()
    const salePrice = parseMoney(line.salePrice, homeDecimals)
    // Its stock and its cost come with the bill.
    const productId = await saveProduct({ id: line.key, name: line.name.trim(), salePrice, trackStock: true })
    const form = held.get()
    held.set({ ...form, lines: withLine(form.lines, { ...line, productId, toCatalogue: undefined }) })
  }
}

function inputOf(form: PurchaseForm, books: FormBooks): PurchaseInput {
  const { id, saved, date, supplier, currency, rateSource } = form
  const { owed: _owed, ...figures } = formFigures(form)
  const numbered = form.lines.filter((line) => storedNeedsOf(line, books).numbers)
  const { paymentMethods, bankAccounts } = getData().settings ?? {}
  const method = pickMethod(form.method, visibleMethods(paymentMethods), saved?.method)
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
    bankAccountId: pickBankAccount(method, form.bankAccountId, bankAccounts, 'out'),
    drawerOf: chosenDrawer(cashOf(form, method)),
    received: receiptsOf(numbered),
    ...(hasModule(books.settings, 'projects') && {
      projectId: form.projectId || undefined,
      delivery: form.projectId ? form.delivery : undefined,
    }),
  }
}
