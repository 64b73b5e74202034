/** From the form into the books: its refusals, its new products, the document, and its payments. */

import { type NewProducts, newProducts } from '@/books/catalogue/newProducts'
import { pinBusiness } from '@/books/frame/turns'
import { applyCreditToInvoice } from '@/books/parties/credit'
import { customerCalled } from '@/books/parties/customers'
import { claimPreview, saveClaim } from '@/books/projects/claims'
import { getInvoice } from '@/books/sales/findInvoices'
import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { pickBankAccount, pickMethod, visibleMethods } from '@/core/money/paymentMethods'
import { cleanText, type RecordId } from '@/core/records/record'
import { linesLimitProblem } from '@/core/sales/totals'
import { parseMoney } from '@/core/values/money'
import { refuseIf } from '@/core/values/refusal'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import { askOnce } from '@/features/notifications/permission'
import { chosenDrawer } from '@/features/till/shift/useCashDrawer'
import { getData, hasLoaded, storedRow } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { claimOffer, claimTermsOf, linkedProject } from './formClaim'
import { formFigures, paidProblem } from './formFigures'
import { newGoodsOn, withNewGoods } from './formLines'
import {
  agreedPayment,
  dueDayOf,
  type InvoiceForm,
  isGivenAway,
  isPaidTyped,
  withCustomer,
} from './invoiceForm'

export const DOCUMENT_NOT_FOUND = 'المستند غير موجود'

export function formProblem(form: InvoiceForm, mayEditSales: boolean): string | null {
  if (form.saved && !mayEditSales) return 'تعديل الفواتير المحفوظة ليس ضمن صلاحياتك.'
  const { items, total } = formFigures(form)
  if (items.length === 0) return 'أضف صنفًا واحدًا على الأقل.'
  const waiting = form.lines.find((line) => !isBlankLine(line) && line.units?.length === 0)
  if (waiting) return `اختر الجهاز لسطر «${waiting.name.trim()}».`
  if (total <= 0) return 'الإجمالي يجب أن يكون أكبر من صفر.'
  return linesLimitProblem(items, total)
}

/** Gives the document's id. After a refusal nothing is written, and the form may be saved again. */
export async function saveForm(typed: InvoiceForm): Promise<RecordId> {
  const assertSameBusiness = pinBusiness()
  const form = withOwnCustomer(typed)
  const { id, saved } = form
  refuseIf(formProblem(form, getCapabilities().editSales))
  refuseIf(typedPaymentProblem(form))
  // Deleted meanwhile, perhaps on another phone: the write would bring it back as a new document.
  if (saved && !(await getInvoice(id))) refuseIf(`${DOCUMENT_NOT_FOUND}.`)

  assertSameBusiness()
  const input = inputOf(form)
  const claim = claimOffer(form, getData())
  if (claim?.isOn) {
    const terms = { ...claimTermsOf(claim), claimId: id }
    await saveClaim({ ...input, paymentType: 'credit' }, terms)
  } else {
    await saveInvoice({ ...input, id })
    const { fromCredit } = formFigures(form)
    // A sale that is new to him has taken it by itself. Until another has, it owes that much, and the credit stands.
    if (saved && !isGivenAway(form) && input.customerId && fromCredit > 0) {
      assertSameBusiness()
      await applyCreditToInvoice(input.customerId, id, fromCredit)
    }
  }
  // From now on there is a day to be reminded of.
  if (!saved && input.dueDate) askOnce().catch((error) => console.warn('reminders', error))
  return id
}

/** A name may have been typed before the customers had loaded, and be that of the sale's own: then it was never given away. */
function withOwnCustomer(form: InvoiceForm): InvoiceForm {
  const { saved, party } = form
  const customer = saved && !party.id ? customerCalled(party.name, party.phone) : undefined
  if (!customer || customer.id !== saved?.invoice.customerId) return form
  return withCustomer(form, { name: customer.name, customer }, (lines) => lines)
}

/** A claim asks for less than its total: the client holds a part of it back. */
function typedPaymentProblem(form: InvoiceForm): string | null {
  const claim = claimOffer(form, getData())
  const { items, discount } = formFigures(form)
  return paidProblem(
    form,
    claim?.isOn ? claimPreview({ items, discount }, claimTermsOf(claim)).total : undefined,
  )
}

function newProductsOf({ lines, decimals }: InvoiceForm): NewProducts {
  const typed = newGoodsOn(lines).map(({ id, name, lines: own }) => ({
    id,
    name,
    salePrice: own.map(({ price }) => parseMoney(price, decimals)).find(Boolean) ?? 0,
    costPrice: own.find(({ cost }) => cost)?.cost ?? 0,
  }))
  return newProducts(typed)
}

function inputOf(form: InvoiceForm): InvoiceInput {
  const { type, party, date, saved } = form
  const { items, discount, taxRate, paid, fromCredit, owed } = formFigures({
    ...form,
    lines: withNewGoods(form.lines),
  })
  const isCovered = form.paymentType === 'credit' && fromCredit > 0
  const { paymentMethods, bankAccounts } = getData().settings ?? {}
  // Those that the pickers show, also where what was chosen is offered no more.
  const method = pickMethod(form.method, visibleMethods(paymentMethods))
  return {
    type,
    customerId: !saved && isDeletedCustomer(party.id) ? undefined : party.id,
    customerName: party.name.trim(),
    customerPhone: party.phone,
    projectId: saved && !isGivenAway(form) ? form.projectId : linkedProject(form, getData())?.id,
    validUntil: form.validUntil,
    quoteStatus: form.quoteStatus,
    salesOrder: form.salesOrder || undefined,
    date,
    items,
    newProducts: newProductsOf(form),
    discount,
    taxRate,
    // What was settled by an advance, a payment or an adjustment is owed again once that is deleted.
    dueDate: saved || owed > 0 || isCovered ? dueDayOf(form.due, date) : undefined,
    paymentType: agreedPayment(form),
    notes: cleanText(form.notes),
    initialPaid: saved ? undefined : paid,
    initialMethod: method,
    initialBankAccountId: pickBankAccount(method, form.bankAccountId, bankAccounts),
    initialDrawerOf: chosenDrawer({ moves: method === 'cash', chosen: form.drawerOf }),
    opened: saved,
    quoteId: form.quoteId,
    isCopy: form.isCopy,
    paidInAll: saved && type === 'sale' ? paid : undefined,
    isPaidTyped: isPaidTyped(form),
  }
}

/** Deleted since he was chosen. His name then opens a new account, or else the debt would stand on no page of his. */
const isDeletedCustomer = (id: RecordId | undefined) =>
  id !== undefined && hasLoaded('customers') && !storedRow('customers', id)
