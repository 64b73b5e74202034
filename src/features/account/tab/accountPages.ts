/** The pages that the account tab leads to. Nobody is offered one that would only refuse him. */
import type { Href } from 'expo-router'

import type { CapabilitySet } from '@/core/team/capabilities'
import { gateFor } from '@/core/team/routeGates'
import type { ModuleId } from '@/core/trade/modules'
import type { FlatIconName } from '@/ui/icons/FlatIcon'

export type AccountPage = {
  readonly path: Extract<Href, string>
  readonly icon: FlatIconName
  readonly label: string
  readonly hint: string
  readonly module?: ModuleId
}

type AccountPages = Readonly<Record<'books' | 'business', readonly AccountPage[]>>

// biome-ignore format: a table reads better in rows
const BOOKS: readonly AccountPage[] = [
  { path: '/documents', icon: 'documents', label: 'المستندات', hint: 'كل فاتورة وإيصال وسند، برقمه' },
  { path: '/collections', icon: 'hand-money', label: 'التحصيل', hint: 'من عليه دين، الأقدم أولًا', module: 'collections' },
  { path: '/cheques', icon: 'card', label: 'الصكوك', hint: 'ما لك وما عليك، ومتى يستحق' },
  { path: '/activity', icon: 'history', label: 'سجل النشاط', hint: 'من أضاف وعدّل وحذف' },
  { path: '/trash', icon: 'trash-bin-trash', label: 'سلة المحذوفات', hint: 'استعد ما حُذف خطأً' },
]

// biome-ignore format: a table reads better in rows
const BUSINESS: readonly AccountPage[] = [
  { path: '/team', icon: 'users-group-rounded', label: 'الفريق', hint: 'من يعمل معك، ورموز الدعوة' },
  { path: '/settings/numbering', icon: 'dollar', label: 'العملة والترقيم', hint: 'الكسور والضريبة ورقم الفاتورة التالية' },
  { path: '/settings/payment', icon: 'wallet-money', label: 'طرق الدفع', hint: 'النقد والبطاقة والتحويل' },
  { path: '/settings/sale-tags', icon: 'tag-price', label: 'الوسوم', hint: 'علامات ملوّنة تضعها على فواتيرك' },
]

type Business = { readonly placeDetails: string; readonly modules: readonly ModuleId[] }

export function accountPagesFor(can: CapabilitySet, { placeDetails, modules }: Business): AccountPages {
  const details: AccountPage = {
    path: '/settings/shop',
    icon: 'shop-2',
    label: placeDetails,
    hint: 'الاسم والشعار والهاتف، ونوع النشاط',
  }
  const allowed = (pages: readonly AccountPage[]) =>
    pages.filter(({ path, module }) => !gateFor(path, can) && (!module || modules.includes(module)))
  return {
    // The lists of money have no gate of their own, but they are the office's and not the building site's.
    books: can.closeAccounts ? allowed(BOOKS) : [],
    business: allowed([details, ...BUSINESS]),
  }
}
