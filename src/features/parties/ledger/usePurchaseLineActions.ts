/** What the line of a purchase offers on its supplier's account. */
import { type Href, router } from 'expo-router'

import { deletePurchase } from '@/books/purchases/deletePurchase'
import { pageAt } from '@/core/pages'
import type { PartyStatementRow } from '@/core/parties/accountStatement'
import { recordLinks } from '@/core/records/links'
import type { RecordId } from '@/core/records/record'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { storedRow } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useViewAs } from '@/store/writes/viewAs'
import { preview } from '@/ui/rows/RecordPreview'
import { confirmDelete, deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowRecord } from '@/ui/rows/rowRecord'

/** The purchase that a link of the books names. */
function purchaseIdOf(link = ''): RecordId | undefined {
  // A link without a query has no second part, which gives empty parameters and so an empty id.
  const id = new URLSearchParams(link.split('?')[1]).get('id') ?? ''
  // The link is built again from the id and compared whole, so a link to another page that also
  // carries an id is turned down.
  return id && link === recordLinks.purchase(id) ? id : undefined
}

/** Nothing for a line that is no purchase's. */
export function usePurchaseLineActions(): (line: PartyStatementRow) => RowRecord | undefined {
  const { manageCatalogue } = useCapabilities()
  // Viewing as somebody else takes away editing and deletion alike, but the line keeps its title
  // and preview.
  const mayWrite = useViewAs() === null && manageCatalogue
  const written = useMoneyText()

  return ({ href, label }) => {
    const id = purchaseIdOf(href)
    const purchase = id ? storedRow('purchases', id) : undefined
    // Also covers a purchase that its line still names but the store no longer holds.
    if (!id || !purchase) return undefined

    // Without a serial the kicker names the document and leaves the number out.
    const { serial, series, goodsTotal, paid, date } = purchase
    // Without the right, or without a page at that path, there is neither a link nor an edit
    // action. Deletion depends on the right alone.
    const form = mayWrite && pageAt('/purchase')
    const page = form ? ({ pathname: form.path, params: { id } } as Href) : undefined
    const edit = page ? [editAction(() => router.push(page), 'تعديل فاتورة الشراء')] : []
    const deletion = mayWrite ? [deleteAction(() => askToDelete(id))] : []
    return {
      title: label,
      href: page,
      ...preview({
        icon: 'cart-large-2',
        kicker: serial ? `فاتورة شراء ${numberInSeries(serial, series)}` : 'فاتورة شراء',
        title: label,
        amount: { word: 'قيمة البضاعة', value: goodsTotal, tone: 'ink' },
        facts: paid > 0 ? [{ label: 'مدفوع معها', value: written(paid) }] : [],
        date,
      }),
      menu: [...edit, ...deletion],
      leading: edit,
      trailing: deletion,
    }
  }
}

/**
 * The question spells out the effect on stock and cost, and the purchase is deleted only from the
 * callback.
 */
function askToDelete(id: RecordId): void {
  confirmDelete('حذف فاتورة الشراء؟', 'تُرجع الكمية من الرف، وتُعاد التكلفة إلى ما كانت عليه.', () =>
    deletePurchase(id),
  )
}
