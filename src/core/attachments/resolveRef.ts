/** What a reference is called on screen, whom it concerns, and the page that opens its record. */
import type { Books } from '@/core/books'
import { chequeUnderNameNow, supplierNameNow, underNameNow } from '@/core/parties/nameNow'
import { txnTitle } from '@/core/personal/transactions'
import type { Attachment, RecordRef, RefKind } from '@/core/records/attachment'
import { byId } from '@/core/records/lists'
import { nativeTarget, type RecordRoute } from '@/core/records/nativeTarget'
import type { RecordId } from '@/core/records/record'
import { docTypeLabel } from '@/core/sales/invoice'
import { parseRef, REF_LABEL } from './references'

export type RefTarget =
  | RecordRoute
  | { readonly pathname: '/expenses'; readonly params: { edit: RecordId } }
  | { readonly pathname: '/cheques' }
  | { readonly pathname: '/personal/record'; readonly params: { id: RecordId } }

export type ScreenRef = {
  readonly ref: string
  readonly label: string
  /** The customer, supplier, person or product that the record concerns. */
  readonly party?: string
  /** The party's name on the record, which may have changed since. */
  readonly writtenName?: string
  readonly target?: RefTarget
}

type Found = Omit<ScreenRef, 'ref'>

/** Of a record that is gone, or still loading, no more is known than its kind. */
type Resolve = (id: RecordId, books: Books) => Partial<Found> | undefined

/** Nothing where the page is still to be built. */
const pageOf = (address: string, id: RecordId) =>
  nativeTarget(`${address}?id=${encodeURIComponent(id)}`) ?? undefined

const numbered = (label: string, number: string | number | undefined) =>
  number ? `${label} ${number}` : label

const RESOLVE: Readonly<Record<RefKind, Resolve>> = {
  invoice(id, { invoices, customers }) {
    const invoice = byId(invoices).get(id)
    return (
      invoice && {
        label: numbered(docTypeLabel(invoice), invoice.number),
        party: underNameNow(invoice, customers).customerName,
        writtenName: invoice.customerName,
        target: pageOf('/invoice', id),
      }
    )
  },
  expense(id, { expenses, categories, suppliers }) {
    const expense = byId(expenses).get(id)
    if (!expense) return undefined
    const category = byId(categories).get(expense.categoryId ?? '')
    return {
      label: category ? `${REF_LABEL.expense}: ${category.name}` : REF_LABEL.expense,
      party: byId(suppliers).get(expense.supplierId ?? '')?.name ?? expense.note,
      target: { pathname: '/expenses', params: { edit: id } },
    }
  },
  purchase(id, { purchases, suppliers }) {
    const purchase = byId(purchases).get(id)
    return (
      purchase && {
        label: numbered(REF_LABEL.purchase, purchase.serial),
        party: supplierNameNow(purchase, suppliers),
        writtenName: purchase.supplierName,
        target: pageOf('/purchases', id),
      }
    )
  },
  payment(id, { payments, entries, invoices, customers }) {
    // It may be credit by now, under the same id.
    const credit = byId(entries).get(id)
    const payment = byId(payments).get(id)
    const { groupId } = payment ?? credit ?? {}
    if (!payment && !credit) return undefined
    const invoice = byId(invoices).get(payment?.invoiceId ?? '')
    return {
      party: invoice
        ? underNameNow(invoice, customers).customerName
        : byId(customers).get(credit?.partyId ?? '')?.name,
      writtenName: invoice?.customerName,
      target: {
        pathname: '/voucher/[kind]/[id]',
        params: groupId ? { kind: 'group', id: groupId } : { kind: 'payment', id },
      },
    }
  },
  customer: (id, { customers }) => named(byId(customers).get(id), '/customer'),
  supplier: (id, { suppliers }) => named(byId(suppliers).get(id), '/supplier'),
  product: (id, { catalog }) => named(byId(catalog).get(id), '/product'),
  employee: (id, { employees }) => named(byId(employees).get(id), '/employee'),
  cheque(id, { cheques, customers, suppliers }) {
    const cheque = byId(cheques).get(id)
    return (
      cheque && {
        label: numbered(REF_LABEL.cheque, cheque.number),
        party: chequeUnderNameNow(cheque, { customers, suppliers }).partyName,
        target: { pathname: '/cheques' },
      }
    )
  },
  ruzmal: () => undefined,
  diary(id) {
    // Its id is the day, and after a low line the project.
    const [date, project] = [id.slice(0, 10), id.slice(11)]
    return {
      label: `${REF_LABEL.diary} ${date}`,
      target: { pathname: '/site-diary/[project]', params: { project, date } },
    }
  },
  pftxn(id, { pfAccounts: accounts, pfCategories: categories, pfTxns: txns }) {
    const txn = byId(txns).get(id)
    return (
      txn && {
        party: txnTitle(txn, { accounts, categories, txns }),
        target: { pathname: '/personal/record', params: { id } },
      }
    )
  },
}

function named(
  record: { id: RecordId; name: string } | undefined,
  address: string,
): Partial<Found> | undefined {
  return record && { party: record.name, target: pageOf(address, record.id) }
}

export function resolveRef(ref: string, books: Books): ScreenRef {
  const parsed = parseRef(ref)
  if (!parsed) return { ref, label: 'سجل' }
  return { ref, label: REF_LABEL[parsed.kind], ...RESOLVE[parsed.kind](parsed.id, books) }
}

export function refLine({ label, party }: Pick<ScreenRef, 'label' | 'party'>): string {
  return party ? `${label} · ${party}` : label
}

/** So that a search finds a document by the record and the party that it belongs to, by his name then or now. */
export function refWords(
  { refs }: Pick<Attachment, 'refs'>,
  resolve: (ref: RecordRef) => ScreenRef,
): string[] {
  return refs.flatMap((ref) => {
    const { label, party, writtenName } = resolve(ref)
    return [label, party, writtenName].filter((word) => word !== undefined)
  })
}
