import type { RecordId } from '@/core/records/record'
import { alikeParty } from '@/core/sales/search'
import { leftToRight } from '@/core/values/arabicText'
import { useCustomers, useSuppliers } from '@/store/views/lists'
import { Caution } from '@/ui/notices/Caution'

type AlikePartyProps = {
  of: 'customers' | 'suppliers'
  /** The new record, under the id that it will have. */
  id: RecordId
  typed: { readonly name: string; readonly phone: string }
}

/** Names whom the new record may be meant for, before one person gets two accounts. */
export function AlikeParty({ of, id, typed }: AlikePartyProps) {
  const lists = { customers: useCustomers(), suppliers: useSuppliers() }
  const known = alikeParty(lists[of], typed)
  if (!known || known.id === id) return null
  const { name, phone } = known
  const named = phone ? `«${name}» ورقمه ${leftToRight(phone)}` : `«${name}»`
  return <Caution>{`عندك ${named}. إن كان هو نفسه، فافتح حسابه من القائمة.`}</Caution>
}
