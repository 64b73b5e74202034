import { router } from 'expo-router'

import { customerCalled } from '@/books/parties/customers'
import { supplierCalled } from '@/books/parties/suppliers'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { alikeParty } from '@/core/sales/search'
import { leftToRight } from '@/core/values/arabicText'
import { useCapabilities } from '@/store/team/capabilities'
import { useCustomers, useSuppliers } from '@/store/views/lists'
import { TextLink } from '@/ui/forms/TextLink'
import { Caution } from '@/ui/notices/Caution'

type AlikePartyProps = {
  of: 'customers' | 'suppliers'
  /** Whose form it is. A new record has an id already. */
  id: RecordId
  /** Absent while nothing was typed. */
  typed: { readonly name?: string; readonly phone?: string } | undefined
}

const PAGES = { customers: '/customer/[id]', suppliers: '/supplier/[id]' } as const

/** As whose a new record would be saved. */
const CALLED = { customers: customerCalled, suppliers: supplierCalled } as const

/** Who may be meant by what was typed, before one person has two accounts. */
export function AlikeParty({ of, id, typed = {} }: AlikePartyProps) {
  const { manageExpenses } = useCapabilities()
  // Whoever only types a supplier's bill may not see his account.
  const mayOpen = of === 'customers' || manageExpenses
  const lists = { customers: useCustomers(), suppliers: useSuppliers() }
  const parties = lists[of] ?? NO_ROWS
  const others = parties.filter((party) => party.id !== id)
  const isNew = others.length === parties.length
  const joined = isNew && CALLED[of](typed.name ?? '', typed.phone)
  const known = joined || alikeParty(others, typed)
  if (!known) return null
  const { name, phone } = known
  const named = phone ? `«${name}» ورقمه ${leftToRight(phone)}` : `«${name}»`
  const isSame = mayOpen ? 'فافتح حسابه' : 'فاختره بدلًا من إضافته'
  return (
    <>
      <Caution>
        {joined
          ? `عندك ${named}، والحفظ يكمل حسابه ولا يضيف غيره. إن كان هذا شخصًا آخر، فأضف إلى اسمه ما يميّزه.`
          : `عندك ${named}. إن كان هو نفسه، ${isSame}.`}
      </Caution>
      {mayOpen && (
        <TextLink
          label="افتح حسابه"
          onPress={() => router.push({ pathname: PAGES[of], params: { id: known.id } })}
        />
      )}
    </>
  )
}
